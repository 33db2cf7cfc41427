import { getSchema } from '@tiptap/core'
import type { EditorProps } from '@tiptap/pm/view'
import { Editor } from '@tiptap/vue-3'
import { docPlainText, type RichTextNode } from '@vandrel/shared'
import type { FullNote, NoteSave, Todo } from '@vandrel/shared/wire/notes'
import { computed, onUnmounted, ref, watch } from 'vue'
import { isApiError, isRecordGone } from '@/api/errors'
import { poll } from '@/api/poll'
import { notesApi } from '@/api/tables/notesApi'
import { undoBy } from '@/design/feedback/undoBy'
import { isSameValue } from '@/platform/changedFields'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { onAppResume } from '@/platform/network'
import { useToast } from '@/stores/toasts'
import { stepsBetween } from '@/work/editor/model/stepsBetween'
import { pageHandlers } from '@/work/editor/pane/pageInput'
import { rememberPage } from '../sync/loadThroughCache'
import { turnBackOp, type NoteOp } from '../sync/noteOps'
import { withTodo } from '../todos/todoLabels'
import { noteExtensions } from './noteExtensions'
import { missingIn } from './ownLines'
import { readableContent } from './readableContent'
import { changedTodoStates, todoStates, writeTaskItem } from './taskItems'
import { NOTE_SAVE_DELAY_MS, useNoteSaver, type NoteChange } from './useNoteSaver'

/** Another device or a colleague may write on an open page; what is typed on an old state displaces theirs. */
const REFRESH_MS = 10_000

const DISPLACED =
  'Diese Seite wurde gleichzeitig auch woanders geändert. Dein Stand liegt im Verlauf – es geht nichts verloren.'

interface NoteTextOptions {
  userId: string
  note: () => FullNote
  onChanged: (change: NoteChange) => void
  onEdited: () => void
  /** The page was saved elsewhere, and should be shown as it is now. */
  onNewer: (page: FullNote) => void
  /** It was deleted for good, or is no longer shared with the user. */
  onGone: () => void
  handleKeyDown: EditorProps['handleKeyDown']
}

