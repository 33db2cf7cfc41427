import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import EToastHost from '@/design/feedback/EToastHost.vue'
import { acceptConfirm, cancelConfirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { usePhotoSending } from './usePhotoSending'

const { toasts, dismiss } = useToast()
function pressToast() {
  const { id, action } = toasts.at(-1)!
  dismiss(id)
  action!.onClick()
}

it('keeps a photo at hand until it is sent, also while another one is on its way', async () => {
  const send = vi.fn((_photo: string) => Promise.resolve())
  send.mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz.'))
  const { run } = usePhotoSending(send, 'Noch nicht gesendet.')
  await run('crack')
  expect(toasts.at(-1)).toMatchObject({ text: 'Noch nicht gesendet.', duration: 0 })

  const { promise, give } = lateAnswer<void>()
  send.mockReturnValueOnce(promise)
  const other = run('door')
  pressToast()
  expect(toasts).toHaveLength(1)
  give()
  await other
  pressToast()
  await flushPromises()
  expect(send.mock.calls.flat()).toEqual(['crack', 'door', 'crack'])
  expect(toasts).toEqual([])
})

it('gathers the photos of several records, none of which would find room for a toast', async () => {
  const line = { isDown: true }
  const sent: string[] = []
  const send = async (photo: string) => {
    if (line.isDown) throw new ApiError(0, 'network', 'Kein Netz.')
    sent.push(photo)
  }
  const photos = ['crack', 'door', 'tile', 'sill']
  for (const photo of photos) await usePhotoSending(send).run(photo)
  expect(toasts.map(({ text }) => text)).toEqual(['4 Fotos sind noch nicht gesendet.'])
  pressToast()
  await vi.waitFor(() => expect(toasts.at(-1)?.text).toMatch('4 Fotos')) // still no line
  line.isDown = false
  pressToast()
  await vi.waitFor(() => expect(sent).toEqual(photos))
})

it('throws a photo away only after a question: a press on the words may mean the button beside them', async () => {
  const host = mount(EToastHost, { attachTo: document.body })
  await usePhotoSending(() => Promise.reject(new ApiError(0, 'network', 'Kein Netz.'))).run('crack')
  await flushPromises()
  const pressWords = () => document.querySelector<HTMLElement>('.e-toast__text')!.click()
  pressWords()
  cancelConfirm()
  await flushPromises()
  expect(toasts).toHaveLength(1)
  pressWords()
  await acceptConfirm()
  await flushPromises()
  expect(toasts).toEqual([])
  host.unmount()
})
