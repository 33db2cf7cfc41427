/* Which marked text the toolbar is for, and where it stands. */

const EDGE = 8

export interface Size {
  width: number
  height: number
}

function isInMessage(node: Node | null, root: HTMLElement): boolean {
  const element = node instanceof Element ? node : node?.parentElement
  if (!element || !root.contains(element)) return false
  const isEditable = element.closest(
    'input, textarea, select, [contenteditable]:not([contenteditable="false"])',
  )
  return !isEditable && element.closest('article') !== null
}

/** The marked text and its place, when it begins and ends in messages of the thread. */
export function markedInThread(root: HTMLElement | null | undefined): { text: string; box: DOMRect } | null {
  const selection = document.getSelection()
  if (!root || !selection || selection.isCollapsed) return null
  if (!isInMessage(selection.anchorNode, root) || !isInMessage(selection.focusNode, root)) return null
  const text = selection.toString().trim()
  return text ? { text, box: selection.getRangeAt(0).getBoundingClientRect() } : null
}

/** Centred below the marked text; above it where there is no room; else at the window's lower edge. */
export function placeToolbar(
  marked: Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>,
  toolbar: Size,
  view: Size,
  gap: number,
): { left: number; top: number } {
  const centred = (marked.left + marked.right - toolbar.width) / 2
  const left = Math.max(EDGE, Math.min(centred, view.width - toolbar.width - EDGE))
  const lowest = view.height - toolbar.height - EDGE
  const below = marked.bottom + gap
  const above = marked.top - gap - toolbar.height
  if (below <= lowest) return { left, top: below }
  return { left, top: above >= EDGE ? above : Math.max(EDGE, lowest) }
}
