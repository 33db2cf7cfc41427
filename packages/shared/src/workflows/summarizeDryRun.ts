/*
 * Turns the step texts of a dry run into one German sentence, with the counts behind it. Each
 * matching document is put under one label by groupOf, the labels are counted in a map and sorted
 * by the workflow's approval steps, and lineOf writes the sentence. Errors are counted apart, so a
 * document can add to a group and to the errors.
 */
import { DOC_TYPES, isDocTypeId } from '../documents/documentTypes'
import type { DryRunResult } from '../wire/workflows'
import type { WorkflowDefinition } from './workflowDefinition'

export interface DryRunSummary {
  line: string
  /** What the matching documents would lead to, in display order. */
  groups: { label: string; count: number }[]
  /** How many documents have a failed step. */
  errors: number
}

/**
 * No word boundary at the end, so "fehlerhaft" counts as a failure, too.
 */
const ERROR_TEXT = /^\s*(fehler|error)/i
/**
 * The boundary keeps "Freigaben sammeln" from being taken for an approval; it stays a label of its
 * own.
 */
const APPROVAL_TEXT = /^\s*(freigabe|approval)\b/i
const APPROVAL_PREFIX = /^\s*(?:freigabe|approval)\s*(?:durch|anfordern)?\s*[:→–-]?\s*/i
const NOTE_AT_END = /\s*\([^()]*\)\s*$/

/** "Freigabe durch Chef (über 5.000 €)" is "Chef". */
export const stripApprovalPrefix = (text: string) =>
  text.replace(APPROVAL_PREFIX, '').replace(NOTE_AT_END, '').trim()

/** Counts what each document of a dry run would lead to: "12 → Buchhaltung, 1 Fehler". */
export function summarizeDryRun(
  { checked, results }: Pick<DryRunResult, 'checked' | 'results'>,
  definition?: WorkflowDefinition | null,
): DryRunSummary {
  // Looks at unmatched documents as well, and counts one with several failed steps once.
  const errors = results.filter(({ steps }) => steps.some(isError)).length
  const counts = new Map<string, number>()
  for (const { matched, steps } of results) {
    const label = matched && groupOf(steps)
    if (label) counts.set(label, (counts.get(label) ?? 0) + 1)
  }

  // Labels go through the same stripping as the step texts, so that "Freigabe Chef" and "Freigabe:
  // Chef" meet at "chef".
  const order = (definition?.steps ?? []).flatMap((step) =>
    step.kind === 'approval' ? (stripApprovalPrefix(step.label) || step.label).toLowerCase() : [],
  )
  const place = (label: string) => {
    const at = order.indexOf(label.toLowerCase())
    // Labels that are no approver of the workflow go last; the sort is stable, so they keep the
    // order in which they were found.
    return at < 0 ? 99 : at
  }
  const groups = [...counts]
    .map(([label, count]) => ({ label, count }))
    .sort((one, other) => place(one.label) - place(other.label))
  return { line: lineOf(checked, groups, errors, definition), groups, errors }
}

const isError = (text: string) => ERROR_TEXT.test(text)

/** Null when all that would have happened is a failure. */
function groupOf(steps: readonly string[]): string | null {
  const approval = steps.find((text) => APPROVAL_TEXT.test(text))
  // The length matters: every() is true for an empty list, and a match without steps should count
  // as "ohne Schritt".
  if (!approval && steps.length > 0 && steps.every(isError)) return null
  const label = approval ? stripApprovalPrefix(approval) : steps.find((text) => !isError(text))?.trim()
  // An empty label needs the fallback as well: "Freigabe:" has nothing left once its prefix is
  // gone.
  return label || 'ohne Schritt'
}

function lineOf(
  checked: number,
  groups: DryRunSummary['groups'],
  errors: number,
  definition: WorkflowDefinition | null | undefined,
): string {
  if (checked === 0) return 'Probelauf: Es gibt noch keine Dokumente zum Testen.'
  const head = checked === 1 ? 'mit 1 Dokument' : `mit den letzten ${checked} ${documentsDative(definition)}`
  const found = groups.map(({ label, count }) => `${count} → ${label}`).join(', ')
  return `Probelauf ${head}: ${found || 'keines passt zu diesem Ablauf'}, ${errors} Fehler`
}

function documentsDative(definition: WorkflowDefinition | null | undefined): string {
  const docType = definition?.trigger.docType
  if (!isDocTypeId(docType)) return 'Dokumenten'
  const { plural } = DOC_TYPES[docType]
  // The German dative plural takes an n unless the word ends in n or s: "Rechnungen" stays,
  // "Verträge" would become "Verträgen".
  return /[ns]$/i.test(plural) ? plural : `${plural}n`
}
