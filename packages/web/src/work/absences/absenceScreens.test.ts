/*
 * Drives the absence sheets, the balance panel and the absences store as a user would, while spies
 * on the API objects decide what the server answers and when. A test sets up its spies first, then
 * mounts with show, because the sheets may load data on mount. The helpers button, type and submit
 * search the whole document instead of the wrapper. Checks look at what was sent, what stands on
 * the page and which toasts appeared. Questions in the confirm dialog are answered by calling the
 * confirm functions directly, since their state is shared by the module.
 */
import { todayIso } from '@vandrel/shared'
import type { Absence, AbsenceBalance } from '@vandrel/shared/wire/absences'
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, type Component } from 'vue'
import { noteNews, onOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { absencesApi } from '@/api/tables/absencesApi'
import { membersApi } from '@/api/tables/membersApi'
import EDatePicker from '@/design/dates/EDatePicker.vue'
import EDateRange from '@/design/dates/EDateRange.vue'
import { iconPlugin } from '@/design/icons/iconPlugin'
import EFilePick from '@/design/search/EFilePick.vue'
import ESelect from '@/design/selects/ESelect.vue'
import { useAbsencesStore } from '@/stores/calendar/absences'
import { acceptConfirm, cancelConfirm, closeConfirm, confirmState } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { absenceOf, absenceProfileOf, balanceOf, teamRangeOf } from '@/testing/absences'
import { lateAnswer } from '@/testing/lateAnswer'
import AbsenceBalancePanel from './AbsenceBalancePanel.vue'
import AbsenceDetailSheet from './AbsenceDetailSheet.vue'
import AbsenceProfileSheet from './AbsenceProfileSheet.vue'
import AbsenceSheet from './AbsenceSheet.vue'
import SickSheet from './SickSheet.vue'

/**
 * One shared instance, so a test can check by identity that the very same error comes through.
 * Tests that need findMade on the error build their own, because setting it here would carry over
 * into the others.
 */
const NO_NETWORK = new ApiError(0, 'network', 'Keine Verbindung.')

// A new Pinia for each test, so kept ranges and the store's version start from nothing. void drops
// the returned value, as Vitest would take a returned function for a cleanup.
beforeEach(() => void setActivePinia(createPinia()))
// Puts the spied API methods back. It doesn't reset the clock, which is why tests with a fake date
// register useRealTimers themselves.
afterEach(() => vi.restoreAllMocks())

/**
 * Attaches to the body because the helpers look there. The unmount is registered before the first
 * wait, so a failing test leaves no sheet behind for the next one to find. The flush lets loads
 * that begin on mount settle when their answers are ready.
 */
async function show(component: Component, props: Record<string, unknown> = {}) {
  const wrapper = mount(component, { props, attachTo: document.body, global: { plugins: [iconPlugin] } })
  onTestFinished(() => wrapper.unmount())
  await flushPromises()
  return wrapper
}

const text = () => document.body.textContent
/**
 * Compares the whole name, and an aria-label wins over the visible text. The result is undefined
 * when there is no such button, which tests also use to prove that one is not offered.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(
    (one) => (one.getAttribute('aria-label') ?? one.textContent.trim()) === name,
  )

/**
 * Finds the field through the id in its label's for attribute, taking the first label that
 * contains the text. Blur comes after its own flush, so whatever a field does on being left sees
 * the value already typed.
 */
async function type(labelled: string, typed: string) {
  const label = [...document.querySelectorAll('label')].find((one) => one.textContent.includes(labelled))
  const field = document.getElementById(label!.htmlFor) as HTMLInputElement
  field.value = typed
  field.dispatchEvent(new Event('input'))
  await flushPromises()
  field.dispatchEvent(new Event('blur'))
  await flushPromises()
}

/**
 * Dispatches the event on the first form in the document, so neither a button's state nor the
 * browser's own validation can hold it back. It has to be cancelable for preventDefault in a
 * handler to have an effect.
 */
async function submit() {
  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
}

// Fails one decision and lets the next succeed, to show that only a successful one empties the
// kept ranges and raises the version.
it('keeps ranges through a refused change, and drops them after a change and with the session', async () => {
  const team = vi.spyOn(absencesApi, 'team').mockResolvedValue(teamRangeOf())
  const decide = vi.spyOn(absencesApi, 'decide').mockRejectedValueOnce(NO_NETWORK).mockResolvedValue({})
  const store = useAbsencesStore()
  await store.team('a', 'b')
  await expect(store.decide('a1', true)).rejects.toBe(NO_NETWORK)
  await store.team('a', 'b')
  // The second store.team for the same range was answered from what was kept, so the API saw one
  // call, and the refused decision left the version at 0.
  expect([team.mock.calls.length, store.version]).toEqual([1, 0])

  // A note of nothing but blanks is not sent along: the payload carries approve alone.
  await store.decide('a1', true, '  ')
  expect(decide.mock.lastCall).toEqual(['a1', { approve: true }])
  expect([store.peekTeam('a', 'b'), store.version]).toEqual([null, 1])

  // Fills the range again first; otherwise the null below would still be the one left by the
  // decision and prove nothing about the session.
  await store.team('a', 'b')
  beginNextSession()
  expect(store.peekTeam('a', 'b')).toBeNull()
})

it('reports a sickness once, not without a first day, and also when the photo is lost', async () => {
  const report = vi
    .spyOn(absencesApi, 'reportSick')
    .mockResolvedValue({ absence: absenceOf(), overlapsVacation: { days: 1 } })
  // Each upload fails here, while the report itself succeeds, so the sheet has to tell of both
  // outcomes.
  vi.spyOn(absencesApi, 'uploadCertificate').mockRejectedValue(NO_NETWORK)
  const sheet = await show(SickSheet, { modelValue: true })
  sheet.findComponent(EFilePick).vm.$emit('files', [new File([''], 'au.jpg')])

  // An emptied first day has to stop the report before any request goes out.
  await sheet.findComponent(EDatePicker).setValue('')
  await submit()
  expect(report).not.toHaveBeenCalled()

  await sheet.findComponent(EDatePicker).setValue('2026-03-02')
  // Both submits are dispatched before either has an answer, like a double click. Only a guard in
  // the sheet can keep the second from reporting again.
  await Promise.all([submit(), submit()])
  // The outer list holds the calls and the inner one the arguments, so this also proves that there
  // was exactly one call.
  expect(report.mock.calls).toEqual([[{ kind: 'sick', start: '2026-03-02', expectedEnd: null }]])
  // The s flag lets the dots run across line breaks. The three messages have to come in this
  // order, and the credit of 1 day comes from overlapsVacation.
  expect(text()).toMatch(/Gute Besserung!.*Das AU-Foto ging nicht durch.*bekommst Du 1 Tag gutgeschrieben/s)
})

it('says that the photo is there when only the answer to it got lost', async () => {
  vi.spyOn(absencesApi, 'reportSick').mockResolvedValue({ absence: absenceOf(), overlapsVacation: null })
  // The first upload gets no answer and a further one would succeed. Unlike in the test before,
  // where uploads keep failing, the sheet must end up saying that the photo is stored.
  vi.spyOn(absencesApi, 'uploadCertificate').mockRejectedValueOnce(NO_NETWORK).mockResolvedValue({})
  const sheet = await show(SickSheet, { modelValue: true })
  sheet.findComponent(EFilePick).vm.$emit('files', [new File([''], 'au.jpg')])
  await submit()
  expect(text()).toContain('AU-Foto abgelegt')
})

it('corrects the end of a sickness whose report got no answer, and takes back one with a wrong first day', async () => {
  const sickness = absenceOf({ kind: 'sick', start: '2026-03-02', canEdit: true, canCancel: true })
  const stands = { absence: sickness, overlapsVacation: null }
  const lost = new ApiError(0, 'network', 'Keine Verbindung.')
  // Stands for a report that reached the server although its answer was lost: findMade hands over
  // the absence that exists there.
  lost.findMade = () => Promise.resolve(stands)
  vi.spyOn(absencesApi, 'get').mockResolvedValue(sickness)
  const report = vi.spyOn(absencesApi, 'reportSick')
  const update = vi.spyOn(absencesApi, 'update').mockResolvedValue({})
  const cancel = vi.spyOn(absencesApi, 'cancel').mockResolvedValue({})
  // Plays one round: the first report loses its answer, the sheet is changed, and the form is
  // submitted again. It returns the payload of the last report, so the caller can see which first
  // day was sent in the end.
  async function reportAgainWith(change: (sheet: VueWrapper) => unknown) {
    report.mockRejectedValueOnce(lost).mockResolvedValueOnce(stands)
    const sheet = await show(SickSheet, { modelValue: true })
    await sheet.findComponent(EDatePicker).setValue(sickness.start)
    await submit()
    await change(sheet)
    await submit()
    // Not each change has to lead to a question, so one is accepted only if it is open.
    if (confirmState.current) await acceptConfirm()
    await flushPromises()
    // Closes the sheet before the next round; with two sheets in the document, submit would pick
    // the first form, which belongs to the old one.
    sheet.unmount()
    return report.mock.lastCall![0]
  }
  // With the first day unchanged, the existing sickness gets its new end through update, and
  // nothing is cancelled.
  await reportAgainWith(() => button('Heute')!.click())
  expect([update.mock.calls, cancel.mock.calls]).toEqual([[['a1', { expectedEnd: todayIso() }]], []])

  // The spies keep counting over both rounds, so the 1 is still the update from the first. Another
  // first day cancels a1 and reports anew from 2026-02-27.
  const { start } = await reportAgainWith((sheet) => sheet.findComponent(EDatePicker).setValue('2026-02-27'))
  expect([start, update.mock.calls.length, cancel.mock.calls]).toEqual(['2026-02-27', 1, [['a1']]])
})

// The columns are the title, the answer given to the question, the expected cancel calls and the
// first days of the requests sent. Declining still sends the new days but leaves the old request,
// whereas closing the question sends nothing further.
it.each([
  ['withdraws what stands', acceptConfirm, [['a1']], ['2027-01-11', '2027-01-18']],
  ['leaves what stands', cancelConfirm, [], ['2027-01-11', '2027-01-18']],
  ['sends nothing', closeConfirm, [], ['2027-01-11']],
])('%s for the days of a request without an answer, as one says', async (_what, say, cancelled, sent) => {
  const lost = new ApiError(0, 'network', 'Keine Verbindung.')
  lost.findMade = () => Promise.resolve({ absence: absenceOf() })
  const create = vi.spyOn(absencesApi, 'create').mockRejectedValueOnce(lost)
  create.mockResolvedValue({ absence: absenceOf({ id: 'a2' }) })
  // The request found on the server is still undecided when the sheet looks it up.
  vi.spyOn(absencesApi, 'get').mockResolvedValue(absenceOf({ status: 'requested' }))
  const cancel = vi.spyOn(absencesApi, 'cancel').mockResolvedValue({})
  vi.spyOn(membersApi, 'members').mockRejectedValue(NO_NETWORK)
  const sheet = await show(AbsenceSheet, { modelValue: true, day: '2027-01-11' })
  await submit()
  // The end moves first, so the range goes from 11 to 22 January and then from 18 to 22. Setting
  // the start first could put it after the end.
  await sheet.findComponent(EDateRange).setValue('2027-01-22', 'to')
  await sheet.findComponent(EDateRange).setValue('2027-01-18', 'from')
  await submit()
  // Until the question is answered there is only the first, unanswered create, and no cancel.
  expect([create.mock.calls.length, cancel.mock.calls]).toEqual([1, []])
  await say()
  await flushPromises()
  expect(create.mock.calls.map(([{ start }]) => start)).toEqual(sent)
  expect(cancel.mock.calls).toEqual(cancelled)
})

// The same request is answered twice, differing only in canDecide, which selects the hint in the
// toast.
it.each([
  ['a colleague decides', false, 'Du hörst von mir, sobald entschieden ist.'],
  ['whoever sent it decides', true, 'Gib ihn auf „Heute“ noch frei.'],
])('says what a request waits for when %s', async (_who, canDecide, said) => {
  vi.spyOn(absencesApi, 'create').mockResolvedValue({
    absence: absenceOf({ status: 'requested', canDecide }),
  })
  // Without a list of colleagues the request must still go through.
  vi.spyOn(membersApi, 'members').mockRejectedValue(NO_NETWORK)
  await show(AbsenceSheet, { modelValue: true, day: '2027-01-11' })
  await submit()
  expect(useToast().toasts.at(-1)?.text).toContain(said)
})

it('says that whoever is to stand in is away on those days', async () => {
  const items = [{ userId: 'jonas', name: 'Jonas Brand', role: 'member', isMe: false }]
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items } as never)
  const away = absenceOf({ start: '2027-01-11', end: '2027-01-13' })
  const team = vi.spyOn(absencesApi, 'team').mockResolvedValue(teamRangeOf({ items: [away] }))
  const sheet = await show(AbsenceSheet, { modelValue: true, day: '2027-01-12' })
  // Both ends of the range asked for are the sheet's one day. The slice leaves out whatever
  // further arguments the store passes.
  expect(team.mock.lastCall?.slice(0, 2)).toEqual(['2027-01-12', '2027-01-12'])
  expect(text()).not.toContain('Selbst weg')
  // The choice of who stands in is the last select in the sheet. Emitting its update stands for
  // picking Jonas from the list.
  sheet.findAllComponents(ESelect).at(-1)!.vm.$emit('update:modelValue', 'jonas')
  await flushPromises()
  // The absence runs from 11 to 13 January and is named by its own start, not by the requested
  // 12th. The match ends after "11.01.", which begins the label with or without a year.
  expect(text()).toContain('Selbst weg: Urlaub, 11.01.')
})

