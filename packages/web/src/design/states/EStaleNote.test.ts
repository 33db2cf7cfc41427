/*
 * Checks the sentence about old data, prop by prop: an error outranks `fromCache`, and an `at`
 * that is missing or unusable, such as 'gestern', gives a wording without a time.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import EStaleNote from './EStaleNote.vue'

/**
 * Months count from zero, so 2 is March and the text reads 05.03.
 */
const at = new Date(2020, 2, 5, 8, 12)

it.each([
  [
    { error: true, fromCache: true, at },
    'Konnte nicht aktualisieren – Du siehst den Stand von 05.03., 08:12.',
  ],
  [{ error: true, at: 'gestern' }, 'Konnte nicht aktualisieren – Du siehst einen älteren Stand.'],
  [
    { fromCache: true, at },
    'Zuletzt gespeicherter Stand von 05.03., 08:12 – ich aktualisiere, sobald Netz da ist.',
  ],
  [{ fromCache: true }, 'Zuletzt gespeicherter Stand – ich aktualisiere, sobald Netz da ist.'],
])('tells how old the data is (%#)', (props, text) => {
  const note = mount(EStaleNote, { props })
  expect(note.get('p').text()).toBe(text)
  expect(note.find('button').exists()).toBe('error' in props)
})
