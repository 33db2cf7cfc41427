import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let memberId: string

beforeAll(async () => {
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
const asOwner = async (method: string, path: string, body: object) =>
  (await server.callerFor('owner'))(method, path, body)

it('carries what is left of the year into the next, where it lapses only after a notice in time', async () => {
  const { remaining } = await balanceIn(2026)
  expect(await balanceIn(2026)).toMatchObject({ carryoverDays: 2, carryoverStatus: 'forfeit_unclear' })
  expect(await balanceIn(2027)).toMatchObject({ carryoverDays: remaining, carryoverExpires: '2027-03-31' })
  expect(await balanceIn(2028)).toMatchObject({ carryoverDays: 0, carryoverStatus: 'none' })

  const notice = { text: `Noch ${remaining} Tage bis 31.03.2027` }
  await asOwner('POST', `/absences/balances/${memberId}/2026/notice`, notice)
  expect(await balanceIn(2026)).toMatchObject({ carryoverStatus: 'used', remaining })

  vi.setSystemTime(new Date('2027-04-01T10:00'))
  expect(await balanceIn(2027)).toMatchObject({
    carryoverDays: remaining,
    carryoverStatus: 'forfeit_documented',
    remaining: 30,
  })

  const account = { ...(await balanceIn(2027)), adjustmentDays: 1 }
  await asOwner('PUT', `/absences/balances/${memberId}/2027`, account)
  await asOwner('PUT', `/absences/balances/${memberId}/2026`, {
    ...(await balanceIn(2026)),
    adjustmentDays: 3,
  })
  expect(await balanceIn(2027)).toMatchObject({ carryoverDays: remaining + 3, adjustmentDays: 1 })
  await asOwner('PUT', `/absences/balances/${memberId}/2027`, { ...account, carryoverDays: 0 })
  expect(await balanceIn(2027)).toMatchObject({ carryoverDays: 0, remaining: 31 })
})
