/*
 * Checks allowances through the HTTP routes, with an admin who sets them and a member who feels
 * them. One server serves all tests, so what one test stores is still there in the next. Tests
 * that depend on the member's allowance therefore set it first.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { AiBudgetAdmin, AiQuota } from '@vandrel/shared/wire/aiPlan'
import { startTestServer, type TestServer } from '../testing/startTestServer'

type Caller = Awaited<ReturnType<TestServer['callerFor']>>

let server: TestServer
let admin: Caller
let member: Caller
let memberId: string

beforeAll(async () => {
  server = await startTestServer()
  admin = await server.callerFor('admin')
  member = await server.callerFor('member')
  // This must be the person whom callerFor('member') signs in: allow writes by this id, while
  // quota reads by the member's session.
  memberId = (await admin('GET', '/members')).body.items.find(
    (one: { name: string }) => one.name === 'Jonas Brand',
  ).userId
})
afterAll(() => server.stop())

const quota = async (): Promise<AiQuota> => (await member('GET', '/ai/plan')).body
const budget = async (): Promise<AiBudgetAdmin> => (await admin('GET', '/settings/ai-plan')).body
/**
 * Null takes the single value away, so that the firm's rule decides; 0 is a value of its own and
 * cuts the person off.
 */
const allow = (monthlyEur: number | null) =>
  admin('PUT', `/settings/ai-plan/people/${memberId}`, { monthlyEur, complexAllowed: null })

// Guards the difference between 0 and null: a check for truthiness in the limit would treat both
// alike.
it('tells no allowance, an allowance of nothing and an allowance apart', async () => {
  await allow(null)
  expect(await quota()).toMatchObject({ blockedBy: null, person: { limitEur: null, percent: null } })
  await allow(2)
  expect(await quota()).toMatchObject({ blockedBy: null, person: { limitEur: 2, percent: 0 } })
  await allow(0)
  expect(await quota()).toMatchObject({ blockedBy: 'person', person: { limitEur: 0, percent: 100 } })
})

it('answers nobody who has no allowance', async () => {
  await allow(0)
  const headers = { Authorization: `Bearer ${await server.tokenOf('member')}` }
  // The same question is sent twice and only the allowance changes in between, so the refusal can
  // come from nothing else.
  const ask = () =>
    fetch(`${server.url}/api/ask`, {
      method: 'POST',
      headers,
      body: JSON.stringify({ question: 'Was kannst du?' }),
    })
  expect(await (await ask()).text()).toMatch(/KI-Kontingent/)
  await allow(null)
  expect(await (await ask()).text()).not.toMatch(/KI-Kontingent/)
})

it('lets somebody ask for more once, and a granted amount holds at once', async () => {
  await allow(0)
  // The demo data holds an open request of a member. Left open, it would turn the first request
  // below into a 409.
  const before = (await budget()).requests.filter(({ status }) => status === 'open')
  for (const { id } of before) {
    await admin('POST', `/settings/ai-plan/requests/${id}/decide`, { grant: false })
  }
  expect((await member('POST', '/ai/plan/request', {})).status).toBe(204)
  expect((await member('POST', '/ai/plan/request', {})).status).toBe(409)
  const [request] = (await budget()).requests.filter(({ status }) => status === 'open')
  const decide = (body: object) => admin('POST', `/settings/ai-plan/requests/${request!.id}/decide`, body)
  // A grant without an amount is refused before anything is stored, so the request is still open
  // for the next call.
  expect((await decide({ grant: true })).status).toBe(422)
  expect((await decide({ grant: true, addEur: 5 })).status).toBe(204)
  expect((await decide({ grant: true, addEur: 5 })).status).toBe(409)
  // The monthly 0 and the granted 5 add up to 5, which lifts the block without a further step.
  expect(await quota()).toMatchObject({ blockedBy: null, person: { limitEur: 5 }, openRequestId: null })
  // What holds for this month only must not get into the value for every month.
  const person = (await budget()).people.find(({ userId }) => userId === memberId)
  // The row shows the monthly 0, yet its percentage is worked out from the 5 that hold now;
  // without the grant it would be 100.
  expect(person).toMatchObject({ limitEur: 0, percent: 0 })
})

it('sets everyone at once, in place of single values and the even split', async () => {
  // Sets up both things that must give way: a single value and the even split.
  await allow(2)
  await admin('PUT', '/settings/ai-plan', { splitEvenly: true })
  const { body } = await admin('PUT', '/settings/ai-plan/people', { monthlyEur: 4 })
  expect(body.policy).toMatchObject({ splitEvenly: false, defaultPersonEur: 4 })
  // The set folds equal sources together, so one person with a single value left would make it
  // differ.
  expect(new Set((body as AiBudgetAdmin).people.map(({ limitSource }) => limitSource))).toEqual(
    new Set(['tenant']),
  )
})

// One value lies below the range, one above it, and one is a number sent as text.
it.each([-1, 10_001, '5'])('refuses %s euros', async (monthlyEur) => {
  expect((await admin('PUT', '/settings/ai-plan/people', { monthlyEur })).status).toBe(422)
})
