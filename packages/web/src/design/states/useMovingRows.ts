import { onScopeDispose, ref, watch } from 'vue'
import { debounce } from '@/platform/debounce'

/** So long it takes to see what has come under the finger. */
const TO_READ_MS = 1000

/**
 * Whether rows have just moved, since one above them is gone or has come in. The list takes no press meanwhile: it would
 * approve or settle what nobody has read.
 */
export function useMovingRows(keys: () => readonly string[]) {
  const isMoving = ref(false)
  const rest = debounce(() => (isMoving.value = false), TO_READ_MS)
  onScopeDispose(rest.cancel)
  watch(keys, (now, before) => {
    const hasMoved = before.some((key, at) => key !== now[at])
    if (now.length === 0 || !hasMoved) return
    isMoving.value = true
    rest()
  })
  return isMoving
}
