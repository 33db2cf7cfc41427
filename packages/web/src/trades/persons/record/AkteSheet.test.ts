/*
 * Tests the sheet of one person's record as its user meets it: typing, submitting, ticking,
 * closing and opening again, with the calls to the server mocked. `show` mounts the sheet on a
 * given record; where a colleague comes into it, the test then changes what `recordsApi.get`
 * answers, so that the sheet on screen is out of date. Several cases let an answer get lost or
 * come late, to see that typed text survives and nothing is entered twice.
 */
import 'fake-indexeddb/auto'
import { todayIso } from '@vandrel/shared'
import type { PersonRecord } from '@vandrel/shared/wire/persons'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { recordsApi } from '@/api/tables/recordsApi'
import EInput from '@/design/fields/EInput.vue'
import { iconPlugin } from '@/design/icons/iconPlugin'
import FormSheet from '@/design/sheets/FormSheet.vue'
import { acceptConfirm, confirmState } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import AkteSheet from './AkteSheet.vue'
import NewEntryForm from './NewEntryForm.vue'
import ParentsSheet from './ParentsSheet.vue'

/**
 * `changes` is spread last and so wins over the defaults; a test names only what matters to it.
 */
const recordOf = (changes: Partial<PersonRecord>): PersonRecord => ({
  ...{ id: 'r1', kind: 'kind', name: 'Mila Hartung', pseudonym: 'KIN-0001', birthDate: null, group: null },
  ...{ retentionBasis: '10 Jahre', retentionUntil: null, parentLink: null, items: [] },
  ...changes,
})

// `show` installs no Pinia in the app, so stores fall back to the active one that is set here. A
// new one for each test keeps state from leaking into the next.
beforeEach(() => setActivePinia(createPinia()))
afterEach(() => vi.restoreAllMocks())

/**
 * The mocked `get` goes on answering with `record` until a test gives it another answer. The tests
 * search the whole document, so the sheet has to be attached to the body and unmounted at the end,
 * or the next test would find the old form first.
 */
async function show(record: PersonRecord) {
  vi.spyOn(recordsApi, 'get').mockResolvedValue(record)
  const sheet = mount(AkteSheet, {
    props: { modelValue: true, akteId: record.id, canWrite: true, documentId: null },
    attachTo: document.body,
    global: { plugins: [iconPlugin], stubs: { RouterLink: true } },
  })
  onTestFinished(() => sheet.unmount())
  await flushPromises()
  return sheet
}

it('enters nothing while a day can’t be read', async () => {
  const add = vi.spyOn(recordsApi, 'addEntry').mockResolvedValue(null)
  await show(recordOf({ kind: 'klient' }))
  const form = document.querySelector('form')!
  const end = [...form.querySelectorAll('label')].find((label) => label.textContent.includes('Gültig bis'))!
  const submitWith = async (day: string) => {
    // Looked up again through the label for each try, so that an input replaced by a render is not
    // missed.
    const input = document.querySelector<HTMLInputElement>(`#${end.htmlFor}`)!
    input.value = day
    input.dispatchEvent(new Event('input'))
    form.dispatchEvent(new Event('submit', { cancelable: true }))
    await flushPromises()
  }
  // Next year keeps the end in the future whenever the test runs. No year has a 31 February, and
  // each has a 28th.
  const year = new Date().getFullYear() + 1
  await submitWith(`31.02.${year}`)
  expect(add).not.toHaveBeenCalled()
  await submitWith(`28.02.${year}`)
  // The one call is that of the second try. Nobody chose `verordnung`: the form of a `klient`
  // begins with it.
  expect(add.mock.calls).toMatchObject([[{ id: 'r1' }, { kind: 'verordnung', validUntil: `${year}-02-28` }]])
})

it.each([
  ['note', 'patient', 'addEntry'],
  ['photo', 'kind', 'addPhoto'],
] as const)(
  'enters no %s twice when a word is added after the answer got lost, unless it is pressed once more',
  async (what, kind, call) => {
    // Stands for a request that arrived although its answer did not: `findMade` finds the entry it
    // has made.
    const lost = Object.assign(new ApiError(0, 'network', 'Kein Netz'), {
      findMade: async () => ({ id: 'e1' }),
    })
    const add = vi.spyOn(recordsApi, call).mockRejectedValueOnce(lost).mockResolvedValue(null)
    const sheet = await show(recordOf({ kind }))
    if (what === 'photo')
      await sheet.findComponent(NewEntryForm).setValue({ name: 'a.jpg', image: 'data:,' }, 'photo')
    // Returns the number of calls so far, the text left in the field and how often `changed` was
    // emitted, which is undefined before the first time.
    async function submit(note: string) {
      const field = [...document.querySelectorAll('textarea')].at(-1)!
      field.value = note
      field.dispatchEvent(new Event('input'))
      document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
      await flushPromises()
      return [add.mock.calls.length, field.value, sheet.emitted('changed')?.length]
    }
    expect(await submit('Allergie')).toEqual([1, 'Allergie', undefined])
    await sheet.setProps({ modelValue: false })
    await sheet.setProps({ modelValue: true }) // to see whether it has arrived
    await flushPromises()
    // The note differs, yet nothing is sent: the count stays at 1, because the first try turns out
    // to have made `e1`. That is reported as a change, and the longer text stays, since it has not
    // been entered.
    expect(await submit('Allergie (Dr. Voss)')).toEqual([1, 'Allergie (Dr. Voss)', 1])
    // Pressing once more with the same text is a new entry: a second call, an emptied field and a
    // second `changed`.
    expect(await submit('Allergie (Dr. Voss)')).toEqual([2, '', 2])
  },
)

