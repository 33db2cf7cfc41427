import { wholeFirm, type Firm } from '../core/session'
import { counts, documents, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'

/** A reminder asks once more for what its invoice asked: the papers of a sender with the same number are one debt. */
const counterparts = (ofType: string, docType: string) => (firm: Firm, document: StoredDocument) => {
  const numberIn = ({ facts }: StoredDocument) => activeFact(facts, ['invoice_number'])?.valueText
  const number = document.docType === ofType && document.senderId && numberIn(document)
  if (!number) return []
  return documents(wholeFirm(firm))
    .where('senderId', document.senderId)
    .filter((other) => other.docType === docType && counts(other) && numberIn(other) === number)
}
export const remindersOf = counterparts('rechnung', 'mahnung')
export const invoicesOf = counterparts('mahnung', 'rechnung')
