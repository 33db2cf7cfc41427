import type { Card, FormTemplate } from '@vandrel/shared'
import { shallowReactive } from 'vue'
import { path } from '@/api/path'
import { onSessionEnd } from '@/api/session'

/** What can stand on the canvas: one thing, large, beside or over the thread. */
export type CanvasItem =
  | { kind: 'document'; documentId: string; page?: number; focusField?: string }
  | { kind: 'draft'; editorDocId: string }
  | {
      kind: 'form'
      formId?: string
      schema?: FormTemplate
      prefill?: Record<string, unknown>
      /** The card that it was enlarged from. */
      cardId?: string
    }
  | { kind: 'folder'; folderId: string }
  | { kind: 'workflow'; name: string; definition: unknown; explanation: string }
  | { kind: 'mail'; messageId: string }
  | { kind: 'card'; card: Card; title?: string }

/** In a narrower window the canvas covers the thread. */
export const CANVAS_BESIDE_MIN_WIDTH = 1100

const HISTORY_MAX = 10

const PLAIN_TITLES = { document: 'Dokument', draft: 'Entwurf', folder: 'Ordner', mail: 'Mail' }

export function canvasTitle(item: CanvasItem): string {
  switch (item.kind) {
    case 'form':
      return item.schema?.title || 'Formular'
    case 'workflow':
      return item.name || 'Ablauf'
    case 'card':
      return item.title || (typeof item.card.title === 'string' && item.card.title) || 'Karte'
    default:
      return PLAIN_TITLES[item.kind]
  }
}

/** The screen that shows the same thing as a whole page, where there is one. */
export function canvasRoute(item: CanvasItem): string | null {
  switch (item.kind) {
    case 'document':
      return path`/dokument/${item.documentId}`
    case 'draft':
      return path`/dokumente/${item.editorDocId}`
    case 'form':
      if (!item.formId) return null
      // So that the card doesn't offer it once more.
      return (
        path`/formulare/${item.formId}` + (item.cardId ? `?cardId=${encodeURIComponent(item.cardId)}` : '')
      )
    case 'folder':
      return `/ablage?folder=${encodeURIComponent(item.folderId)}`
    case 'workflow':
      return '/ablaeufe'
    case 'mail':
      return `/postfach?mail=${encodeURIComponent(item.messageId)}`
    case 'card':
      return null
  }
}

const shown = shallowReactive<{ current: CanvasItem | null; history: CanvasItem[] }>({
  current: null,
  history: [],
})

export function openCanvas(item: CanvasItem) {
  const { current } = shown
  if (current && JSON.stringify(current) === JSON.stringify(item)) return
  if (current) shown.history = [...shown.history, current].slice(-HISTORY_MAX)
  shown.current = item
}

export function closeCanvas() {
  shown.current = null
  shown.history = []
}

onSessionEnd(closeCanvas)

const canvas = {
  get current() {
    return shown.current
  },
  get isOpen() {
    return shown.current !== null
  },
  /** How many steps back it takes until the canvas is closed. */
  get depth() {
    return shown.current ? shown.history.length + 1 : 0
  },
  get canGoBack() {
    return shown.history.length > 0
  },
  open: openCanvas,
  close: closeCanvas,
  back() {
    shown.current = shown.history.at(-1) ?? null
    shown.history = shown.history.slice(0, -1)
  },
}

/** Takes cards away whose answer was withdrawn, also from the way back. */
export function dropCards(cards: readonly Card[]) {
  const stays = (item: CanvasItem | null) =>
    item?.kind !== 'card' || !cards.some(({ id }) => id === item.card.id)
  shown.history = shown.history.filter(stays)
  if (!stays(shown.current)) canvas.back()
}

/** One canvas for the whole app: it survives navigation. */
export const useCanvas = () => canvas
