/*
 * Drives the mounted event sheet through the page as a user would and checks what it sends, says
 * and reloads. openOn replaces the API calls with spies and mounts the sheet; the tests then
 * change what `get` and `update` answer to play a colleague, a lost connection or a slow server.
 * Each step needs flushPromises before its result can be read. Toasts and the confirm dialog come
 * from the stores of the pinia that openOn installs, so they are to be used after it.
 */
import type { CalendarEvent } from '@vandrel/shared/wire/calendar'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { calendarApi } from '@/api/tables/calendarApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useConfirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { eventInputOf, newEventForm } from './eventForm'
import EventSheet from './EventSheet.vue'

/**
 * The base is a fresh form for 3 March turned into input, so it has the fields a save would send.
 * Details come last and override everything else.
 */
const eventOf = (details: Partial<CalendarEvent> = {}): CalendarEvent => ({
  ...eventInputOf(newEventForm({ day: '2026-03-03' })),
  id: 'a',
  title: 'Abnahme',
  status: 'confirmed',
  ...details,
})

/**
 * Takes a promise as well, so that a test can decide when the event arrives.
 */
async function openOn(event: Promise<CalendarEvent> | CalendarEvent, canWrite = true) {
  vi.spyOn(api.cases, 'list').mockResolvedValue([])
  const get = vi.spyOn(calendarApi.events, 'get').mockReturnValue(Promise.resolve(event))
  const update = vi.spyOn(calendarApi.events, 'update').mockResolvedValue({})
  // The tests search the whole document, so the sheet has to hang in the body. An empty `press`
  // stands in for the directive.
  const sheet = mount(EventSheet, {
    props: { modelValue: true, eventId: 'a', canWrite },
    attachTo: document.body,
    global: { plugins: [iconPlugin, createPinia()], directives: { press: {} } },
  })
  // A sheet left in the body would be found by the next test's document.querySelector.
  onTestFinished(() => sheet.unmount())
  await flushPromises()
  return { sheet, get, update }
}

const submit = () => document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
const lastToast = () => useToast().toasts.at(-1)?.text

afterEach(() => vi.restoreAllMocks())

it('tells the server of the Outlook mirror only when its switch was changed', async () => {
  const { update } = await openOn(eventOf({ outlookId: 'x', reminderMinutes: 120 }))
  expect(document.body.textContent).toContain('120 Minuten vorher')
  update.mockResolvedValueOnce({ outlookSync: 'failed' })
  submit()
  await flushPromises()
  // The key must be missing altogether: false would mean that the switch was turned off, as in the
  // next test.
  expect(update.mock.lastCall![1]).not.toHaveProperty('outlook')
  expect(lastToast()).toBe('Gespeichert – Outlook hat die Änderung gerade nicht übernommen.')
})

it('confirms a proposal once, however often the button is pressed, and takes it out of Outlook', async () => {
  const { sheet, update } = await openOn(eventOf({ status: 'proposed', outlookId: 'x' }))
  ;[...document.querySelectorAll<HTMLElement>('[role="switch"]')].at(-1)!.click()
  // Both submits happen before any answer can arrive, so the second has to be stopped while the
  // first is still under way.
  submit()
  submit()
  await flushPromises()
  // Matching the whole list of calls also proves that there was just one.
  expect(update.mock.calls).toMatchObject([['a', { title: 'Abnahme', status: 'confirmed', outlook: false }]])
  expect(lastToast()).toBe('Der Termin ist bestätigt.')
  expect(sheet.emitted('saved')).toHaveLength(1)
})

it('does not fill the next event’s form with a late answer', async () => {
  const late = lateAnswer<CalendarEvent>()
  const { sheet, get } = await openOn(late.promise)
  await sheet.setProps({ modelValue: false })
  get.mockResolvedValue(eventOf({ id: 'b', title: 'Montage' }))
  await sheet.setProps({ modelValue: true, eventId: 'b' })
  await flushPromises()
  // The answer for 'a' comes after 'b' has filled the form, and must be dropped.
  late.give(eventOf())
  await flushPromises()
  expect(document.querySelector('input')!.value).toBe('Montage')
})

it('only shows the event to someone who may not write', async () => {
  await openOn(eventOf(), false)
  expect(document.querySelector('h2')!.textContent?.trim()).toBe('Termin')
  // Neither a footer nor an input that can be edited may be left; hidden inputs don't count.
  expect(document.querySelectorAll('footer, form input:not([disabled], [type="hidden"])')).toHaveLength(0)
})

