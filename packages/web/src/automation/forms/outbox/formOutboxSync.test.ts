import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { getFormOutbox } from './formOutbox'
import { formSentText, startFormOutboxSync } from './formOutboxSync'

const entry = (id: string) => ({ id, formId: 'urlaub', formName: 'Urlaubsantrag', caseId: null, data: {} })

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  setSessionOwner({ userId: 'anna', tenantId: 'firm' })
})
afterEach(() => vi.useRealTimers())

it('sends a form that a time-out left here, though nobody tells that the line is back', async () => {
  const send = vi
    .fn()
    .mockRejectedValueOnce(new ApiError(0, 'timeout', 'Keine Antwort.'))
    .mockResolvedValue(null)
  const onSent = vi.fn()
  const stop = startFormOutboxSync({ online: () => true, send, onSent })
  getFormOutbox().add(entry('a'))
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect([send.mock.calls.length, onSent.mock.calls]).toEqual([2, [[1]]])
  stop()
})

it('gives a failing server hours before a form is given up, and tries at once after a new sign-in', async () => {
  const isOnline = ref(true)
  const send = vi.fn().mockRejectedValue(new ApiError(503, 'http_503', 'Wartung.'))
  getFormOutbox().add(entry('a'))
  const stop = startFormOutboxSync({ online: () => isOnline.value, send })
  for (let minute = 0; minute < 60; minute++) {
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(60_000)
  }
  expect(getFormOutbox().list()[0]!.attempts).toBeLessThan(8)
  const tries = send.mock.calls.length
  isOnline.value = false
  await vi.advanceTimersByTimeAsync(0)
  isOnline.value = true
  await vi.advanceTimersByTimeAsync(0)
  expect(send).toHaveBeenCalledTimes(tries + 1)
  stop()
})

it('counts what went out', () => {
  expect([1, 3].map(formSentText)).toEqual([
    'Ein Formular von unterwegs ist jetzt eingereicht.',
    '3 Formulare von unterwegs sind jetzt eingereicht.',
  ])
})
