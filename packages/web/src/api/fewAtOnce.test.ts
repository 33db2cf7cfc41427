/*
 * Checks the limit on parallel work and that a failure waits for the rest.
 */
import { expect, it } from 'vitest'
import { fewAtOnce } from './fewAtOnce'

it('keeps to its number, and tells a failure only when nothing is under way any more', async () => {
  const ended: number[] = []
  let running = 0
  let most = 0
  const run = fewAtOnce(2, [1, 2, 3, 4, 5], async (item) => {
    most = Math.max(most, ++running)
    await new Promise((resolve) => setTimeout(resolve, item))
    running--
    if (item === 2) throw new Error('refused')
    ended.push(item)
  })
  await expect(run).rejects.toThrow('refused')
  // Item 2 ends only its own loop; the other one takes 3, 4 and 5 from the shared queue.
  expect([most, running, ended]).toEqual([2, 0, [1, 3, 4, 5]])
})
