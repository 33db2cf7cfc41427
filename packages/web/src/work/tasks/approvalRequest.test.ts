/*
 * Pins how a typed euro amount becomes a number, `null` or 'invalid', and when the look for
 * waiting reviews turns a request down. That check asks the server until one look has passed, and
 * not again after that.
 */
import type { DocumentReview } from '@vandrel/shared/wire/people'
import { expect, it, vi } from 'vitest'
import { peopleApi } from '@/api/tables/peopleApi'
import { checkingNotWaiting, parseApprovalAmount } from './approvalRequest'

it.each([
  ['1.234,50 €', 1234.5],
  ['1.000.000', 1_000_000],
  ['12.5', 12.5],
  ['800,-', 800],
  [' ', null],
  ['-5', 'invalid'],
  ['zwölf', 'invalid'],
])('reads "%s" as %s', (typed, amount) => {
  expect(parseApprovalAmount(typed)).toBe(amount)
})

it('asks nobody for what a colleague has asked them meanwhile, and takes its own request for none of these', async () => {
  const isJonas = ({ targetName }: DocumentReview) => targetName === 'Jonas'
  const review = { id: 'r', targetKind: 'user', targetName: 'Jonas' }
  const load = vi.spyOn(peopleApi, 'reviews').mockResolvedValue({ items: [{ ...review, status: 'pending' }] })
  await expect(checkingNotWaiting()('d', isJonas)).rejects.toThrow('Wartet schon auf Freigabe: Jonas.')

  // A refused review doesn't block a new request, so this look passes.
  load.mockResolvedValue({ items: [{ ...review, status: 'rejected' }] })
  const check = checkingNotWaiting()
  await check('d', isJonas)
  // The same `check` has passed once, so it returns before it would read this pending answer; a
  // fresh one would throw.
  load.mockResolvedValue({ items: [{ ...review, status: 'pending' }] })
  await check('d', isJonas)
})
