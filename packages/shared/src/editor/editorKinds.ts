import { OUTGOING_DOC_KINDS } from '../documents/outgoingDocuments'
import { isRecord } from '../values/isRecord'
import type { EditorDocKind } from '../wire/editor'
import { looseText } from './draftValues'

export const EDITOR_KIND_OPTIONS: readonly { value: EditorDocKind; label: string }[] = [
  { value: 'letter', label: 'Brief' },
  { value: 'offer', label: 'Angebot' },
  { value: 'invoice', label: 'Rechnung' },
  { value: 'report', label: 'Bericht' },
  { value: 'note', label: 'Notiz' },
  { value: 'other', label: 'Dokument' },
]

export function isEditorDocKind(value: unknown): value is EditorDocKind {
  return EDITOR_KIND_OPTIONS.some((option) => option.value === value)
}

export function editorKindLabel(kind: unknown): string {
  return EDITOR_KIND_OPTIONS.find(({ value }) => value === kind)?.label ?? 'Dokument'
}

/** A credit note has a number of its own kind. */
export function kindNumberLabel(kind: EditorDocKind, billingType?: unknown): string {
  const type = OUTGOING_DOC_KINDS.find((one) => one.id === billingType && one.kind === kind)
  if (type) return type.numberLabel
  if (kind === 'offer') return 'Angebot-Nr.'
  return kind === 'invoice' ? 'Rechnungs-Nr.' : 'Nummer'
}

/** Letters, offers and invoices go to somebody. */
function isAddressedKind(kind: EditorDocKind): boolean {
  return kind === 'letter' || kind === 'offer' || kind === 'invoice'
}

export function showsAddressBlock(kind: EditorDocKind, recipient: string): boolean {
  return isAddressedKind(kind) || recipient.trim() !== ''
}

/** The lines of the address window. A text stays as typed; it may also be a list of lines or an address in parts. */
export function recipientText(recipient: unknown): string {
  if (typeof recipient === 'string') return recipient
  if (Array.isArray(recipient)) return recipient.map(looseText).join('\n')
  if (!isRecord(recipient)) return looseText(recipient)

  const { company, name, street, zip, city, country } = recipient
  const town = `${looseText(zip)} ${looseText(city)}`
  return [company, name, street, town, country].map(looseText).filter(Boolean).join('\n')
}

/** "Frau" or "Firma" on a line of its own names nobody. */
const FORM_OF_ADDRESS = /^(?:firma|familie|eheleute|(?:frau|herrn?)(?: und (?:frau|herrn?))?)$/i

/** Who the recipient is, and then where. */
export const recipientLines = (recipient: unknown) =>
  recipientText(recipient)
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line && !FORM_OF_ADDRESS.test(line))
