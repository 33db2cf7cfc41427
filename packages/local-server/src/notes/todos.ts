import { randomUUID } from 'node:crypto'
import {
  addDays,
  daysBetween,
  formatIsoDate,
  isUuid,
  isWeekend,
  todayIso,
  type RichTextNode,
} from '@vandrel/shared'
import type { Todo, TodoStatus } from '@vandrel/shared/wire/notes'
import { dayOfTurn } from '../calendar/events'
import { firmTable, sessionIn, together, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { notify } from '../notifications/notifications'
import { assignedToday, standsInFor, tellOfStandIn, type Assignment } from '../people/standIns'
import { itemsIn, spelledText, TITLE_MAX, withTodos, type Item } from './checkList'
import { mayWriteIn } from './notebooks'
import { pages, type StoredPage } from './pages'

export interface StoredTodo extends Assignment, Omit<Todo, 'assigneeName' | 'noteTitle'> {
  createdBy: string
  /** The assistant's proposal that it came from. */
  draftId: string | null
  /** Its line as the last save had it: a save changes only what was changed in the text since. */
  item: Item | null
  /** Its tick was changed since it was made: a text written on an older state of the page no longer decides it. */
  isDecided?: boolean
  /** Its line is gone from the text. It is kept unseen, with day and person, for a paste, an undo or a restore. */
  isCut?: boolean
  /** The page whose text lost its line to one that was written on an older state. */
  lostFrom?: string
  isReminded: boolean
  /** The day from which a monthly one counts: meant for the 31st, it leaves the 28th again after February. */
  firstDue?: string
  /** Of a recurring one, the turn that was ticked off last: a slip is taken back to all that it was. */
  lastTurn?: Turn
  /** As of a task that was given to somebody. */
  followupAt?: string
  escalateAfterDays?: number | null
  escalatedAt?: string
}

type Turn = Pick<
  StoredTodo,
  'dueDate' | 'remindAt' | 'isReminded' | 'firstDue' | 'followupAt' | 'escalatedAt'
>

export type TodoValues = Pick<StoredTodo, 'title' | 'dueDate' | 'remindAt' | 'recurrence' | 'assigneeId'>

/** One on a page is seen by its readers and by whom it was given to, and lies in the trash with the page. */
export const todos = firmTable<StoredTodo>('todos', {
  missing: 'Dieses To-do gibt es nicht mehr.',
  visibleTo(session) {
    const [readable, all] = [pages(session), pages(wholeFirm(session))]
    const { id } = session.account
    return ({ noteId, assigneeId, createdBy, isCut }) =>
      noteId
        ? !isCut && !all.get(noteId)?.deletedAt && (assigneeId === id || readable.get(noteId) !== undefined)
        : assigneeId === id || createdBy === id
  },
})

export const doerOf = ({ assigneeId, createdBy }: StoredTodo) => assigneeId ?? createdBy

export const todosOn = (firm: Firm, { id }: StoredPage) =>
  todos(wholeFirm(firm))
    .where('noteId', id)
    .filter(({ isCut }) => !isCut)

export function describeTodo(session: Session, todo: StoredTodo): Todo {
  const { id, title, status, dueDate, remindAt, recurrence } = todo
  // Nobody named is whoever made it. To a colleague that would read as "Ich selbst".
  const assigneeId = todo.createdBy === session.account.id ? todo.assigneeId : doerOf(todo)
  const page = pages(session).get(todo.noteId)
  return {
    ...{ id, title, status, dueDate, remindAt, recurrence, assigneeId },
    assigneeName: accounts(session.server).get(assigneeId)?.name ?? null,
    noteId: page?.id ?? null,
    noteTitle: page ? page.title || 'Ohne Titel' : null,
  }
}

export function addTodo(session: Session, values: Pick<StoredTodo, 'title'> & Partial<StoredTodo>) {
  const todo = todos(session).put({
    id: randomUUID(),
    status: 'open',
    dueDate: null,
    remindAt: null,
    recurrence: null,
    noteId: null,
    createdBy: session.account.id,
    draftId: null,
    item: null,
    isReminded: false,
    ...values,
    ...assignTo(session, values),
  })
  tellAssignee(session, todo)
  return todo
}

/** A stand-in gets no line of a page that they may not read. */
const assignTo = (giver: Firm, { assigneeId = null, dueDate = null, noteId }: Partial<StoredTodo>) =>
  assignedToday(giver, { assigneeId, dueDate }, (standIn) => !noteId || !!pages(standIn).get(noteId))

/** „Heute“ shows a task from the first day on, but a to-do only when it is due. */
export const listWith = (firm: Firm, taskId: string) =>
  todos(wholeFirm(firm)).get(taskId) ? '/aufgaben' : '/heute'

function tellAssignee(session: Session, todo: StoredTodo) {
  const { assigneeId, title } = todo
  if (!assigneeId || assigneeId === session.account.id) return
  notify(session, assigneeId, {
    kind: 'task',
    title: `${session.account.name} gibt Dir ein To-do`,
    body: [title, standsInFor(session, todo)].filter(Boolean).join(' · '),
    href: '/aufgaben',
  })
  tellOfStandIn(session, todo)
}

/** Whoever has it no longer, or by another day, would still go by what they were told first. */
function tellFormer(session: Session, { assigneeId: formerId, dueDate }: StoredTodo, todo: StoredTodo) {
  const isTakenAway = todo.assigneeId !== formerId
  if (!formerId || formerId === session.account.id || (!isTakenAway && todo.dueDate === dueDate)) return
  const day = todo.dueDate ? formatIsoDate(todo.dueDate) : 'ohne Datum'
  notify(session, formerId, {
    kind: 'task',
    title: `${session.account.name} hat ${isTakenAway ? 'Dir ein To-do abgenommen' : 'Dein To-do verschoben'}`,
    body: isTakenAway ? todo.title : `${todo.title} · ${day}`,
    href: '/aufgaben',
  })
}

function tellOfTick(session: Session, { assigneeId, title }: StoredTodo, status: TodoStatus) {
  if (!assigneeId || assigneeId === session.account.id) return
  const what = status === 'done' ? 'abgehakt' : 'wieder geöffnet'
  const heading = `${session.account.name} hat Dein To-do ${what}`
  notify(session, assigneeId, { kind: 'task', title: heading, body: title, href: '/aufgaben' })
}

/** Whom to call stands elsewhere on a phone note, which a colleague may not be able to read. */
function titleToGive({ title }: StoredTodo, page: StoredPage) {
  if (page.template !== 'phone' || !title.startsWith('Zurückrufen')) return title
  const caller = /^Wer hat angerufen\?(.*?)^Worum ging es\?/ms.exec(spelledText(page.content))?.[1]?.trim()
  const who = (caller || (page.title === 'Telefonnotiz' ? '' : page.title)).replace(/\s+/g, ' ')
  return title.includes(who) ? title : `${title}: ${who}`.slice(0, TITLE_MAX).trim()
}

/** Also writes the change into the to-do's page. */
export function changeTodo(
  session: Session,
  before: StoredTodo,
  changes: Partial<TodoValues & Pick<Todo, 'status'>>,
) {
  const wanted = { ...before, ...changes }
  const isSameSeries = wanted.dueDate === before.dueDate && wanted.recurrence === before.recurrence
  const { lastTurn } = before
  const isTakenBack = lastTurn?.dueDate === changes.dueDate && lastTurn?.remindAt === changes.remindAt
  const next =
    lastTurn && isTakenBack
      ? { ...wanted, ...lastTurn, lastTurn: undefined }
      : movedOn({
          ...wanted,
          firstDue: isSameSeries ? before.firstDue : undefined,
          isReminded: before.isReminded && wanted.remindAt === before.remindAt,
        })
  const isHandedOn = next.assigneeId !== before.assigneeId
  const isGiven = changes.assigneeId !== undefined // a next turn is given by nobody
  const giver = isGiven ? session : wholeFirm(session)
  const page = pages(wholeFirm(session)).get(before.noteId)
  const title = isHandedOn && next.assigneeId && page ? titleToGive(next, page) : next.title
  const changed = isHandedOn ? { ...next, title, ...assignTo(giver, next) } : next
  return together(session, () => {
    const todo = todos(session).put({
      ...changed,
      isDecided: before.isDecided || changed.status !== before.status,
    })
    if (isGiven && todo.assigneeId !== before.assigneeId) tellAssignee(session, todo)
    if (isGiven || changes.dueDate !== undefined) tellFormer(session, before, todo)
    if (changes.status && changes.status !== before.status) tellOfTick(session, before, changes.status)

    if (page && (todo.status !== before.status || todo.title !== before.title))
      pages(wholeFirm(session)).patch(page.id, {
        content: withTodos(page.content, new Map([[todo.id, todo]])),
        version: page.version + 1,
      })
    return todo
  })
}

/**
 * A recurring to-do is never done: it opens again on its next day after today, for whom it was meant, and its reminder
 * moves along.
 */
function movedOn(todo: StoredTodo): StoredTodo {
  const { status, recurrence, remindAt } = todo
  if (status !== 'done' || !recurrence) return todo
  const today = todayIso()
  const due = todo.dueDate ?? today
  const first = todo.firstDue ?? due
  const dayAt = (turn: number) =>
    recurrence === 'weekdays' ? addDays(first, turn) : dayOfTurn(first, recurrence, turn)!
  let turn = 1
  const last = due > today ? due : today
  while (dayAt(turn) <= last || (recurrence === 'weekdays' && isWeekend(dayAt(turn)))) turn++

  const reminder = remindAt ? new Date(remindAt) : null
  reminder?.setDate(reminder.getDate() + daysBetween(todo.dueDate ?? todayIso(reminder), dayAt(turn)))
  const { dueDate, isReminded, firstDue, followupAt, escalatedAt } = todo
  return {
    ...todo,
    lastTurn: { dueDate, remindAt, isReminded, firstDue, followupAt, escalatedAt },
    isReminded: false,
    followupAt: undefined,
    escalatedAt: undefined,
    status: 'open',
    assigneeId: todo.insteadOf ?? todo.assigneeId,
    dueDate: dayAt(turn),
    firstDue: first,
    remindAt: reminder?.toISOString() ?? null,
  }
}

/**
 * Makes the check list of a saved text the page's to-dos, and gives the text as it is then stored. A line that is
 * sent as it was last time leaves its to-do alone: the sender may not have seen that this was changed elsewhere.
 */
export function syncTodos(
  session: Session,
  page: StoredPage,
  content: RichTextNode,
  { overrules = false, isStale = false, isConflict = false } = {},
) {
  const rows = todos(wholeFirm(session))
  const items = itemsIn(content)
  const held = [...rows.where('noteId', page.id), ...rows.where('lostFrom', page.id)]
  const placed = new Map<string, StoredTodo>()

  for (const item of items) {
    // The editor that pasted a line goes on naming it by the id that it brought along.
    const todo =
      held.find(({ id }) => id === item.id) ??
      held.find((one) => one.item?.id === item.id && !items.some(({ id }) => id === one.id)) ??
      cutFromAnotherPage(session, item)
    placed.set(
      item.id,
      todo
        ? rows.patch(todo.id, {
            ...changesIn(item, todo, { overrules, isStale }),
            item,
            noteId: page.id,
            lostFrom: undefined,
            isCut: false,
          })
        : addFromLine(session, page, item),
    )
  }
  const kept = new Set([...placed.values()].map(({ id }) => id))
  for (const { id, noteId, isCut, status, assigneeId } of held) {
    if (!noteId || isCut || kept.has(id)) continue
    // Whoever wrote on an older state may never have seen the line: the colleague to whom it was given keeps it.
    const isTheirs = isConflict && status === 'open' && assigneeId !== null
    rows.patch(id, isTheirs ? { noteId: null, lostFrom: page.id } : { isCut: true })
  }
  return withTodos(content, placed)
}

function cutFromAnotherPage(session: Session, { id }: Item) {
  const todo = todos(wholeFirm(session)).get(id)
  const page = todo?.isCut ? pages(session).get(todo.noteId) : undefined
  return page && mayWriteIn(session, page.notebookId) ? todo : undefined
}

function addFromLine(session: Session, page: StoredPage, item: Item) {
  // A line copied from another page brings that page's id along.
  const id = isUuid(item.id) && !todos(wholeFirm(session)).get(item.id) ? item.id : randomUUID()
  return addTodo(session, { id, title: item.title, status: statusOf(item), noteId: page.id, item })
}

const statusOf = ({ checked }: Item): TodoStatus => (checked ? 'done' : 'open')

function changesIn(
  item: Item,
  todo: StoredTodo,
  { overrules, isStale }: { overrules: boolean; isStale: boolean },
): Partial<StoredTodo> {
  const isTextNewer = item.checked !== todo.item?.checked && !(isStale && todo.isDecided)
  // The tick of a recurring one is sent apart; taken from the text too, it would move on twice.
  const isTicked = !todo.recurrence && (overrules || isTextNewer)
  const isRenamed = overrules || item.title !== todo.item?.title
  return {
    ...(isTicked && { status: statusOf(item), isDecided: true }),
    ...(isRenamed && { title: item.title }),
  }
}

export function sendReminders(firm: Firm) {
  const now = new Date().toISOString()
  const isDue = ({ status, remindAt, isReminded }: StoredTodo) =>
    status === 'open' && !isReminded && !!remindAt && remindAt <= now
  for (const todo of todos(firm).list(isDue)) {
    const doer = sessionIn(firm, doerOf(todo))
    if (!doer || !todos(doer).get(todo.id)) continue
    together(firm, () => {
      todos(firm).patch(todo.id, { isReminded: true })
      notify(firm, doerOf(todo), { kind: 'task', title: 'Erinnerung', body: todo.title, href: '/aufgaben' })
    })
  }
}
