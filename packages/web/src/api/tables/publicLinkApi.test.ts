/*
 * Checks that an upload through a public link gives up with a `timeout` error, and that its time
 * limit allows for the size of the file.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { publicLinkApi } from './publicLinkApi'

afterEach(() => vi.restoreAllMocks())

it('ends on a line that stalls, where the visitor would wait for ever and could send nothing again', async () => {
  const limits: number[] = []
  // Notes the limit asked for and returns a signal that has already aborted, so the test need not
  // wait 130 seconds.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    limits.push(ms)
    return AbortSignal.abort()
  })
  const sending = publicLinkApi.upload('token', null, new File(['x'.repeat(1_000_000)], 'Beleg.jpg'))
  await expect(sending).rejects.toMatchObject({ code: 'timeout' })
  // A file of 1,000,000 bytes gets 130,000 ms.
  expect(limits).toEqual([130_000])
})
