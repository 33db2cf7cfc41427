/*
 * Mounts form cards against canned answers and follows a form from its first values to being
 * handed in. The tests cover the plain way, the way without network where the form is kept on the
 * device, and what a card shows when it leaves the screen and returns. Others cover a proposed
 * form that must first be saved, and one that was changed while it was being filled in. Answers
 * are keyed by method and path, and `requests` records what was really sent. Tests that keep
 * something on the device set a session owner first.
 */
import { makeFormField } from '@vandrel/shared'
import type { FormCardData } from '@vandrel/shared/wire/cards'
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { setSessionOwner } from '@/api/session'
import { handIn } from '@/automation/forms/outbox/handIn'
import { flushForms } from '@/automation/forms/outbox/formOutboxSync'
import { useOfflineStore } from '@/stores/offline'
import { mountCard } from '@/testing/mountCard'
import { draft, leave, samples } from './samples/form'
import { Refusal } from './sampleKit'
import { samples as drafts } from './samples/formDraft'

// What one test leaves in the storage would otherwise be found by the next, which uses the same
// cards.
afterEach(() => localStorage.clear())

/**
 * Reads the inputs in the order of the page, so the tests below rely on the order of the fields.
 */
const values = (wrapper: Awaited<ReturnType<typeof mountCard>>['wrapper']) =>
  wrapper.findAll('input').map((input) => input.element.value)

it('starts with what the answer knows, and hands the form in', async () => {
  const { wrapper, press, requests, actions, text } = await mountCard(samples.saved)
  expect(values(wrapper)).toEqual(['Jonas Brand', '03.08.2026', '14.08.2026', ''])
  await wrapper.get('form').trigger('submit')
  await flushPromises()
  // `arbeitstage` has no input among the four, yet it is sent: Monday 3 August to Friday 14 August
  // 2026 makes 10 working days.
  expect(requests.find(({ call }) => call.startsWith('POST'))).toMatchObject({
    call: 'POST /api/forms/urlaub/submissions',
    body: { data: { mitarbeiter: 'Jonas Brand', arbeitstage: 10 } },
  })
  expect(text()).toContain('Die Freigabe ist angefragt – ich sag Dir Bescheid.')
  await press('Ansehen')
  expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'document', documentId: 'invoice-1' })
})

it('lets a guest only look', async () => {
  const { wrapper, button } = await mountCard(samples.asGuest)
  expect(wrapper.get('fieldset').attributes('disabled')).toBeDefined()
  // A disabled attribute is an empty text in the page, so the test asks whether it is there, not
  // whether it is true. If the button were missing, this would fail too.
  expect(button('Antrag senden')?.attributes('disabled')).toBeDefined()
})

it('keeps the form on the device without network, and asks the server nothing', async () => {
  const { wrapper, requests, text } = await mountCard(samples.saved)
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  // Set only after mounting, so that the form itself could still be loaded.
  useOfflineStore().setOnline(false)
  await wrapper.get('form').trigger('submit')
  await flushPromises()
  expect(text()).toContain('Ohne Netz gespeichert.')
  // Looks at POST alone, because loading the form before has made requests of its own.
  expect(requests.filter(({ call }) => call.startsWith('POST'))).toEqual([])
})

it('still says when it is shown again that it was handed in: an empty form would be filled in twice', async () => {
  const { wrapper, press, settle, text, actions } = await mountCard(samples.saved)
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  useOfflineStore().setOnline(false)
  // Puts another card in the same place and then the first one back, waiting each time, so the
  // card has to find its state again and cannot just keep it.
  async function showAgain() {
    await wrapper.setProps({ card: drafts.proposed.card })
    await settle()
    await wrapper.setProps({ card: samples.saved.card })
    await settle()
  }
  await wrapper.get('form').trigger('submit')
  await showAgain()
  expect(text()).toContain('Ohne Netz gespeichert.')

  // Sends what was kept on the device. After that the card must report the server's answer instead
  // of the offline note, including the document to open.
  await flushForms()
  await showAgain()
  expect(text()).toContain('Die Freigabe ist angefragt')
  await press('Ansehen')
  expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'document', documentId: 'invoice-1' })
})