it('says that whoever wants days off is to stand in for somebody then', async () => {
  vi.spyOn(membersApi, 'members').mockRejectedValue(NO_NETWORK)
  const away = { start: '2027-01-11', end: '2027-01-13', userId: 'leyla', person: { name: 'Leyla Demir' } }
  const items = [absenceOf({ ...away, substitute: { name: 'Jonas Brand' } })]
  vi.spyOn(absencesApi, 'team').mockResolvedValue(teamRangeOf({ items }))
  const sheet = await show(AbsenceSheet, { modelValue: true, day: '2027-01-12', userId: 'jonas' })
  expect(text()).not.toContain('Als Vertretung eingetragen')
  // The same absence is loaded before and after; only canManage makes the note about standing in
  // appear.
  await sheet.setProps({ canManage: true })
  expect(text()).toContain('Als Vertretung eingetragen für Leyla Demir: Urlaub, 11.01.')
})

it('counts the days once there is a network again, and never on top of a request that got no answer', async () => {
  vi.spyOn(membersApi, 'members').mockRejectedValue(NO_NETWORK)
  // The first count fails and later ones succeed, so the remaining 7 days can only come from a
  // second attempt.
  const count = vi.spyOn(absencesApi, 'preview').mockRejectedValueOnce(NO_NETWORK)
  count.mockResolvedValue({ days: 1, balanceAfter: 7, warnings: [] })
  await show(AbsenceSheet, { modelValue: true, day: '2027-01-11' })
  // Waits for the failed attempt before any news is sent, so that the news is what sets off the
  // second one.
  await vi.waitFor(() => expect(count).toHaveBeenCalledOnce())
  noteNews()
  await vi.waitFor(() => expect(text()).toContain('Rest danach 7 Tage'))
  // This listener only marks that the second news has been passed on. Without waiting for it, the
  // count of two below could hold merely because nothing had happened yet. The effect scope stands
  // in for the component that would otherwise own the listener.
  const looked = vi.fn()
  effectScope().run(() => onOvertaken(looked))
  noteNews()
  await vi.waitFor(() => expect(looked).toHaveBeenCalled())
  // One failed and one successful count make two: news alone does not repeat a count that already
  // has its answer.
  expect(count).toHaveBeenCalledTimes(2)
})

