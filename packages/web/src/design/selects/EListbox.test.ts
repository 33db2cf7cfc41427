import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import EListbox from './EListbox.vue'
import { normalizeOptions } from './selectOption'

it('takes a typed name of two words: its blank chooses no other one', async () => {
  const options = normalizeOptions(['WEG Ahornweg', 'WEG Bergstraße', 'Küche Berger'])
  const list = mount(EListbox, { props: { options } }).get('[role=listbox]')
  const chosen = () => list.element.querySelector(`#${list.attributes('aria-activedescendant')}`)?.textContent
  for (const key of 'WEG B') await list.trigger('keydown', { key })
  expect(chosen()).toContain('WEG Bergstraße')
})
