/*
 * Mounts the table with one line and checks that quantities in tonnes keep three decimals, written
 * with a German comma, instead of being rounded.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import MeasuredTable from './MeasuredTable.vue'

it('shows a quantity with all the decimals that its amount was worked out with', () => {
  const steel = { description: 'Stahlträger', measured: 0.125, offered: 1.375, unit: 't', total: 100 }
  const cells = mount(MeasuredTable, { props: { lines: [steel] } }).findAll('td')
  expect(cells.slice(1, 3).map((cell) => cell.text())).toEqual(['0,125 t', '1,375 t'])
})
