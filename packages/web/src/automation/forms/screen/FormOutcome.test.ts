import { SITE_DIARY_FORM } from '@vandrel/shared'
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import FormOutcome from './FormOutcome.vue'

it('tells of a form that was left to the device when it has been sent', async () => {
  const outcome = mount(FormOutcome, {
    props: { schema: SITE_DIARY_FORM, answer: null, waiting: 1 },
    global: { stubs: { RouterLink: true } },
  })
  expect(outcome.get('h2').text()).toMatch(/^Gespeichert/)
  await outcome.setProps({ waiting: 0 })
  expect(outcome.get('h2').text()).toBe('Eingereicht.')
})