it('does not offer the former request for approval while the next one loads', async () => {
  // The answer for the second request stays open until give is called, which holds the sheet in
  // the state between the two.
  const next = lateAnswer<Absence>()
  const request = absenceOf({ status: 'requested', canDecide: true })
  vi.spyOn(absencesApi, 'get').mockResolvedValueOnce(request).mockReturnValue(next.promise)
  const decide = vi.spyOn(absencesApi, 'decide').mockResolvedValue({})
  const sheet = await show(AbsenceDetailSheet, { modelValue: true, absenceId: 'a1' })
  expect(button('Freigeben')).toBeDefined()

  await sheet.setProps({ absenceId: 'a2' })
  // Without this, a click during loading could approve a request other than the one the reader has
  // in mind.
  expect(button('Freigeben')).toBeUndefined()
  next.give({ ...request, id: 'a2' })
  await flushPromises()
  button('Freigeben')!.click()
  await flushPromises()
  // The decision goes to a2, the request now shown, and is made exactly once.
  expect(decide.mock.calls).toEqual([['a2', { approve: true }]])
})

it('reports the colleague sick who was chosen before, from the chosen day', async () => {
  // The list of members is empty on purpose: the person comes from the userId prop and must reach
  // the report even without an entry to choose.
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items: [] } as never)
  const report = vi
    .spyOn(absencesApi, 'reportSick')
    .mockResolvedValue({ absence: absenceOf(), overlapsVacation: null })
  await show(SickSheet, { modelValue: true, canManage: true, day: '2026-03-02', userId: 'jonas' })
  await submit()
  expect(report.mock.lastCall).toMatchObject([{ start: '2026-03-02', userId: 'jonas' }])
})