it('still holds what was entered when its conversation was left, or drawn anew, until that is handed in elsewhere', async () => {
  const { wrapper, settle, text } = await mountCard(samples.saved)
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  // The fourth input is the reason, which starts out empty, so a value in it later can only come
  // from this entry.
  await wrapper.findAll('input')[3]!.setValue('Hochzeit')
  await wrapper.setProps({ card: drafts.proposed.card })
  // Swapped back without settling in between, so the entry must not depend on a pause after
  // leaving.
  await wrapper.setProps({ card: samples.saved.card })
  await settle()
  // The entry comes back a little after the card does, so the test waits for it instead of reading
  // once.
  await vi.waitFor(() => expect(values(wrapper)[3]).toBe('Hochzeit'))

  await wrapper.setProps({ card: drafts.proposed.card })
  useOfflineStore().setOnline(false)
  const { id: cardId } = samples.saved.card
  // Hands in the same form from elsewhere, under another client id; the card id is what ties it to
  // this card. The card must then show the form as kept, not the old entry.
  await handIn(leave, { grund: 'Hochzeit' }, { clientId: 'own-page', cardId, isOpen: () => true })
  await wrapper.setProps({ card: samples.saved.card })
  await settle()
  expect(text()).toContain('Ohne Netz gespeichert.')
})

it('keeps the form on the device when the page of a guest Wi-Fi answers in the server’s place', async () => {
  // The app still counts as online here. The request succeeds, but its body is a web page and not
  // the expected object, and that must be treated like having no network.
  const answers = { ...samples.saved.answers, 'POST /api/forms/urlaub/submissions': '<html></html>' }
  const { wrapper, text } = await mountCard({ ...samples.saved, answers })
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  await wrapper.get('form').trigger('submit')
  await flushPromises()
  expect(text()).toContain('Ohne Netz gespeichert.')
})

it('saves a proposed form with its first filling, and not again with the next', async () => {
  const schema = { ...draft.schema, fields: [makeFormField('ort', 'Ort', 'text')] }
  // Without a form id the card only proposes a schema, so the form has to be created before a
  // filling can be handed in.
  const card: FormCardData = { id: 'neu', kind: 'form', schema }
  const answers = {
    'POST /api/forms': { ...leave, id: 'neu', schema },
    'GET /api/forms/neu': { ...leave, id: 'neu', schema },
    'POST /api/forms/neu/submissions': { document: { id: 'papier' } },
  }
  const { wrapper, press, requests } = await mountCard({ card, answers })
  // Fills the form twice in the same card; the button pressed at the end of each round brings back
  // an empty form.
  for (const _time of [1, 2]) {
    await wrapper.get('form').trigger('submit')
    await flushPromises()
    await press('Noch einmal ausfüllen')
  }
  const posted = requests.filter(({ call }) => call.startsWith('POST'))
  // Three requests and not four: the second filling uses the form saved by the first.
  expect(posted.map(({ call }) => call)).toEqual([
    'POST /api/forms',
    'POST /api/forms/neu/submissions',
    'POST /api/forms/neu/submissions',
  ])
  // Bodies without a client id drop out. Two different ids remain, so the second filling is not
  // mistaken for a repeat of the first.
  const ids = posted.flatMap(({ body }) => (body as { clientId?: string }).clientId ?? [])
  expect(new Set(ids).size).toBe(2)
})

it('keeps what was entered when the firm has changed the form meanwhile, and asks for the rest', async () => {
  const fields = [makeFormField('ort', 'Ort', 'text')]
  const form = { ...leave, id: 'ort', schema: { ...draft.schema, fields } }
  const card: FormCardData = { id: 'ort', kind: 'form', formId: 'ort' }
  const answers = {
    'GET /api/forms/ort': form,
    'POST /api/forms/ort/submissions': new Refusal(422, 'Falsch.', { raum: 'Fehlt.' }),
  }
  const { wrapper, server, text } = await mountCard({ card, answers })
  await wrapper.get('input').setValue('Ulm')
  const changed = [...fields, makeFormField('raum', 'Raum', 'text', { required: true })]
  // Changed after mounting, so the card starts with one field and meets the new version only after
  // sending.
  server['GET /api/forms'] = [{ ...form, schema: { ...form.schema, fields: changed } }]
  await wrapper.get('form').trigger('submit')
  await flushPromises()
  expect(text()).toContain('Das Formular wurde inzwischen geändert.')
  expect(text()).toContain('Fehlt.')
  // The first entry survives the change, and the new required field appears empty next to its
  // message.
  expect(values(wrapper)).toEqual(['Ulm', ''])
})

it('saves a draft once, and opens it to be filled in', async () => {
  const { press, text, actions } = await mountCard(drafts.proposed)
  expect(text()).toContain('Freigabe durch Bauleitung')
  await press('Formular speichern')
  await press('Jetzt ausfüllen')
  // The id belongs to the saved form; the draft alone would open without one.
  expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'form', schema: draft.schema, formId: 'regie' })

  const answers = { 'GET /api/forms': [drafts.proposed.answers['POST /api/forms']] }
  // The list of forms already holds what saving returned, so a fresh card must offer filling in
  // and not a second save.
  const { button } = await mountCard({ ...drafts.proposed, answers }) // the conversation is opened again
  expect([!!button('Formular speichern'), !!button('Jetzt ausfüllen')]).toEqual([false, true])
})
