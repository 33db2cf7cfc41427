import type { Fact } from '@vandrel/shared/wire/documents'
import { together, type Session } from '../core/session'
import { deriveCopies, deriveDeadlines } from '../deadlines/deadlines'
import { checkBankAccount } from '../protection/bankCheck'
import { renewReview } from '../tasks/reviews'
import {
  changeDocument,
  findEditableDocument,
  partyIdFor,
  refuseWhileReading,
  type DocumentEvent,
} from './documents'
import { correctFact, summarizeFacts, titleAfter } from './facts'

export function saveFact(session: Session, documentId: string, factId: string, typed: string) {
  const before = findEditableDocument(session, documentId)
  refuseWhileReading(before)
  const { key, label, valueNum } = before.facts.find(({ id }) => id === factId)!
  // Most invoices name one sum for both: what is to be paid was misread with the total.
  const isMeant = (fact: Fact) =>
    fact.id === factId || (key === 'total_gross' && fact.key === 'amount_due' && fact.valueNum === valueNum)
  const facts = before.facts.map((fact) =>
    isMeant(fact) ? correctFact(fact, typed, before.documentDate) : fact,
  )
  return saveFacts(session, documentId, facts, ['fact.corrected', `${label} geändert`])
}

/** Saves facts, and with them what follows from them: title, date, amount, sender, deadlines, the check of the account. */
export function saveFacts(session: Session, documentId: string, facts: Fact[], event: DocumentEvent) {
  const document = findEditableDocument(session, documentId)
  const before = summarizeFacts(document.facts)
  const { documentDate, amountGross, sender } = summarizeFacts(facts)
  return together(session, () => {
    // What doesn't change may be known from elsewhere: the day of a form, the sender by its VAT id.
    const changes = {
      facts,
      title: titleAfter(document, { ...document, facts }),
      ...(documentDate !== before.documentDate && { documentDate }),
      ...(amountGross !== before.amountGross && { amountGross }),
      ...(sender !== before.sender && { senderId: partyIdFor(session, sender) }),
    }
    const after = changeDocument(session, documentId, changes, event)
    deriveDeadlines(session, after)
    deriveCopies(session, document)
    checkBankAccount(session, after)
    renewReview(session, after)
    return after
  })
}
