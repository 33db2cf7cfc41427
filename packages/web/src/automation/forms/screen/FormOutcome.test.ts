/*
 * Mounts the screen shown after a form was handed in and checks its wording for the possible ends:
 * waiting on the device, refused, sent, filed with or without a project, and with or without an
 * approval. The same component gets new props step by step, so the texts must follow them.
 */
import { ACCEPTANCE_PROTOCOL_FORM, EXTRA_WORK_FORM, SITE_DIARY_FORM, TIMESHEET_FORM } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import FormOutcome from './FormOutcome.vue'

it('tells what became of a form that was left to the device, whatever else lies there', async () => {
  const entry = { id: 'a', formId: 'f', formName: 'Bautagebuch', caseId: null, data: {}, createdAt: 0 }
  const waiting = { ...entry, attempts: 0, error: null }
  // Differs from the waiting entry only in its attempts and its error, and that is enough to turn
  // "Gespeichert" into the refusal with the server's reason.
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
  // The kept entry has another id now. The form with clientId "a" no longer waits, so it counts as
  // handed in although its answer is still null.
  await outcome.setProps({ kept: [{ ...refused, id: 'older' }] })
  expect(outcome.get('h2').text()).toBe('Eingereicht.')
})

it('names an approval only when somebody was asked for it', async () => {
  const answer = { document: { id: 'd' } as DocumentSummary, task: null }
  const outcome = mount(FormOutcome, {
    props: { schema: EXTRA_WORK_FORM, answer, clientId: 'a', kept: [] },
    global: { stubs: { RouterLink: true, DocRow: true } },
  })
  // The schema is the same in both steps; only the task in the answer brings up the approval.
  expect(outcome.text()).not.toContain('Freigabe')
  await outcome.setProps({ answer: { ...answer, task: { title: 'Nachtrag von Anna' } } })
  expect(outcome.text()).toContain('Freigabe angefragt bei: Prüfung Bauleitung – Aufgabe „Nachtrag von Anna“')
})

it('says which project a form went to, or that it went to none: the office bills from there', async () => {
  const document = { id: 'd', case: { name: 'Dach Kita Sonnenhang' } } as DocumentSummary
  const outcome = mount(FormOutcome, {
    props: { schema: TIMESHEET_FORM, answer: { document, task: null }, clientId: 'a', kept: [] },
    global: { stubs: { RouterLink: true, DocRow: true } },
  })
  expect(outcome.text()).toContain('Abgelegt als Formular in „Dach Kita Sonnenhang“')
  await outcome.setProps({ answer: { document: { ...document, case: null }, task: null } })
  expect(outcome.text()).toContain('Abgelegt als Formular, in keinem Projekt')
  // The answer stays the same, so "Protokoll" in place of "Formular" comes from the schema alone.
  await outcome.setProps({ schema: ACCEPTANCE_PROTOCOL_FORM }) // its warranty would count from there
  expect(outcome.text()).toContain('Abgelegt als Protokoll, in keinem Projekt')
})