it('says which Friday is meant of a sickness that is reported on the Monday after', async () => {
  // Months count from 0, so this is Monday, 11 January 2027, at 8 in the morning. Only Date is
  // faked; real timers keep running, so flushPromises and the sheet's own waits still finish.
  vi.useFakeTimers({ now: new Date(2027, 0, 11, 8), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await show(SickSheet, { modelValue: true, day: '2027-01-07' })
  button('Bis Freitag')!.click()
  await flushPromises()
  // The first day is Thursday the 7th, whose next Friday, the 8th, has already passed. Counted
  // from today, the coming Friday is the 15th, and the full date tells the reader so.
  expect(text()).toContain('Letzter Tag: 15.01.2027')
})

it('reports sick from the new day who left the sheet open overnight', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 28, 22), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const report = vi
    .spyOn(absencesApi, 'reportSick')
    .mockResolvedValue({ absence: absenceOf(), overlapsVacation: null })
  await show(SickSheet, { modelValue: true })
  // The sheet was opened on the evening of 28 December and stays mounted. The clock moves on to
  // the next morning, and the visibility event plays the return to the tab.
  vi.setSystemTime(new Date(2026, 11, 29, 7))
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
  await submit()
  expect(report.mock.lastCall).toMatchObject([{ start: '2026-12-29' }])
})

