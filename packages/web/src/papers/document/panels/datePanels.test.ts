/*
 * Drives the two date panels through the same steps: open the form, let a colleague's value
 * arrive, type another one and submit. `receipt` and `booking` each mount one panel and hand back
 * `lookAgain`, which brings in the newer value in the way that panel learns of it, by a prop or by
 * a reload. A last test leaves the page with a day typed but not saved. All cases share one router
 * and one pinia, so toasts of earlier cases may still be there.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { cancelConfirm, confirmState } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import BookingPeriodPanel from './BookingPeriodPanel.vue'
import ReceiptPanel from './ReceiptPanel.vue'

enableAutoUnmount(afterEach)

const received = (receivedAt: string) => ({ id: '1', docType: 'brief', receivedAt }) as DocumentDetail
const booked = (period: string) => ({ period, source: 'manual' }) as never
const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/:any*', component: {} }],
})
const global = { plugins: [createPinia(), router] }

async function receipt() {
  vi.spyOn(api.documents, 'get').mockResolvedValue(received('2026-10-05'))
  vi.spyOn(docRecordApi, 'setReceivedDate').mockResolvedValue({} as never)
  const panel = mount(ReceiptPanel, { props: { doc: received('2026-09-01'), canWrite: true }, global })
  return { panel, lookAgain: () => panel.setProps({ doc: received('2026-10-05') }) }
}

async function booking() {
  const load = vi.spyOn(docRecordApi, 'loadBookingPeriod').mockResolvedValue(booked('2026-09'))
  vi.spyOn(docRecordApi, 'setBookingPeriod').mockResolvedValue(booked('2026-11'))
  const props = { documentId: '1', docType: 'rechnung', status: 'filed', canWrite: true } as const
  const panel = mount(BookingPeriodPanel, { props, global })
  await flushPromises()
  // Changed only after the first load has settled: the form opens on 2026-09, and 2026-10 is what
  // `reload` finds.
  load.mockResolvedValue(booked('2026-10'))
  return { panel, lookAgain: () => panel.vm.reload() }
}

it.each([
  [receipt, '03.11.2026', '05.10.2026'],
  [booking, '11.2026', 'Oktober 2026'],
])('tells what a colleague had entered since the form was opened: %o', async (open, typed, theirs) => {
  const { panel, lookAgain } = await open()
  await panel.get('button').trigger('click')
  await vi.dynamicImportSettled()
  // Has to come between opening and typing. Any earlier, the form would start from the colleague's
  // value and there would be nothing to tell.
  await lookAgain()
  await panel.get('input').setValue(typed)
  await panel.get('input').trigger('change')
  await panel.get('form').trigger('submit')
  await flushPromises()
  expect(useToast().toasts.at(-1)?.text).toBe(`Inzwischen stand hier „${theirs}“.`)
})

it('a typed day is not left behind unasked: "Ablegen" below it saves the other values only', async () => {
  await router.push('/dokument/1')
  const { panel } = await receipt()
  await panel.get('button').trigger('click')
  await vi.dynamicImportSettled()
  await panel.get('input').setValue('29.08.2026')
  await panel.get('input').trigger('change')
  // Not awaited yet: the navigation stays pending until the question is answered, so waiting here
  // would never end.
  const left = router.push('/ablage')
  await vi.waitFor(() => expect(confirmState.current?.request.title).toBe('Nicht gespeichert'))
  cancelConfirm()
  await left
  expect(router.currentRoute.value.path).toBe('/dokument/1')
})
