import { onScopeDispose, readonly, ref } from 'vue'
import { CANVAS_BESIDE_MIN_WIDTH } from '@/stores/shell/useCanvas'

/** Whether the window is wide enough for the canvas to stand beside the thread. */
export function useRoomBeside() {
  const wide = window.matchMedia?.(`(min-width: ${CANVAS_BESIDE_MIN_WIDTH}px)`)
  const hasRoom = ref(wide?.matches ?? false)
  const follow = () => (hasRoom.value = wide.matches)
  wide?.addEventListener('change', follow)
  onScopeDispose(() => wide?.removeEventListener('change', follow))
  return readonly(hasRoom)
}