it('never saves one person’s leave account to the next, nor this year’s to the past one', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // Jonas's account is still on its way when the sheet changes to Leyla, so its answer arrives
  // after hers.
  const late = lateAnswer<AbsenceBalance>()
  const leyla = balanceOf({ userId: 'leyla', carryoverDays: 7 })
  vi.spyOn(absencesApi, 'balance').mockReturnValueOnce(late.promise).mockResolvedValue(leyla)
  vi.spyOn(absencesApi, 'profiles').mockResolvedValue([])
  vi.spyOn(absencesApi, 'saveProfile').mockResolvedValue(absenceProfileOf())
  const patch = vi.spyOn(absencesApi, 'patchBalance').mockResolvedValue(leyla)
  const sheet = await show(AbsenceProfileSheet, {
    modelValue: true,
    profile: absenceProfileOf(),
    defaultAnnualDays: 30,
  })
  // The year changes while the sheet is open, so the second account has to be loaded and saved for
  // 2027.
  vi.setSystemTime(new Date(2027, 0, 4))
  await sheet.setProps({ profile: absenceProfileOf({ userId: 'leyla' }) })
  await flushPromises()
  // The late 2 days belong to the previous person. If they reached the form, the submit below
  // would write them into Leyla's account in place of her 7.
  late.give(balanceOf({ carryoverDays: 2 }))
  await flushPromises()
  await submit()
  expect(patch.mock.calls).toMatchObject([['leyla', 2027, { carryoverDays: 7 }]])
})

