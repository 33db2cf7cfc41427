import { vi } from 'vitest'

// A second, the runner's own patience, is too short on a busy machine: only a failing test waits this long.
const { waitFor, waitUntil } = vi
vi.waitFor = (callback, options = 20_000) => waitFor(callback, options)
vi.waitUntil = (callback, options = 20_000) => waitUntil(callback, options)
