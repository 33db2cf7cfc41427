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