it('takes the end of leave carried over for a day of the account’s year', async () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const account = balanceOf({ year: 2027, carryoverExpires: '2027-03-31' })
  vi.spyOn(absencesApi, 'balance').mockResolvedValue(account)
  vi.spyOn(absencesApi, 'profiles').mockResolvedValue([absenceProfileOf()])
  vi.spyOn(absencesApi, 'saveProfile').mockResolvedValue(absenceProfileOf())
  const patch = vi.spyOn(absencesApi, 'patchBalance').mockResolvedValue(account)
  await show(AbsenceProfileSheet, { modelValue: true, profile: absenceProfileOf(), defaultAnnualDays: 30 })
  // No year is typed. On 1 January 2027 the nearest 31 December would be yesterday's, but the
  // account is for 2027, so the last day of that year is meant.
  await type('Übertrag gilt bis', '31.12.')
  await submit()
  expect(patch.mock.calls).toMatchObject([['jonas', 2027, { carryoverExpires: '2027-12-31' }]])
})

it('saves what was entered before the notice names it, and tells what a colleague had entered there', async () => {
  // The form opens with 2 days carried over; any later load returns 5, as if a colleague had
  // changed the account meanwhile.
  vi.spyOn(absencesApi, 'balance')
    .mockResolvedValueOnce(balanceOf({ carryoverDays: 2, remaining: 12 }))
    .mockResolvedValue(balanceOf({ carryoverDays: 5, remaining: 15 }))
  vi.spyOn(absencesApi, 'profiles').mockResolvedValue([absenceProfileOf()])
  vi.spyOn(absencesApi, 'saveProfile').mockResolvedValue(absenceProfileOf())
  const patch = vi
    .spyOn(absencesApi, 'patchBalance')
    .mockResolvedValue(balanceOf({ carryoverDays: 7, remaining: 17 }))
  await show(AbsenceProfileSheet, { modelValue: true, profile: absenceProfileOf(), defaultAnnualDays: 30 })
  async function askForNotice(carryover: string) {
    await type('Übertrag aus', carryover)
    button('Hinweis auf Resturlaub senden')!.click()
    await flushPromises()
  }
  // This text can't be read as a number, so there must be no offer to save it.
  await askForNotice('6½')
  expect(confirmState.current).toBeNull() // saved, it would be 0
  // A readable value that isn't saved yet leads to the question whether to save first, before the
  // notice itself is confirmed.
  await askForNotice('7')
  expect(confirmState.current!.request.title).toBe('Erst speichern?')
  // Accepting saves the 7 days and then opens the notice's own question. Its 17 days come from the
  // answer to the save, not from the 12 or 15 loaded earlier.
  await acceptConfirm()
  await flushPromises()
  expect(patch.mock.lastCall).toMatchObject([expect.anything(), expect.anything(), { carryoverDays: 7 }])
  expect(confirmState.current!.request.text).toContain('noch 17 Urlaubstage')
  // Names the colleague's 5, the value that was really replaced, and not the 2 this form had
  // opened with.
  expect(useToast().toasts.map((toast) => toast.text)).toContain('Inzwischen stand hier „5“.')
  // Closes the question left open, because confirmState outlives the test and a new Pinia doesn't
  // clear it.
  cancelConfirm()
})

