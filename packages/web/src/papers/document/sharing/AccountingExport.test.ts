/*
 * Mounts the export group with one connected and one unconnected service and follows a press
 * through the question to the request. Only the connected one gets a button, and the outcome is
 * read from the calls to `exportDoc` and the success toast.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { accountingApi } from '@/api/tables/accountingApi'
import { acceptConfirm, cancelConfirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import AccountingExport from './AccountingExport.vue'

it('offers the connected services, and sends only the document that was asked about, after a yes', async () => {
  vi.spyOn(accountingApi, 'status').mockResolvedValue({
    items: [
      { provider: 'lexware', label: 'Lexware Office · Kessler', connected: true, lastError: null },
      { provider: 'sevdesk', label: 'sevDesk', connected: false, lastError: null },
    ],
  })
  const send = vi.spyOn(accountingApi, 'exportDoc').mockResolvedValue({ already: true })
  const toast = vi.spyOn(useToast(), 'success')
  const group = mount(AccountingExport, { props: { documentId: 'a', title: 'Rechnung' } })
  await flushPromises()
  expect(group.findAll('button').map((button) => button.text())).toEqual(['An Lexware Office übertragen'])

  await group.get('button').trigger('click')
  // The no comes first, so the single call expected below can only stem from the second press.
  cancelConfirm()
  await flushPromises()
  await group.get('button').trigger('click')
  // The document changes while the question is still open; the yes must still send "a", the one
  // the question was about.
  await group.setProps({ documentId: 'b' })
  await acceptConfirm()
  await flushPromises()
  expect(send).toHaveBeenCalledExactlyOnceWith('a', 'lexware')
  expect(toast).toHaveBeenCalledWith('Dieser Beleg liegt schon in Lexware Office · Kessler.')
})
