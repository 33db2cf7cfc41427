/*
 * Mounts the contract form on a fixed day and drives it as a person would, by typing into labelled
 * fields, leaving them and submitting. What is checked is the text of the form, the question in
 * the confirm store, and the arguments with which spied API methods are called. Each opened form
 * gets a fresh store and router, so one test can open two forms in turn, as the last one does for
 * a changed and for a new contract.
 */
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { HvUnit, RentalContract } from '@vandrel/shared/wire/rental'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { chatApi } from '@/api/tables/chatApi'
import { hvApi } from '@/api/tables/hvApi'
import { landlordApi } from '@/api/tables/landlordApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { cancelConfirm, confirmState } from '@/stores/confirm'
import VertragForm from './VertragForm.vue'

/** A contract's form on 4 January 2027, whose fields are found by their labels. */
function openForm(contract?: Partial<RentalContract>) {
  // Months count from 0, so this is 4 January 2027. Date alone is faked, so timers and promises go
  // on as usual.
  vi.useFakeTimers({ now: new Date(2027, 0, 4), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  setActivePinia(createPinia())
  const router = createRouter({ history: createMemoryHistory(), routes: [] })
  // Without a contract the prop stays undefined, which opens the form for a new one. The id stands
  // before the spread, so a contract that brings its own keeps it.
  const form = mount(VertragForm, {
    props: { vertrag: contract && ({ id: 'flat', ...contract } as RentalContract) },
    global: { plugins: [router, iconPlugin] },
  })
  // A label need only begin with the given text, so "Kaltmiete" also finds "Kaltmiete (€)", and
  // the first match wins. The value is read after the blur, which lets a test compare what the
  // field made of a short entry such as "31.12.".
  async function type(label: string, typed: string) {
    const field = form
      .findAll('.e-field')
      .find((one) => one.text().startsWith(label))!
      .get('input')
    await field.setValue(typed)
    await field.trigger('blur')
    return field.element.value
  }
  return { form, type }
}

it.each([
  ['of who has just moved out', '2022-04-01', '31.12.2026'],
  ['of who has just moved in', '2027-01-01', '31.12.2027'],
])('takes "31.12." in January for the end of a tenancy %s', async (_, beginn, end) => {
  const { type } = openForm({ beginn })
  // Seen from 4 January 2027, the nearest 31 December lies four days back. For a tenancy begun on
  // 1 January 2027 that day would come before its beginning, so the end is taken for December
  // 2027.
  expect(await type('Mietende', '31.12.')).toBe(end)
})

it('asks from when a new rent holds, and takes its day for one to come: the tenant would owe the difference before', async () => {
  const { form, type } = openForm({
    ...{ objekt: 'Lindenhof 3', einheit: 'EG links', mieter: 'Sabine Kurz', beginn: '2022-04-01' },
    ...{ kaltmiete: 612.5, letzteErhoehung: '2024-05-01' },
  })
  const isAsking = () => form.text().includes('Ab wann gilt die neue Miete?')
  // While the rent is unchanged, a day without a year is one that has passed: in January 2027 the
  // last 1 March was in 2026.
  expect(await type('Letzte Mieterhöhung', '1.3.')).toBe('01.03.2026')
  // Puts the stored day back, so that the form again differs from the contract in nothing but what
  // is typed next.
  await type('Letzte Mieterhöhung', '1.5.2024')
  // The first entry ends in a letter o, the second in a zero: the hint has to be there after a
  // slip and its correction.
  for (const typed of ['21o', '210']) await type('Nebenkosten-Vorauszahlung', typed)
  expect(form.text()).toContain('Trag sie erst ein, wenn sie gilt.')
  expect(isAsking()).toBe(false) // no increase: it would put off the next
  await type('Kaltmiete', '640')
  expect(isAsking()).toBe(true)
  const list = vi.spyOn(landlordApi, 'contracts')
  await form.trigger('submit')
  // The submit has to stop at the question: the contracts haven't been asked for yet when it is
  // open.
  expect([confirmState.current?.request.title, list.mock.calls]).toEqual(['Ab wann gilt die neue Miete?', []])
  cancelConfirm()
  // The same entry as above now means the coming March, because a new rent has been typed in
  // between. A day for it also settles the question.
  expect(await type('Letzte Mieterhöhung', '1.3.')).toBe('01.03.2027')
  expect(isAsking()).toBe(false)
})

it('leads to a contract of their own for the next tenant: over the former one, they would never be late', async () => {
  const { form, type } = openForm({ mieter: 'Sabine Kurz', beginn: '2022-04-01' })
  const isLeading = () => form.text().includes('Beende diesen Vertrag, und leg einen neuen an.')
  // A changed name alone may be the same tenant under a new one. Only together with a new
  // beginning of the tenancy does it point to somebody else.
  await type('Mieter/in', 'Sabine Kurz-Roth')
  expect(isLeading()).toBe(false)
  await type('Mietbeginn', '1.1.2027')
  expect(isLeading()).toBe(true)
})

it('offers the flats of the house: called otherwise, a vacant one stays vacant, and the next pays without its size', async () => {
  const flats = [
    { objekt: 'Lindenhof 3', einheit: 'Dachgeschoss' },
    { objekt: 'Gartenweg 8', einheit: 'Haus' },
  ]
  vi.spyOn(hvApi, 'units').mockResolvedValue({ items: flats as HvUnit[] })
  const { form, type } = openForm()
  await flushPromises()
  await type('Haus', 'Lindenhof 3')
  await form.get('input[placeholder="EG links"]').trigger('click')
  // The form is mounted outside the document, so its options are looked up there and not within
  // the form. Of the two flats, the one in Gartenweg 8 must be missing.
  const offered = [...document.querySelectorAll('[role=option]')].map((one) => one.textContent?.trim())
  expect(offered).toEqual(['Dachgeschoss'])
})

it('leaves a house its name when its project spells it otherwise: the flat would move to a second one', async () => {
  vi.spyOn(chatApi, 'cases').mockResolvedValue([{ kind: 'object', name: 'Lindenstraße 4' } as CaseRecord])
  const contract = { objekt: 'Lindenstr. 4', einheit: 'EG', mieter: 'Olga Stern', beginn: '2026-01-01' }
  const flat = { objekt: contract.objekt, einheit: 'EG' } as HvUnit
  vi.spyOn(hvApi, 'units').mockResolvedValue({ items: [flat] })
  const known = { id: 'flat', ...contract, kaltmiete: 500 } as RentalContract
  vi.spyOn(landlordApi, 'contracts').mockResolvedValue({ items: [known] })
  const update = vi.spyOn(landlordApi, 'update').mockResolvedValue(known)
  const create = vi.spyOn(landlordApi, 'create').mockResolvedValue(known)

  const changed = openForm(known)
  await flushPromises()
  await changed.type('Kaution (€)', '1000')
  await changed.form.trigger('submit')
  // The submit event returns before saving is done, so the call is waited for. Here the changed
  // body is the second argument, for a new contract below it is the first.
  await vi.waitFor(() => expect(update.mock.lastCall?.[1].objekt).toBe('Lindenstr. 4'))

  const added = openForm()
  await flushPromises()
  for (const [label, typed] of [
    ['Haus (Adresse)', 'Lindenstraße 4'],
    ['Wohnung', 'DG'],
    ['Mieter/in', 'Paul Weiß'],
    ['Mietbeginn', '1.1.2027'],
    ['Kaltmiete (€)', '600'],
  ] as const)
    await added.type(label, typed)
  await added.form.trigger('submit')
  // The project's spelling was typed, but the house is already known as "Lindenstr. 4" from its
  // flat and its contract, and that name has to win.
  await vi.waitFor(() => expect(create.mock.lastCall?.[0].objekt).toBe('Lindenstr. 4'))
})
