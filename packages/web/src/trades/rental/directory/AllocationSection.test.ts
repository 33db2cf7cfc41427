/*
 * Keeps three cards open over New Year and checks which of them move on to the year that has just
 * ended. An untouched card follows the calendar, while one with a chosen period or a typed cost
 * keeps its dates.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import AllocationSection from './AllocationSection.vue'

afterEach(() => void vi.useRealTimers())

it('spreads the costs of the year that has just ended, also in a tab left open over New Year', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 17) })
  const openCard = () => {
    const card = mount(AllocationSection, {
      props: { groups: [] },
      global: { plugins: [iconPlugin], directives: { press: {} } },
    })
    return card.findAll('input')
  }
  // Picks the dates out of all inputs by their ending, such as ".2025", so amounts and empty
  // fields fall away.
  const period = (fields: ReturnType<typeof openCard>) =>
    fields.map(({ element }) => element.value).filter((text) => /\.20\d\d$/.test(text))
  const [untouched, chosen, begun] = [openCard(), openCard(), openCard()]
  const end = chosen.find(({ element }) => element.value === '31.12.2025')!
  await end.setValue('30.06.2025')
  await end.trigger('blur')
  await begun.find(({ element }) => element.inputMode === 'decimal')!.setValue('4812,50')

  // Sixteen hours after 17:00 on 31 December it is 09:00 on 1 January 2027, so the last full year
  // changes from 2025 to 2026.
  await vi.advanceTimersByTimeAsync(16 * 3_600_000)
  expect(period(untouched)).toEqual(['01.01.2026', '31.12.2026'])
  expect(period(chosen)).toEqual(['01.01.2025', '30.06.2025'])
  expect(period(begun)).toEqual(['01.01.2025', '31.12.2025']) // the costs typed there are those of that year
})
