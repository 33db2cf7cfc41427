/*
 * Mounts the sheets and the row of a deadline and checks what they send, show and emit when the
 * server, a colleague or the clock gets ahead of the user. show attaches the component to the
 * body, and text, button and press then work on the whole document. Where a test mocks
 * kanzleiApi.get, that answer plays the deadline's present state on the server, while the frist
 * prop is what the user has seen. An extension or a completion note is held back when the due date
 * has moved between the two.
 */
import type { DeadlineViewer } from '@vandrel/shared'
import type { AuditEntry } from '@vandrel/shared/wire/audit'
import type { DocumentListPage } from '@vandrel/shared/wire/documents'
import { flushPromises, mount, RouterLinkStub } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { shallowRef, type Component } from 'vue'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { kanzleiApi } from '@/api/tables/kanzleiApi'
import ERadioGroup from '@/design/choices/ERadioGroup.vue'
import ESwitch from '@/design/choices/ESwitch.vue'
import EDatePicker from '@/design/dates/EDatePicker.vue'
import ETextarea from '@/design/fields/ETextarea.vue'
import { iconPlugin } from '@/design/icons/iconPlugin'
import ESelect from '@/design/selects/ESelect.vue'
import ESheet from '@/design/sheets/ESheet.vue'
import { lateAnswer } from '@/testing/lateAnswer'
import { legalItemOf } from '@/testing/legalDeadlines'
import FristDetailSheet from './FristDetailSheet.vue'
import FristErledigenSheet from './FristErledigenSheet.vue'
import FristRow from './FristRow.vue'
import { useDeadlineSheets } from './useDeadlineSheets'

const viewer: DeadlineViewer = { userId: 'cem', canWrite: true, isLawyer: true, fourEyes: true }
/**
 * The due date that legalItemOf gives by default is 2026-04-13 too, so with these props the
 * deadline ends today.
 */
const SECOND_PERSON = { viewer, today: '2026-04-13' }

beforeEach(() => void setActivePinia(createPinia()))
afterEach(() => vi.restoreAllMocks())

async function show(component: Component, props: Record<string, unknown>) {
  const global = { plugins: [iconPlugin], stubs: { RouterLink: RouterLinkStub } }
  const wrapper = mount(component, { props, attachTo: document.body, global })
  onTestFinished(() => wrapper.unmount())
  await flushPromises()
  return wrapper
}

const text = () => document.body.textContent
/**
 * The whole trimmed label must match, so 'Prüfen' doesn't find 'Prüfung festhalten'.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find((one) => one.textContent.trim() === name)
const press = async (name: string) => {
  button(name)!.click()
  await flushPromises()
}

// In the first case the due day lies 2 days before today, and the pattern wants Nachweis right
// after Geprüft, with no badge for overdue between them.
it.each([
  [
    'overdue, which its edge and date say already',
    legalItemOf({ state: 'geprueft' }, { needs: ['ueberfaellig', 'nachweis'] }),
    '2026-04-15',
    /Geprüft Nachweis fehlt.*Mo, 13\.04\.2026seit 2 TagenVorfrist Mo, 06\.04\.2026$/,
  ],
  [
    'done before anyone had checked it',
    legalItemOf({ state: 'erledigt', doneUnchecked: true, notfrist: true }, { needs: [] }),
    '2026-04-15',
    /^NotfristBerufung.*Erledigt Ungeprüft erledigtMo, 13\.04\.2026$/,
  ],
  [
    'no legal one',
    legalItemOf(null, { needs: [], case: null }),
    '2026-04-13',
    /^Berufung begründenMo, 13\.04\.2026heute$/,
  ],
])('draws the row of a deadline that is %s', async (_case, frist, today, expected) => {
  const row = await show(FristRow, { frist, today })
  // Line breaks and the spaces around them are taken out, so the patterns don't depend on how the
  // template is laid out, and neighbours stand together as in '2026heute'.
  expect(row.text().replace(/\s*\n\s*/g, '')).toMatch(expected)
})

