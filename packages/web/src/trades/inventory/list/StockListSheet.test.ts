/*
 * Submits the stock list sheet with a day typed without its year, and checks which full date is
 * asked for.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import StockListSheet from './StockListSheet.vue'

it.each(['2026-12-28', '2027-01-04', '2027-10-15'])(
  'takes stock of the end of 2026 when asked on %s',
  async (today) => {
    vi.useFakeTimers({ now: new Date(`${today}T09:00`), toFake: ['Date'] })
    setActivePinia(createPinia())
    // This promise never settles, so the download is still running when the close button is looked
    // for.
    const list = vi.spyOn(inventoryApi, 'exportXlsx').mockReturnValue(new Promise(() => {}))
    const sheet = mount(StockListSheet, {
      props: { modelValue: true },
      attachTo: document.body,
      global: { plugins: [iconPlugin] },
    })
    onTestFinished(() => {
      sheet.unmount()
      vi.useRealTimers()
    })
    await flushPromises()
    const day = document.querySelector<HTMLInputElement>('form input')!
    // The nearest day isn't always meant: on 2027-10-15 the next 31.12. is only 77 days ahead, yet
    // the past one is taken. On 2026-12-28 it is the one three days ahead.
    day.value = '31.12.'
    day.dispatchEvent(new Event('input'))
    document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
    await flushPromises()
    expect(list).toHaveBeenLastCalledWith('2026-12-31')
    // A download can take minutes.
    expect(document.querySelector('[aria-label="Schließen"]')).toBeTruthy()
  },
)
