/*
 * Serves to-dos over HTTP: listing them, adding one, changing one, and adding a whole batch.
 * Bodies go through readValues, which checks the fields, and on to addTodo or changeTodo, which
 * store the result and tell the people concerned. A change has to pass checkRight first, because
 * changeTodo writes into the to-do's page without asking whether the session may. A batch becomes
 * either loose to-dos or a new page whose lines carry the ids of its to-dos.
 */
import { randomUUID } from 'node:crypto'
import { makeNode, makeText, paragraph, RECURRENCE_KINDS } from '@vandrel/shared'
import { together, wholeFirm, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { Input, readInput } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import { colleagueId } from '../people/colleagues'
import { TITLE_MAX } from './checkList'
import { mayWriteIn, ownNotebook } from './notebooks'
import { addPage, pages } from './pages'
import { addTodo, changeTodo, describeTodo, todos, type StoredTodo, type TodoValues } from './todos'

const BATCH_MAX = 100

/**
 * Days compare as strings. One without a date counts as '9', which sorts after any year that
 * starts with 1 or 2, so it comes last.
 */
const soonestFirst = (a: StoredTodo, b: StoredTodo) => (a.dueDate ?? '9').localeCompare(b.dueDate ?? '9')
const readTitle = (input: Input) => input.text('title', { label: 'Der Titel', max: TITLE_MAX })

/**
 * The bounds are bare years compared as strings: '1900-01-01' is longer than '1900' and passes,
 * '2999-12-31' passes too, and '3000-01-01' is refused. Without a day the check is skipped.
 */
function readDueDate(input: Input) {
  const day = input.date('dueDate')
  // A recurring one is counted on from it, turn by turn.
  if (day && (day < '1900' || day >= '3000')) throw invalid('dueDate', 'Das Datum ist ungültig.')
  return day
}

/**
 * Only a field that was sent gets a key in the result, so that a change leaves the others as they
 * were. A key that holds null clears its value instead, as an empty recurrence does.
 */
function readValues(session: Session, input: Input): Partial<TodoValues> {
  const remindAt = input.optionalText('remindAt')
  if (remindAt && Number.isNaN(Date.parse(remindAt)))
    throw invalid('remindAt', 'Die Zeit der Erinnerung ist ungültig.')
  return {
    ...(input.has('title') && { title: readTitle(input) }),
    ...(input.has('dueDate') && { dueDate: readDueDate(input) }),
    ...(input.has('remindAt') && { remindAt: remindAt && new Date(remindAt).toISOString() }),
    ...(input.has('recurrence') && {
      recurrence: input.values.recurrence ? input.oneOf('recurrence', RECURRENCE_KINDS) : null,
    }),
    ...(input.has('assigneeId') && {
      assigneeId: colleagueId(session, input.optionalText('assigneeId'), 'assigneeId'),
    }),
  }
}

/**
 * The title is read whether or not it was sent, unlike in readValues, since addTodo needs one.
 */
const readNew = (session: Session, input: Input) => ({
  ...readValues(session, input),
  title: readTitle(input),
})

export function todoRoutes(api: Api) {
  api.get('/todos', (c) => {
    const { session } = c.var
    const { scope = 'mine', status, draftId } = c.req.query()
    const found = todos(session).list(
      (todo) =>
        // One that was handed on stays in the list of whoever made it, where it can be changed.
        (scope === 'all' || [todo.assigneeId, todo.createdBy].includes(session.account.id)) &&
        (!status || todo.status === status) &&
        (!draftId || todo.draftId === draftId),
    )
    return c.json({ items: found.sort(soonestFirst).map((todo) => describeTodo(session, todo)) })
  })

  api.post('/todos', async (c) => {
    const { session } = c.var
    return c.json(describeTodo(session, addTodo(session, readNew(session, await readInput(c)))), 201)
  })

  api.patch('/todos/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const todo = todos(session).require(c.req.param('id'))
    const values = readValues(session, input)
    // A null assignee means whoever made the to-do. When B picks "myself" on one that A made,
    // storing null would give it to A, so B's own id is stored instead.
    const isTakenOver = values.assigneeId === null && todo.createdBy !== session.account.id // "Ich selbst"
    const changes = {
      ...values,
      ...(isTakenOver && { assigneeId: session.account.id }),
      ...(input.has('status') && { status: input.oneOf('status', ['open', 'done']) }),
    }
    // Has to come before changeTodo, which looks up and patches the page with the rights of the
    // whole firm.
    checkRight(session, todo, changes)
    return c.json(describeTodo(session, changeTodo(session, todo, changes)))
  })

  api.post('/todos/batch', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const draftId = input.optionalText('draftId')
    // A proposal is taken once, also when the answer to the first yes was lost.
    const earlier = draftId
      ? todos(session)
          .where('draftId', draftId)
          .filter(({ createdBy }) => createdBy === session.account.id)
      : []
    const made = earlier.length > 0 ? earlier : together(session, () => addBatch(session, input, draftId))
    // There is a first one in either case: earlier is used only when it has entries, and addBatch
    // refuses an empty list. Its noteId is null when the batch went to the list.
    return c.json({ todos: made.map((todo) => describeTodo(session, todo)), noteId: made[0]!.noteId }, 201)
  })
}

/** Whom a page's to-do was given to may tick and plan it; its words are the page's. */
function checkRight(session: Session, todo: StoredTodo, { title = todo.title }: Partial<TodoValues>) {
  // Looked up firm-wide, because the person may have been given a to-do on a page that they can't
  // read themselves. Without a page there is nothing more to check here.
  const page = pages(wholeFirm(session)).get(todo.noteId)
  if (!page || mayWriteIn(session, page.notebookId)) return
  if (todo.assigneeId !== session.account.id)
    throw forbidden('In diesem Notizbuch darfst Du nur lesen, nichts ändern.')
  // Sending the unchanged title along with a new date is allowed; only a different one is refused.
  if (title !== todo.title) throw forbidden('Der Text steht in einer Notiz, die Du nicht ändern darfst.')
}

function addBatch(session: Session, input: Input, draftId: string | null): StoredTodo[] {
  const { items } = input.values
  if (!Array.isArray(items) || items.length === 0 || items.length > BATCH_MAX)
    throw invalid('items', `Auf einmal gehen höchstens ${BATCH_MAX} To-dos.`)
  // Ids are drawn before anything is stored, because the page's lines have to name to-dos that
  // don't exist yet.
  const wanted = items.map((item) => ({
    ...readNew(session, new Input({ item }).part('item')),
    id: randomUUID(),
    draftId,
  }))
  if (input.oneOf('target', ['list', 'note'], 'list') === 'list')
    return wanted.map((values) => addTodo(session, values))

  const lines = wanted.map(({ id, title }) =>
    makeNode('taskItem', [paragraph(makeText(title))], { checked: false, todoId: id }),
  )
  const source = input.optionalText('source')
  const { id: noteId } = addPage(session, {
    notebookId: ownNotebook(session).id,
    template: 'checklist',
    title: input.optionalText('noteTitle')?.slice(0, 200) ?? 'To-dos',
    content: makeNode('doc', [...(source ? [paragraph(makeText(source))] : []), makeNode('taskList', lines)]),
  })
  // Runs after addPage, which supplies the noteId. The item repeats the line as it was just
  // written, so that a later save of the same text finds nothing changed and leaves the to-do
  // alone.
  return wanted.map((values) =>
    addTodo(session, { ...values, noteId, item: { id: values.id, title: values.title, checked: false } }),
  )
}
