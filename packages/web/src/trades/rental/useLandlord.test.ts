/*
 * Runs useLandlord through two loads with mocked lists and checks which suggestions stay ticked
 * between them.
 */
import type { RentSuggestion } from '@vandrel/shared/wire/rental'
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { landlordApi } from '@/api/tables/landlordApi'
import { useLandlord } from './useLandlord'

const rent = (id: string, confidence = 0.9) => ({ id, confidence }) as RentSuggestion

it('ticks a safe rent when it comes, but none that was left out, or that may be booked already', async () => {
  vi.spyOn(landlordApi, 'contracts').mockResolvedValue({ items: [] })
  vi.spyOn(landlordApi, 'openRents').mockResolvedValue({ items: [] })
  const suggestions = vi.spyOn(landlordApi, 'suggestions')
  suggestions.mockResolvedValue({ items: [rent('Aksoy'), rent('Kurz'), rent('Wolf'), rent('Blum', 0.7)] })
  // The composable starts its first load by itself; the scope gives its watcher an owner outside a
  // component.
  const { picked, reload } = effectScope().run(useLandlord)!
  await flushPromises()
  expect(picked.value).toEqual(['Aksoy', 'Kurz', 'Wolf'])

  picked.value = ['Aksoy', 'Wolf']
  suggestions.mockResolvedValue({ items: [rent('Aksoy'), rent('Kurz'), rent('Wolf', 0.7), rent('Stern')] })
  await reload()
  await flushPromises()
  // Kurz was unticked and is as safe as before, so it stays out. Wolf fell to 0.7 and loses its
  // tick, while Stern is new and safe.
  expect(picked.value).toEqual(['Aksoy', 'Stern'])
})
