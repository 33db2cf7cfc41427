import { todayIso } from '@vandrel/shared'
import { computed, onScopeDispose, shallowRef, watch } from 'vue'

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

/**
 * What a field begins with, by the day: in a tab left open it goes on with the days, unless the user has chosen another,
 * or has begun to enter what belongs to it.
 */
export function useFieldOfToday<Value extends string | number | null>(
  valueOn: (day: string) => Value,
  isBegun = () => false,
) {
  const { today } = useNow()
  let offered = valueOn(today.value)
  const value = shallowRef(offered)
  watch(today, (day) => {
    if (isBegun()) return // once that is saved, the next day takes the field on
    if (value.value === offered) value.value = valueOn(day)
    offered = valueOn(day)
  })
  return value
}

export const useTodayField = () => useFieldOfToday<string | null>((day) => day)

export const useLastYearField = () => useFieldOfToday((day) => String(Number(day.slice(0, 4)) - 1))
