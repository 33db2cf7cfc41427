import type { Editor } from '@tiptap/core'
import type { Rect } from '@/design/overlays/placeFloating'

const FALLBACK_LEFT_OF_MIDDLE_PX = 150
const FALLBACK_TOP_PX = 72

/** The rectangle on the screen from one place in the text to another; null when either has none. */
export function rectOfRange({ view }: Editor, from: number, to = from): Rect | null {
  if (to > view.state.doc.content.size) return null
  const [start, end] = [view.coordsAtPos(from), view.coordsAtPos(to, from === to ? 1 : -1)]
  if ([start, end].some(({ right, bottom }) => right === 0 && bottom === 0)) return null
  const left = Math.min(start.left, end.left)
  const top = Math.min(start.top, end.top)
  return {
    left,
    top,
    width: Math.max(start.right, end.right) - left,
    height: Math.max(start.bottom, end.bottom) - top,
  }
}

/** Where a part stands whose place in the text can't be measured. */
export function fallbackPoint(host: HTMLElement | null | undefined) {
  const box = host?.getBoundingClientRect()
  return box && { x: box.left + box.width / 2 - FALLBACK_LEFT_OF_MIDDLE_PX, y: box.top + FALLBACK_TOP_PX }
}
