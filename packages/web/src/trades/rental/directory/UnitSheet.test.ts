import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { hvApi } from '@/api/tables/hvApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import UnitSheet from './UnitSheet.vue'

it('takes no flat out of the list whose new tenant a colleague has just entered', async () => {
  setActivePinia(createPinia())
  const flat = { id: 'attic', objekt: 'Lindenhof 3', einheit: 'Dachgeschoss', mieter: null }
  const listed = vi.spyOn(hvApi, 'units').mockResolvedValue({ items: [{ ...flat, mieter: 'Jana' }] } as never)
  const remove = vi.spyOn(hvApi, 'remove').mockResolvedValue(null)
  const sheet = mount(UnitSheet, {
    props: { unit: flat as never, known: [], modelValue: false },
    attachTo: document.body,
    global: { plugins: [iconPlugin] },
  })
  onTestFinished(() => sheet.unmount())
  await sheet.setProps({ modelValue: true })
  const press = async (name: string) => {
    const buttons = [...document.querySelectorAll('button')]
    buttons.find(({ textContent }) => textContent.trim() === name)!.click()
    await flushPromises()
  }
  await press('Herausnehmen')
  await press('Wirklich herausnehmen?')
  expect(remove).not.toHaveBeenCalled()
  listed.mockResolvedValue({ items: [flat] } as never)
  await press('Wirklich herausnehmen?')
  expect(remove).toHaveBeenCalledWith('attic')
})

it('joins the house that is meant, however its address is written, and lets its own be spelled anew', async () => {
  setActivePinia(createPinia())
  const flat = { id: 'eg', objekt: 'Lindenstraße 4 a', einheit: 'EG', mieter: null }
  vi.spyOn(hvApi, 'units').mockResolvedValue({ items: [flat] } as never)
  const create = vi.spyOn(hvApi, 'create').mockResolvedValue({ id: 'new' } as never)
  const update = vi.spyOn(hvApi, 'update').mockResolvedValue({} as never)
  async function save(unit: object, objekt: string) {
    const sheet = mount(UnitSheet, {
      props: { unit, known: [flat] as never, modelValue: false },
      attachTo: document.body,
      global: { plugins: [iconPlugin] },
    })
    await sheet.setProps({ modelValue: true })
    for (const [at, text] of [objekt, 'OG'].entries()) {
      const input = document.querySelectorAll<HTMLInputElement>('form input')[at]!
      input.value = text
      input.dispatchEvent(new Event('input'))
    }
    document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
    await flushPromises()
    sheet.unmount()
  }
  await save({}, 'lindenstr. 4a')
  expect(create.mock.lastCall![0]).toMatchObject({ objekt: 'Lindenstraße 4 a', einheit: 'OG' })
  await save({}, 'Lindenstr. 4')
  expect(create.mock.lastCall![0]).toMatchObject({ objekt: 'Lindenstr. 4' })
  await save(flat, 'Lindenstr. 4a')
  expect(update.mock.lastCall![1]).toMatchObject({ objekt: 'Lindenstr. 4a' })
})
