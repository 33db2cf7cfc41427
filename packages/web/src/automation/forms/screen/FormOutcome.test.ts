import { SITE_DIARY_FORM } from '@vandrel/shared'
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import FormOutcome from './FormOutcome.vue'

it('tells what became of a form that was left to the device, whatever else lies there', async () => {
  const entry = { id: 'a', formId: 'f', formName: 'Bautagebuch', caseId: null, data: {}, createdAt: 0 }
  const waiting = { ...entry, attempts: 0, error: null }
  const refused = { ...entry, attempts: 8, error: 'Das darfst Du nicht.' }
  const outcome = mount(FormOutcome, {
    props: { schema: SITE_DIARY_FORM, answer: null, clientId: 'a', kept: [waiting] },
    global: { stubs: { RouterLink: true } },
  })
  expect(outcome.get('h2').text()).toMatch(/^Gespeichert/)
  await outcome.setProps({ kept: [refused] })
  expect(outcome.get('[role=status]').text()).toMatch(
    /^Das ließ sich nicht einreichen\.\s*Das darfst Du nicht\./,
  )
  await outcome.setProps({ kept: [{ ...refused, id: 'older' }] })
  expect(outcome.get('h2').text()).toBe('Eingereicht.')
})