it.each([
  ['of a file', {}, '/projekte/c1?tab=fristen'],
  ['of no file', { case: null }, '/heute?frist=f1'],
])('leads from a plain deadline %s to where it is ticked off', async (_case, details, path) => {
  vi.spyOn(api.audit, 'list').mockResolvedValue([])
  const frist = legalItemOf(null, details)
  const sheet = await show(FristDetailSheet, { modelValue: true, frist, ...SECOND_PERSON })
  expect(sheet.findComponent(RouterLinkStub).props('to')).toBe(path)
  // With a legal part the link has to vanish, also when the item changes while the sheet is open.
  await sheet.setProps({ frist: legalItemOf() })
  expect(sheet.findComponent(RouterLinkStub).exists()).toBe(false)
})

it('calls a Notfrist overdue on the morning after, when without network its list is of the day before', async () => {
  vi.spyOn(api.audit, 'list').mockResolvedValue([])
  // The needs are the server's view of the 13th and stay the same below; today alone moves on to
  // the 14th, so the alert has to be judged again by it.
  const frist = legalItemOf({ notfrist: true }, { needs: ['notfrist_heute'] })
  const sheet = await show(FristDetailSheet, { modelValue: true, frist, ...SECOND_PERSON })
  expect(text()).toContain('Notfrist läuft heute ab')
  await sheet.setProps({ today: '2026-04-14' })
  expect(text()).not.toContain('heute')
  expect(text()).toContain('Überfällig')
})

it('keeps what a refused check said, and sends it once', async () => {
  vi.spyOn(api.audit, 'list').mockResolvedValue([])
  const check = vi
    .spyOn(kanzleiApi, 'pruefen')
    .mockRejectedValue(new ApiError(422, 'wrong_day', 'Das Fristende stimmt nicht.'))
  const sheet = await show(FristDetailSheet, {
    modelValue: true,
    frist: legalItemOf(),
    ...SECOND_PERSON,
  })
  await press('Prüfen')

  // The first picker is the end of the deadline, the second the trigger day.
  const [due, trigger] = sheet.findAllComponents(EDatePicker)
  expect([due!.props('modelValue'), trigger!.props('modelValue')]).toEqual(['', '']) // read off the document
  await due!.setValue('2026-04-14')
  expect(button('Prüfung festhalten')!.disabled).toBe(true)
  await trigger!.setValue('2026-02-13')
  // The second press comes before the first has been answered; the single call below proves that
  // it is ignored.
  await Promise.all([press('Prüfung festhalten'), press('Prüfung festhalten')])

  expect(check.mock.calls).toEqual([['f1', { dueDate: '2026-04-14', triggerDate: '2026-02-13' }]])
  expect(text()).toContain('Das Fristende stimmt nicht.')
  expect(due!.props('modelValue')).toBe('2026-04-14')
  // After a refusal there is no new item to hand to the parent, and the input stays for
  // correction.
  expect(sheet.emitted('changed')).toBeUndefined()
})

it('takes the end that is typed without a year for the one after the trigger, also in the new year', async () => {
  // The clock stands in January 2027, while the trigger day is in December 2026. Taking the
  // current year would turn 30.12. into 2027-12-30.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-04T09:00') })
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(api.audit, 'list').mockResolvedValue([])
  const check = vi.spyOn(kanzleiApi, 'pruefen').mockResolvedValue(legalItemOf())
  const frist = legalItemOf({ triggerDate: '2026-12-16' })
  const sheet = await show(FristDetailSheet, { modelValue: true, frist, ...SECOND_PERSON })
  await press('Prüfen')
  for (const [place, typed] of ['30.12.', '16.12.'].entries()) {
    const input = sheet.findAllComponents(EDatePicker)[place]!.find('input')
    await input.setValue(typed)
    await input.trigger('blur')
  }
  await press('Prüfung festhalten')
  expect(check.mock.calls).toEqual([['f1', { dueDate: '2026-12-30', triggerDate: '2026-12-16' }]])
})

