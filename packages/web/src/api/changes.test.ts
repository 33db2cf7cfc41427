/*
 * Turns refused and accepted writes into calls of registered readers, and checks when those calls
 * come or stay out. Faked timers stand in for the 150 ms that refusals need to settle, so a test
 * has to move the clock before it looks at its reader. The time of the last change, the readers
 * and the refusals noted for a path live in the module and outlast a single test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { hasChangedSince, noteChange, noteRefusal, onOvertaken } from './changes'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  // Runs what is still pending on the faked clock, so that no reader is told later.
  vi.runAllTimers()
  vi.useRealTimers()
})

it('tells whoever loaded the data once, however many writes of one action were refused', () => {
  const look = vi.fn()
  const scope = effectScope()
  scope.run(() => [onOvertaken(look), onOvertaken(look)]) // two components, one list
  for (const id of ['a', 'b', 'c']) noteRefusal(`/api/documents/${id}/fields`, 404)
  vi.advanceTimersByTime(1000)
  expect(look).toHaveBeenCalledTimes(1)

  scope.stop()
  noteRefusal('/api/documents/d/fields', 404)
  vi.advanceTimersByTime(1000)
  expect(look).toHaveBeenCalledTimes(1)
})

// 404 and 409 would count as overtaken; there it is the end of the path that keeps them silent.
// 422 is silent by its status.
it.each([
  ['a mistake in what was typed', '/api/tasks', 422],
  ['a question that changes nothing', '/api/smart/preview', 404],
  ['a question that is asked again with every look', '/api/spedition/lenkzeiten/pruefen', 409],
])('stays silent after %s', (_case, path, status) => {
  const look = vi.fn()
  effectScope().run(() => onOvertaken(look))
  noteRefusal(path, status)
  vi.advanceTimersByTime(1000)
  expect(look).not.toHaveBeenCalled()
})

it('speaks when a colleague was faster to check a deadline, which is no mere question', () => {
  const look = vi.fn()
  effectScope().run(() => onOvertaken(look))
  // The silent pattern wants `lenkzeiten` right before `pruefen`; here an id stands there.
  noteRefusal('/api/kanzlei/fristen/a/pruefen', 409)
  vi.advanceTimersByTime(1000)
  expect(look).toHaveBeenCalledTimes(1)
})

it.each([0, 6000])('ends when what is loaded anew makes the same call, refused after %i ms', (lineMs) => {
  const look = vi.fn(() => {
    const askedAt = Date.now()
    setTimeout(() => noteRefusal('/api/documents/a/opened', 404, askedAt), lineMs)
  })
  effectScope().run(() => onOvertaken(look))
  noteRefusal('/api/documents/a/fields', 404)
  vi.advanceTimersByTime(60_000)
  expect(look.mock.calls.length).toBeLessThan(3)
})

it('calls only fresh what was loaded after the clock was put back', () => {
  noteChange('/tasks')
  const loadedAt = Date.now()
  // The change and the load share one millisecond, and only a later change counts.
  expect(hasChangedSince(loadedAt)).toBe(false)
  vi.setSystemTime(loadedAt - 90 * 60_000)
  // `loadedAt` now lies 90 minutes ahead, which counts as changed. The same call pulls the noted
  // change back to now, so the next line finds fresh data.
  expect(hasChangedSince(loadedAt)).toBe(true)
  expect(hasChangedSince(Date.now())).toBe(false)
})
