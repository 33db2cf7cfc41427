import type { OpenRent, RentalContract, RentSuggestion } from '@vandrel/shared/wire/rental'
import { computed, ref, shallowRef } from 'vue'
import { isAbortError, isApiError, isKnownFailure } from '@/api/errors'
import { landlordApi } from '@/api/tables/landlordApi'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { toastError } from '@/stores/toasts'

/** From here on a proposal is safe enough to arrive ticked. */
const SAFE = 0.8

/** What a landlord has let, and who has paid. */
export function useLandlord() {
  const contracts = shallowRef<readonly RentalContract[]>([])
  const openRents = shallowRef<readonly OpenRent[]>([])
  const suggestions = shallowRef<readonly RentSuggestion[]>([])
  const picked = ref<string[]>([])
  /** Why this person may not see any of it. */
  const refusal = ref<string | null>(null)

  const houses = computed(() => [...new Set(contracts.value.map(({ objekt }) => objekt))])

  const runs = latest()

  async function reload() {
    const run = runs.start()
    try {
      const [known, open, found] = await Promise.all([
        landlordApi.contracts(run.signal),
        landlordApi.openRents(run.signal),
        landlordApi.suggestions(run.signal),
      ])
      if (!run.isCurrent()) return
      contracts.value = known.items
      openRents.value = open.items
      suggestions.value = found.items
      picked.value = found.items.filter(({ confidence }) => confidence >= SAFE).map(({ id }) => id)
    } catch (failure) {
      if (!run.isCurrent() || isAbortError(failure)) return
      if (isApiError(failure) && [403, 404].includes(failure.status)) refusal.value = failure.message
      else toastError(failure)
      reportUnless(failure, isKnownFailure)
    }
  }

  return { contracts, openRents, suggestions, picked, refusal, houses, reload }
}
