/*
 * Compares the account on a supplier's invoice with the one known so far and opens a task when
 * they differ; from then on that task's status carries the matter. An open task is an alert, a
 * dismissed one a hold, and an invoice whose tasks are all done serves as a reference for later
 * ones. decideBankAlert writes the history and the supplier's accounts, but leaves the task's
 * status to its caller.
 */
import type { BankCheck } from '@vandrel/shared/wire/documentRecord'
import { wholeFirm, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import {
  changeDocument,
  counts,
  directionOf,
  documents,
  ibanOf,
  senderOf,
  type StoredDocument,
} from '../documents/documents'
import { activeFact } from '../documents/facts'
import { forbidden, invalid } from '../http/refusal'
import { confirmedAccountOf, markAccounts } from '../lookups/lookups'
import { addTask, tasks, type StoredTask } from '../tasks/tasks'

/** Only those about the account that the document names now: a misread one may have been corrected since. */
export const bankTasksOf = (firm: Firm, document: StoredDocument) =>
  tasks(wholeFirm(firm))
    .where('documentId', document.id)
    .filter(({ bankAlert }) => bankAlert && bankAlert.newIban === ibanOf(document))

/**
 * With no task at all, every() is true, so an invoice that never raised an alert counts as well.
 */
const isTrusted = (firm: Firm, document: StoredDocument) =>
  bankTasksOf(firm, document).every(({ status }) => status === 'done')

/** Holds back an invoice that names another account than its supplier's last trusted one did. */
export function checkBankAccount(firm: Firm, document: StoredDocument) {
  const { id, docType, senderId, createdAt } = document
  const newIban = ibanOf(document)
  const rows = tasks(wholeFirm(firm))
  // Runs before the early return below, so that a document which no longer names an account still
  // loses its stale alerts. Decided tasks stay.
  for (const task of rows.where('documentId', id)) {
    if (task.bankAlert && task.bankAlert.newIban !== newIban && task.status === 'open') rows.remove(task.id)
  }
  if (docType !== 'rechnung' || !newIban || !senderId || directionOf(firm, document) === 'out') return

  // An invoice with an undecided account is passed over: after A, then B with an open alert, a
  // third one naming B is still compared with A.
  const [last] = documents(wholeFirm(firm))
    .where('senderId', senderId)
    .filter(
      (other) => other.createdAt < createdAt && counts(other) && ibanOf(other) && isTrusted(firm, other),
    )
    .sort((a, b) => b.createdAt.localeCompare(a.createdAt))
  const partyName = senderOf(firm, document) ?? ''
  const oldIban = last ? ibanOf(last) : confirmedAccountOf(firm, partyName)
  // A task in whatever status is enough to stop here, so checking again doesn't ask a second time
  // about an account already decided.
  if (!oldIban || oldIban === newIban || bankTasksOf(firm, document).length > 0) return

  const page = activeFact(document.facts, ['iban'])?.page
  addTask(firm, {
    kind: 'custom',
    title: `Bankverbindung von ${partyName} prüfen`,
    documentId: id,
    bankAlert: { code: 'iban_changed', partyName, oldIban, newIban, page },
  })
}

export function bankCheckOf(firm: Firm, document: StoredDocument): BankCheck | null {
  const all = bankTasksOf(firm, document)
  const alerts = all
    .filter(({ status }) => status === 'open')
    .map(({ id, bankAlert }) => ({ taskId: id, ...bankAlert! }))
  // One rejection is enough for a hold, even beside tasks that are open or done.
  const hold = all.some(({ status }) => status === 'dismissed') ? 'bank_rejected' : null
  return alerts.length > 0 || hold ? { alerts, hold } : null
}

/**
 * Writes the decision on an account into the history, and a confirmed one into the list of suppliers. Confirming takes a
 * note of how it was checked.
 */
export function decideBankAlert(
  session: Session,
  { documentId, status, bankAlert }: StoredTask,
  actionId: string,
  note: string | null,
) {
  if (!isAdminRole(session.role)) throw forbidden('Bestätigen können nur Inhaber oder Verwaltung.')
  const { partyName, oldIban, newIban } = bankAlert!
  if (actionId === 'dismiss') {
    const label = ['Bankverbindung nicht bestätigt', note].filter(Boolean).join(': ')
    changeDocument(session, documentId!, {}, ['bank.rejected', label])
    // The task still carries its status from before this decision. Done means the new account was
    // confirmed earlier, so that has to be turned back.
    if (status === 'done')
      markAccounts(session, partyName, { [oldIban!]: 'confirmed', [newIban]: 'suspicious' })
  } else if (actionId === 'done' && note) {
    changeDocument(session, documentId!, {}, ['bank.confirmed', `Bankverbindung bestätigt: ${note}`])
    markAccounts(session, partyName, { [newIban]: 'confirmed', [oldIban!]: 'retired' })
  } else {
    // A confirmation without a note ends here too.
    throw invalid('note', 'Bitte bestätige die Bankverbindung im Dokument, mit einer Notiz.')
  }
}
