import { landlordApi } from '@/api/tables/landlordApi'
import { useLastYearField } from '@/design/dates/useNow'
import { useReckoning } from '../useReckoning'

/** The tax year that is asked for, and the answer. It outlives its tab. */
export function useIncomeYear() {
  const year = useLastYearField()
  const {
    answer: summary,
    busy,
    calculate: show,
  } = useReckoning(
    () => year.value,
    () => landlordApi.income(year.value.trim()),
  )
  return { year, summary, busy, show }
}
