import { addDays, todayIso } from '@vandrel/shared'
import type { Session } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import { addTask } from '../tasks/tasks'

/** Something to try out for a firm that wants it: the titles say that it is made up. */
export function addSampleWork(session: Session) {
  const today = todayIso()
  for (const [title, detail, inDays] of [
    ['Beispiel: Angebot nachfassen', 'Hak mich ab, wenn Du fertig bist.', 0],
    ['Beispiel: Lieferanten zurückrufen', 'Du kannst mich auch auf später legen.', 1],
    ['Beispiel: Belege für das Steuerbüro sammeln', '', 4],
  ] as const) {
    addTask(session, { kind: 'custom', title, detail, dueDate: addDays(today, inDays) })
  }
  for (const [title, inDays, amount] of [
    ['Beispiel: Rechnung bezahlen', 6, 238],
    ['Beispiel: Vertrag kündigen oder verlängern', 20, null],
  ] as const) {
    deadlines(session).add({
      ...{ title, amount, dueDate: addDays(today, inDays), kind: amount ? 'payment' : 'cancellation' },
      ...{ documentId: null, caseId: null, ownerId: session.account.id, status: 'open', note: null },
    })
  }
}
