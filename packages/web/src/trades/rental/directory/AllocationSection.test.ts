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
    return card.findAll('input').filter(({ element }) => element.value.endsWith('2025'))
  }
  const [untouched, chosen, begun] = [openCard(), openCard(), openCard()]
  await chosen[1]!.setValue('30.06.2025')
  await chosen[1]!.trigger('blur')

  await vi.advanceTimersByTimeAsync(16 * 3_600_000)
  const shown = (fields: typeof chosen) => fields.map(({ element }) => element.value)
  expect(shown(untouched)).toEqual(['01.01.2026', '31.12.2026'])
  expect(shown(chosen)).toEqual(['01.01.2025', '30.06.2025'])
})
