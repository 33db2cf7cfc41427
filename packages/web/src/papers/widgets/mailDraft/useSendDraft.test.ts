/*
 * Checks where an unanswered send is reported: in the sheet while it is open and on screen,
 * otherwise as a toast.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { mailApi } from '@/api/tables/mailApi'
import { useToast } from '@/stores/toasts'
import { useSendDraft } from './useSendDraft'

it.each([
  ['shows in the sheet', true, false, 0],
  ['is told to whoever has closed it', false, false, 1],
  ['is told to whoever has left its screen', true, true, 1],
])('a mail without an answer %s', async (_case, isOpen, isLeft, told) => {
  vi.spyOn(mailApi, 'sendDraft').mockResolvedValue(false)
  const tell = vi.spyOn(useToast(), 'error').mockClear()
  // Stands in for the component, so that stopping it is the same as leaving the screen.
  const scope = effectScope()
  const { isUnsure, sendDraft } = scope.run(() => useSendDraft(ref(isOpen)))!
  const sent = sendDraft('d')
  // Stops while the request is still open.
  if (isLeft) scope.stop()
  expect([await sent, isUnsure.value, tell.mock.calls.length]).toEqual([false, true, told])
})
