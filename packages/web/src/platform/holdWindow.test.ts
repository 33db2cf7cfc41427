/*
 * Runs two works at once through `holdWindow` and ends them one after the other, the second by a
 * failure.
 */
import { expect, it } from 'vitest'
import { holdWindow } from './holdWindow'

/**
 * `dispatchEvent` gives false once a listener has prevented a cancelable event.
 */
const isHeld = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

it('holds the window until the last of the work has ended, well or not', async () => {
  // Both are replaced as soon as `holdWindow` calls its work, which it does before it returns.
  let send = (_answer: string) => {}
  let refuse = (_reason: Error) => {}
  const sent = holdWindow(() => new Promise<string>((resolve) => (send = resolve)))
  const refused = holdWindow(() => new Promise((_resolve, reject) => (refuse = reject)))
  expect(isHeld()).toBe(true)
  send('sent')
  expect(await sent).toBe('sent')
  expect(isHeld()).toBe(true)
  refuse(new Error('full'))
  await expect(refused).rejects.toThrow('full')
  expect(isHeld()).toBe(false)
})
