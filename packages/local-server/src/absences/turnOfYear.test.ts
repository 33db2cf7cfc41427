/*
 * Follows leave accounts across the turn of a year while the clock is set by hand. The tests share
 * one server and one clock that goes from 27 December 2026 to 1 April and then 1 October 2027.
 * They have to run in this order, since the second starts from the account that the first left and
 * the third needs the date that the second set.
 */
import type { AbsenceBalance } from '@vandrel/shared/wire/absences'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let memberId: string

beforeAll(async () => {
  // Only Date is faked, so real timers keep running for the server. It's set before the start, so
  // that the server begins in December 2026.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-27T10:00') })
  server = await startTestServer()
  memberId = (await balanceIn(2026)).userId
})
afterAll(async () => {
  await server.stop()
  vi.useRealTimers()
})

const balanceIn = async (year: number) =>
  (await (await server.callerFor('member'))('GET', `/absences/balance?year=${year}`)).body
const asOwner = async (method: string, path: string, body?: object) =>
  (await server.callerFor('owner'))(method, path, body)

it('carries what is left of the year into the next, where it lapses only after a notice in time', async () => {
  const { remaining } = await balanceIn(2026)
  expect(await balanceIn(2026)).toMatchObject({ carryoverDays: 2, carryoverStatus: 'forfeit_unclear' })
  // All that is left of 2026 arrives in 2027, with the end of March as its limit.
  expect(await balanceIn(2027)).toMatchObject({ carryoverDays: remaining, carryoverExpires: '2027-03-31' })
  expect(await balanceIn(2028)).toMatchObject({ carryoverDays: 0, carryoverStatus: 'none' })

  const notice = { text: `Noch ${remaining} Tage bis 31.03.2027` }
  await asOwner('POST', `/absences/balances/${memberId}/2026/notice`, notice)
  expect(await balanceIn(2026)).toMatchObject({ carryoverStatus: 'used', remaining })

  // One day after the limit. The carried days are still shown, but remaining is down to the 30 of
  // the year itself.
  vi.setSystemTime(new Date('2027-04-01T10:00'))
  expect(await balanceIn(2027)).toMatchObject({
    carryoverDays: remaining,
    carryoverStatus: 'forfeit_documented',
    remaining: 30,
  })

  // Sends carryoverDays back as it was read. That must not pin it: three more days in 2026 still
  // raise the carryover of 2027 by three below.
  const account = { ...(await balanceIn(2027)), adjustmentDays: 1 }
  await asOwner('PUT', `/absences/balances/${memberId}/2027`, account)
  await asOwner('PUT', `/absences/balances/${memberId}/2026`, {
    ...(await balanceIn(2026)),
    adjustmentDays: 3,
  })
  expect(await balanceIn(2027)).toMatchObject({ carryoverDays: remaining + 3, adjustmentDays: 1 })
  // A carryover that differs from the calculated one does stick. What remains is 30 and the
  // adjustment of 1, so 31.
  await asOwner('PUT', `/absences/balances/${memberId}/2027`, { ...account, carryoverDays: 0 })
  expect(await balanceIn(2027)).toMatchObject({ carryoverDays: 0, remaining: 31 })
})

it('keeps lapsed leave lapsed when the next notice is sent, and carries the year itself on', async () => {
  const accountOf2027 = `/absences/balances/${memberId}/2027`
  // Still April, so four days that last until the end of June are open when the first notice goes
  // out.
  const carriedOver = { ...(await balanceIn(2027)), carryoverDays: 4, carryoverExpires: '2027-06-30' }
  await asOwner('PUT', accountOf2027, carriedOver)
  await asOwner('POST', `${accountOf2027}/notice`, { text: 'Noch 4 Tage bis 30.06.2027' })
  vi.setSystemTime(new Date('2027-10-01T10:00'))
  // The 31 are the year's 30 and the adjustment of 1 from the test before. The four carried days
  // are gone.
  const lapsed = { carryoverStatus: 'forfeit_documented', remaining: 31 }
  expect(await balanceIn(2027)).toMatchObject(lapsed)
  // This notice is about the year's own days. It must not bring back the four that lapsed in June.
  await asOwner('POST', `${accountOf2027}/notice`, { text: 'Noch 31 Tage bis 31.03.2028' })
  expect(await balanceIn(2027)).toMatchObject(lapsed)

  // 31 and not 35: only the year's own days move on.
  expect(await balanceIn(2028)).toMatchObject({ carryoverDays: 31, carryoverExpires: '2028-03-31' })
  // No limit at all has to survive the save, and not be filled with the usual end of March again.
  const unlimited = { ...(await balanceIn(2028)), carryoverExpires: null }
  await asOwner('PUT', `/absences/balances/${memberId}/2028`, unlimited)
  expect(await balanceIn(2028)).toMatchObject({ carryoverDays: 31, carryoverExpires: null })
})

it('carries over for somebody who came this year only what was theirs since', async () => {
  await asOwner('POST', '/admin/accounts', {
    name: 'Eva Lang',
    loginName: 'kessler.eva.lang',
    role: 'member',
  })
  const evaIn = async (year: number) => {
    const balances: AbsenceBalance[] = (await asOwner('GET', `/absences/balances?year=${year}`)).body
    return balances.find(({ name }) => name === 'Eva Lang')!
  }
  expect(await evaIn(2027)).toMatchObject({ carryoverDays: 0 })
  // It's October: three quarters of her 30 days were due before.
  expect(await evaIn(2028)).toMatchObject({ carryoverDays: 8 })

  // Once somebody has entered what she took before, the rest is hers.
  const account = await evaIn(2027)
  const correct = (adjustmentDays: number) =>
    asOwner('PUT', `/absences/balances/${account.userId}/2027`, { ...account, adjustmentDays })
  // 30 less 25 leaves 5. The entered figure replaces the assumption about the months before.
  await correct(-25)
  expect(await evaIn(2028)).toMatchObject({ carryoverDays: 5 })
  // Back to no adjustment, so that the next figure comes from the leave alone.
  await correct(0)
  // Monday to Friday, before her account was made. Five recorded days take the place of the
  // assumption as well, and 25 are left.
  const summer = { kind: 'vacation', start: '2027-08-02', end: '2027-08-06' }
  await asOwner('POST', '/absences', { ...summer, userId: account.userId, approveNow: true })
  expect(await evaIn(2028)).toMatchObject({ carryoverDays: 25 })
})
