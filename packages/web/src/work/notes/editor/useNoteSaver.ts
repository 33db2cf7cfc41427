import type { RichTextNode } from '@vandrel/shared'
import type { FullNote, Todo } from '@vandrel/shared/wire/notes'
import { computed, onBeforeUnmount, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { currentTenantId } from '@/api/session'
import { addBeforeLogout } from '@/stores/account/beforeLogout'
import { useToast } from '@/stores/toasts'
import {
  isOpOfPage,
  isSameButTicks,
  isSameText,
  type NoteOp,
  type NoteText,
  type WrittenOn,
} from '../sync/noteOps'
import { flushNoteQueue, keepNoteOp, onNoteSaved, pendingNoteOps, waitingNoteOps } from '../sync/noteSync'
import { conflictNotice } from '../sync/sendNoteOp'
import { excerptOf } from '../sync/waitingChanges'
import { linesAdded, linesLeft } from './ownLines'

export const NOTE_SAVE_DELAY_MS = 900

/** What the lists of pages have to know of a save. */
export type NoteChange = Pick<FullNote, 'id'> &
  Partial<Pick<FullNote, 'title' | 'excerpt' | 'version' | 'openTodos' | 'deletedAt'>>

interface SaverOptions {
  userId: string
  note: FullNote
  content: () => RichTextNode
  onChanged: (change: NoteChange) => void
  onEdited: () => void
}

/** Brings what is typed on one page into the sync queue, and follows what the server makes of it. */
export function useNoteSaver({ userId, note, content, onChanged, onEdited }: SaverOptions) {
  // The last save may come after the user has gone over to another firm.
  const tenantId = currentTenantId()
  /** The page as the server last gave it, its text as the editor spells it. */
  const shown = shallowRef({ ...note, content: content() })
  const version = ref(note.version)
  const title = ref(note.title)
  const updatedAt = ref(note.updatedAt)
  const todos = shallowRef<Todo[]>(note.todos)
  /** The text as it was last queued or loaded. */
  const lastText = shallowRef<NoteText>(shown.value)
  /** What was written here and still stands on the page. */
  const ownLines = shallowRef<string[]>([])

  const timer = shallowRef<ReturnType<typeof setTimeout>>()
  const beingSent = ref(0)
  let beingKept = 0
  let edits = 0
  let isTextNeeded = false

  const state = computed(() => {
    if (timer.value || beingSent.value > 0) return 'saving'
    return pendingNoteOps.value > 0 ? 'offline' : 'saved'
  })

  async function enqueue(op: NoteOp, writtenOn?: WrittenOn) {
    beingSent.value += 1
    beingKept += 1
    try {
      await keepNoteOp(userId, op, tenantId, writtenOn).finally(() => (beingKept -= 1))
      await flushNoteQueue()
    } finally {
      beingSent.value -= 1
    }
  }

  /** Ticks of known to-dos go ahead on their own; a text that differs only in them is sent if it is needed. */
  function scheduleSave(isNeeded = false) {
    if (!shown.value.canWrite) return
    isTextNeeded ||= isNeeded
    edits += 1
    onEdited()
    clearTimeout(timer.value)
    timer.value = setTimeout(flush, NOTE_SAVE_DELAY_MS)
  }

  /** Saves at once what waits for its timer. */
  async function flush() {
    if (!timer.value) return
    clearTimeout(timer.value)
    timer.value = undefined
    const writtenOn = lastText.value
    const text = { title: title.value, content: content() }
    // It would displace what a colleague has written meanwhile.
    if (!isTextNeeded && isSameButTicks(text, writtenOn)) return
    isTextNeeded = false
    lastText.value = text
    ownLines.value = [...linesLeft(text, ownLines.value), ...linesAdded(text, writtenOn)]
    const body = { ...text, baseVersion: version.value }
    const { id, content: since } = shown.value
    const saving = enqueue({ kind: 'save', noteId: id, body }, { ...writtenOn, since })
    onChanged({ id, title: title.value, excerpt: excerptOf(text.content) })
    await saving
  }

  onNoteSaved((noteId, { note: saved, conflict }, text) => {
    if (noteId !== shown.value.id) return false
    // The version of a text from another window is not ours: our next save must meet it as a conflict.
    if (isSameText(text, lastText.value)) version.value = saved.version
    updatedAt.value = saved.updatedAt
    todos.value = saved.todos
    onChanged({ id: noteId, version: version.value, openTodos: saved.openTodos })
    if (conflict) useToast().info(conflictNotice('Diese Seite'))
    return true
  })

  /** Goes on from a page that the server has given, and that stands in the editor. */
  function startFrom(page: FullNote) {
    ownLines.value = page.id === shown.value.id ? linesLeft(page, ownLines.value) : []
    shown.value = { ...page, content: content() }
    version.value = page.version
    title.value = page.title
    updatedAt.value = page.updatedAt
    todos.value = page.todos
    lastText.value = shown.value
  }

  /** Whether nothing of this page waits, runs or is queued. */
  async function isAllSent() {
    const waiting = await waitingNoteOps(userId)
    return (
      !timer.value &&
      beingSent.value === 0 &&
      !waiting.some((op) => op.kind === 'todo' || isOpOfPage(op, shown.value.id))
    )
  }

  /** Gives a test whether nothing was typed since. */
  function watchEdits() {
    const seen = edits
    return () => seen === edits
  }

  // Phones end an app in the background without notice, and a closing window doesn't wait for the device's storage.
  function holdWindow(event: BeforeUnloadEvent) {
    if (timer.value || beingKept > 0) event.preventDefault()
    void flush()
  }
  const listening = new AbortController()
  window.addEventListener('beforeunload', holdWindow, listening)
  document.addEventListener('visibilitychange', flush, listening)
  onScopeDispose(() => listening.abort())
  onScopeDispose(addBeforeLogout(flush, { alsoBeforeSwitch: true }))
  onBeforeUnmount(flush)

  return reactive({
    shown,
    version,
    title,
    updatedAt,
    todos,
    lastText,
    ownLines,
    state,
    pending: computed(() => timer.value !== undefined),
    scheduleSave,
    flush,
    enqueue,
    startFrom,
    isAllSent,
    watchEdits,
  })
}
