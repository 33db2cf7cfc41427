/*
 * Opens the sheet of a rental unit in the real document, types into its inputs by position and
 * checks hints and API calls. The unit is what is being edited, while the known ones are those it
 * is compared with. Each opened sheet stays mounted until its test ends, so a test that saves
 * several times has several forms in the document.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { hvApi } from '@/api/tables/hvApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import UnitSheet from './UnitSheet.vue'

/** The open sheet of a unit, whose fields are found by their place. */
async function openSheet(unit: object, known: object[] = []) {
  setActivePinia(createPinia())
  const sheet = mount(UnitSheet, {
    props: { unit, known: known as never, modelValue: false },
    attachTo: document.body,
    global: { plugins: [iconPlugin] },
  })
  onTestFinished(() => sheet.unmount())
  // Mounted shut and opened afterwards, so that the sheet sees modelValue change as it does when
  // somebody opens it.
  await sheet.setProps({ modelValue: true })
  // Sheets opened earlier in the same test are still there, so the last form is the newest.
  const form = [...document.querySelectorAll('form')].at(-1)!
  async function type(place: number, text: string) {
    // Places count from 0: house, unit and tenant come first. An input added in front of them
    // shifts the numbers in the tests below.
    const input = form.querySelectorAll('input')[place]!
    input.value = text
    // Setting the value from code raises no event, so input and blur are sent by hand.
    for (const event of ['input', 'blur']) input.dispatchEvent(new Event(event))
    await flushPromises()
  }
  return { form, type }
}

it('takes no flat out of the list whose new tenant a colleague has just entered', async () => {
  const flat = { id: 'attic', objekt: 'Lindenhof 3', einheit: 'Dachgeschoss', mieter: null }
  // The sheet is opened with a vacant flat, but the list now answers with a tenant in it. This is
  // the difference the removal has to notice.
  const listed = vi.spyOn(hvApi, 'units').mockResolvedValue({ items: [{ ...flat, mieter: 'Jana' }] } as never)
  const remove = vi.spyOn(hvApi, 'remove').mockResolvedValue(null)
  await openSheet(flat)
  const press = async (name: string) => {
    const buttons = [...document.querySelectorAll('button')]
    // A button that isn't found makes the click throw, so the presses also check the labels: the
    // first press has to turn the button into the question.
    buttons.find(({ textContent }) => textContent.trim() === name)!.click()
    await flushPromises()
  }
  await press('Herausnehmen')
  await press('Wirklich herausnehmen?')
  expect(remove).not.toHaveBeenCalled()
  // Now the list agrees that the flat is vacant. The question is still open after the refusal, so
  // one more press is enough.
  listed.mockResolvedValue({ items: [flat] } as never)
  await press('Wirklich herausnehmen?')
  expect(remove).toHaveBeenCalledWith('attic')
})

it('joins the house that is meant, however its address is written, and lets its own be spelled anew', async () => {
  const flat = { id: 'eg', objekt: 'Lindenstraße 4 a', einheit: 'EG', mieter: null }
  vi.spyOn(hvApi, 'units').mockResolvedValue({ items: [flat] } as never)
  const create = vi.spyOn(hvApi, 'create').mockResolvedValue({ id: 'new' } as never)
  const update = vi.spyOn(hvApi, 'update').mockResolvedValue({} as never)
  async function save(unit: object, objekt: string) {
    const { form, type } = await openSheet(unit, [flat])
    await type(0, objekt)
    await type(1, 'OG')
    form.dispatchEvent(new Event('submit', { cancelable: true }))
    await flushPromises()
  }
  await save({}, 'lindenstr. 4a')
  // Case, "str." and the blank before the "a" make no difference, so the new unit takes over the
  // stored spelling.
  expect(create.mock.lastCall![0]).toMatchObject({ objekt: 'Lindenstraße 4 a', einheit: 'OG' })
  await save({}, 'Lindenstr. 4')
  // Number 4 is another house than 4 a, so what was typed stays.
  expect(create.mock.lastCall![0]).toMatchObject({ objekt: 'Lindenstr. 4' })
  await save(flat, 'Lindenstr. 4a')
  // Here the flat itself is edited, and no other unit holds the house to its old spelling.
  expect(update.mock.lastCall![1]).toMatchObject({ objekt: 'Lindenstr. 4a' })
})

it('leads to a unit of its own for the next tenant: typed over, the former one bore no share of the costs', async () => {
  const flat = { id: 'eg', objekt: 'Lindenhof 3', einheit: 'EG', mieter: 'Sabine Kurz', einzug: '2022-04-01' }
  const { form, type } = await openSheet(flat)
  const isLeading = () => form.textContent.includes('Trag hier nur den Auszug ein')
  await type(2, 'Sabine Roth')
  // A new surname can belong to the same tenant. The hint waits for a new date as well.
  expect(isLeading()).toBe(false)
  await type(7, '01.07.2026')
  expect(isLeading()).toBe(true)
})

it.each([
  ['while somebody lives there', null, true],
  ['not once they have moved out', '2026-06-30', false],
])('warns of a second unit of the same name %s', async (_, auszug, warns) => {
  const house = { objekt: 'Lindenhof 3' }
  // The sheet starts with the house alone, and the known unit there already bears the name that is
  // typed next. Whether it has a day of moving out decides about the warning.
  const { form, type } = await openSheet(house, [{ ...house, einheit: 'EG', auszug }])
  await type(1, 'EG')
  expect(form.textContent.includes('„EG“ gibt es schon.')).toBe(warns)
})
