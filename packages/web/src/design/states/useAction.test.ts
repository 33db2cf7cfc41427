/*
 * Checks how the runs of one record's buttons exclude each other, and how a failure ends. A
 * promise answered by hand keeps one run open while others are tried and the record changes.
 */
import { expect, it } from 'vitest'
import { effectScope, ref } from 'vue'
import { ApiError } from '@/api/errors'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { useAction, useActions } from './useAction'

it('runs each key once at a time, and keeps none busy for the next record', async () => {
  const id = ref('a')
  const { run, isRunning, busy } = effectScope().run(() => useActions(() => id.value))!
  const { promise, give } = lateAnswer<string>()
  const shown: boolean[] = []
  const first = run('save', async (isShown) => {
    await promise
    shown.push(isShown())
  })
  expect(await run('save', () => Promise.resolve())).toBe(false)
  expect(await run('print', () => Promise.resolve())).toBe(true)
  expect([isRunning('save'), isRunning('print'), busy.value]).toEqual([true, false, true])

  // The watch on the record is synchronous, so this assignment already swaps the set of running
  // keys and `busy` needs no tick.
  id.value = 'b'
  expect(busy.value).toBe(false)
  give('late')
  // The late run still counts as done, but its set is no longer the current one, so `isShown`
  // gives false.
  expect([await first, shown]).toEqual([true, [false]])
})

it('tells a failure, and can be run again', async () => {
  const { busy, run } = useAction(() => Promise.reject(new ApiError(409, 'decided', 'Schon entschieden.')))
  expect(await run()).toBe(false)
  expect(useToast().toasts.at(-1)?.text).toBe('Schon entschieden.')
  expect(busy.value).toBe(false)
})
