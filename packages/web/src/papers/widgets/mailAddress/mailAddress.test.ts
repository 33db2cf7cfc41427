/*
 * Checks the box for an inbound mail address together with the parser for its list of allowed
 * senders. The address calls are spies, so a test can hold back an answer, change what is stored
 * during an edit or refuse a save. The box loads the address for its zone, or for the firm when it
 * has none, and the tests change the zone or the stored list midway to see that nothing stale is
 * shown or saved. It is mounted with a signed-in owner in the store.
 */
import type { InboundAddress } from '@vandrel/shared/wire/inboundMail'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { noteNews } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { inboundMailApi } from '@/api/tables/inboundMailApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useAuthStore } from '@/stores/auth'
import MailAddressBox from './MailAddressBox.vue'
import { parseSenderList } from './parseSenderList'

afterEach(() => vi.restoreAllMocks())

it.each([
  [
    'Rechnung@Maier.de, @finanzamt.de;\n@FINANZAMT.de  a@b.de',
    ['rechnung@maier.de', '@finanzamt.de', 'a@b.de'],
  ],
  [' ; ,\n', []],
])('reads the senders in %j', (text, senders) => {
  expect(parseSenderList(text)).toEqual(senders)
})

/**
 * A new router with its history in memory for each mount, so no test depends on the address of the
 * page.
 */
const router = () =>
  createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: MailAddressBox }] })

const addressOf = (name: string): InboundAddress => ({
  address: `${name}@eingang.example`,
  enabled: true,
  allowSenders: [],
})

it('shows a late answer for one zone at no other, and closes its question with the zone', async () => {
  // Gets the resolve function once rotate is mocked, so the test decides when the new address
  // arrives.
  let answer: (address: InboundAddress) => void = () => {}
  // Each zone gets an address with its own name, which shows in the text whose answer is on
  // screen.
  vi.spyOn(inboundMailApi, 'address').mockImplementation(async (zoneId) => addressOf(zoneId ?? 'firma'))
  vi.spyOn(inboundMailApi, 'rotate').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const pinia = createPinia()
  const auth = useAuthStore(pinia)
  auth.user = { id: 'u', name: 'Miriam', email: '', role: 'owner' }
  const box = mount(MailAddressBox, {
    props: { zoneId: 'halle' },
    global: { plugins: [pinia, iconPlugin, router()] },
  })
  // Unmounts even when an expectation fails, so the box doesn't go on reacting to news in later
  // tests.
  onTestFinished(() => box.unmount())
  await flushPromises()
  const press = (name: string) =>
    box
      .findAll('button')
      .find((button) => button.text() === name)!
      .trigger('click')

  await press('Neue Adresse erzeugen')
  // The request for the new address starts here and stays open while the zone changes.
  await press('Ja, neue Adresse')
  await box.setProps({ zoneId: 'tank' })
  await flushPromises()
  expect(box.text()).not.toContain('Wirklich?')
  // The answer belongs to "halle", but "tank" is shown by now. Taking it would put the address of
  // one zone under another.
  answer(addressOf('halle-neu'))
  await flushPromises()
  expect(box.text()).toContain('tank@eingang.example')
})

it('keeps a sender who was let in while the list was being edited', async () => {
  const stored = { ...addressOf('firma'), allowSenders: ['@a.example'] }
  // Hands out a copy each time, so a later change to the stored list reaches the box only by
  // loading again.
  vi.spyOn(inboundMailApi, 'address').mockImplementation(async () => ({ ...stored }))
  const saved = vi.spyOn(inboundMailApi, 'setAllow').mockResolvedValue(stored)
  const pinia = createPinia()
  useAuthStore(pinia).user = { id: 'u', name: 'Miriam', email: '', role: 'owner' }
  const box = mount(MailAddressBox, { global: { plugins: [pinia, iconPlugin, router()] } })
  onTestFinished(() => box.unmount())
  await flushPromises()
  const button = (name: string) => box.findAll('button').find((one) => one.text() === name)!

  await button('Absender festlegen').trigger('click')
  await box.get('input').setValue('@a.example, @b.example')
  // A colleague adds a sender while the input still holds the list as it was before.
  stored.allowSenders = ['@a.example', 'neu@c.example']
  noteNews()
  // The second call shows that the news made the box load again. Saving earlier would test only
  // the old list.
  await vi.waitFor(() => expect(inboundMailApi.address).toHaveBeenCalledTimes(2))
  await flushPromises()
  await button('Speichern').trigger('click')
  await flushPromises()
  expect(saved).toHaveBeenCalledWith(null, ['@a.example', 'neu@c.example', '@b.example'])
})

it('saves the senders with the form around them, which waits until they are taken', async () => {
  const stored = addressOf('halle')
  vi.spyOn(inboundMailApi, 'address').mockResolvedValue(stored)
  // Only the first save is refused; the answer for the second is set further down.
  const save = vi
    .spyOn(inboundMailApi, 'setAllow')
    .mockRejectedValueOnce(new ApiError(422, 'invalid', 'Nein.'))
  const pinia = createPinia()
  useAuthStore(pinia).user = { id: 'u', name: 'Miriam', email: '', role: 'owner' }
  // Counts the submits that reach the form around the box, and keeps the browser from sending it.
  const sent = vi.fn((event: Event) => event.preventDefault())
  const sheet = mount(() => h('form', { onSubmit: sent }, h(MailAddressBox, { zoneId: 'halle' })), {
    attachTo: document.body,
    global: { plugins: [pinia, iconPlugin, router()] },
  })
  onTestFinished(() => sheet.unmount())
  await flushPromises()
  const press = async () => {
    // Unlike submit, requestSubmit fires the submit event, which the box needs in order to step
    // in.
    sheet.get('form').element.requestSubmit()
    await flushPromises()
    return sent.mock.calls.length
  }

  await sheet
    .findAll('button')
    .find((one) => one.text() === 'Absender festlegen')!
    .trigger('click')
  await sheet.get('input').setValue('@holz.example')
  // The senders were refused, so the outer form must not have been sent.
  expect(await press()).toBe(0)
  save.mockResolvedValue({ ...stored, allowSenders: ['@holz.example'] })
  // One press is enough once the senders are taken: the box saves them and then lets the form go
  // through.
  expect(await press()).toBe(1)
  expect(save).toHaveBeenLastCalledWith('halle', ['@holz.example'])
})
