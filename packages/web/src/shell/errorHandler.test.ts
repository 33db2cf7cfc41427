/*
 * Checks that an ended session counts as an aborted call and leaves no trace, while the same bug
 * twice gives two log entries but a single toast.
 */
import { expect, it, vi } from 'vitest'
import { API_MESSAGES } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { useToast } from '@/stores/toasts'
import { handleFault } from './errorHandler'

it('logs every bug, tells the user once without blaming the line, and is silent about aborted calls', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const bug = new TypeError('items is not iterable')
  for (const error of [sessionEnded(), bug, bug]) handleFault(error)
  expect(log.mock.calls).toEqual([[bug], [bug]])
  expect(useToast().toasts.map(({ text }) => text)).toEqual([API_MESSAGES.unknown])
})
