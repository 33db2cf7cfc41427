import { formatIsoDate } from '@vandrel/shared'
import type { HandoverItem, HandoverPreview } from '@vandrel/shared/wire/people'
import { describeNext, events, isOver, nextDayOf, takesPart } from '../calendar/events'
import { cases } from '../cases/cases'
import { sessionIn, together, wholeFirm, type Firm } from '../core/session'
import { accounts, currentMembership } from '../core/tenants'
import { deadlines } from '../deadlines/deadlines'
import { documents, visibleWithDocument } from '../documents/documents'
import { folders, isPrivate } from '../folders/folders'
import { groups, type Group } from '../groups/groups'
import { items, passItem } from '../inventory/items'
import { doerOf, listWith, todos } from '../notes/todos'
import { notify } from '../notifications/notifications'
import { steps } from '../pendro/steps'
import { log } from '../protection/auditChain'
import { isUnfinished, tasks } from '../tasks/tasks'
import { findColleague, sessionsIn } from './colleagues'
import { personSettings } from './personSettings'

type Kind = Exclude<keyof HandoverPreview, 'total' | 'personalApprovals'>

/** One thing that would be left behind, and how it passes to somebody else. */
interface OpenThing extends HandoverItem {
  kind: Kind
  /** The paper that it is about. */
  documentId?: string | null
  /** The project of an appointment. */
  caseId?: string | null
  /** Where the successor finds it, other than in a list of tasks. */
  href?: string
  /** Who asked for this approval. */
  requestedBy?: string | null
  passTo(successorId: string): void
}

const dueText = (day: string | null | undefined) => (day ? { detail: `fällig ${formatIsoDate(day)}` } : {})

/** Puts the successor in the place of the one who leaves. */
const replaced = (ids: readonly string[], leaving: string, successor: string) => [
  ...new Set(ids.map((id) => (id === leaving ? successor : id))),
]

/**
 * Everything that hangs on the person. The preview names exactly what the handover passes on. What is private stays with
 * them as long as they have access.
 */
function openThings(scope: Firm, userId: string): OpenThing[] {
  const firm = wholeFirm(scope)
  const hasAccess = currentMembership(firm.server, firm.tenant.id, userId)
  const things = [
    ...workOf(firm, userId),
    // A place in a folder that somebody doesn't see isn't theirs to give, or to take.
    ...foldersNaming(firm, userId, 'rules').filter(({ id }) => folders(scope).get(id)),
    ...groupsOf(firm, userId),
    ...standInsBy(firm, userId),
    ...itemsHeldBy(firm, userId),
  ]
  if (!hasAccess) return [...privateThings(firm, userId), ...things]
  return things.filter(({ documentId }) => !isPrivatePaper(firm, documentId))
}

const workOf = (firm: Firm, userId: string): OpenThing[] => [
  ...openTasks(firm, userId),
  ...openTodos(firm, userId),
  ...openDeadlines(firm, userId),
]

/** Its tasks and deadlines would tell of it, and nobody could do them without it. */
function isPrivatePaper(firm: Firm, id: string | null | undefined): boolean {
  const paper = documents(firm).get(id)
  const folder = folders(firm).get(paper?.folderId)
  return !!paper && (!folder || isPrivate(firm, folder))
}

/**
 * Nobody approves what they have asked for themselves, or does what is about a paper that they can't see: that becomes
 * everybody's who can, else nobody would find it.
 */
function canTake(firm: Firm, userId: string, { documentId = null, caseId, requestedBy }: Partial<OpenThing>) {
  const person = sessionIn(firm, userId)
  if (!person || requestedBy === userId || (caseId && !cases(person).get(caseId))) return false
  return visibleWithDocument(person)({ documentId })
}

function openTasks(firm: Firm, userId: string): OpenThing[] {
  // What waits for a group in which nobody else is left waits for the person.
  const isAloneIn = ({ userIds }: Group) => userIds.length === 1 && userIds[0] === userId
  const ownGroups = new Set(
    groups(firm)
      .list(isAloneIn)
      .map(({ id }) => id),
  )
  return tasks(firm)
    .list(({ assigneeId, groupId }) => (groupId ? ownGroups.has(groupId) : assigneeId === userId))
    .filter(isUnfinished)
    .map(({ id, title, dueDate, kind, requestedBy, documentId }) => {
      const about = { documentId, ...(kind === 'approve' && { requestedBy }) }
      return {
        kind: kind === 'approve' ? 'approvals' : 'tasks',
        id,
        ...about,
        title,
        ...dueText(dueDate),
        passTo: (successorId) =>
          tasks(firm).patch(id, {
            assigneeId: canTake(firm, successorId, about) ? successorId : null,
            groupId: undefined,
            insteadOf: null,
          }),
      }
    })
}

