import { randomUUID } from 'node:crypto'
import {
  addDays,
  daysBetween,
  docPlainText,
  isUuid,
  isWeekend,
  makeText,
  paragraph,
  todayIso,
  type RichTextNode,
} from '@vandrel/shared'
import type { Todo } from '@vandrel/shared/wire/notes'
import { dayOfTurn } from '../calendar/events'
import { firmTable, together, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { childrenOf } from '../editor/letterOf'
import { notify } from '../notifications/notifications'
import { mapNodes, pages, type StoredPage } from './pages'

export const TITLE_MAX = 300

/** A line of a page's check list. */
interface Item {
  id: string
  title: string
  checked: boolean
}

export interface StoredTodo extends Omit<Todo, 'assigneeName' | 'noteTitle'> {
  createdBy: string
  /** The assistant's proposal that it came from. */
  draftId: string | null
  /** Its line as the last save had it: a save changes only what was changed in the text since. */
  item: Item | null
  isReminded: boolean
}

export type TodoValues = Pick<StoredTodo, 'title' | 'dueDate' | 'remindAt' | 'recurrence' | 'assigneeId'>

/** One on a page is seen by its readers and by whom it was given to, and lies in the trash with the page. */
export const todos = firmTable<StoredTodo>('todos', {
  missing: 'Dieses To-do gibt es nicht mehr.',
  visibleTo(session) {
    const [readable, all] = [pages(session), pages(wholeFirm(session))]
    const { id } = session.account
    return ({ noteId, assigneeId, createdBy }) =>
      noteId
        ? !all.get(noteId)?.deletedAt && (assigneeId === id || readable.get(noteId) !== undefined)
        : assigneeId === id || createdBy === id
  },
})

export const doerOf = ({ assigneeId, createdBy }: StoredTodo) => assigneeId ?? createdBy

export const todosOn = (firm: Firm, { id }: StoredPage) => todos(wholeFirm(firm)).where('noteId', id)

export function describeTodo(session: Session, todo: StoredTodo): Todo {
  const { id, title, status, dueDate, remindAt, recurrence, assigneeId } = todo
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
    assigneeId: null,
    noteId: null,
    createdBy: session.account.id,
    draftId: null,
    item: null,
    isReminded: false,
    ...values,
  })
  tellAssignee(session, todo)
  return todo
}

function tellAssignee(session: Session, { assigneeId, title }: StoredTodo) {
  if (!assigneeId || assigneeId === session.account.id) return
  notify(session, assigneeId, {
    kind: 'task',
    title: `${session.account.name} gibt Dir ein To-do`,
    body: title,
    href: '/aufgaben',
  })
}

/** Also writes the change into the to-do's page. */
export function changeTodo(
  session: Session,
  before: StoredTodo,
  changes: Partial<TodoValues & Pick<Todo, 'status'>>,
) {
  const changed = movedOn({ ...before, ...changes })
  return together(session, () => {
    const todo = todos(session).put({
      ...changed,
      isReminded: before.isReminded && changed.remindAt === before.remindAt,
    })
    if (todo.assigneeId !== before.assigneeId) tellAssignee(session, todo)

    const page = pages(wholeFirm(session)).get(todo.noteId)
    if (page && (todo.status !== before.status || todo.title !== before.title))
      pages(wholeFirm(session)).patch(page.id, {
        content: withTodos(page.content, [todo]),
        version: page.version + 1,
      })
    return todo
  })
}

/** A recurring to-do is never done: it opens again on its next day after today, and its reminder moves along. */
function movedOn(todo: StoredTodo): StoredTodo {
  const { status, recurrence, remindAt } = todo
  if (status !== 'done' || !recurrence) return todo
  const first = todo.dueDate ?? todayIso()
  const dayAt = (turn: number) =>
    recurrence === 'weekdays' ? addDays(first, turn) : dayOfTurn(first, recurrence, turn)!
  let turn = 1
  while (dayAt(turn) <= todayIso() || (recurrence === 'weekdays' && isWeekend(dayAt(turn)))) turn++

  const reminder = remindAt ? new Date(remindAt) : null
  reminder?.setDate(reminder.getDate() + daysBetween(first, dayAt(turn)))
  return { ...todo, status: 'open', dueDate: dayAt(turn), remindAt: reminder?.toISOString() ?? null }
}

function itemOf(node: RichTextNode): Item | null {
  const id = node.type === 'taskItem' && node.attrs?.todoId
  if (typeof id !== 'string') return null
  return {
    id,
    title: docPlainText(childrenOf(node)[0]).slice(0, TITLE_MAX).trim(),
    checked: node.attrs?.checked === true,
  }
}

const itemsIn = (node: RichTextNode): Item[] => [itemOf(node) ?? [], ...childrenOf(node).map(itemsIn)].flat()

/** The text with the ticks and titles of these to-dos. */
const withTodos = (content: RichTextNode, known: readonly StoredTodo[]) =>
  mapNodes(content, (node) => {
    const item = itemOf(node)
    const todo = item?.title && known.find((one) => one.item?.id === item.id)
    if (!todo) return node
    const [line, ...below] = childrenOf(node)
    return {
      ...node,
      attrs: { ...node.attrs, checked: todo.status === 'done' },
      content: [item.title === todo.title ? line! : paragraph(makeText(todo.title)), ...below],
    }
  })

/**
 * Makes the check list of a saved text the page's to-dos, and gives the text as it is then stored. A line that is
 * sent as it was last time leaves its to-do alone: the sender may not have seen that this was changed elsewhere.
 */
export function syncTodos(
  session: Session,
  page: StoredPage,
  content: RichTextNode,
  { overrules = false } = {},
) {
  const rows = todos(wholeFirm(session))
  const items = new Map(itemsIn(content).map((item) => [item.id, item]))
  const known = new Map(todosOn(session, page).map((todo) => [todo.item?.id, todo]))
  for (const [itemId, { id }] of known) if (!itemId || !items.has(itemId)) rows.remove(id)

  for (const item of items.values()) {
    const todo = known.get(item.id)
    const status = item.checked ? 'done' : 'open'
    if (!item.title) continue
    if (!todo) {
      // A line copied from another page brings that page's id along.
      const id = isUuid(item.id) && !rows.get(item.id) ? item.id : randomUUID()
      addTodo(session, { id, title: item.title, status, noteId: page.id, item })
      continue
    }
    // The tick of a recurring one is sent apart; taken from the text too, it would move on twice.
    const isTicked = !todo.recurrence && (overrules || item.checked !== todo.item?.checked)
    const isRenamed = overrules || item.title !== todo.item?.title
    if (isTicked || isRenamed)
      rows.patch(todo.id, { item, ...(isTicked && { status }), ...(isRenamed && { title: item.title }) })
  }
  return withTodos(content, todosOn(session, page))
}

export function sendReminders(firm: Firm) {
  const now = new Date().toISOString()
  const isDue = ({ status, remindAt, isReminded, noteId }: StoredTodo) =>
    status === 'open' && !isReminded && !!remindAt && remindAt <= now && !pages(firm).get(noteId)?.deletedAt
  for (const todo of todos(firm).list(isDue)) {
    together(firm, () => {
      todos(firm).patch(todo.id, { isReminded: true })
      notify(firm, doerOf(todo), { kind: 'task', title: 'Erinnerung', body: todo.title, href: '/aufgaben' })
    })
  }
}
