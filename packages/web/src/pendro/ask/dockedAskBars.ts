import { readonly, ref } from 'vue'

const DOCK_HEIGHT = '68px'
const count = ref(0)

/** How many ask bars stand at the screen's lower edge. The frame then needs no button of its own to the chat. */
export const dockedAskBars = readonly(count)

/** Counts a bar in, and lifts the toasts above it. Gives the function that takes it back. */
export function dockAskBar(): () => void {
  const { style } = document.documentElement
  count.value += 1
  style.setProperty('--dock-h', DOCK_HEIGHT)
  return () => {
    count.value = Math.max(0, count.value - 1)
    if (count.value === 0) style.removeProperty('--dock-h')
  }
}
