/*
 * Runs the autosaver against a fake clock and a `save` of known duration, and checks when it saves
 * and which states it reports. The times in the cases follow from its default pause of 1200 ms.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createAutosaver, type SaveFailure, type SaveState } from './autosaver'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The async variant also lets promises settle between timers, which the chain after each save
 * needs.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/**
 * Each save uses up one failure from the list; once it is empty, saves succeed.
 */
function saverThatTakes(ms: number, ...failures: SaveFailure[]) {
  const states: SaveState[] = []
  const save = vi.fn(async () => {
    await new Promise((resolve) => setTimeout(resolve, ms))
    if (failures.length > 0) throw new Error(failures.shift())
  })
  const saver = createAutosaver({
    save,
    // The thrown message is itself the kind of failure.
    classify: (error) => (error as Error).message as SaveFailure,
    onState: (state) => states.push(state),
  })
  return { saver, save, states }
}

// The loop ends 300 ms after the last edit, so 899 more make 1199. The save starts at 1200 and
// takes 10, hence the 11.
it('saves once, 1200 ms after the last of many edits', async () => {
  const { saver, save, states } = saverThatTakes(10)
  for (let edit = 0; edit < 10; edit++) {
    saver.touch()
    await pass(300)
  }
  await pass(899)
  expect(save).not.toHaveBeenCalled()
  await pass(11)
  await saver.flush()
  expect(states).toEqual(['dirty', 'saving', 'saved'])
})

// The first save runs from 1200 to 6200. The edit at 1300 waits for its end plus a full pause,
// until 7400.
it('saves an edit that came during a save after another pause', async () => {
  const { saver, save } = saverThatTakes(5000)
  saver.touch()
  await pass(1300)
  saver.touch()
  await pass(4900 + 1199)
  expect([save.mock.calls.length, saver.state]).toEqual([1, 'dirty'])
  await pass(1)
  expect(save).toHaveBeenCalledTimes(2)
})

// Both flushes wait for the save that ends at 1300, then share a single second one until 1400.
it('lets no flush resolve before the last edit is saved', async () => {
  const { saver, save } = saverThatTakes(100)
  saver.touch()
  await pass(1250)
  saver.touch()
  const statesAtEnd = Promise.all(
    [saver.flush(), saver.flush()].map((flush) => flush.then(() => saver.state)),
  )
  await pass(150)
  expect(await statesAtEnd).toEqual(['saved', 'saved'])
  expect(save).toHaveBeenCalledTimes(2)
})

it('tries a failed save again only at the next flush or edit', async () => {
  const { saver, save } = saverThatTakes(10, 'offline')
  saver.touch()
  await pass(60_000)
  expect([save.mock.calls.length, saver.state, saver.dirty]).toEqual([1, 'offline', true])
  await Promise.all([saver.flush(), pass(10)])
  expect(saver.state).toBe('saved')
})

it.each([
  ['resume', ['dirty', 'saving', 'saved']],
  ['discard', ['idle']],
] as const)('sends nothing after a conflict until %s', async (wayOut, following) => {
  const { saver, states } = saverThatTakes(10, 'conflict')
  saver.touch()
  await pass(2000)
  saver.touch()
  await Promise.all([saver.flush(), pass(2000)])
  saver[wayOut]()
  await pass(2000)
  expect(states).toEqual(['dirty', 'saving', 'conflict', ...following])
})

// The last `dirty` comes from the ending save: the edit made meanwhile is still unsaved.
it('lets a running save report its end after dispose, and starts no other', async () => {
  const { saver, states } = saverThatTakes(100)
  saver.touch()
  await pass(1250)
  saver.touch()
  saver.dispose()
  await pass(5000)
  expect(states).toEqual(['dirty', 'saving', 'dirty'])
})
