/*
 * Drives the connection and resume events with made-up browser events, and once with a faked phone
 * shell, and checks what the listeners hear. Each test gets its own copy of the module through
 * `load`, since the last known state, the time of last use and the listeners live in module
 * variables. Tests with fake timers switch them on before they listen, because the source notes
 * the time as it starts.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

const load = () => import('./network')

/**
 * The event alone would not do: `look` reads `visibilityState` when it hears of the change, so the
 * state is set first.
 */
function hideOrShow(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state)
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => vi.resetModules())
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('tells every listener of a change until it is released', async () => {
  const { networkOnline, onNetworkChange } = await load()
  const seen: string[] = []
  const releaseFirst = onNetworkChange((online) => seen.push(`first ${online} ${networkOnline()}`))
  const releaseSecond = onNetworkChange((online) => seen.push(`second ${online} ${networkOnline()}`))

  // `lastKnown` is set before anybody is told, so `networkOnline` already agrees with the news
  // inside a listener.
  window.dispatchEvent(new Event('offline'))
  expect(seen).toEqual(['first false false', 'second false false'])

  releaseFirst()
  releaseFirst() // a second release takes nobody else's place
  window.dispatchEvent(new Event('online'))
  expect(seen.slice(2)).toEqual(['second true true'])

  releaseSecond()
  window.dispatchEvent(new Event('offline'))
  expect(seen).toHaveLength(3)
})

it('goes on to the next listener when one fails', async () => {
  const { onNetworkChange } = await load()
  vi.stubGlobal('reportError', vi.fn())
  const second = vi.fn()
  onNetworkChange(() => {
    throw new Error('broken')
  })
  onNetworkChange(second)
  window.dispatchEvent(new Event('offline'))
  expect(second).toHaveBeenCalledWith(false)
  expect(reportError).toHaveBeenCalledOnce()
})

it('resumes only after the page was hidden', async () => {
  const { onAppResume } = await load()
  const resumed = vi.fn()
  const release = onAppResume(resumed)

  hideOrShow('visible')
  expect(resumed).not.toHaveBeenCalled()
  hideOrShow('hidden')
  hideOrShow('visible')
  expect(resumed).toHaveBeenCalledOnce()

  release()
  hideOrShow('hidden')
  hideOrShow('visible')
  expect(resumed).toHaveBeenCalledOnce()
})

it('resumes once when a window that stayed visible gets the focus back after a while', async () => {
  vi.useFakeTimers()
  const { onAppResume } = await load()
  const resumed = vi.fn()
  const release = onAppResume(resumed)
  const workElsewhere = (ms: number) => {
    window.dispatchEvent(new Event('blur'))
    vi.advanceTimersByTime(ms)
    window.dispatchEvent(new Event('focus'))
  }

  workElsewhere(5_000)
  expect(resumed).not.toHaveBeenCalled()
  // The limit of 60 seconds is reached: `comeBack` tells false and then true, which makes one
  // return.
  workElsewhere(60_000)
  expect(resumed).toHaveBeenCalledOnce()

  // A tab that comes back tells both.
  window.dispatchEvent(new Event('blur'))
  hideOrShow('hidden')
  vi.advanceTimersByTime(60_000)
  hideOrShow('visible')
  // Coming into sight has set `leftAt` anew, so this focus finds no long absence and adds no
  // second call.
  window.dispatchEvent(new Event('focus'))
  expect(resumed).toHaveBeenCalledTimes(2)

  // It was only uncovered, and worked in later.
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  hideOrShow('hidden')
  hideOrShow('visible')
  vi.advanceTimersByTime(60_000)
  // Call three came as the window was uncovered. Without focus `leftAt` started there, so a focus
  // 60 seconds later is call four.
  window.dispatchEvent(new Event('focus'))
  expect(resumed).toHaveBeenCalledTimes(4)
  release()
  vi.useRealTimers()
})

it('resumes once when somebody sits down again at a window that was left in front', async () => {
  vi.useFakeTimers()
  const { onAppResume } = await load()
  const resumed = vi.fn()
  const release = onAppResume(resumed)
  function useAfter(minutes: number) {
    vi.advanceTimersByTime(minutes * 60_000)
    for (const sign of ['pointermove', 'pointermove', 'keydown']) window.dispatchEvent(new Event(sign))
  }

  // Eight minutes pass in all, but the signs after the first four reset the idle time.
  useAfter(4)
  useAfter(4)
  expect(resumed).not.toHaveBeenCalled()
  // Exactly five minutes count as idle. The first pointermove resumes and renews `usedAt`, so the
  // two signs after it do nothing.
  useAfter(5)
  expect(resumed).toHaveBeenCalledOnce()
  release()
  vi.useRealTimers()
})

it("follows the phone shell's own signals inside the shell", async () => {
  const told: Record<string, (event: never) => void> = {}
  const remove = vi.fn(async () => {})
  const addListener = async (name: string, hear: (event: never) => void) => {
    told[name] = hear
    return { remove }
  }
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true })
  vi.doMock('@capacitor/network', () => ({
    Network: { addListener, getStatus: async () => ({ connected: false, connectionType: 'none' }) },
  }))
  vi.doMock('@capacitor/app', () => ({ App: { addListener } }))
  const { networkOnline, onAppResume, onNetworkChange } = await load()

  const changes: boolean[] = []
  const release = onNetworkChange((online) => changes.push(online))
  // No event was sent: the false comes from `getStatus`, asked once the listener is in place.
  await vi.waitFor(() => expect(changes).toEqual([false]))
  expect(networkOnline()).toBe(false)
  told.networkStatusChange!({ connected: false, connectionType: 'wifi' } as never) // behind a firewall
  expect(changes).toEqual([false, true])

  const resumed = vi.fn()
  const releaseResume = onAppResume(resumed)
  await vi.waitFor(() => expect(told.appStateChange).toBeDefined())
  told.appStateChange!({ isActive: false } as never)
  told.appStateChange!({ isActive: true } as never)
  expect(resumed).toHaveBeenCalledOnce()

  // The block may run several times. Repeated releases do nothing, so the count stays at one
  // removal each for network and app.
  await vi.waitFor(() => {
    release()
    releaseResume()
    expect(remove).toHaveBeenCalledTimes(2)
  })
})
