import { fnv1a, docTypeById, formatAmount, formatIsoDate, formatNumber } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'

export { formatAmount }

/** Label, icon, tone and fields of a document type; those of "Sonstiges" for one that is not known. */
export const docTypeInfo = (type?: string | null) => docTypeById(type ?? 'sonstiges')

export const documentCountText = (count: number) =>
  count === 1 ? '1 Dokument' : `${formatNumber(count)} Dokumente`

type SublineFacts = Pick<DocumentSummary, 'sender' | 'amountGross' | 'currency' | 'case' | 'documentDate'>

export const docDate = ({ documentDate }: Pick<DocumentSummary, 'documentDate'>) =>
  documentDate ? formatIsoDate(documentDate) : ''

/** Who sent it and what it is about; the date when nothing else is known. */
export function docSubline(doc: SublineFacts): string {
  const parts = [doc.sender?.name, formatAmount(doc.amountGross, doc.currency) || doc.case?.name]
  return parts.filter(Boolean).join(' · ') || docDate(doc)
}

/** Tells papers of one title apart where one of them is chosen: its project, its sender and its date. */
export const docOrigin = (doc: Pick<DocumentSummary, 'case' | 'sender' | 'documentDate'>) =>
  [doc.case?.name, doc.sender?.name, docDate(doc)].filter(Boolean).join(' · ')

export const docOption = (doc: DocumentSummary) => ({
  value: doc.id,
  label: doc.title,
  description: docOrigin(doc),
})

const HEADLINE_WIDTH = 60
export const PLACEHOLDER_SHAPES = [
  [100, 92, 100, 78, 96, 58],
  [96, 100, 84, 100, 70, 88],
  [100, 80, 100, 94, 66, 100],
  [90, 100, 72, 100, 86, 62],
] as const

/** The widths, in percent, of the lines on a drawn page. A document always gets the same ones. */
export const placeholderLines = (id: string): number[] => [
  HEADLINE_WIDTH,
  ...PLACEHOLDER_SHAPES[fnv1a(id) % PLACEHOLDER_SHAPES.length]!,
]

/** Lists tell it only by a chip: the processing status stays as it was. */
export const isTrashed = ({ chips }: Pick<DocumentSummary, 'chips'>) =>
  chips.some(({ label }) => label === 'Im Papierkorb')
