/*
 * Holds the current state of one custom card and changes it by refreshing or pinning through the
 * API. Both go through `change`, which lets one operation run at a time, reports a failure as a
 * toast and leaves the card as it was.
 */
import type { CustomCardData } from '@vandrel/shared/wire/customCards'
import { ref, shallowRef, watch } from 'vue'
import { customCardApi } from '@/api/tables/customCardApi'
import { toastError, useToast } from '@/stores/toasts'

/** A custom card as it stands after refreshing, pinning and unpinning, of which one runs at a time. */
export function useCustomCard(given: () => CustomCardData, onUnpinned: (tileId: string) => void) {
  const card = shallowRef(given())
  // A newly given card replaces the local state, including what a refresh brought.
  watch(given, (next) => (card.value = next))

  const operation = ref<'refresh' | 'pin' | null>(null)

  async function change(name: 'refresh' | 'pin', work: (before: CustomCardData) => Promise<CustomCardData>) {
    // Set before the first await, `operation` makes a second press return without effect.
    if (operation.value) return
    operation.value = name
    const before = card.value
    try {
      const after = await work(before)
      if (card.value.id === before.id) card.value = after // else another card has taken this place meanwhile
    } catch (failure) {
      toastError(failure)
    } finally {
      operation.value = null
    }
  }

  const refresh = () =>
    change('refresh', async ({ id, spec, tileId }) => {
      const answer = await customCardApi.run(spec)
      // Keeps the old id, which `change` compares afterwards, and the tile id, so a pinned card
      // stays pinned.
      return { ...answer.card, id, ...(tileId && { tileId }) }
    })

  const togglePin = () =>
    change('pin', async ({ tileId, ...loose }) => {
      if (!tileId) {
        const tile = await customCardApi.pin(loose.spec)
        useToast().success('Liegt jetzt auf „Heute“ und rechnet sich dort jedes Mal neu.')
        return { ...loose, tileId: tile.id }
      }
      // If this rejects, the lines below are skipped and the card keeps its tile id.
      await customCardApi.unpin(tileId)
      onUnpinned(tileId)
      useToast().success('Von „Heute“ gelöst.')
      return loose
    })

  return { card, operation, refresh, togglePin }
}
