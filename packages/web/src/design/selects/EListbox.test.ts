/*
 * Mounts the listbox with normalized options and reads the choice through aria-activedescendant,
 * which holds the id of the active row: once for letters typed on the list, once for text in its
 * search field.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import EListbox from './EListbox.vue'
import { normalizeOptions } from './selectOption'

it('takes a typed name of two words: its blank chooses no other one', async () => {
  const options = normalizeOptions(['WEG Ahornweg', 'WEG Bergstraße', 'Küche Berger'])
  const list = mount(EListbox, { props: { options } }).get('[role=listbox]')
  const chosen = () => list.element.querySelector(`#${list.attributes('aria-activedescendant')}`)?.textContent
  // Sends one keydown for each character. At the blank “WEG” has been typed and two names go on
  // with “weg ”, so it counts as a letter; the B then singles out WEG Bergstraße.
  for (const key of 'WEG B') await list.trigger('keydown', { key })
  expect(chosen()).toContain('WEG Bergstraße')
})

// The GmbH stands first in the list, so taking the first match would fail “Peter Müller”. “Peter”
// is no full name here, and there the first in the list does win.
it.each([
  ['Peter Müller', 'Peter Müller · 10123'],
  ['peter mueller', 'Peter Mueller · 10124'],
  ['Peter', 'Peter Müller GmbH · 10300'],
])('takes the one named “%s” in full before those that only have it in their name', async (typed, meant) => {
  const options = normalizeOptions([
    'Peter Müller GmbH · 10300',
    'Peter Mueller · 10124',
    'Peter Müller · 10123',
  ])
  const listbox = mount(EListbox, { props: { options, search: true } })
  await listbox.get('input').setValue(typed)
  const activeId = listbox.get('[aria-activedescendant]').attributes('aria-activedescendant')
  expect(listbox.find(`#${activeId}`).text()).toBe(meant)
})
