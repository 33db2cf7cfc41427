import { together, type Session } from '../core/session'
import { deriveDeadlines } from '../deadlines/deadlines'
import { changeDocument, findEditableDocument, partyIdFor, refuseWhileReading } from './documents'
import { correctFact, summarizeFacts } from './facts'

/** Corrects a fact, and with it what follows from it: date, amount, sender and deadlines. */
export function saveFact(session: Session, documentId: string, factId: string, typed: string) {
  const before = findEditableDocument(session, documentId)
  refuseWhileReading(before)
  const facts = before.facts.map((fact) => (fact.id === factId ? correctFact(fact, typed) : fact))
  const { label } = facts.find(({ id }) => id === factId)!
  const { sender, ...summary } = summarizeFacts(facts)
  return together(session, () => {
    const changes = { facts, ...summary, senderId: partyIdFor(session, sender) }
    const after = changeDocument(session, documentId, changes, ['fact.corrected', `${label} geändert`])
    deriveDeadlines(session, after)
    return after
  })
}
