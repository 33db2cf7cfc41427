/*
 * Checks the day's page against a running server, mostly by creating something through the API and
 * looking for it in the answer. The tests share one server and one owner's sign-in, so what one
 * test adds is still there for the next. That is why they search by title, date or id instead of
 * expecting whole lists.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { Deadline, Task } from '@vandrel/shared/wire/tasks'
import type { TodayOverview } from '@vandrel/shared/wire/today'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let call: Awaited<ReturnType<TestServer['callerFor']>>
beforeAll(async () => {
  server = await startTestServer()
  call = await server.callerFor('owner')
})
afterAll(() => server.stop())

const today = async (): Promise<TodayOverview> => (await call('GET', '/today')).body

it('shows the same tasks and deadlines as their own lists', async () => {
  const { needsYou, deadlines } = await today()
  // Tasks are compared without regard to order, the deadlines below with it.
  const byId = (one: Task, other: Task) => one.id.localeCompare(other.id)
  expect(needsYou.sort(byId)).toEqual((await call('GET', '/tasks')).body.sort(byId))
  expect(deadlines).toEqual((await call('GET', '/deadlines')).body)
})

it('names the project of a deadline that no paper explains', async () => {
  const [{ id, name }] = (await call('GET', '/cases')).body
  const dueDate = todayIso()
  await call('POST', '/deadlines', { title: 'Berufung einlegen', dueDate, caseId: id })
  const named = ({ title }: { title: string }) => title === 'Berufung einlegen'
  const { body: range } = await call('GET', `/calendar?from=${dueDate}&to=${dueDate}`)
  expect((await today()).deadlines.find(named)).toMatchObject({ caseName: name })
  expect(range.items.find(named)).toMatchObject({ detail: name })
})

it('names the client whose contract is to be cancelled, where another has one with the same insurer', async () => {
  // Two clients share Weser and one alone has Ems, so both outcomes show up in one run.
  const insured: [client: string, insurer: string][] = [
    ['Familie Ost', 'Ems'],
    ['Familie Nord', 'Weser'],
    ['Familie West', 'Weser'],
  ]
  for (const [name, insurer] of insured) {
    const client = (await call('POST', '/cases', { name, kind: 'person' })).body
    const form = new FormData()
    const policy = `${insurer} Versicherung AG\nVersicherungsvertrag für ${name}\nVertrag kündbar bis 15.03.2040`
    form.append('file', new Blob([policy], { type: 'text/plain' }), 'Police.txt')
    form.append('caseId', client.id)
    await call('POST', '/documents', form)
  }
  const named = async () =>
    (await call('GET', '/deadlines')).body
      .filter(({ dueDate }: Deadline) => dueDate === '2040-03-15')
      .map(({ title, caseName }: Deadline) => [title, caseName])
  const [ems, weser] = ['Ems', 'Weser'].map((insurer) => `Kündigen: ${insurer} Versicherung AG Vertrag`)
  // Uploads return before the papers are read, so the deadlines have to be polled for. Exactly
  // three, together with the three pairs below, leaves no room for an extra one.
  await expect.poll(named).toHaveLength(3)
  // The Ems title is already unique, so it carries no client name; the two equal Weser titles need
  // one.
  expect(await named()).toEqual(
    expect.arrayContaining([
      [ems, undefined],
      [weser, 'Familie Nord'],
      [weser, 'Familie West'],
    ]),
  )
})

it('lists a to-do from its due day on, and ticks it once', async () => {
  const add = async (days: number) =>
    (
      await call('POST', '/todos', {
        title: 'Fegen',
        dueDate: addDays(todayIso(), days),
        recurrence: 'daily',
      })
    ).body.id
  // Only the id of today's to-do is kept. Tomorrow's is there to prove that it stays off the list.
  const [id] = [await add(0), await add(1)]
  const listed = async () => (await today()).needsYou.filter(({ title }) => title === 'Fegen')
  expect(await listed()).toMatchObject([{ id, actions: [{ id: 'done' }] }])

  const tick = async () => (await call('POST', `/tasks/${id}/action`, { actionId: 'done' })).status
  // The calls run from left to right. The second tick is accepted as well, but must not move the
  // to-do another day: it ends up due tomorrow, not the day after.
  expect([await tick(), await tick(), await listed()]).toEqual([200, 200, []])
  expect((await call('GET', '/todos')).body.items).toContainEqual(
    expect.objectContaining({ id, dueDate: addDays(todayIso(), 1) }),
  )
})

it('lists what is due today also beside a pile of papers to look at', async () => {
  // The page lists 50 tasks at most, so 51 papers are enough to fill it.
  for (let at = 0; at < 51; at++) {
    const form = new FormData()
    form.append('file', new Blob([`Unleserlich ${at}`], { type: 'text/plain' }), `${at}.txt`)
    await call('POST', '/documents', form)
  }
  await expect.poll(async () => (await today()).stats.needsYou).toBeGreaterThan(51)
  await call('POST', '/todos', { title: 'Steuer abgeben', dueDate: todayIso() })
  // This holds only if the to-do is sorted ahead of the cut, since it was added last.
  expect((await today()).needsYou).toContainEqual(expect.objectContaining({ title: 'Steuer abgeben' }))
})

// The cases sit on the edges: a plain deadline is pointed out up to 1 day ahead, a discount up to
// 8, and an overdue one not at all. `custom` gets the hint kind `deadline`.
it.each([
  ['custom', -1, undefined],
  ['custom', 1, 'deadline'],
  ['custom', 2, undefined],
  ['skonto', 8, 'skonto'],
])('points out a %s deadline in %i days as %s, until it is finished', async (kind, days, hintKind) => {
  const { id } = (
    await call('POST', '/deadlines', { title: 'Probe', kind, dueDate: addDays(todayIso(), days) })
  ).body
  // A hint's id is its kind, a colon and the deadline's id, so the ending finds it whatever the
  // kind.
  const hint = async () => (await today()).overview?.focus?.find((one) => one.id.endsWith(`:${id}`))
  expect((await hint())?.kind).toBe(hintKind)
  await call('PATCH', `/deadlines/${id}`, { status: 'done' })
  expect(await hint()).toBeUndefined()
})

it('tells everybody who may approve of a request to all, with its amount', async () => {
  // With no assignee the request goes to all. The owner sends it and so is not notified; the guest
  // is not either.
  await call('POST', '/tasks/request-approval', { title: 'Kompressor', assigneeId: null, amount: 1234.5 })
  const heardBy = async (role: 'owner' | 'member' | 'guest') =>
    JSON.stringify((await (await server.callerFor(role))('GET', '/notifications')).body).includes(
      'Kompressor',
    )
  expect(await Promise.all([heardBy('member'), heardBy('guest'), heardBy('owner')])).toEqual([
    true,
    false,
    false,
  ])

  const tasks: Task[] = (await (await server.callerFor('member'))('GET', '/tasks')).body
  // `\s` also matches a no-break space before the euro sign.
  expect(tasks.find(({ title }) => title === 'Kompressor')?.detail).toMatch(/^1\.234,50\s€$/)
})