it('asks before it enters what a colleague has entered since the record was opened', async () => {
  const lost = new ApiError(0, 'network', 'Kein Netz')
  const add = vi.spyOn(recordsApi, 'addEntry').mockRejectedValueOnce(lost).mockResolvedValue(null)
  const plain = { note: null, validUntil: null, documentId: null, documentTitle: null }
  const payment = { kind: 'zahlung' as const, title: 'Zahlung', date: todayIso(), amount: 85 }
  const sheet = await show(recordOf({}))
  const fields = sheet.findComponent(NewEntryForm)
  const typed = { ...fields.props('modelValue'), kind: 'zahlung' as const, amount: '85' }
  // `status` is that of the payment already in the record, while the form enters `bezahlt` each
  // time. Returns the calls so far and the title of the question that is open, if there is one.
  async function submit(status: string) {
    const items = [{ ...plain, ...payment, id: status, status }]
    vi.mocked(recordsApi.get).mockResolvedValueOnce(recordOf({ items }))
    await fields.setValue({ ...typed, payment: 'bezahlt' })
    document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
    await flushPromises()
    return [add.mock.calls.length, confirmState.current?.request.title]
  }
  // Above the open form, the record takes the entry in by itself.
  await fields.setValue(typed)
  const theirs = { ...plain, ...payment, id: 'bezahlt', status: 'bezahlt' }
  // Holds for one read only, the one that `noteNews` sets off; the amount on the page shows that
  // it has come.
  vi.mocked(recordsApi.get).mockResolvedValueOnce(recordOf({ items: [theirs] }))
  noteNews()
  await vi.waitFor(() => expect(document.body.textContent).toContain('85,00'))
  expect(await submit('bezahlt')).toEqual([0, 'Noch einmal eintragen?'])
  // The call that follows is the one that gets rejected, so afterwards nobody can tell whether the
  // payment was stored.
  await acceptConfirm()
  await flushPromises()
  expect(add).toHaveBeenCalledTimes(1)
  expect(await submit('bezahlt')).toEqual([2, undefined]) // it may be the first try, whose answer got lost
  // A payment that is still `soll` is not the one being entered as `bezahlt`, so no question comes
  // up.
  expect(await submit('soll')).toEqual([3, undefined])
})

