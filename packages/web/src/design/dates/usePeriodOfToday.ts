import { ref, watch } from 'vue'
import { useNow } from './useNow'

/**
 * The period that a form begins with, by the day: in a tab left open it goes on with the days, unless the user has chosen
 * one of its ends, or has begun to enter what belongs to it.
 */
export function usePeriodOfToday(
  periodOn: (day: string) => Record<'from' | 'to', string>,
  isBegun: () => boolean,
) {
  const { today } = useNow()
  let offered = periodOn(today.value)
  const from = ref<string | null>(offered.from)
  const to = ref<string | null>(offered.to)
  watch(today, (day) => {
    if (isBegun()) return // once that is saved, the next day takes the period on
    const isUntouched = from.value === offered.from && to.value === offered.to
    offered = periodOn(day)
    if (isUntouched) ({ from: from.value, to: to.value } = offered)
  })
  return { from, to }
}