/** The rich text of a page, kept in step with the server and with the to-dos that stand in it. */
export function useNoteText({
  userId,
  note,
  onChanged,
  onEdited,
  onNewer,
  onGone,
  handleKeyDown,
}: NoteTextOptions) {
  const extensions = noteExtensions()
  const first = readableContent(note().content, getSchema(extensions))
  const isWhole = ref(first.isWhole)
  const canWrite = computed(() => note().canWrite && isWhole.value)

  const editor: Editor = new Editor({
    extensions,
    content: first.content,
    editable: canWrite.value,
    editorProps: {
      handleKeyDown,
      handlePaste: pageHandlers(() => editor).handlePaste,
      scrollMargin: { top: 130, bottom: 80, left: 0, right: 0 }, // clear of the bars that stay on screen
      attributes: {
        class: 'ed-prose note-prose',
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': 'Inhalt der Notiz',
        spellcheck: 'true',
        lang: 'de',
      },
    },
  })
  onUnmounted(() => editor.destroy())
  watch(canWrite, (editable) => editor.setEditable(editable, false))

  const saver = useNoteSaver({
    userId,
    note: note(),
    content: () => editor.getJSON() as RichTextNode,
    onChanged,
    onEdited,
  })

  let seenTodos = todoStates(editor.state.doc)

  editor.on('update', () => {
    if (!canWrite.value) return
    saver.scheduleSave()
    const before = seenTodos
    seenTodos = todoStates(editor.state.doc)
    for (const [id, checked] of changedTodoStates(before, seenTodos)) sendTick(id, checked)
  })

  function sendTick(todoId: string, checked: boolean) {
    const todo = saver.todos.find(({ id }) => id === todoId)
    if (!todo) return saver.scheduleSave(true) // a new line, whose tick goes with the text
    const { title, dueDate, recurrence } = todo
    const body = { status: checked ? ('done' as const) : ('open' as const) }
    const send = (op: NoteOp) => saver.enqueue(op).then(() => refreshing.start(NOTE_SAVE_DELAY_MS))
    void send({ kind: 'todo', todoId, title, body, turn: { dueDate, recurrence } })
    if (!checked || !recurrence) return listTodo({ ...todo, ...body })
    // It opens again on its next day. Left ticked, every later save would move it on once more.
    writeSilently(todoId, { checked: false })
    useToast().success(
      `Erledigt – „${todo.title}“ kommt wieder.`,
      undoBy(() => send(turnBackOp(todo))),
    )
  }

  function writeSilently(todoId: string, change: { checked: boolean; text?: string }) {
    seenTodos.delete(todoId) // so that it doesn't count as the user's tick
    writeTaskItem(editor, todoId, change)
    seenTodos = todoStates(editor.state.doc)
  }

  function showContent(stored: unknown) {
    const readable = readableContent(stored, editor.schema)
    isWhole.value = readable.isWhole
    const { doc, tr } = editor.state
    // The transaction's `replace` makes a slice fit, and once put a whole page into a table's cell.
    const steps = stepsBetween(doc, editor.schema.nodeFromJSON(readable.content))
    for (const step of steps.reverse()) tr.step(step)
    if (tr.docChanged) editor.view.dispatch(tr.setMeta('addToHistory', false).setMeta('preventUpdate', true))
    seenTodos = todoStates(editor.state.doc)
  }

  function show(page: FullNote) {
    showContent(page.content)
    saver.startFrom(page)
  }

  const reloads = latest()

  watch(note, (page) => {
    reloads.cancel()
    void saver.flush()
    show(page)
  })

  function listTodo(todo: Todo) {
    saver.todos = withTodo(saver.todos, todo)
    onChanged({ id: note().id, openTodos: saver.todos.filter(({ status }) => status === 'open').length })
  }

  /** Takes a to-do that the server has changed, and what that has changed in the text. */
  async function takeTodo(todo: Todo, before: Todo) {
    if (editor.isDestroyed) return
    listTodo(todo)
    const isRenamed = todo.title !== before.title
    if (!isRenamed && todo.status === before.status) return

    const run = reloads.start()
    const isUntouched = saver.watchEdits()
    const page =
      (await saver.isAllSent()) && (await notesApi.get(note().id, run.signal).catch(ignoring(isApiError)))
    if (editor.isDestroyed) return
    if (page && run.isCurrent() && isUntouched()) {
      show(page)
      void rememberPage(userId, page)
    } else {
      // What was typed must stay; and without this, its save would take the change back.
      writeSilently(todo.id, { checked: todo.status === 'done', text: isRenamed ? todo.title : undefined })
    }
  }

  /** Our own save may have brought the version in which somebody had ticked or reworded a to-do. */
  function hasOtherTodos(stored: unknown) {
    const { content } = readableContent(stored, editor.schema)
    const ticks = todoStates(editor.schema.nodeFromJSON(content))
    return (
      changedTodoStates(todoStates(editor.state.doc), ticks).length > 0 ||
      docPlainText(content) !== docPlainText(editor.getJSON())
    )
  }

  /** The page as somebody has saved it elsewhere; nothing while something of this one waits. */
  async function loadNewer(signal: AbortSignal) {
    const isUntouched = saver.watchEdits()
    if (!(await saver.isAllSent())) return undefined
    const page = await notesApi.get(note().id, signal).catch((failure: unknown) => {
      if (isRecordGone(failure)) onGone()
      return ignoring(isApiError)(failure)
    })
    if (page?.id !== note().id) return undefined
    // A colleague may have put the page into the trash, or back, while it is written on here.
    if (page.deletedAt !== note().deletedAt) onChanged({ id: page.id, deletedAt: page.deletedAt })
    const isNewer =
      page.version > saver.version ||
      (page.version === saver.version &&
        (hasOtherTodos(page.content) || !isSameValue(page.todos, saver.todos))) // one that recurs has its next day
    if (!(await saver.isAllSent()) || !isUntouched()) return undefined
    if (!isNewer) {
      // From now on, a line that a colleague's text lacks was taken out there.
      if (page.version === saver.version) saver.startFrom(page)
      return undefined
    }
    // A phone's keyboard is still at a word: changed under its hands, it would be written twice.
    return editor.view.composing ? undefined : page
  }

  /** Somebody who wrote at the same time may have saved over `ownLines` unseen: they would vanish without a word. */
  async function tellIfDisplaced(ownLines: string[], since: string, page: FullNote, signal: AbortSignal) {
    const missing = missingIn(page, ownLines)
    if (missing.length === 0) return
    for (const { id, reason, createdAt } of await notesApi.versions(page.id, signal)) {
      if (reason !== 'conflict' || createdAt <= since) continue
      const displaced = await notesApi.version(page.id, id, signal)
      if (missingIn(displaced, missing).length < missing.length) return void useToast().info(DISPLACED)
    }
  }

  const refreshing = poll(
    async (signal) => {
      const page = document.visibilityState === 'visible' && (await loadNewer(signal))
      if (page) {
        const { ownLines, updatedAt } = saver
        onNewer(page)
        await tellIfDisplaced(ownLines, updatedAt, page, signal).catch(ignoring(isApiError))
      }
      return REFRESH_MS
    },
    { immediate: false },
  )
  refreshing.start(REFRESH_MS)
  onUnmounted(onAppResume(refreshing.start))

  /** Goes on from a text that was to be saved, as if it had stood here all the time: the page's own is a conflict. */
  function replaceText({ title, content, baseVersion }: NoteSave) {
    void saver.flush()
    saver.lastText = { title, content }
    saver.version = baseVersion
    saver.title = title
    showContent(content)
    saver.scheduleSave(true)
  }

  return { editor, saver, canWrite, isWhole, takeTodo, replaceText }
}