/** What colleagues have given to the person. */
const openTodos = (firm: Firm, userId: string): OpenThing[] =>
  todos(firm)
    .where('assigneeId', userId)
    .filter(({ status, createdBy, isCut }) => status === 'open' && createdBy !== userId && !isCut)
    .map(({ id, title, dueDate }) => ({
      kind: 'tasks',
      id,
      title,
      ...dueText(dueDate),
      passTo: (assigneeId) => todos(firm).patch(id, { assigneeId, insteadOf: null }),
    }))

const openDeadlines = (firm: Firm, userId: string): OpenThing[] =>
  deadlines(firm)
    .where('ownerId', userId)
    .filter(({ status }) => status === 'open')
    .map(({ id, title, dueDate, documentId }) => ({
      kind: 'deadlines',
      id,
      documentId,
      title,
      ...dueText(dueDate),
      passTo: (successorId) =>
        deadlines(firm).patch(id, {
          ownerId: canTake(firm, successorId, { documentId }) ? successorId : null,
        }),
    }))

/**
 * Private folders and unfiled papers, which only the person can open, and what stands in their calendar or among their
 * own to-dos alone.
 */
const privateThings = (firm: Firm, userId: string): OpenThing[] => [
  ...foldersNaming(firm, userId, 'folders'),
  ...unfiledPapers(firm, userId),
  ...ownAppointments(firm, userId),
  ...ownDuties(firm, userId),
]

/** Own to-dos that have a day: nobody else would be reminded. What is on a page of notes stays as private as that. */
const ownDuties = (firm: Firm, userId: string): OpenThing[] =>
  todos(firm)
    .where('createdBy', userId)
    .filter((todo) => todo.status === 'open' && todo.dueDate && !todo.noteId && doerOf(todo) === userId)
    .map(({ id, title, dueDate }) => ({
      kind: 'tasks',
      id,
      title,
      ...dueText(dueDate),
      passTo: (createdBy) => todos(firm).patch(id, { createdBy, assigneeId: null, insteadOf: null }),
    }))

/** Also what a colleague who has left before had entered for this one. */
function ownAppointments(firm: Firm, userId: string): OpenThing[] {
  const others = sessionsIn(firm).filter(({ account }) => account.id !== userId)
  const calendars = others.map(takesPart)
  return events(firm)
    .list((event) => !isOver(event) && !calendars.some((isTheirs) => isTheirs(event)))
    .map((event) => {
      const [{ id, title, caseId }, { when, href }] = [event, describeNext(event)]
      return {
        kind: 'tasks',
        id,
        caseId,
        title,
        detail: `Termin am ${when}`,
        href,
        passTo(ownerId) {
          if (canTake(firm, ownerId, { caseId })) events(firm).patch(id, { ownerId })
        },
      }
    })
}

/** The person's private folders, or the rules of others; a colleague's private folder is neither. */
const foldersNaming = (firm: Firm, userId: string, kind: 'folders' | 'rules'): OpenThing[] =>
  folders(firm)
    .list((folder) => {
      const isNamed = folder.access?.userIds.includes(userId) ?? false
      if (isPrivate(firm, folder)) return kind === 'folders' && isNamed
      return kind === 'rules' && (isNamed || folder.memberIds.includes(userId))
    })
    .map(({ id, name }) => ({
      kind,
      id,
      title: name,
      passTo(successorId) {
        const { access, memberIds, createdBy } = folders(firm).require(id)
        folders(firm).patch(id, {
          access: access && { ...access, userIds: replaced(access.userIds, userId, successorId) },
          memberIds: replaced(memberIds, userId, successorId),
          createdBy: createdBy === userId ? successorId : createdBy,
        })
      },
    }))

function unfiledPapers(firm: Firm, userId: string): OpenThing[] {
  return documents(firm)
    .where('createdBy', userId)
    .filter(({ folderId, trash }) => !folderId && !trash)
    .map(({ id, title }) => ({
      kind: 'folders',
      id,
      title,
      detail: 'noch ohne Ordner',
      passTo: (createdBy) => documents(firm).patch(id, { createdBy }),
    }))
}

const groupsOf = (firm: Firm, userId: string): OpenThing[] =>
  groups(firm)
    .list(({ userIds }) => userIds.includes(userId))
    .map(({ id, name, userIds }) => ({
      kind: 'groups',
      id,
      title: name,
      passTo: (successorId) => groups(firm).patch(id, { userIds: replaced(userIds, userId, successorId) }),
    }))

const standInsBy = (firm: Firm, userId: string): OpenThing[] =>
  personSettings(firm)
    .list(({ standInId }) => standInId === userId)
    .map(({ id }) => ({
      kind: 'standIns',
      id,
      title: accounts(firm.server).get(id)?.name ?? 'Unbekannt',
      // Nobody stands in for themselves.
      passTo: (successorId) =>
        personSettings(firm).patch(id, { standInId: id === successorId ? null : successorId }),
    }))

