import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { setSessionOwner } from '@/api/session'
import { fakeLocks } from '@/testing/fakeLocks'
import { onFlushOccasion, withDeviceLock } from './outbox'

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['with locks', fakeLocks()],
  ['without locks', undefined],
  ['with refused locks', { request: () => Promise.reject(new DOMException('', 'SecurityError')) }],
])('sends an outbox once, %s', async (_case, locks) => {
  vi.stubGlobal('navigator', { locks })
  let outbox = ['note']
  async function flush() {
    const sent = outbox
    await flushPromises()
    outbox = []
    return sent
  }
  const sent = await Promise.all([withDeviceLock('notes', flush), withDeviceLock('notes', flush)])
  expect(sent.flat()).toEqual(['note'])
})

it('flushes at a sign-in and when the network returns, but not signed out, offline or released', async () => {
  const flush = vi.fn()
  const release = onFlushOccasion(flush)
  const steps: [() => unknown, number][] = [
    [() => {}, 0],
    [() => setSessionOwner({ userId: 'anna', tenantId: 'firm' }), 1],
    [() => dispatchEvent(new Event('offline')), 1],
    [() => dispatchEvent(new Event('online')), 2],
    [release, 2],
    [() => setSessionOwner({ userId: 'ben', tenantId: 'firm' }), 2],
    [() => onFlushOccasion(flush), 3],
  ]
  for (const [step, flushes] of steps) {
    step()
    await flushPromises()
    expect(flush).toHaveBeenCalledTimes(flushes)
  }
})