it('says before it cancels that the event goes from all calendars, and where a colleague has moved it', async () => {
  const { get } = await openOn(eventOf({ caseId: 'p' }))
  // Answering no keeps the event and the sheet, so that the same button can be pressed again.
  const confirm = vi.spyOn(useConfirm(), 'confirm').mockResolvedValue(false)
  async function cancel() {
    const buttons = [...document.querySelectorAll('button')]
    buttons.find(({ textContent }) => textContent?.trim() === 'Absagen')!.click()
    await flushPromises()
    return confirm.mock.lastCall![0].details
  }
  expect(await cancel()).toEqual([expect.stringContaining('auch bei Kollegen')])
  // From here on the server tells of another time. The second question must name it, which takes a
  // fresh look at the event before asking.
  get.mockResolvedValue(eventOf({ start: '2026-03-12T14:00', end: '2026-03-12T15:00' }))
  expect(await cancel()).toEqual(['Er wurde inzwischen verschoben, auf 12.03.2026, 14:00 Uhr.'])
})

async function endAt(time: string) {
  // Finds the end by its hour, 10 to 19: the start at 09:00 doesn't match. A test whose event
  // starts at 10:00 or later would change the wrong field.
  const end = [...document.querySelectorAll('input')].find(({ value }) => /^1\d:/.test(value))!
  end.value = time
  // A typed time may be taken over on any of these events, so all three are sent before the
  // submit.
  for (const event of ['input', 'change', 'blur']) end.dispatchEvent(new Event(event))
  submit()
  await flushPromises()
}

it('tells of no colleague when only the answer to one’s own change got lost', async () => {
  const { get, update } = await openOn(eventOf())
  // The request fails for the sheet although the server has stored it, as the next `get` shows.
  update.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung'))
  await endAt('11:00')
  get.mockResolvedValue(eventOf({ end: '2026-03-03T11:00' })) // it had arrived
  // The stored end now differs from the one first loaded, but it is the user's own 11:00, so no
  // colleague may be blamed.
  await endAt('11:00')
  expect(lastToast()).toBe('Der Termin ist geändert.')
})

it('tells what a colleague has moved it to when a save puts it back, also after a lost answer', async () => {
  const { get, update } = await openOn(eventOf())
  // A colleague has moved the event to 4 March before the first save, whose answer then gets lost.
  get.mockResolvedValue(eventOf({ start: '2026-03-04T09:00', end: '2026-03-04T10:00' }))
  update.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung'))
  await endAt('11:00')
  get.mockResolvedValue(eventOf({ end: '2026-03-03T11:00' })) // it had arrived
  await endAt('11:30')
  // The second save keeps the user's day, 3 March. By then `get` shows no trace of the colleague's
  // move, so the sheet must have remembered 4 March from the failed attempt to name it in the
  // toast.
  expect(update.mock.lastCall![1]).toMatchObject({ start: '2026-03-03T09:00', end: '2026-03-03T11:30' })
  expect(lastToast()).toBe('Inzwischen stand hier „04.03.2026“.')
})

it('follows a colleague who moves the event, until the user changes something', async () => {
  const { get } = await openOn(eventOf({ location: 'Lerchenweg 4' }))
  const values = () => [...document.querySelectorAll('input')].map(({ value }) => value)
  // Returns how many times the news made the sheet ask for the event: once while the form is
  // untouched, not at all after an edit.
  async function moveTo(location: string) {
    const asked = get.mock.calls.length
    get.mockResolvedValue(eventOf({ location }))
    noteNews()
    await new Promise((done) => setTimeout(done, 200)) // the news of one moment are told once
    return get.mock.calls.length - asked
  }
  expect(await moveTo('Neckarstraße 12')).toBe(1)
  expect(values()).toContain('Neckarstraße 12')

  const title = document.querySelector('input')!
  title.value = 'Abnahme mit Leiter'
  title.dispatchEvent(new Event('input'))
  expect(await moveTo('Hauptstraße 3')).toBe(0)
  // The typed title stays, and so does the address from the first move; the second one never
  // reached the form.
  expect(values()).toEqual(expect.arrayContaining(['Abnahme mit Leiter', 'Neckarstraße 12']))
})

it('enters an event that was begun the evening before for the new day', async () => {
  // Only Date is faked. Real timers keep running, which flushPromises relies on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-31T17:30') })
  onTestFinished(() => void vi.useRealTimers())
  const { sheet } = await openOn(eventOf())
  const create = vi.spyOn(calendarApi.events, 'create').mockResolvedValue({ id: 'b' })
  await sheet.setProps({ modelValue: false })
  // Without an event id the sheet opens for a new event, dated by the clock of 31 December.
  await sheet.setProps({ modelValue: true, eventId: null })
  const title = document.querySelector('input')!
  title.value = 'Aufmaß'
  title.dispatchEvent(new Event('input'))

  vi.setSystemTime(new Date('2027-01-04T07:30'))
  // Stands for coming back to the tab, which is when the sheet can notice the new day.
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
  submit()
  await flushPromises()
  // The untouched date has moved on to the new day, while the typed title is kept.
  expect(create.mock.lastCall![0]).toMatchObject({ title: 'Aufmaß', start: '2027-01-04T09:00' })
})