const itemsHeldBy = (firm: Firm, userId: string): OpenThing[] =>
  items(firm)
    .list(({ holder }) => holder?.kind === 'user' && holder.id === userId)
    .map(({ id, name, number }) => ({
      kind: 'inventory',
      id,
      title: name,
      detail: number,
      passTo: (successorId) => passItem(firm, id, successorId),
    }))

/** What Pendro has asked the person and still waits for. */
function openQuestionsOf(firm: Firm, userId: string): number {
  const { account, membership } = findColleague(firm, userId)
  return steps({ ...wholeFirm(firm), account, role: membership.role }).where('status', 'pending').length
}

export function previewHandover(firm: Firm, userId: string): HandoverPreview {
  const things = openThings(firm, userId)
  const listOf = (wanted: Kind): HandoverItem[] =>
    things.flatMap(({ kind, id, title, detail }) => (kind === wanted ? { id, title, detail } : []))
  return {
    tasks: listOf('tasks'),
    approvals: listOf('approvals'),
    deadlines: listOf('deadlines'),
    folders: listOf('folders'),
    rules: listOf('rules'),
    groups: listOf('groups'),
    standIns: listOf('standIns'),
    inventory: listOf('inventory'),
    total: things.length,
    personalApprovals: openQuestionsOf(firm, userId),
  }
}

export const handOver = (firm: Firm, userId: string, successorId: string) =>
  passOn(firm, openThings(firm, userId), userId, successorId)

/** What the person was to do, and can't as a guest, who only reads. */
export function passOnWork(scope: Firm, userId: string, successorId: string) {
  const firm = wholeFirm(scope)
  const work = workOf(firm, userId).filter(({ documentId }) => !isPrivatePaper(firm, documentId))
  tellMakers(firm, userId)
  passOn(scope, [...work, ...ownAppointments(firm, userId)], userId, successorId)
}

/** What is seen only by the person: once that one is gone, nobody would ever find it. */
export function passOnUnseen(scope: Firm, userId: string, successorId: string) {
  const firm = wholeFirm(scope)
  // A paper's deadlines are seen with the paper.
  const ownDeadlines = openDeadlines(firm, userId).filter(({ documentId }) => !documentId)
  const things = [
    ...openTasks(firm, userId),
    ...openTodos(firm, userId),
    ...ownDeadlines,
    ...privateThings(firm, userId),
  ]
  tellMakers(firm, userId)
  passOn(scope, things, userId, successorId)
}

/** Tells whoever has entered an appointment for the person that somebody else has to go. */
function tellMakers(firm: Firm, userId: string) {
  const { account, membership } = findColleague(firm, userId)
  const isTheirs = takesPart({ ...firm, account, role: membership.role })
  const coming = events(firm)
    .list((one) => one.ownerId !== userId && isTheirs(one) && !isOver(one))
    .toSorted((one, other) => nextDayOf(one).localeCompare(nextDayOf(other)))
  for (const maker of sessionsIn(firm)) {
    const made = coming.filter(({ ownerId }) => ownerId === maker.account.id)
    if (!made[0]) continue
    notify(firm, maker.account.id, {
      kind: 'info',
      title: `${account.name} kommt nicht mehr zu ${made.length === 1 ? 'Deinem Termin' : 'Deinen Terminen'}`,
      body: made.map((event) => `${event.title} · ${describeNext(event).when}`).join('; '),
      href: describeNext(made[0]).href,
    })
  }
}

/** Both people are told, the one who leaves as long as they can read it; the log says when private things went along. */
function passOn(firm: Firm, things: readonly OpenThing[], userId: string, successorId: string) {
  if (things.length === 0) return
  const [leaving, successor] = [userId, successorId].map((id) => accounts(firm.server).require(id).name)
  const closed = things.filter(({ kind }) => kind === 'folders').length
  together(firm, () => {
    // Only with the folders and groups does the successor get to see their papers.
    things
      .toSorted((one, other) => Number(!!one.documentId) - Number(!!other.documentId))
      .forEach((thing) => thing.passTo(successorId))
    if (closed > 0) {
      const what =
        closed === 1
          ? '1 privater Ordner oder 1 Dokument ohne Ordner'
          : `${closed} private Ordner und Dokumente`
      log(firm, `${what} von ${leaving} an ${successor} übergegangen: Der Zugang ist beendet`)
    }
    const [first, ...others] = things.filter((one) => canTake(firm, successorId, one))
    if (!first) return
    const body = `${first.title}${others.length > 0 ? ` und ${others.length} weitere` : ''}`
    const href = closed > 0 ? '/ablage' : (first.href ?? listWith(firm, first.id))
    notify(firm, successorId, { kind: 'info', title: `Du übernimmst von ${leaving}`, body, href })
    notify(firm, userId, { kind: 'info', title: `${successor} übernimmt von Dir`, body })
  })
}
