import { onScopeDispose, watch } from 'vue'
import { useCanvas } from '@/stores/shell/useCanvas'

/** How many things lay on the canvas when the browser came to this entry of its history. */
const stepsHere = () => Number(window.history.state?.canvasSteps ?? 0)
const stateWith = (canvasSteps: number) => ({ ...window.history.state, canvasSteps })

/**
 * While the canvas covers the chat, each thing on it is a step in the browser's history: the way back takes it away
 * instead of leaving the conversation.
 */
export function useCanvasSteps(coversChat: () => boolean) {
  const canvas = useCanvas()

  watch(
    () => (coversChat() ? canvas.depth : 0),
    (depth, former) => {
      // Closed by something else than a step back, such as another conversation: what was left is no step any more.
      if (former && depth < stepsHere()) window.history.replaceState(stateWith(depth), '')
      while (depth > stepsHere()) window.history.pushState(stateWith(stepsHere() + 1), '')
    },
    { immediate: true },
  )

  const follow = () => {
    while (coversChat() && canvas.depth > stepsHere()) canvas.back()
  }
  window.addEventListener('popstate', follow)
  onScopeDispose(() => window.removeEventListener('popstate', follow))
}

/** Closes the canvas, and takes its steps out of the way back. */
export function closeCanvasSteps() {
  const steps = stepsHere()
  if (steps) window.history.go(-steps)
  else useCanvas().close()
}

export function backOnCanvas() {
  if (stepsHere()) window.history.back()
  else useCanvas().back()
}
