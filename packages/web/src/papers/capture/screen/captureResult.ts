import {
  activeFacts,
  confidencePercent,
  confidenceTone,
  docTypeById,
  factLabel,
  factNeedsCheck,
  formatFactValue,
  normalizeSearchText,
  topFacts,
} from '@vandrel/shared'
import type { DocumentDetail, Fact } from '@vandrel/shared/wire/documents'

export interface CaptureResultRow {
  key: string
  label: string
  value: string
  tone: 'ok' | 'warn' | 'bad'
  /** An amount. */
  strong: boolean
}

type ReadDocument = Pick<DocumentDetail, 'docType' | 'facts' | 'tasks' | 'chips'> & {
  currency?: string | null
}

/** They stand in the card's head, or tell nothing at a glance. */
const UNLISTED_KEYS = ['sender', 'recipient', 'currency', 'counterparty', 'vat_id', 'iban']
const DEVIATION_KEY = /abweich|deviation|diff/i

const hasText = ({ valueText }: Fact) => valueText.trim() !== ''

/** The key values of a document that has just been read; a deviation comes last, on top of `max`. */
export function captureResultRows(doc: ReadDocument, max = 4): CaptureResultRow[] {
  const listed = doc.facts.filter(
    (fact) => hasText(fact) && !UNLISTED_KEYS.includes(fact.key) && !DEVIATION_KEY.test(fact.key),
  )
  const rows = topFacts(docTypeById(doc.docType).id, listed, Infinity)
    .sort((a, b) => Number(b.key === 'project') - Number(a.key === 'project'))
    .slice(0, max)
    .map((fact): CaptureResultRow => ({
      key: fact.key,
      label: factLabel(fact, doc.docType),
      value: formatFactValue(fact, doc.currency),
      tone: fact.source !== 'user' && factNeedsCheck(fact) ? 'warn' : 'ok',
      strong: fact.valueType === 'money',
    }))
  const value = deviationOf(doc)
  return value
    ? [...rows, { key: 'deviation', label: 'Abweichung', value, tone: 'bad', strong: false }]
    : rows
}

function deviationOf({ facts, tasks, chips }: ReadDocument): string | null {
  const fact = activeFacts(facts).find((fact) => DEVIATION_KEY.test(fact.key) && hasText(fact))
  if (fact) return fact.valueText.trim()
  // "statt" as a word only: a task about the "Werkstatt" or an "Erstattung" is no deviation.
  const task = tasks.find(
    ({ status, title, detail }) => status === 'open' && /abweich|\b(an)?statt\b/i.test(`${title} ${detail}`),
  )
  if (task) return task.detail?.trim() || task.title.trim()
  return chips.some(({ label }) => /abweichung/i.test(label)) ? 'Weicht von der Bestellung ab' : null
}

/** Where it lies, when the paper names another project than that one. */
export function placeBesideNamed({ facts, case: project }: Pick<DocumentDetail, 'facts' | 'case'>) {
  const named = activeFacts(facts).find((fact) => fact.key === 'project' && hasText(fact))
  if (!named) return null
  if (!project) return 'Es liegt in keinem Projekt.'
  return normalizeSearchText(project.name) === normalizeSearchText(named.valueText)
    ? null
    : `Es liegt in „${project.name}“.`
}

export const typeConfidenceChip = ({ typeConfidence }: Pick<DocumentDetail, 'typeConfidence'>) => ({
  text: confidencePercent(typeConfidence),
  tone: confidenceTone(typeConfidence),
})
