/*
 * Checks the order, the pauses and the end of the warm-up against a router whose lazy screens
 * write their names to a shared log. Idle time is a queue that the tests empty by hand, so nothing
 * loads until they let it. The running warm-up is module state, so each test has to stop its own.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { startWarmUp, stopWarmUp } from './warmUp'

const loaded: string[] = []
const screen = (name: string) => () => {
  loaded.push(name)
  return name === 'broken'
    ? Promise.reject(new TypeError('Failed to fetch dynamically imported module'))
    : Promise.resolve({ template: '' })
}

const makeRouter = () =>
  createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/broken', component: screen('broken') },
      { path: '/heute', component: screen('heute') },
      { path: '/login', component: screen('login'), meta: { public: true } },
      { path: '/entwickler/betrieb', component: screen('betrieb') },
    ],
  })

/** An idle time that comes when the test says so. */
let waiting: (() => void)[] = []
const idle = (callback: () => void) => void waiting.push(callback)
async function passIdleTime() {
  // Taking the whole queue out first leaves callbacks that are added meanwhile for the next round.
  // The timeout lets the promises of a task settle, after which the chain has queued its next
  // step.
  while (waiting.length > 0) {
    for (const callback of waiting.splice(0)) callback()
    await new Promise((resolve) => setTimeout(resolve))
  }
}

beforeEach(() => {
  loaded.length = 0
  waiting = []
})
afterEach(() => {
  // A warm-up that has run through still counts as running; without this, the next test's start
  // would only get the old stop function back.
  stopWarmUp()
  vi.unstubAllGlobals()
})

it('fetches screens one by one, whatever fails, and data beside them', async () => {
  const dataLoaders = async () => [() => loaded.push('today')]

  startWarmUp(makeRouter(), { idle })
  await passIdleTime()
  // The login screen is left out by its public flag, the last route by its prefix. The rejected
  // import doesn't keep the next screen from loading.
  expect(loaded).toEqual(['broken', 'heute'])

  stopWarmUp()
  startWarmUp(makeRouter(), { dataLoaders, idle })
  await passIdleTime()
  // Data and screens run in two chains that take turns, so only the presence of the names is
  // checked, not their order. The slice skips the two entries of the first run.
  expect(loaded.slice(2)).toEqual(expect.arrayContaining(['today', 'broken', 'heute']))
})

it('waits while there is no network', async () => {
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  startWarmUp(makeRouter(), { idle })
  await passIdleTime()
  expect(loaded).toEqual([])

  // Must come before the event: the chain asks for the network state again when it resumes.
  onLine.mockRestore()
  window.dispatchEvent(new Event('online'))
  await passIdleTime()
  expect(loaded).toEqual(['broken', 'heute'])
})

it('runs once at a time and ends when it is stopped', async () => {
  const stop = startWarmUp(makeRouter(), { idle })
  expect(startWarmUp(makeRouter(), { idle })).toBe(stop)
  stop()
  // The first callback is already queued here; it finds the stopped flag and returns without
  // loading.
  await passIdleTime()
  expect(loaded).toEqual([])
})

it.each([{ saveData: true }, { effectiveType: 'slow-2g' }, { effectiveType: '2g' }])(
  'leaves a connection with %o alone',
  async (connection) => {
    vi.stubGlobal('navigator', { connection })
    startWarmUp(makeRouter(), { idle })
    await passIdleTime()
    expect(loaded).toEqual([])
  },
)
