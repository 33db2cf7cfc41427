import type { RentSuggestion } from '@vandrel/shared/wire/rental'
import { computed, ref, watch } from 'vue'
import { errorMessage, isApiError, isPackNotSetUp } from '@/api/errors'
import { landlordApi } from '@/api/tables/landlordApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { toastError } from '@/stores/toasts'

/** From here on a proposal is safe enough to arrive ticked. */
const SAFE = 0.8
const isSafe = ({ confidence }: RentSuggestion) => confidence >= SAFE

/** What a landlord has let, and who has paid. */
export function useLandlord() {
  const lists = useAsyncLoad(
    async (signal) => {
      const [contracts, openRents, suggestions] = await Promise.all([
        landlordApi.contracts(signal),
        landlordApi.openRents(signal),
        landlordApi.suggestions(signal),
      ])
      return { contracts: contracts.items, openRents: openRents.items, suggestions: suggestions.items }
    },
    { immediate: false },
  )
  const picked = ref<string[]>([])
  // What was left out stays so, or the next press would book it. What has become doubtful by now isn't taken on trust.
  watch(
    () => lists.data.value?.suggestions ?? [],
    (now, before) => {
      const known = new Map(before.map((rent) => [rent.id, isSafe(rent)]))
      const isPicked = (rent: RentSuggestion) =>
        known.get(rent.id) === isSafe(rent) ? picked.value.includes(rent.id) : isSafe(rent)
      picked.value = now.filter(isPicked).map(({ id }) => id)
    },
  )

  const houses = computed(() => [...new Set(lists.data.value?.contracts.map(({ objekt }) => objekt))])
  const isPackMissing = computed(() => isPackNotSetUp(lists.error.value))
  /** Why this person may not see any of it. */
  const refusal = computed(() => {
    const failure = lists.error.value
    return isPackMissing.value || (isApiError(failure) && failure.status === 403)
      ? errorMessage(failure)
      : null
  })

  async function reload() {
    const answer = await lists.reload()
    if (!answer && lists.data.value && lists.error.value && refusal.value === null)
      toastError(lists.error.value)
  }
  void reload()

  return { lists: lists.data, error: lists.error, picked, refusal, isPackMissing, houses, reload }
}