it.each([
  ['just entered', false],
  ['entered since, which the book has taken in below the form', true],
])(
  'extends no deadline over the day that a colleague has %s, before that was seen',
  async (_when, isTakenIn) => {
    vi.spyOn(api.audit, 'list').mockResolvedValue([])
    const extend = vi.spyOn(kanzleiApi, 'verlaengern').mockResolvedValue(legalItemOf())
    const frist = legalItemOf()
    // now is the same deadline moved to 4 May, as the server holds it; frist is the copy that the
    // user decided on.
    const now = { ...frist, deadline: { ...frist.deadline, dueDate: '2026-05-04' } }
    vi.spyOn(kanzleiApi, 'get').mockResolvedValue(now)
    const sheet = await show(FristDetailSheet, { modelValue: true, frist, ...SECOND_PERSON })
    await press('Verlängern')
    await sheet.findComponent(EDatePicker).setValue('2026-05-11')
    await sheet.findComponent(ETextarea).setValue('Verfügung')
    // The book may refresh the item while the form is open. The step must still be stopped,
    // because the form was begun under the old date.
    if (isTakenIn) await sheet.setProps({ frist: now })
    await press('Verlängerung eintragen')
    expect([extend.mock.calls, sheet.emitted('changed')]).toEqual([[], [[now]]])

    await sheet.setProps({ frist: now })
    // The form has kept 11 May and the note, so the second press sends them once the new date has
    // been in view.
    await press('Verlängerung eintragen')
    expect(extend).toHaveBeenCalledExactlyOnceWith('f1', { newDueDate: '2026-05-11', note: 'Verfügung' })
  },
)

it('lets go of the sheet after a step in a deadline that a colleague has struck out', async () => {
  vi.spyOn(api.audit, 'list').mockResolvedValue([])
  // Struck out with another reason than the one typed below, so it can't be taken for the user's
  // own lost answer.
  const now = legalItemOf({ state: 'gestrichen', dismissedReason: 'Falsche Akte' })
  vi.spyOn(kanzleiApi, 'get').mockResolvedValue(now)
  const sheet = await show(FristDetailSheet, { modelValue: true, frist: legalItemOf(), ...SECOND_PERSON })
  await press('Streichen')
  await sheet.findComponent(ETextarea).setValue('Doppelt eingetragen')
  await press('Frist streichen')
  // The parent gets the struck-out item and busy is false again, so the sheet isn't left hanging
  // in the step.
  expect([sheet.emitted('changed'), sheet.findComponent(ESheet).props('busy')]).toEqual([[[now]], false])
})

it('finishes no deadline that a colleague has moved since the note was begun, before that was seen', async () => {
  vi.spyOn(api.documents, 'list').mockResolvedValue({ items: [] } as unknown as DocumentListPage)
  const finish = vi.spyOn(kanzleiApi, 'erledigen').mockResolvedValue(legalItemOf({ state: 'erledigt' }))
  const frist = legalItemOf()
  const now = { ...frist, deadline: { ...frist.deadline, dueDate: '2026-05-04' } }
  vi.spyOn(kanzleiApi, 'get').mockResolvedValue(now)
  const sheet = await show(FristErledigenSheet, { modelValue: true, frist })
  // Switch, kind of proof and text are filled in once; they outlast the first press, and the
  // second press sends them.
  await sheet.findComponent(ESwitch).setValue(true)
  await sheet.findComponent(ERadioGroup).setValue('bea')
  await sheet.findComponent(ETextarea).setValue('Per beA versandt')
  await press('Erledigungsvermerk setzen')
  expect([finish.mock.calls, sheet.emitted('done')]).toEqual([[], [[now]]])

  await sheet.setProps({ frist: now })
  await press('Erledigungsvermerk setzen')
  expect(finish).toHaveBeenCalledOnce()
})

