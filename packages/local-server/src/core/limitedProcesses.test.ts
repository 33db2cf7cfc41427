/*
 * Drives a child process past its time or memory limit and checks that only that question fails.
 */
import { expect, it, onTestFinished } from 'vitest'
import { limitedProcesses, ProcessEnded } from './limitedProcesses'

// 120 seconds outlast the test's own 60, so the timer can't be what ends the memory case.
it.each([
  ['time', 2_000],
  ['memory', 120_000],
])(
  'ends work that takes too much %s, and answers the next question',
  async (what, timeLimitMs) => {
    const stopping = new AbortController()
    onTestFinished(() => stopping.abort())
    const script = new URL('../testing/greedyProcess.mjs', import.meta.url)
    const ask = limitedProcesses<string, string>(script, { timeLimitMs, stopped: stopping.signal })

    await expect(ask(what)).rejects.toThrow(ProcessEnded)
    expect(await Promise.all(['a', 'b', 'c'].map(ask))).toEqual(['a', 'b', 'c'])
  },
  60_000,
)
