import { afterAll, vi } from 'vitest'

// The runner holds a `vi.doMock` back until the next import. Without this one, that would be the next test file's.
afterAll(() => vi.importActual('node:os'))