it('enters under the new day when the record is opened again the next morning', async () => {
  // Only `Date` is faked; timers run on by themselves while the test awaits.
  vi.useFakeTimers({ now: new Date('2026-12-28T18:00'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const add = vi.spyOn(recordsApi, 'addEntry').mockResolvedValue(null)
  await show(recordOf({}))
  vi.setSystemTime(new Date('2026-12-29T07:00'))
  // A page gets this event when it is shown again. The form was mounted on 28 December and its day
  // was not touched, so it has to move on to the 29th.
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  expect(add.mock.lastCall).toMatchObject([{ id: 'r1' }, { date: '2026-12-29' }])
})

it('keeps a colleague’s ticks, takes a second press on one that is on its way as the same, and shows none from before', async () => {
  // Holds the answer to `update` back until `give`, so that the second press falls into the time
  // of saving.
  const answer = lateAnswer<unknown>()
  const update = vi.spyOn(recordsApi, 'update').mockReturnValue(answer.promise)
  const sheet = await show(recordOf({ checklist: {} }))
  // From here on a read brings the tick of a colleague, which the sheet lacked when it opened. The
  // checklist is sent as a whole, so it must contain both.
  vi.mocked(recordsApi.get).mockResolvedValue(recordOf({ checklist: { sepa: true } }))
  const box = () => document.querySelector<HTMLInputElement>('input[type=checkbox]')
  box()!.click()
  await flushPromises()
  // By itself a second click would untick the box; here it has to stay ticked.
  box()!.click()
  answer.give(null)
  await flushPromises()
  expect(update.mock.lastCall).toEqual(['r1', { checklist: { masernschutz: true, sepa: true } }])
  expect(box()!.checked).toBe(true)

  await sheet.setProps({ modelValue: false })
  // This read never ends. A box shown now could only come from the record as it was before
  // closing.
  vi.mocked(recordsApi.get).mockReturnValue(lateAnswer<PersonRecord>().promise)
  await sheet.setProps({ modelValue: true })
  expect(box()).toBeNull()
})

it('brings back what was typed before the page closed, but not what was entered by then', async () => {
  // Matches the draft typed below in day and note, so a page that loads it must take the draft as
  // entered.
  const entry = {
    ...{ id: 'e1', kind: 'beobachtung' as const, title: 'Beobachtung', date: todayIso(), note: 'Klettert' },
    ...{ status: null, validUntil: null, amount: null, documentId: null, documentTitle: null },
  }
  /** What a page held in memory ends with the session, as it does with the page. */
  async function openPage(items: PersonRecord['items']) {
    // The session ends and the same user begins the next, so only what was stored for that user
    // can come back.
    beginNextSession()
    setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
    await show(recordOf({ items }))
    // Flushing promises is not enough for stored drafts: this wait leaves time to read one, the
    // 500 ms below to write it.
    await new Promise((done) => setTimeout(done, 200))
    // Earlier pages stay mounted until the test ends, so the last textarea belongs to the newest.
    return [...document.querySelectorAll('textarea')].at(-1)!
  }
  onTestFinished(() => setSessionOwner(null))
  const field = await openPage([])
  field.value = 'Klettert'
  field.dispatchEvent(new Event('input'))
  await new Promise((done) => setTimeout(done, 500))
  expect((await openPage([])).value).toBe('Klettert')
  expect((await openPage([entry])).value).toBe('') // only the answer got lost
})

it('takes no step with an application that a colleague has taken further', async () => {
  const setStatus = vi.spyOn(recordsApi, 'setStatus').mockResolvedValue(null)
  const plain = {
    date: '2026-03-02',
    note: null,
    validUntil: null,
    amount: null,
    documentId: null,
    documentTitle: null,
  }
  const application = {
    ...plain,
    id: 'e1',
    kind: 'antrag' as const,
    title: 'Pflegegrad 3',
    status: 'gestellt',
  }
  const klient = (status: string) => recordOf({ kind: 'klient', items: [{ ...application, status }] })
  await show(klient('gestellt'))
  // Compares the whole label, so a button that merely contains the word is not pressed; a missing
  // button fails the test.
  const press = async (label: string) => {
    const buttons = [...document.querySelectorAll('button')]
    buttons.find(({ textContent }) => textContent.trim() === label)!.click()
    await flushPromises()
  }
  // The sheet still shows `gestellt` while the server has `bescheid`, from which no step leads to
  // `begutachtung`. The press may send nothing.
  vi.mocked(recordsApi.get).mockResolvedValue(klient('bescheid'))
  await press('Begutachtung')
  expect(setStatus).not.toHaveBeenCalled()
  // This button is there only if the press before has brought the sheet up to date: an objection
  // may follow `bescheid`, not `gestellt`.
  await press('Widerspruch')
  expect(setStatus).not.toHaveBeenCalled() // the time to object would end before anything was sent
  await acceptConfirm()
  await flushPromises()
  expect(setStatus.mock.calls).toEqual([['e1', 'widerspruch', {}]])

  const takeBack = () =>
    useToast()
      .toasts.find(({ action }) => action)!
      .action!.onClick()
  // The undo belongs to the step to `widerspruch`. While the record says something else, taking
  // back would overwrite a later change, so the count stays at one; once it says `widerspruch`
  // again, the status returns to `bescheid`.
  vi.mocked(recordsApi.get).mockResolvedValue(klient('begutachtung'))
  await takeBack()
  expect(setStatus).toHaveBeenCalledOnce()
  vi.mocked(recordsApi.get).mockResolvedValue(klient('widerspruch'))
  await takeBack()
  expect(setStatus).toHaveBeenLastCalledWith('e1', 'bescheid', {})
})

it('keeps the next note that is begun while one is being saved', async () => {
  // Keeps the save open, so that the second note is typed between submit and answer.
  const answer = lateAnswer<null>()
  vi.spyOn(recordsApi, 'addEntry').mockReturnValue(answer.promise)
  await show(recordOf({ kind: 'patient' }))
  const field = [...document.querySelectorAll('textarea')].at(-1)!
  const type = (note: string) => {
    field.value = note
    field.dispatchEvent(new Event('input'))
  }
  type('Allergie')
  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  type('Neue Brille')
  answer.give(null)
  await flushPromises()
  // A save that succeeds empties the field, but only while it still holds the text that was sent.
  expect(field.value).toBe('Neue Brille')
})

it('keeps the mail of the parents that a colleague has corrected while one enters their language', async () => {
  const mother = { name: 'Ayla', email: 'castel@post.example', lang: null }
  const sheet = await show(recordOf({ guardians: [mother] }))
  const parents = sheet.findComponent(ParentsSheet)
  await parents.setValue(true)
  const corrected = { ...mother, email: 'castell@post.example' }
  // Answers only reads after the form was opened, which therefore still holds the old mail.
  vi.mocked(recordsApi.get).mockResolvedValue(recordOf({ guardians: [corrected] }))
  const update = vi.spyOn(recordsApi, 'update').mockResolvedValue(null)
  await parents.findAllComponents(EInput)[1]!.setValue('tr')
  parents.findComponent(FormSheet).vm.$emit('submit')
  await flushPromises()
  // The guardians are sent as a whole list. Built from the opened form alone, it would put the old
  // mail back; only the typed language may be laid over the newer record.
  expect(update.mock.calls).toEqual([['r1', { guardians: [{ ...corrected, lang: 'tr' }] }]])
})
