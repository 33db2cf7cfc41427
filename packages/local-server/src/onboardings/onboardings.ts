/*
 * Starts, describes and closes onboardings. Starting creates a restricted folder, a checklist of
 * tasks and, if wanted, an upload link, then stores a record with their ids. Progress isn't
 * stored: describeOnboarding counts it from the tasks at each call, so work done elsewhere shows
 * up by itself. Closing revokes the link and sets the closing time but leaves folder and tasks
 * alone.
 */
import { addDays, daysBetween, formatIsoDate, todayIso } from '@vandrel/shared'
import type { CreatedOnboarding, OnboardingCase } from '@vandrel/shared/wire/onboarding'
import { everybody, firmTable, together, wholeFirm, type Session } from '../core/session'
import { addFolder, foldersOf } from '../folders/folders'
import { logged } from '../protection/auditChain'
import { addLink, shareLinks } from '../shareLinks/shareLinks'
import { addTask, tasks } from '../tasks/tasks'

interface StoredOnboarding extends Pick<
  OnboardingCase,
  'id' | 'personName' | 'startDate' | 'folderId' | 'closedAt'
> {
  taskIds: string[]
  /**
   * Null if the onboarding was started without a link.
   */
  linkId: string | null
}

export const onboardings = firmTable<StoredOnboarding>('onboardings', {
  missing: 'Dieses Onboarding gibt es nicht mehr.',
  visibleTo: everybody,
})

/** What has to be done, and how many days before the first one at work. */
const CHECKLIST = [
  ['Arbeitsvertrag unterschreiben lassen', 14],
  ['Steuer-ID, Sozialversicherungsnummer und Krankenkasse erfragen', 10],
  ['Beim Lohnbüro und bei der Berufsgenossenschaft melden', 7],
  ['Arbeitskleidung, Schlüssel und Zugänge vorbereiten', 3],
  ['Einweisung und Arbeitsschutz für den ersten Tag planen', 1],
] as const

/** The link outlasts the first day at work: some papers come late. */
const LINK_DAYS_AFTER_START = 30

export function describeOnboarding(session: Session, onboarding: StoredOnboarding): OnboardingCase {
  const { id, personName, startDate, folderId, closedAt, taskIds } = onboarding
  // The tasks are assigned to whoever started the onboarding, so they are read through wholeFirm
  // and not through the caller's own view.
  const all = tasks(wholeFirm(session))
  // Everything but open and snoozed counts as done, also a dismissed task. A task that can't be
  // found counts as done too, so that it doesn't hold the progress back for good.
  const isDone = (taskId: string) => !['open', 'snoozed'].includes(all.get(taskId)?.status ?? 'done')
  const tasksDone = taskIds.filter(isDone).length
  return { id, personName, startDate, folderId, tasksDone, tasksTotal: taskIds.length, closedAt }
}

export function startOnboarding(
  session: Session,
  details: { personName: string; startDate: string; email: string | null; wantsLink: boolean },
): CreatedOnboarding {
  const { personName, startDate, email, wantsLink } = details
  const today = todayIso()
  return logged(session, `Onboarding für ${personName} gestartet`, () => {
    // Name, kind and the sensitive mark must all match. Without such a folder the new one gets no
    // parent, but is still sensitive and limited to admins.
    const personnel = foldersOf(session).find(
      ({ name, sensitive, kind }) => sensitive && kind === 'folder' && name === 'Personal',
    )
    const start = `Start am ${formatIsoDate(startDate)}`
    const folder = addFolder(session, {
      name: personName,
      parentId: personnel?.id ?? null,
      icon: 'id-badge',
      color: 'rose',
      description: email ? `${start} · ${email}` : start,
      createdBy: session.account.id,
      access: { mode: 'admins', userIds: [], groupIds: [] },
      sensitive: true,
    })
    const checklist = CHECKLIST.map(([title, daysBefore]) => {
      // With a start in 5 days, the task meant for 14 days before would be 9 days overdue and is
      // due today instead; the one for 3 days before is due in 2 days.
      const wanted = addDays(startDate, -daysBefore)
      return addTask(session, {
        kind: 'custom',
        title: `${personName}: ${title}`,
        detail: start,
        dueDate: wanted > today ? wanted : today,
        assigneeId: session.account.id, // a task for nobody would show the name to everyone
      })
    })
    const linkTerms = {
      resourceType: 'folder',
      resourceId: folder.id,
      mode: 'upload',
      recipientLabel: personName,
      passwordHash: null,
      watermark: false,
    } as const
    // A start in 5 days gives a link of 35 days. A start in the past counts as 0, so the link
    // still runs 30 days from today.
    const days = Math.max(0, daysBetween(today, startDate)) + LINK_DAYS_AFTER_START
    const made = wantsLink ? addLink(session, linkTerms, days) : null
    // Added last, because the record needs the ids of the folder, the tasks and the link.
    const onboarding = onboardings(session).add({
      personName,
      startDate,
      folderId: folder.id,
      closedAt: null,
      taskIds: checklist.map(({ id }) => id),
      linkId: made?.link.id ?? null,
    })
    // The titles lose the name and the ": " after it, hence the 2: for a name of 4 letters, 6
    // characters go. The upload path is built from the token here, since the record keeps just the
    // link's id.
    return {
      onboarding: describeOnboarding(session, onboarding),
      tasks: checklist.map(({ title, dueDate }) => ({
        title: title.slice(personName.length + 2),
        dueDate: dueDate!,
      })),
      uploadPath: made && `/s/${made.token}`,
      uploadNote: null,
    }
  })
}

/** Also ends the link. Closing it again changes nothing. */
export function closeOnboarding(session: Session, id: string): OnboardingCase {
  const { closedAt, linkId } = onboardings(session).require(id)
  return together(session, () => {
    const links = shareLinks(wholeFirm(session))
    // There may have been no link, or it may be gone by now; closing goes on without it.
    if (links.get(linkId)) links.patch(linkId!, { isRevoked: true })
    // An earlier closing time is kept, so a second call doesn't move it.
    const closed = onboardings(session).patch(id, { closedAt: closedAt ?? new Date().toISOString() })
    return describeOnboarding(session, closed)
  })
}
