/*
 * Builds the texts for mailing a document and looks for what should be put right before it leaves.
 * proposedMail fills in recipient, subject and body from the document's metadata; the user may
 * change them, and mailtoLink turns the result into a link for a local mail program. oddityOf
 * reports a single problem, the first that applies, so the order of its checks is their order of
 * importance. Nothing here keeps state or sends anything.
 */
import {
  COPY_OF,
  docPlainText,
  DRAFT_WATERMARK,
  editorKindLabel,
  looseText,
  OUTGOING_DOC_KINDS,
  recipientText,
} from '@vandrel/shared'
import type { BillingStatus, EditorDoc, EditorDocKind, EditorDocMeta } from '@vandrel/shared/wire/editor'
import { openCommentsText } from '../comments/commentMarks'
import { NEW_LETTER, WE_BILL, YOUR_TEXT } from '../model/constants'

export interface MailTexts {
  /** May hold several addresses. */
  to: string
  subject: string
  body: string
}

const ENCLOSED: Partial<Record<EditorDocKind, string>> = {
  offer: 'unser Angebot',
  invoice: 'unsere Rechnung',
  letter: 'unser Schreiben',
}

/** The mail that a document goes out with, for the user to change. */
export function proposedMail(
  title: string,
  kind: EditorDocKind,
  meta: EditorDocMeta,
  sender: string,
): MailTexts {
  // Both id and kind must match, so a billing type left on a document of another kind has no
  // effect.
  const type = OUTGOING_DOC_KINDS.find((one) => one.id === meta.billingType && one.kind === kind)
  const label = type?.label ?? editorKindLabel(kind)
  const enclosed = type && type.id !== 'angebot' ? `unsere ${type.label}` : (ENCLOSED[kind] ?? 'das Dokument')
  // The label is about to be put in front of the subject, so one already there is cut off.
  const about = (looseText(meta.subject) || title).replace(new RegExp(`^${label}: `), '')
  const name = `${label} ${looseText(meta.number)}`.trim()
  return {
    to: looseText(meta.recipientEmail),
    subject: about && about !== label ? `${name} – ${about}` : name,
    body: [
      'Guten Tag,',
      `anbei erhalten Sie ${enclosed} „${about}“ als PDF.`,
      'Bei Fragen melden Sie sich gern.',
      `Mit freundlichen Grüßen\n${sender}`,
    ].join('\n\n'),
  }
}

/** The name, maybe with a title before it and more words behind. */
const GREETED = /(?:sehr geehrte|liebe|hallo|guten tag,?)r? (?:frau|herr) ((?:[^\s,!]+ ){0,3}[^\s,!]+)/i

/** What its recipient would wonder at. */
export function oddityOf(
  { title, content, meta }: Pick<EditorDoc, 'title' | 'content' | 'meta'>,
  status?: BillingStatus,
): string | null {
  if (status === 'draft')
    return `Noch nicht abgeschlossen: Auf dem PDF steht quer „${DRAFT_WATERMARK}“, und die Nummer fehlt.`
  if (status === 'cancelled')
    return 'Dieser Beleg ist storniert. Die Stornorechnung liegt als eigenes Dokument unter „Dokumente“.'
  const text = docPlainText(content)
  // The subject is searched together with the text, since a placeholder may stand in either. The
  // pattern stays within one line and allows no braces inside.
  const gaps = `${looseText(meta.subject)}\n${text}`.match(/\{\{[^{}\n]+\}\}/g)
  if (gaps)
    return `Im Text steht noch ${[...new Set(gaps)].join(', ')}. Platzhalter füllt nur der Serienbrief aus.`
  if (text.includes(YOUR_TEXT)) return `Im Text steht noch „${YOUR_TEXT}“`
  if (
    meta.billingType === 'gutschrift' &&
    (text.includes(WE_BILL) || looseText(meta.subject) === editorKindLabel('invoice'))
  )
    return 'Diese Gutschrift liest sich noch wie eine Rechnung. Sieh Dir Betreff, Text und „Fällig am“ an.'
  // Title and greeting are checked because a copy keeps what was written for the former recipient.
  const isCopy = title.startsWith(COPY_OF)
  if ((isCopy || title === NEW_LETTER) && !looseText(meta.subject))
    return `Als Betreff steht im Dokument „${title}“. Schreib einen eigenen, oder ändere den Titel.`
  if (isCopy) {
    // No match leaves greeting undefined, and the check below is skipped. From "Sehr geehrte Frau
    // Dr. Hofer," the name is "Dr. Hofer".
    const [greeting, name = ''] = GREETED.exec(text) ?? []
    const address = recipientText(meta.recipient).toLowerCase()
    // Neither "Dr." nor "von" tells one customer from another.
    const isAddressed = (word: string) => /^\p{Lu}.*[^.]$/u.test(word) && address.includes(word.toLowerCase())
    // One word of the name found in the address is enough. Without an address there is nothing to
    // compare with.
    if (greeting && address && !name.split(' ').some(isAddressed))
      return `Die Anrede ist noch „${greeting}“, und in der Anschrift steht „${name}“ nicht.`
  }
  return status ? null : openCommentsText(meta.comments) // what is issued can't be changed any more
}

/** A draft needs no recipient yet. */
export const areRecipientsValid = (to: string) =>
  to.trim() === '' || to.split(/[;,]/).every((address) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address.trim()))

/** Windows opens no longer one, and says nothing. */
const LONGEST_LINK = 2000

/** Mail programs part the addresses of a link only at bare commas. */
export function mailtoLink({ to, subject, body }: MailTexts): { href: string; leavesOutText: boolean } {
  // Addresses are encoded one by one, and the array turns into text with bare commas between them.
  // Encoding the whole list would turn the separators into %2C.
  const recipients = to.split(/[;,]/).map((address) => encodeURIComponent(address.trim()))
  const withoutText = `mailto:${recipients}?subject=${encodeURIComponent(subject)}`
  const href = `${withoutText}&body=${encodeURIComponent(body.replaceAll('\n', '\r\n'))}`
  // Measured after encoding, where an umlaut takes six characters. Recipients and subject stay in
  // the link when the body has to go, and the flag lets the caller say so.
  const leavesOutText = href.length > LONGEST_LINK
  return { href: leavesOutText ? withoutText : href, leavesOutText }
}
