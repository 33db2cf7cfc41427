import { wholeFirm, type Firm } from '../core/session'
import { counts, documents, textOf, type StoredDocument } from '../documents/documents'
import { activeFact, wordPattern } from '../documents/facts'

const numberIn = ({ facts }: StoredDocument) => activeFact(facts, ['invoice_number'])?.valueText ?? ''

/** Whether a paper's text has the bill's number somewhere. "14" is also a day. */
export function namesBill(firm: Firm, paper: StoredDocument, bill: StoredDocument) {
  const number = numberIn(bill)
  return number.length > 3 && !!wordPattern(number)?.test(textOf(firm, paper))
}

const ofSender = (firm: Firm, { senderId }: StoredDocument) =>
  senderId ? documents(wholeFirm(firm)).where('senderId', senderId).filter(counts) : []

/** A reminder asks once more for what its invoice asked: the papers of a sender with the same number are one debt. */
function isAbout(firm: Firm, reminder: StoredDocument, invoice: StoredDocument) {
  if (reminder.docType !== 'mahnung' || invoice.docType !== 'rechnung') return false
  const number = numberIn(reminder) // „Unsere Rechnung 26-4471 vom 18.12. ist noch offen“ tells it in passing
  if (number) return number === numberIn(invoice)
  // Of several bills, none settles it alone.
  const isOther = (one: StoredDocument) =>
    one.docType === 'rechnung' && numberIn(one) !== numberIn(invoice) && namesBill(firm, reminder, one)
  return namesBill(firm, reminder, invoice) && !ofSender(firm, reminder).some(isOther)
}

export const remindersOf = (firm: Firm, invoice: StoredDocument) =>
  ofSender(firm, invoice).filter((other) => isAbout(firm, other, invoice))
export const invoicesOf = (firm: Firm, reminder: StoredDocument) =>
  ofSender(firm, reminder).filter((other) => isAbout(firm, reminder, other))
