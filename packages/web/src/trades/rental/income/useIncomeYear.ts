import { todayIso } from '@vandrel/shared'
import type { RentalIncomeSummary } from '@vandrel/shared/wire/rental'
import { ref, shallowRef } from 'vue'

/** The tax year that is asked for, and the answer. It outlives its tab. */
export const useIncomeYear = () => ({
  year: ref(String(Number(todayIso().slice(0, 4)) - 1)),
  summary: shallowRef<RentalIncomeSummary | null>(null),
})
