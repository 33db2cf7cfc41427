import { ref } from 'vue'

/**
 * Makes a grid of buttons one stop of the tab key, inside which the arrows move. Each cell bears its number as
 * `data-cell`; the steps say by how much that number grows to the right and downwards.
 */
export function useGridFocus(steps: { right: number; down: number }, first: number) {
  const current = ref(first)
  const moves: Record<string, number> = {
    ArrowRight: steps.right,
    ArrowLeft: -steps.right,
    ArrowDown: steps.down,
    ArrowUp: -steps.down,
  }

  /** For the `keydown` of the element around the cells. */
  function moveFocus(event: KeyboardEvent) {
    const from = (event.target as HTMLElement).dataset.cell
    const move = moves[event.key]
    if (from === undefined || !move || event.altKey || event.metaKey) return
    event.preventDefault()
    const to = Number(from) + move
    const cell = (event.currentTarget as HTMLElement).querySelector<HTMLElement>(`[data-cell="${to}"]`)
    if (!cell) return
    current.value = to
    cell.focus()
  }

  const tabindexOf = (cell: number) => (cell === current.value ? 0 : -1)

  return { tabindexOf, moveFocus }
}