// The last column counts the calls to erledigen. Other words than those on the server stop the
// request; the same words are sent again, as in a retry after a lost answer. In both cases the
// sheet hands over the present item and closes.
it.each([
  ['with a shorter note, maybe by the user, whose answer got lost', { doneNote: 'Per beA' }, 0],
  ['with this very note', { doneNote: 'Per beA, 3 Seiten' }, 1],
])('shows a deadline that is finished already %s', async (_how, done, sent) => {
  vi.spyOn(api.documents, 'list').mockResolvedValue({ items: [] } as unknown as DocumentListPage)
  const now = legalItemOf({ state: 'erledigt', proofKind: 'bea', ...done })
  const finish = vi.spyOn(kanzleiApi, 'erledigen').mockResolvedValue(now)
  vi.spyOn(kanzleiApi, 'get').mockResolvedValue(now)
  const sheet = await show(FristErledigenSheet, { modelValue: true, frist: legalItemOf() })
  await sheet.findComponent(ESwitch).setValue(true)
  await sheet.findComponent(ERadioGroup).setValue('bea')
  await sheet.findComponent(ETextarea).setValue('Per beA, 3 Seiten')
  await press('Erledigungsvermerk setzen')
  expect(finish).toHaveBeenCalledTimes(sent)
  expect([sheet.emitted('done'), sheet.emitted('update:modelValue')]).toEqual([[[now]], [[false]]])
})

it('never shows the history of another deadline', async () => {
  const former = lateAnswer<AuditEntry[]>()
  // The first request for a history stays open until the test answers it; later ones get an empty
  // list at once.
  vi.spyOn(api.audit, 'list').mockReturnValueOnce(former.promise).mockResolvedValue([])
  const sheet = await show(FristDetailSheet, {
    modelValue: true,
    frist: legalItemOf(),
    ...SECOND_PERSON,
  })
  const next = { id: 'f2', title: 'Klageerwiderung', dueDate: '2026-04-20', status: 'open' } as const
  await sheet.setProps({ frist: legalItemOf({}, { deadline: next }) })
  former.give([{ id: '1', at: '2026-02-13T09:14:00', label: 'Frist eingetragen', actor: 'Petra Sommer' }])
  await flushPromises()
  expect(text()).toContain('Klageerwiderung')
  expect(text()).not.toContain('Frist eingetragen')
})

it("never offers another case's papers as proof, and forgets a note that was not sent", async () => {
  const former = lateAnswer<DocumentListPage>()
  vi.spyOn(api.documents, 'list')
    .mockReturnValueOnce(former.promise)
    .mockResolvedValue({ items: [] } as unknown as DocumentListPage)
  const sheet = await show(FristErledigenSheet, { modelValue: true, frist: legalItemOf() })
  await sheet.findComponent(ETextarea).setValue('per beA')

  const next = { id: 'f2', title: 'Klageerwiderung', dueDate: '2026-04-20', status: 'open' } as const
  // The sheet moves on to another id; the late list and the typed note both belong to the deadline
  // before.
  await sheet.setProps({ frist: legalItemOf({}, { deadline: next }) })
  former.give({ items: [{ id: 'd1', title: 'Sendebericht' }] } as unknown as DocumentListPage)
  await flushPromises()
  expect(sheet.findComponent(ESelect).exists()).toBe(false)
  expect(sheet.findComponent(ETextarea).props('modelValue')).toBe('')
})

it('shows an open deadline as finished when a colleague has taken it out of the list by that', async () => {
  const [running, finished] = [legalItemOf({ state: 'geprueft' }), legalItemOf({ state: 'erledigt' })]
  vi.spyOn(kanzleiApi, 'get').mockResolvedValue(finished)
  const list = shallowRef({ items: [running] })
  // The second argument plays the reload of the book: by then the deadline has left the list of
  // open ones.
  const { selected, openDetail } = useDeadlineSheets(list, async () => (list.value = { items: [] }))
  openDetail(running)
  await flushPromises()
  // The item comes from kanzleiApi.get, since the emptied list no longer holds it.
  expect(selected.value).toBe(finished)
})
