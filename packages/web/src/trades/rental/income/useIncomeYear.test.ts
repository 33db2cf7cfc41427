/*
 * Checks that the yearly income is asked for again when its tab is shown again, and that a failed
 * request leaves no old sum behind.
 */
import type { RentalIncomeSummary } from '@vandrel/shared/wire/rental'
import { flushPromises } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { landlordApi } from '@/api/tables/landlordApi'
import { useIncomeYear } from './useIncomeYear'

it('adds up anew what was taken over in another tab, and shows no former sum without network', async () => {
  const summaryOf = (einnahmenCents: number) => ({ einnahmenCents }) as RentalIncomeSummary
  // The first two calls get 0 and 214400 cents, and later ones fail.
  vi.spyOn(landlordApi, 'income')
    .mockRejectedValue(new Error('Keine Verbindung.'))
    .mockResolvedValueOnce(summaryOf(0))
    .mockResolvedValueOnce(summaryOf(214_400))
  onTestFinished(() => void vi.restoreAllMocks())
  const isShown = ref(true)
  // The watcher inside needs a scope that can be stopped when the test is over.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { summary, show } = scope.run(() => useIncomeYear(() => isShown.value))!
  async function comeBack() {
    // Hides the tab and shows it again, with time after each change for the watcher and its
    // request.
    for (const isNow of [false, true]) {
      isShown.value = isNow
      await flushPromises()
    }
    return summary.value?.einnahmenCents
  }
  await show()
  expect(await comeBack()).toBe(214_400)
  // The former sum was cleared before the request that fails, so nothing is left to show.
  expect(await comeBack()).toBeUndefined()
})
