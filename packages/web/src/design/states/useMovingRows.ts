import { onScopeDispose, ref, watch } from 'vue'
import { debounce } from '@/platform/debounce'

/** So long it takes to see what has come under the finger. */
const TO_READ_MS = 1000

/**
 * Whether a list has just closed up over a row that is gone. It takes no press meanwhile: a second one on the same spot
 * would approve or settle what nobody has read.
 */
export function useMovingRows(keys: () => readonly string[]) {
  const isMoving = ref(false)
  const rest = debounce(() => (isMoving.value = false), TO_READ_MS)
  onScopeDispose(rest.cancel)
  watch(keys, (now, before) => {
    const rows = new Set(now)
    if (now.length === 0 || before.every((key) => rows.has(key))) return
    isMoving.value = true
    rest()
  })
  return isMoving
}
