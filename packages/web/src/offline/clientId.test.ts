/*
 * Checks that ids have the form of a version 4 UUID and don't repeat, whatever source of
 * randomness the platform offers.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { newClientId } from './clientId'

/**
 * Taken before any stubbing, since the second case still needs the real `getRandomValues`.
 */
const { crypto } = globalThis

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['with random UUIDs', crypto],
  ['over plain http', { getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes) }],
  ['without any source of randomness', undefined],
])('makes a version 4 UUID on a platform %s', (_case, platform) => {
  vi.stubGlobal('crypto', platform)
  const ids = new Set(Array.from({ length: 50 }, newClientId))
  expect(ids.size).toBe(50)
  for (const id of ids)
    expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
})
