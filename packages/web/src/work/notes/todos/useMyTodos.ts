/*
 * Keeps the list of one status in step with the server, the copy on the device and the ticks that
 * still wait to be sent. A load shows the kept copy while the server is asked, then leaves out
 * what a waiting tick has already changed. Answers to ticks, edits and undos go through place,
 * which fits them into the list or loads anew. Both end in show, which also renews the kept copy.
 * Ticks that don't reach the server are queued, and the list is read again once the queue is
 * empty.
 */
import type { Todo, TodoInput, TodoStatus } from '@vandrel/shared/wire/notes'
import { reactive, ref, shallowRef, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { explainFailure, isAbortError, isUnreached } from '@/api/errors'
import { todosApi } from '@/api/tables/todosApi'
import { undoBy } from '@/design/feedback/undoBy'
import { withCopyMeanwhile } from '@/offline/copyMeanwhile'
import { latest } from '@/platform/latest'
import { toastError, useToast } from '@/stores/toasts'
import { tickedOff } from '@/work/tasks/turnBack'
import { turnBackOp, type NoteOp } from '../sync/noteOps'
import { enqueueNoteOp, noteCacheGet, noteCacheSet, pendingNoteOps, waitingNoteOps } from '../sync/noteSync'
import { toggledStatus, withTodo } from './todoLabels'

/** On a line that stalls, a tick is soon safe on the device. */
const TICK_TIMEOUT_MS = 3000

/** The user's own to-dos of one status; with none, nothing is loaded. */
export function useMyTodos(userId: () => string, status: () => TodoStatus | null) {
  const toast = useToast()
  const todos = shallowRef<Todo[]>([])
  const loading = ref(true)
  const offline = ref(false)
  const error = ref('')
  const ticking = reactive(new Set<string>())
  const loads = latest()

  // May run several times at once. After each wait, run.isCurrent() is asked before anything is
  // written, so a slower answer for a former status can't replace a newer one.
  async function load() {
    const run = loads.start()
    const wanted = status()
    error.value = ''
    if (!wanted) return
    loading.value = true
    const readKept = () => noteCacheGet<Todo[]>(userId(), `todos:${wanted}`)
    try {
      const { items } = await withCopyMeanwhile(
        todosApi.list({ scope: 'mine', status: wanted }, run.signal),
        readKept,
        (kept) => run.isCurrent() && todos.value.length === 0 && (todos.value = kept),
      )
      // The server doesn't know of queued ticks yet. Without this filter, a to-do ticked offline
      // would come back with the next load.
      const waiting = await waitingNoteOps(userId())
      if (!run.isCurrent()) return
      offline.value = false
      show(items.filter((todo) => !waiting.some((op) => isTickOf(op, todo))))
    } catch (failure) {
      if (isAbortError(failure)) return
      const message = explainFailure(failure)
      const kept = await readKept()
      if (!run.isCurrent()) return
      // An empty kept list still counts as a copy and shows as offline; the message appears only
      // when nothing was kept.
      todos.value = kept ?? []
      offline.value = !!kept
      error.value = kept ? '' : message
    }
    loading.value = false
  }

  function show(items: Todo[]) {
    todos.value = items
    void noteCacheSet(userId(), `todos:${status()}`, items)
  }

  /** Puts an answer where it belongs, whichever tab is shown by now. */
  function place(todo: Todo) {
    if (!status()) return
    // A list that is under way may be older than this answer.
    if (loading.value || error.value) return void load()
    const shown = todos.value.find(({ id }) => id === todo.id)
    if (shown && shown.assigneeId !== todo.assigneeId) return void load() // it may have left this list
    const others = todos.value.filter(({ id }) => id !== todo.id)
    // In the list of open ones, an answer that is done drops out. With its due date unchanged it
    // is handed to withTodo, otherwise the list is sorted anew.
    if (todo.status !== status()) show(others)
    else if (shown && shown.dueDate === todo.dueDate) show(withTodo(todos.value, todo))
    else show([...others, todo].toSorted(soonestFirst))
  }

  /** One that was given away stands among one's own, and ends for whoever has it. */
  function endedForOther(todo: Todo): Parameters<typeof toast.success> | undefined {
    // Inside this function, status is the to-do's own and hides the getter of the same name.
    const { status, assigneeId, assigneeName } = todo
    if (status !== 'done' || !assigneeId || assigneeId === userId()) return undefined
    return [
      `Erledigt – auch bei ${assigneeName}.`,
      undoBy(() => todosApi.patch(todo.id, { status: 'open' }).then(place)),
    ]
  }

  async function toggle(todo: Todo) {
    if (ticking.has(todo.id)) return
    const { title, dueDate, recurrence } = todo
    // The turn holds due date and recurrence from before the tick, so that isTickOf can later tell
    // this turn from the next one.
    const [body, turn] = [{ status: toggledStatus(todo) }, { dueDate, recurrence }]
    ticking.add(todo.id)
    try {
      const answer = await todosApi.tick(todo.id, body.status, turn, TICK_TIMEOUT_MS)
      place(answer)
      if (body.status === 'done') toast.success(...(endedForOther(answer) ?? tickedOff(todo, answer, place)))
    } catch (failure) {
      // Only a request that never got through is queued; a refusal is shown and leaves the list as
      // it was.
      if (!isUnreached(failure)) return toastError(failure)
      void enqueueNoteOp(userId(), { kind: 'todo', todoId: todo.id, title, body, turn })
      show(todos.value.filter(({ id }) => id !== todo.id))
      const hasEndedTurn = recurrence && body.status === 'done'
      const wayBack = undoBy(() => {
        place(todo)
        return enqueueNoteOp(userId(), turnBackOp(todo))
      })
      toast.info('Offline – wird gesendet, sobald Netz da ist.', hasEndedTurn ? wayBack : undefined)
    } finally {
      ticking.delete(todo.id)
    }
  }

  /** False when it failed, which the user has been told. */
  async function save<Input extends Pick<TodoInput, 'title'>>(
    input: Input,
    send: (input: Input) => Promise<Todo> = (todo) => todosApi.create(todo, todos.value),
  ) {
    try {
      // A reload that place starts isn't waited for, so true means that the answer came, not that
      // the list is fresh.
      place(await send(input))
      return true
    } catch (failure) {
      toastError(failure)
      return false
    }
  }

  watch(
    status,
    () => {
      // Emptied first, because load puts the kept copy only into an empty list.
      todos.value = []
      offline.value = false
      return load()
    },
    { immediate: true },
  )
  onOvertaken(load)
  watch(pendingNoteOps, (waiting) => (waiting === 0 ? load() : undefined))

  return { todos, loading, offline, error, ticking, load, toggle, save }
}

/**
 * Without a due date '9' is compared, which sorts behind a date such as 2099-01-25, so undated
 * ones come last.
 */
const soonestFirst = (one: Todo, other: Todo) => (one.dueDate ?? '9').localeCompare(other.dueDate ?? '9')

/** Ticked or reopened on this device, which the server has yet to hear of. Of a recurring one, only that turn. */
const isTickOf = (op: NoteOp, { id, status, dueDate }: Todo) =>
  op.kind === 'todo' &&
  op.todoId === id &&
  op.body.status !== status &&
  (!op.turn?.recurrence || op.turn.dueDate === dueDate)
