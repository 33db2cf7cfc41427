/*
 * Runs the action of `undoBy` under fake timers and watches a screen's `onOvertaken` callback:
 * silent after an undo that changes nothing, called once after one that notes a change.
 */
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { noteChange, onOvertaken } from '@/api/changes'
import { undoBy } from './undoBy'

it('shows what was taken back at the server also on the screen that one has gone over to', async () => {
  vi.useFakeTimers()
  const look = vi.fn()
  const screen = effectScope()
  screen.run(() => onOvertaken(look))
  await undoBy(async () => {}).action.onClick()
  await vi.runAllTimersAsync()
  expect(look).not.toHaveBeenCalled()

  const takenBack = undoBy(async () => {
    // Lets the change come 50 ms after the `since` that `onClick` took.
    await vi.advanceTimersByTimeAsync(50)
    noteChange('/api/deadlines/1')
  })
  await takenBack.action.onClick()
  await vi.runAllTimersAsync()
  expect(look).toHaveBeenCalledOnce()
  screen.stop()
})
