/*
 * Fills the demo firm with tasks for the owner, two jobs given to a colleague and two approvals
 * that wait for the owner. Days are counted from today, so the demo looks current whenever it is
 * built. The demo papers and colleagues must exist beforehand, because one paper and one colleague
 * are looked up by name and their ids are used without a check.
 */
import { addDays, formatEur, todayIso } from '@vandrel/shared'
import type { Demo } from '../core/subject'
import { documents } from '../documents/documents'
import { colleaguesOf } from '../people/colleagues'
import { requestApproval } from './approvals'
import { addTask, tasks } from './tasks'

/** A morning's work beside the reviews, which come with the papers. */
export function addDemoTasks({ owner, admin, member }: Demo) {
  const assigneeId = owner.account.id

  addTask(owner, {
    kind: 'reply',
    title: 'Frau Hofer wegen der Arbeitsplatte zurückrufen',
    detail: 'Sie möchte Eiche statt Buche.',
    dueDate: addDays(todayIso(), 1),
  })
  addTask(owner, {
    kind: 'custom',
    title: 'Werkzeug Huber: Versandkosten klären',
    detail: 'Bestellt war frei Haus.',
    assigneeId,
    documentId: documents(owner).where('title', 'Werkzeug Huber 5512')[0]!.id,
    question:
      'wir hatten frei Haus bestellt. Bitte bestätigen Sie uns kurz, dass zu der beiliegenden Rechnung keine Versandkosten mehr anfallen.',
  })

  // Giver and doer differ, which is what makes these two show up as delegated; -2 makes the first
  // one two days overdue.
  const henrik = colleaguesOf(owner).find(({ account }) => account.name.startsWith('Henrik'))!.account.id
  for (const [title, inDays] of [
    ['Aufmaß bei Familie Aydin nehmen', -2],
    ['Absauganlage warten lassen', 5],
  ] as const) {
    const dueDate = addDays(todayIso(), inDays)
    addTask(owner, { kind: 'custom', title, dueDate, assigneeId: henrik, requestedBy: assigneeId })
  }

  const order = requestApproval(member, {
    title: 'Fräsersatz für die Oberfräse bestellen',
    detail: `${formatEur(486.2)} · Die alten Fräser sind stumpf.`,
    documentId: null,
    assigneeId,
  })
  // The request carries no due date, so the day is set on the stored task afterwards.
  tasks(owner).patch(order.id, { dueDate: todayIso() })
  requestApproval(admin, {
    title: 'Maschinenlehrgang für Emma buchen',
    detail: `${formatEur(390)} · Drei Tage bei der Innung.`,
    documentId: null,
    assigneeId,
  })
}
