/*
 * Fills a firm with example tasks and deadlines and takes them out again. No mark is stored on the
 * entries: the two constant lists are the source for adding and, by their titles, the test for
 * removing. A changed title in these lists therefore leaves entries behind that were added under
 * the old one.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { together, wholeFirm, type Session } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import { addTask, tasks } from '../tasks/tasks'

const SAMPLE_TASKS = [
  ['Beispiel: Angebot nachfassen', 'Hak mich ab, wenn Du fertig bist.', 0],
  ['Beispiel: Lieferanten zurückrufen', 'Du kannst mich auch auf später legen.', 1],
  ['Beispiel: Belege für das Steuerbüro sammeln', '', 4],
] as const
const SAMPLE_DEADLINES = [
  ['Beispiel: Rechnung bezahlen', 6, 238],
  ['Beispiel: Vertrag kündigen oder verlängern', 20, null],
] as const

/** Something to try out for a firm that wants it: the titles say that it is made up. */
export function addSampleWork(session: Session) {
  const today = todayIso()
  for (const [title, detail, inDays] of SAMPLE_TASKS) {
    addTask(session, { kind: 'custom', title, detail, dueDate: addDays(today, inDays) })
  }
  for (const [title, inDays, amount] of SAMPLE_DEADLINES) {
    // The amount decides the kind: 238 makes a payment, null a cancellation.
    deadlines(session).add({
      ...{ title, amount, dueDate: addDays(today, inDays), kind: amount ? 'payment' : 'cancellation' },
      ...{ documentId: null, caseId: null, ownerId: session.account.id, status: 'open', note: null },
    })
  }
}

/** What somebody has given another name is the firm's own by now. */
export function removeSampleWork(session: Session) {
  const firm = wholeFirm(session)
  // Compares whole titles, so one changed letter is enough to keep an entry.
  const titles = new Set<string>([...SAMPLE_TASKS, ...SAMPLE_DEADLINES].map(([title]) => title))
  together(firm, () => {
    for (const table of [tasks(firm), deadlines(firm)])
      for (const { id } of table.list(({ title }) => titles.has(title))) table.remove(id)
  })
}
