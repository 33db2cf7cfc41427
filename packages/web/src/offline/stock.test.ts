/*
 * Runs the offline stock against an in-memory store, a clock that the tests move by hand and
 * made-up server lists, so that neither a device database nor a network is needed. Store and clock
 * start afresh before each test, but nothing here resets the session's owner in between. A refresh
 * answers 'saved' or 'skipped', and the tests then read the store to see whose stock is left in
 * it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import {
  clearOfflineStock,
  offlineStockSummary,
  readOfflineStock,
  refreshStock,
  STOCK_MAX_AGE_MS,
} from './stock'
import { memoryStockStore, type StockStore } from './stockStore'

let store: StockStore
let now = 0

/**
 * Made anew by each call, so that call counts start at zero. The clock is read through a function:
 * moving `now` also moves it for sources that were made before.
 */
const sources = () => ({
  store,
  now: () => now,
  profile: vi.fn(async () => ({ hints: { offlineStock: true as unknown } })),
  wifi: () => true,
  projects: vi.fn(async () => [{ id: 'p', name: 'Dachausbau' }] as never),
  forms: async () =>
    [
      { id: 'f', status: 'active' },
      { id: 'old', status: 'archived' },
    ] as never,
  actions: async () =>
    ({
      items: [
        { id: 'a', offline: true },
        { id: 'b', offline: false },
      ],
    }) as never,
})

beforeEach(() => {
  store = memoryStockStore()
  now = 1_000_000
})

it('lays in what works without network and tells how much that is', async () => {
  expect(await refreshStock('mia', sources())).toBe('saved')
  expect(await readOfflineStock('mia', store)).toMatchObject({ forms: [{ id: 'f' }], actions: [{ id: 'a' }] })
  expect(await offlineStockSummary('mia', store)).toEqual({
    savedAt: now,
    bytes: expect.any(Number),
    projects: 1,
    forms: 1,
    actions: 1,
  })
  expect([await offlineStockSummary('tom', store), await readOfflineStock(null, store)]).toEqual([null, null])
  await clearOfflineStock(store)
  expect(await readOfflineStock('mia', store)).toBeNull()
})

it('asks the server nothing for six hours, unless another user comes', async () => {
  await refreshStock('mia', sources())
  // One millisecond short of the limit the stock is still fresh: 21,599,999 is less than
  // 21,600,000. Tom's, further down, is exactly 21,600,000 old and is fetched again.
  now += STOCK_MAX_AGE_MS - 1
  const again = sources()
  expect(await refreshStock('mia', again)).toBe('skipped')
  expect(again.profile).not.toHaveBeenCalled()
  expect(await refreshStock('tom', again)).toBe('saved')
  now += STOCK_MAX_AGE_MS
  expect(await refreshStock('tom', again)).toBe('saved')
})

it('keeps the stock of the private space out of the firm', async () => {
  setSessionOwner({ userId: 'mia', tenantId: 'private' })
  await refreshStock('mia', sources())
  setSessionOwner({ userId: 'mia', tenantId: 'firm' })
  expect(await readOfflineStock('mia', store)).toBeNull()
  // The stock in the store has the same user and no age at all, but it belongs to another tenant,
  // so it doesn't hold up the refresh.
  expect(await refreshStock('mia', sources())).toBe('saved')
})

it('does not pass off a bug of ours as a bad line', async () => {
  const buggy = { ...sources(), forms: async () => undefined as never }
  // Filtering the undefined form list throws the TypeError, which is neither an API nor a storage
  // failure and so must reach the caller.
  await expect(refreshStock('mia', buggy)).rejects.toThrow(TypeError)
})

it.each([
  ['nobody is signed in', { userId: null }],
  ['the profile has no hints', { profile: async () => ({}) }],
  ['the profile says so only as a text', { profile: async () => ({ hints: { offlineStock: 'true' } }) }],
  ['data is to be saved', { wifi: () => false }],
  ['a list fails', { forms: () => Promise.reject(new ApiError(503, 'http_503', 'Nicht da.')) }],
  [
    'another firm is opened meanwhile',
    {
      // The session changes while the lists are being fetched, so all of them arrive and still
      // nothing may be written.
      forms: async () => {
        beginNextSession()
        return [] as never
      },
    },
  ],
])(
  'leaves the former stock alone when %s',
  async (_case, { userId = 'mia', ...change }: Record<string, unknown>) => {
    // With Tom's stock in the store, Mia has none of her own, so a fresh stock can't be the reason
    // for the skip.
    await refreshStock('tom', sources())
    expect(await refreshStock(userId as string | null, { ...sources(), ...change })).toBe('skipped')
    expect(await readOfflineStock('tom', store)).not.toBeNull()
  },
)
