/*
 * Checks when a repeated request is sent again and when its earlier result is looked up, and how a
 * record is recognized as the one sent. The sending tests let the first try fail and repeat it
 * through the same `once`, which remembers the uncertain content between calls. The result tells
 * the way taken: `found` from the lookup, `made` from sending.
 */
import { expect, it, vi } from 'vitest'
import { ApiError } from './errors'
import { isMadeFrom, sendOnce } from './sendOnce'
import { beginNextSession } from './session'

/**
 * Status 0 means no answer, so the request may have arrived; the 422 below proves that nothing was
 * made.
 */
const lost = new ApiError(0, 'timeout', '')
const refused = new ApiError(422, 'invalid', '')

it.each([
  ['looks for what got no answer, and sends it no second time', lost, { name: 'a' }, 'found', 1],
  ['sends again what never arrived', lost, { name: 'a' }, undefined, 2],
  ['sends something else without looking', lost, { name: 'b' }, 'found', 2],
  ['sends again what was refused', refused, { name: 'a' }, 'found', 2],
])('%s', async (_rule, failure, second, found, calls) => {
  const send = vi.fn().mockRejectedValueOnce(failure).mockResolvedValue('made')
  const once = sendOnce(send, () => Promise.resolve(found))
  await expect(once({ name: 'a' })).rejects.toBe(failure)
  expect(await once(second)).toBe(calls === 1 ? 'found' : 'made')
  expect(send).toHaveBeenCalledTimes(calls)
})

it('doesn’t look for what a former user has sent', async () => {
  const send = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue('made')
  const once = sendOnce(send, () => Promise.resolve('found'))
  await expect(once('a')).rejects.toBe(lost)
  beginNextSession()
  expect(await once('a')).toBe('made')
})

it('sends again where it may not look', async () => {
  const send = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue('made')
  // A refused lookup counts as nothing found; any other failure of it would end the try.
  const once = sendOnce(send, () => Promise.reject(refused))
  await expect(once('a')).rejects.toBe(lost)
  expect(await once('a')).toBe('made')
})

// Blanks at the end and empty against null make no difference, and `invoice` is skipped because
// the record lacks it.
it.each([
  ['the same', { name: 'Bohrer ', place: '', tags: ['a'] }, true],
  ['another value', { name: 'Bohrer', place: 'Halle' }, false],
  ['a field that only was sent', { name: 'Bohrer', invoice: 'r1' }, true],
])('knows a record again by %s', (_case, sent, isMade) => {
  expect(isMadeFrom(sent)({ id: '1', name: 'Bohrer', place: null, tags: ['a'] })).toBe(isMade)
})
