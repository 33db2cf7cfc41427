import { todayIso } from '@vandrel/shared'
import { computed, onScopeDispose, shallowRef } from 'vue'

const TICK_MS = 60_000

/** The time, to the minute, and the day, for what stays on the screen while they change. */
export function useNow() {
  const now = shallowRef(new Date())
  const tick = () => (now.value = new Date())

  const timer = setInterval(tick, TICK_MS)
  document.addEventListener('visibilitychange', tick) // timers sleep with the device
  onScopeDispose(() => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', tick)
  })

  return { now, today: computed(() => todayIso(now.value)) }
}
