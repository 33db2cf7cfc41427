/*
 * Drives the storage composable with fake timers and a mocked API, counting calls to tenants to
 * see when it polls. Each composable runs in an effect scope that stands for the page, so stopping
 * the scope plays the page being closed.
 */
import type { StoragePool, TenantMove, TenantStorage } from '@vandrel/shared/wire/storagePool'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { ApiError } from '@/api/errors'
import { storagePoolApi } from '@/api/tables/storagePoolApi'
import { useStoragePool } from './useStoragePool'

const firms = (state: TenantMove['state'], copied = 0) =>
  [{ tenantId: 'kessler', move: { state, copied, total: 9 } }] as TenantStorage[]

/**
 * The spy outlives a single test, so its calls and queued answers are reset before each one.
 */
const tenants = vi.spyOn(storagePoolApi, 'tenants')

beforeEach(() => {
  vi.useFakeTimers()
  tenants.mockReset()
  vi.spyOn(storagePoolApi, 'pool').mockResolvedValue({ buckets: [] } as unknown as StoragePool)
})
afterEach(() => void vi.useRealTimers())

it('follows a move every two seconds, over a failed answer, until it is done', async () => {
  tenants
    .mockResolvedValueOnce(firms('queued'))
    .mockRejectedValueOnce(new ApiError(500, 'server', 'Kaputt.'))
    .mockResolvedValueOnce(firms('copying', 4))
    .mockResolvedValue(firms('done', 9))
  const screen = effectScope()
  const storage = screen.run(useStoragePool)!
  // One millisecond before the first poll is due, only the call made by load has happened.
  await vi.advanceTimersByTimeAsync(1_999)
  expect(tenants).toHaveBeenCalledTimes(1)
  // Now at 4,000 ms: the poll at 2,000 failed, and the one at 4,000 brought the new numbers.
  await vi.advanceTimersByTimeAsync(2_001)
  expect(storage.tenants.value).toEqual(firms('copying', 4))
  // The fourth call answers 'done', and the rest of the minute adds none.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(tenants).toHaveBeenCalledTimes(4)

  // Polling had ended, so load must start it again: load is the fifth call, the poll the sixth.
  tenants.mockResolvedValue(firms('copying'))
  await storage.load()
  await vi.advanceTimersByTimeAsync(2_000)
  expect(tenants).toHaveBeenCalledTimes(6)
  screen.stop()
})

it('asks no more once its page has closed, also when an answer comes later', async () => {
  tenants.mockResolvedValueOnce(firms('copying'))
  let answer: (late: TenantStorage[]) => void = () => {}
  tenants.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const screen = effectScope()
  const storage = screen.run(useStoragePool)!
  await vi.advanceTimersByTimeAsync(2_000)
  expect(tenants).toHaveBeenCalledTimes(2)
  screen.stop()
  answer(firms('copying', 5))
  // The last known state is still 'copying', yet even a direct request must start no timer.
  storage.schedulePoll()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(tenants).toHaveBeenCalledTimes(2)
})
