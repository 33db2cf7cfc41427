import { watch } from 'vue'
import { landlordApi } from '@/api/tables/landlordApi'
import { useLastYearField } from '@/design/dates/useNow'
import { useReckoning } from '../useReckoning'

/** The tax year that is asked for, and the answer. It outlives its tab. */
export function useIncomeYear(isShown: () => boolean) {
  const year = useLastYearField()
  const {
    answer: summary,
    busy,
    calculate: show,
  } = useReckoning(
    () => year.value,
    () => landlordApi.income(year.value.trim()),
  )
  // Rents that were taken over in another tab count, too.
  watch(isShown, (isNow) => {
    if (!isNow || !summary.value) return
    summary.value = null
    void show()
  })
  return { year, summary, busy, show }
}
