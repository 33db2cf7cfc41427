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
  const first = periodOn(today.value)
  const from = ref<string | null>(first.from)
  const to = ref<string | null>(first.to)
  watch(today, (day, formerDay) => {
    const former = periodOn(formerDay)
    if (isBegun() || from.value !== former.from || to.value !== former.to) return
    ;({ from: from.value, to: to.value } = periodOn(day))
  })
  return { from, to }
}
