/*
 * Checks what a second attempt does after a booking timed out: it depends on whether the account
 * shows the first one.
 */
import type { RentAccount } from '@vandrel/shared/wire/rental'
import { expect, it, vi } from 'vitest'
import { API_MESSAGES, ApiError } from '@/api/errors'
import { landlordApi } from '@/api/tables/landlordApi'
import { rentPayments } from './rentPayments'

const accountWith = (istCents: number) =>
  ({ vertrag: { id: 'a' }, stand: [{ month: '2026-03', istCents }] }) as RentAccount
const payment = { month: '2026-03', amount: 300.05 }

// 300.05 euros are 30_005 cents, so 10_000 grows to 40_005 if the payment arrived; still 10_000
// means it didn't.
it.each([
  ['looks up a payment whose answer got lost, and books it no second time', 40_005, 1],
  ['books it again when it never arrived', 10_000, 2],
])('%s', async (_rule, istCents, calls) => {
  const lost = new ApiError(0, 'timeout', API_MESSAGES.timeout)
  // The reset clears the calls of the row before, which would spoil the count.
  const add = vi
    .spyOn(landlordApi, 'addPayment')
    .mockReset()
    .mockRejectedValueOnce(lost)
    .mockResolvedValue(null)
  vi.spyOn(landlordApi, 'account').mockResolvedValue(accountWith(istCents))
  const book = rentPayments()

  await expect(book(accountWith(10_000), payment)).rejects.toBe(lost)
  await book(accountWith(10_000), payment)
  expect(add).toHaveBeenCalledTimes(calls)
})
