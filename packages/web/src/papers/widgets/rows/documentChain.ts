import { isPaid } from '@vandrel/shared'
import type { DocumentLink } from '@vandrel/shared/wire/documents'
import type { Deadline } from '@vandrel/shared/wire/tasks'

export type ChainDocument = DocumentLink['other'] & { tags?: readonly string[] }

/** The way of a purchase, and the document types that stand for each step. None stands for the last. */
const STEPS = [
  { key: 'angebot', label: 'Angebot', types: ['angebot'] },
  { key: 'bestellung', label: 'Bestellung', types: ['auftragsbestaetigung', 'bestellung'] },
  { key: 'lieferschein', label: 'Lieferschein', types: ['lieferschein'] },
  { key: 'rechnung', label: 'Rechnung', types: ['rechnung', 'gutschrift', 'mahnung'] },
  { key: 'zahlung', label: 'Zahlung', types: [] },
]

export interface ChainStep {
  key: string
  label: string
  state: 'current' | 'linked' | 'missing'
  docs: ChainDocument[]
}

const stepOf = ({ docType }: ChainDocument) => STEPS.find(({ types }) => types.includes(docType))?.key

/** Where a document stands on the way from offer to payment, and what its links add. */
export function documentChain(
  doc: ChainDocument,
  links: readonly DocumentLink[],
  deadlines: readonly Pick<Deadline, 'kind' | 'status'>[] = [],
) {
  const current = stepOf(doc)
  const confirmed = links.filter(({ status }) => status === 'confirmed')
  // A bill without a day to pay by has no deadline.
  const isSettled =
    isPaid({ tags: doc.tags ?? [] }) ||
    deadlines.some(({ kind, status }) => kind === 'payment' && status === 'done')

  const steps = STEPS.map(({ key, label }): ChainStep => {
    if (key === current) return { key, label, state: 'current', docs: [doc] }
    const linked = confirmed.map(({ other }) => other).filter((other) => stepOf(other) === key)
    const docs = [...new Map(linked.map((other) => [other.id, other])).values()]
    const isCovered = key === 'zahlung' ? isSettled : docs.length > 0
    return { key, label, state: isCovered ? 'linked' : 'missing', docs }
  })

  return {
    steps,
    hasChain: steps.some(({ docs }) => docs.length > 0),
    proposed: links.filter(({ status }) => status === 'proposed'),
    /** Confirmed links that no step leads to: each opens its first document alone. */
    others: confirmed.filter(({ other }) => !steps.some(({ docs }) => docs[0]?.id === other.id)),
  }
}
