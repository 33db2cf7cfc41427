/*
 * Saves corrected facts of a document and brings along what hangs on them. saveFact changes one
 * typed value and hands the whole list to saveFacts, which refuses to rewrite an issued invoice,
 * updates the document and then renews reminders, deadlines, copies, the account check and the
 * review.
 */
import { activeFacts } from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import { sourceOf } from '../billing/payments'
import { together, wholeFirm, type Session } from '../core/session'
import { deriveCopies, deriveDeadlines, moveReminders } from '../deadlines/deadlines'
import { Refusal } from '../http/refusal'
import { checkBankAccount } from '../protection/bankCheck'
import { countFromOwnDay } from '../reading/reckonFacts'
import { renewReview } from '../tasks/reviews'
import { startMatching } from '../workflows/runs'
import {
  changeDocument,
  documents,
  findEditableDocument,
  partyIdFor,
  refuseWhileReading,
  textOf,
  type DocumentEvent,
} from './documents'
import { correctFact, summarizeFacts, titleAfter } from './facts'

/** Its customer holds what it says. */
export const ISSUED_STAYS =
  'Eine ausgestellte Rechnung bleibt aufbewahrt. Stimmt sie nicht, storniere sie unter „Dokumente“.'

export function saveFact(session: Session, documentId: string, factId: string, typed: string) {
  const before = findEditableDocument(session, documentId)
  refuseWhileReading(before)
  // The id must belong to a fact of this document; there is no fallback if none is found.
  const { key, label, valueNum } = before.facts.find(({ id }) => id === factId)!
  // Most invoices name one sum for both: what is to be paid was misread with the total.
  const isMeant = (fact: Fact) =>
    fact.id === factId || (key === 'total_gross' && fact.key === 'amount_due' && fact.valueNum === valueNum)
  const facts = before.facts.map((fact) =>
    isMeant(fact) ? correctFact(fact, typed, before.documentDate) : fact,
  )
  // These two days are the paper's own, from which other facts may be counted, so those are
  // reckoned again.
  const isOwnDay = key === 'invoice_date' || key === 'notice_date'
  const followed = isOwnDay ? countFromOwnDay(before, facts, textOf(session, before)) : facts
  return saveFacts(session, documentId, followed, ['fact.corrected', `${label} geändert`])
}

/** Saves facts, and with them what follows from them: title, date, amount, sender, deadlines, the check of the account. */
export function saveFacts(session: Session, documentId: string, facts: Fact[], event: DocumentEvent) {
  const document = findEditableDocument(session, documentId)
  // An active fact that was reworded, removed or made inactive counts as rewritten. One that is
  // merely added does not, so an issued invoice can still gain facts.
  const said = new Map(activeFacts(facts).map(({ id, valueText }) => [id, valueText]))
  const isRewritten = activeFacts(document.facts).some(({ id, valueText }) => said.get(id) !== valueText)
  if (isRewritten && sourceOf(wholeFirm(session), document)?.kind === 'invoice')
    throw new Refusal(409, 'issued', ISSUED_STAYS)
  // Old and new facts are summarized alike, so that only real differences reach the changes below.
  const before = summarizeFacts(document.facts)
  const { documentDate, amountGross, sender } = summarizeFacts(facts)
  // The document and all that follows from it are saved as one unit.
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
    // Some steps get the document as it was, others as it is now: those that take the old one can
    // compare both states.
    moveReminders(session, document, facts)
    deriveDeadlines(session, after)
    deriveCopies(session, document)
    checkBankAccount(session, after)
    renewReview(session, after)
    // Papers not yet filed start no workflows here.
    if (after.status === 'filed') startMatching(session, documentId, 'document.filed', document)
    // Read afresh, so the caller gets the state after all the steps.
    return documents(session).require(documentId)
  })
}
