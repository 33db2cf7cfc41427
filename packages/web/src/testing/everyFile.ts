import { afterAll, vi } from 'vitest'

// The runner holds a `vi.doMock` back until the next import. Without this one, that would be the next test file's.
afterAll(() => vi.importActual('node:os'))

// Vue passes over a listener that was added in the millisecond in which the event began. No person is that fast, but
// a test is, now and then: so every event counts as later than all listeners.
Object.defineProperty(Event.prototype, '_vts', { value: Infinity, writable: true, configurable: true })

// Nobody answers at the address with which a test begins. What goes on asking there after its test would keep the runner
// from ending: it waits for requests that are under way.
const { fetch, location } = globalThis
const nowhere = location?.origin
if (nowhere)
  globalThis.fetch = (input, options) => {
    const { origin } = new URL(input instanceof Request ? input.url : input, location.href)
    return origin === nowhere ? Promise.reject(new TypeError('No server')) : fetch(input, options)
  }
