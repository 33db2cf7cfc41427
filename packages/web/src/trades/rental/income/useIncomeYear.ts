import type { RentalIncomeSummary } from '@vandrel/shared/wire/rental'
import { shallowRef, watch } from 'vue'
import { useLastYearField } from '@/design/dates/useNow'

/** The tax year that is asked for, and the answer. It outlives its tab. */
export function useIncomeYear() {
  const year = useLastYearField()
  const summary = shallowRef<RentalIncomeSummary | null>(null)
  watch(year, () => (summary.value = null)) // it doesn't say which year it is of
  return { year, summary }
}
