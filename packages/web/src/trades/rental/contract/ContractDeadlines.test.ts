/*
 * Checks that deadlines already loaded into the card disappear when the contract's end changes.
 */
import type { ContractDeadline, RentalContract } from '@vandrel/shared/wire/rental'
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { landlordApi } from '@/api/tables/landlordApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import ContractDeadlines from './ContractDeadlines.vue'

it('shows no deadlines of a former end of the tenancy', async () => {
  const due = { key: 'mietende', title: 'Mietende', dueDate: '2027-03-31', note: '' } as ContractDeadline
  vi.spyOn(landlordApi, 'deadlines').mockResolvedValue({ items: [due] })
  const contract = { id: 'c1', ende: '2027-03-31' } as RentalContract
  const card = mount(ContractDeadlines, {
    props: { contract },
    global: { plugins: [iconPlugin], directives: { press: {} } },
  })
  await card.get('button').trigger('click')
  // The mocked answer arrives through a promise, so the date shows only after this.
  await flushPromises()
  expect(card.text()).toContain('31.03.2027')
  // The id stays "c1" and only the end differs: a card that went by the id alone would keep
  // showing the old date.
  await card.setProps({ contract: { ...contract, ende: '2027-04-30' } })
  expect(card.text()).not.toContain('31.03.2027')
})
