/*
 * Keeps the one item that stands on the canvas and the items that stood there before it. The state
 * lives in the module, so all callers of `useCanvas` share it and change it only through its
 * functions. The end of a session empties both.
 */
import { computed, readonly, shallowReactive } from 'vue'
import { onSessionEnd } from '@/api/session'

/** What can stand on the canvas: one thing, large, beside or over the thread. */
export type CanvasItem =
  | { kind: 'document'; documentId: string; page?: number; focusField?: string }
  | { kind: 'draft'; editorDocId: string }
  | { kind: 'form'; formId?: string; schema?: { title?: string }; prefill?: Record<string, unknown> }
  | { kind: 'folder'; folderId: string }
  | { kind: 'workflow'; name: string; definition: unknown; explanation: string }
  | { kind: 'mail'; messageId: string }
  | { kind: 'card'; card: { id: string; kind: string }; title?: string }

const HISTORY_MAX = 10

const canvas = shallowReactive<{ current: CanvasItem | null; history: CanvasItem[] }>({
  current: null,
  history: [],
})

function open(item: CanvasItem) {
  const { current } = canvas
  if (current && JSON.stringify(current) === JSON.stringify(item)) return
  // Keeps the ten latest. A new array is assigned because `shallowReactive` doesn't notice a push
  // into the old one.
  if (current) canvas.history = [...canvas.history, current].slice(-HISTORY_MAX)
  canvas.current = item
}

function close() {
  canvas.current = null
  canvas.history = []
}

onSessionEnd(close)

function back() {
  // With no history left, going back closes the canvas.
  canvas.current = canvas.history.at(-1) ?? null
  canvas.history = canvas.history.slice(0, -1)
}

const isOpen = computed(() => canvas.current !== null)
const canGoBack = computed(() => canvas.history.length > 0)
const current = computed(() => canvas.current)

/** One canvas for the whole app: it survives navigation. */
export const useCanvas = () => readonly({ current, isOpen, canGoBack, open, close, back })
