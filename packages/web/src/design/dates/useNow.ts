import { todayIso } from '@vandrel/shared'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'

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

/** The day in a field that begins with today's: the next morning it is that day, unless the user has chosen another. */
export function useTodayField() {
  const { today } = useNow()
  const day = ref<string | null>(today.value)
  watch(today, (now, former) => {
    if (day.value === former) day.value = now
  })
  return day
}