it('offers the end of a sickness as it was extended meanwhile, and tells which one is replaced', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 30) })
  onTestFinished(() => void vi.useRealTimers())
  const until = (end: string) =>
    absenceOf({ kind: 'sick', status: 'reported', start: '2026-12-29', end, canEdit: true })
  const get = vi.spyOn(absencesApi, 'get').mockResolvedValue(until('2027-01-01'))
  const update = vi.spyOn(absencesApi, 'update').mockResolvedValue({})
  const sheet = await show(AbsenceDetailSheet, { modelValue: true, absenceId: 'a1' })
  const field = () => sheet.findComponent(EDatePicker)

  // Somebody extends the sickness while the sheet is open. The field hasn't been touched, so it
  // has to follow to 15 January.
  get.mockResolvedValue(until('2027-01-15'))
  vi.setSystemTime(new Date(2026, 11, 30, 1))
  noteNews()
  await vi.waitFor(() => expect(field().props('modelValue')).toBe('2027-01-15'))

  await field().setValue('2027-01-05')
  // A second extension lands after the reader has chosen the 5th but before saving. The reader's
  // date is still sent, and the toast names the 22nd, which nobody had seen in this sheet.
  get.mockResolvedValue(until('2027-01-22'))
  await submit()
  expect(update).toHaveBeenCalledExactlyOnceWith('a1', { expectedEnd: '2027-01-05' })
  expect(useToast().toasts.map((toast) => toast.text)).toContain('Inzwischen stand hier „22.01.2027“.')
})

it('asks for nothing on Escape once the state of a certificate is saved', async () => {
  const sick = {
    certificateStatus: 'pending',
    certificateDueBy: null,
    certificateDocumentId: null,
    insurance: '',
    expectedEndUnknown: false,
  } as const
  const report = absenceOf({ kind: 'sick', status: 'reported', sick })
  const saved = { ...report, sick: { ...sick, certificateStatus: 'received' as const } }
  // The first load shows the certificate as pending, and later ones already show what was saved.
  vi.spyOn(absencesApi, 'get').mockResolvedValueOnce(report).mockResolvedValue(saved)
  const patch = vi.spyOn(absencesApi, 'patchSick').mockResolvedValue({})
  const sheet = await show(AbsenceDetailSheet, { modelValue: true, absenceId: 'a1', canManage: true })
  const press = async (role: string, key: string) => {
    document
      .querySelector(`[role=${role}]`)!
      .dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    await flushPromises()
  }
  // The End key moves to the last option, which saves at once without a submit.
  await press('combobox', 'End')
  expect(patch).toHaveBeenCalledOnce()
  // With the state saved there is nothing left to lose, so Escape closes the sheet by emitting
  // false and opens no question.
  await press('dialog', 'Escape')
  expect(confirmState.current).toBeNull()
  expect(sheet.emitted('update:modelValue')).toEqual([[false]])
})

it('shows the year that was asked for last, and nothing of another while it is on its way', async () => {
  // The three answers are used in the order of the calls: the first year stays pending, the one
  // before it comes at once, and the third is never given.
  const [late, slow] = [lateAnswer<AbsenceBalance>(), lateAnswer<AbsenceBalance>()]
  vi.spyOn(absencesApi, 'balance')
    .mockReturnValueOnce(late.promise)
    .mockResolvedValueOnce(balanceOf({ remaining: 11.25 }))
    .mockReturnValueOnce(slow.promise)
  await show(AbsenceBalancePanel)
  button('Jahr davor')!.click()
  await flushPromises()
  // The answer for the first year arrives after the reader has moved on, and its 99 days must not
  // replace the 11.25 shown.
  late.give(balanceOf({ remaining: 99 }))
  await flushPromises()
  expect(text()).toContain('Rest11,25')

  button('Jahr davor')!.click()
  await flushPromises()
  // While the third year is loading, the old figure has to be gone, or it would stand under the
  // wrong year.
  expect(text()).not.toContain('11,25')
})
