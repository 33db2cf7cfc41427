import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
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
