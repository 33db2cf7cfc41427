import { nextTick, ref } from 'vue'
import { altArrowTarget } from './reorder'

/** Lets the entries of one list be moved by dragging, or with Alt and an arrow key. */
export function useReordering(ids: () => string[], move: (moved: string, target: string) => void) {
  const dragged = ref<string | null>(null)
  const hovered = ref<string | null>(null)

  function forget() {
    dragged.value = hovered.value = null
  }

  /** The attributes and listeners of one entry. */
  return (id: string) => ({
    draggable: true,
    class: { 'is-dragged': dragged.value === id, 'is-target': hovered.value === id && dragged.value !== id },
    onDragstart(event: DragEvent) {
      dragged.value = id
      event.dataTransfer?.setData('application/x-note-entry', id) // some browsers drag nothing without data
    },
    onDragover(event: DragEvent) {
      if (!dragged.value) return
      event.preventDefault()
      hovered.value = id
    },
    onDragleave: () => (hovered.value = null),
    onDrop(event: DragEvent) {
      if (!dragged.value) return
      event.preventDefault()
      if (dragged.value !== id) move(dragged.value, id)
      forget()
    },
    onDragend: forget,
    async onKeydown(event: KeyboardEvent) {
      if (event.altKey && (event.key === 'ArrowUp' || event.key === 'ArrowDown')) event.preventDefault()
      const target = altArrowTarget(event, ids(), id)
      if (!target) return
      const focused = event.target as HTMLElement
      move(id, target)
      await nextTick()
      focused.focus() // an element that is moved in the page loses the focus
    },
  })
}
