/*
 * Shows a document's bank alerts as a risk check and carries out the decision on them. It stores
 * nothing of its own: level and status are worked out from the tasks that bankCheck keeps, and a
 * decision shows up because decideRisk patches those tasks.
 */
import { formatIban } from '@vandrel/shared'
import type { RiskCheck, RiskSignal } from '@vandrel/shared/wire/risk'
import { together, wholeFirm, type Firm, type Session } from '../core/session'
import { deriveDeadlines } from '../deadlines/deadlines'
import type { StoredDocument } from '../documents/documents'
import { Refusal } from '../http/refusal'
import { tasks, type StoredTask } from '../tasks/tasks'
import { bankTasksOf, decideBankAlert } from './bankCheck'

/** This server knows one warning sign: an account other than the one that the supplier had so far. */
export function riskCheckOf(firm: Firm, document: StoredDocument): RiskCheck {
  const alerts = bankTasksOf(firm, document)
  const has = (wanted: StoredTask['status']) => alerts.some(({ status }) => status === wanted)
  // A rejection outweighs the rest, then an open task: done and open give "open" and high, done
  // alone gives "resolved" and low. No alerts also give "open", but with level "none".
  const status = has('dismissed') ? 'reported' : alerts.length === 0 || has('open') ? 'open' : 'resolved'
  return {
    documentId: document.id,
    title: document.title,
    level: alerts.length === 0 ? 'none' : status === 'resolved' ? 'low' : 'high',
    status,
    signals: alerts.map(signalOf),
  }
}

function signalOf({ bankAlert }: StoredTask): RiskSignal {
  const { code, partyName, oldIban, newIban, page } = bankAlert!
  return {
    code,
    label: 'Neue Bankverbindung',
    detail: `${partyName} hatte bisher ${formatIban(oldIban ?? '')}, hier steht ${formatIban(newIban)}.`,
    why: 'Eine geänderte IBAN ist der häufigste Trick bei gefälschten Rechnungen.',
    ...(page && { source: { page } }),
  }
}

/** Reporting blocks the payment; resolving takes a note of how it was checked, and frees it again. */
export function decideRisk(
  session: Session,
  document: StoredDocument,
  decision: 'report' | 'resolve',
  note: string | null,
): RiskCheck {
  const [actionId, status] =
    decision === 'report' ? ['dismiss', 'dismissed' as const] : ['done', 'done' as const]
  // Only tasks already in the wanted status are left out, so a decision can be reversed, while
  // repeating it is a conflict.
  const undecided = bankTasksOf(session, document).filter((task) => task.status !== status)
  if (undecided.length === 0) {
    throw new Refusal(409, 'no_risk', 'Bei diesem Dokument ist kein Warnzeichen offen.')
  }
  together(session, () => {
    for (const task of undecided) {
      // Has to come before the patch, as it reads the task's earlier status. If it throws for a
      // missing right or note, the task isn't patched.
      decideBankAlert(session, task, actionId, note)
      tasks(wholeFirm(session)).patch(task.id, { status, closedAt: new Date().toISOString() })
    }
    deriveDeadlines(session, document) // they tell whether it is to be paid
  })
  // Reads the tasks afresh, so the answer already reflects the decision.
  return riskCheckOf(session, document)
}
