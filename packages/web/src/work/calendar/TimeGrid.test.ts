/*
 * Checks where the time grid scrolls to by itself, and that it stops doing so once somebody has
 * scrolled.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { entryOf } from '@/testing/calendar'
import TimeGrid from './TimeGrid.vue'

it('opens at an early appointment that loads late, and stays where somebody has scrolled it', async () => {
  const grid = mount(TimeGrid, {
    props: { days: ['2021-03-03'], items: [] },
    global: { plugins: [iconPlugin] },
  })
  const load = (time: string) =>
    grid.setProps({ items: [entryOf('Schlüssel abholen', `2021-03-03T${time}`)] })
  // One hour is 52 high: 08:00 lies at 104 and 07:00 at 52.
  expect(grid.element.scrollTop).toBe(104) // 08:00

  await load('07:00')
  expect(grid.element.scrollTop).toBe(52)

  grid.element.scrollTop = 300
  // An even earlier appointment would pull the grid up if nobody had scrolled.
  await load('06:30')
  expect(grid.element.scrollTop).toBe(300)
})
