/*
 * Drives `post` through lost, refused and late answers, with `server` standing in for what `fetch`
 * reaches and `find` for the search after a loss. Most cases lose the first answer, press again
 * with the same input, and tell by the returned value or the calls whether the record was found or
 * made anew. What is still unsure outlives a single call, so a new session begins before each
 * test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { ApiError } from './errors'
import { inList, isMadeFrom, post } from './post'
import { beginNextSession } from './session'

const LOST = new TypeError('fetch failed')
const REFUSED = { error: { code: 'invalid', message: '' } }

const server = vi.fn<(body: unknown) => Promise<Response>>()
const find = vi.fn<(since: number) => Promise<unknown>>()
/**
 * Two presses count as the same input when path and body match, so the name alone decides.
 * `isHarmless` lets `post` look by itself 5 seconds after a loss.
 */
const create = (name: string) => post('/api/things', { name }, { find, isHarmless: true })

beforeEach(() => {
  beginNextSession()
  server.mockReset().mockImplementation(async () => Response.json('made'))
  find.mockReset().mockResolvedValue('found')
  // The path is dropped, so a `find` that posts to another path lands in `server` too and uses up
  // its next answer.
  vi.stubGlobal('fetch', (_url: string, { body }: RequestInit) => server(JSON.parse(String(body))))
})

it('makes A once when its answer got lost, B was sent, and A is sent again', async () => {
  server.mockRejectedValueOnce(LOST)
  await expect(create('A')).rejects.toMatchObject({ status: 0 })
  expect(await create('B')).toBe('made')
  expect(await create('A')).toBe('found')
  expect(server.mock.calls).toEqual([[{ name: 'A' }], [{ name: 'B' }]])
  expect(await create('A')).toBe('made') // wanted a second time, now that the first is known
})

it('looks for what a page was waiting for when it was closed, also when the next one lists it already', async () => {
  const things = [{ id: '1', name: 'A' }]
  // The random password makes each body differ, so a repetition is recognised only by the kept
  // call, whose content leaves the password out.
  const add = (from: Pick<typeof import('./post'), 'post' | 'inList'>, name: string) =>
    from.post(
      '/api/things',
      { name, password: String(Math.random()) }, // leaves no trace on the device
      from.inList(async () => things, { name }, [...things]),
    )
  // An answer that never comes leaves the first call open, as when the page closes while waiting.
  server.mockReturnValueOnce(new Promise(() => {}))
  void add({ post, inList }, 'A')
  await vi.waitFor(() => expect(server).toHaveBeenCalledOnce())
  // The next page passes both records as known. Only the list kept from the first try, which holds
  // just id 1, lets record 2 count as new.
  things.push({ id: '2', name: 'A' })

  vi.resetModules()
  const next = await import('./post')
  expect(await add(next, 'B')).toBe('made')
  expect(await add(next, 'A')).toBe(things[1])
  expect(await add(next, 'A')).toBe('made')
})

it('knows what it made again, though a colleague has changed it before the second press', async () => {
  const stored = [{ id: '1', name: 'A' }]
  const add = () =>
    post(
      '/api/things',
      { name: 'A' },
      { ...inList(async () => stored, { name: 'A' }), reload: async () => stored[0] },
    )
  server.mockRejectedValueOnce(LOST)
  await expect(add()).rejects.toMatchObject({ status: 0 })
  // Gives the early look time to find record 1 while it is still named A. After the renaming a
  // search for A would miss it, so the second press reloads the one found.
  await new Promise((resolve) => setTimeout(resolve, 10))
  stored[0]!.name = 'B'
  expect(await add()).toEqual({ id: '1', name: 'B' })
  expect(await add()).toBe('made') // wanted a second time
})

it('leaves alone what a colleague makes once the server has said that nothing came', async () => {
  vi.useFakeTimers()
  server.mockRejectedValueOnce(LOST)
  find.mockResolvedValue(undefined)
  const failure = (await create('A').catch((error) => error)) as ApiError
  // Passes the 5,000 ms after which `post` looks once more. That look finds nothing and drops the
  // entry, so the colleague's record is never asked for.
  await vi.advanceTimersByTimeAsync(6000)
  find.mockResolvedValue('a colleague’s')
  expect([await failure.findMade?.(), await create('A')]).toEqual([undefined, 'made'])
  vi.useRealTimers()
})

it.each([
  ['never arrived', () => server.mockRejectedValueOnce(LOST), () => find.mockResolvedValue(undefined)],
  ['was refused', () => server.mockResolvedValueOnce(Response.json(REFUSED, { status: 422 })), () => {}],
  ['a former user has sent', () => server.mockRejectedValueOnce(LOST), beginNextSession],
  [
    'it may not look for',
    () => server.mockRejectedValueOnce(LOST),
    () => find.mockImplementation(() => post('/api/lists', {}, 'same')),
  ],
])('sends again what %s', async (_case, first, then) => {
  first()
  await expect(create('A')).rejects.toThrow()
  then()
  // The second press looks first, and that look is itself a post, so it takes the 403. Being a
  // refusal, it counts as nothing found, and A is sent with the default answer.
  if (_case.startsWith('it may')) server.mockResolvedValueOnce(Response.json(REFUSED, { status: 403 }))
  expect(await create('A')).toBe('made')
})

it('makes a second one that is wanted, also when its first try got lost on the way', async () => {
  const stored: object[] = []
  const add = () =>
    post(
      '/api/things',
      { name: 'A' },
      inList(async () => stored as { id: string }[], { name: 'A' }),
    )
  server.mockImplementation(async () => {
    const made = { id: `t${stored.length}`, name: 'A', createdAt: new Date().toISOString() }
    stored.push(made)
    return Response.json({ thing: made })
  })
  await add()
  // This try fails before anything is stored. The next look sees only t0, which is ruled out
  // because its answer arrived, so a second record is made.
  server.mockRejectedValueOnce(LOST)
  await expect(add()).rejects.toMatchObject({ status: 0 })
  await add()
  expect(stored).toHaveLength(2)
})

it('finds what it made though this device’s clock is an hour off, also once that was put right', async () => {
  vi.resetModules()
  const next = await import('./post')
  const rightNow = Date.now()
  const stored: { id: string }[] = []
  const add = (name: string) =>
    next.post(
      '/api/things',
      { name },
      next.inList(async () => stored, { name }),
    )
  for (const [name, hoursAhead] of Object.entries({ A: 1, B: -1, C: 0 })) {
    vi.setSystemTime(rightNow + hoursAhead * 3_600_000)
    // The `Date` header of an answer reveals how far the device's clock is off. With A's clock an
    // hour ahead, the record would otherwise seem older than the call that made it. C gets no such
    // answer first, so what was learnt under B's clock must not mislead it.
    if (hoursAhead) {
      const headers = { Date: new Date(rightNow).toUTCString() }
      server.mockImplementationOnce(async () => Response.json('made', { headers }))
      await add(`before ${name}`)
    }
    const made = { id: name, name, createdAt: new Date(rightNow).toISOString() }
    server.mockImplementationOnce(async () => {
      stored.push(made)
      throw LOST
    })
    await expect(add(name)).rejects.toMatchObject({ status: 0 })
    expect(await add(name)).toBe(made)
  }
  vi.useRealTimers()
})

it('asks the user to try again while it can’t look', async () => {
  server.mockRejectedValue(LOST)
  await expect(create('A')).rejects.toMatchObject({ status: 0 })
  // The look now fails for want of a network, which is no refusal. The second press therefore ends
  // before A is sent again, and the last call is the look's empty body.
  find.mockImplementation(() => post('/api/lists', {}, 'same'))
  await expect(create('A')).rejects.toMatchObject({ status: 0 })
  expect(server.mock.calls).toEqual([[{ name: 'A' }], [{}]])
})

it.each([
  ['the same', { name: 'Bohrer ', place: '', tags: ['a'] }, true],
  ['another value', { name: 'Bohrer', place: 'Halle' }, false],
  ['a field that only was sent', { name: 'Bohrer', invoice: 'r1' }, true],
  [
    'what the server has put right',
    { email: 'Lea@Bau.example', price: 12.505, parts: [{ label: 'A ' }] },
    true,
  ],
  ['another price', { price: 12.5 }, false],
])('knows a record again by %s', (_case, sent, isMade) => {
  // The empty place matches null, and the invoice is skipped because the record has no such field.
  // A price of 12.505 is within 0.006 of 12.51, while 12.5 is 0.01 away.
  const record = { id: '1', name: 'Bohrer', place: null, tags: ['a'], email: 'lea@bau.example', price: 12.51 }
  expect(isMadeFrom(sent)({ ...record, parts: [{ label: 'A' }] })).toBe(isMade)
})

it('takes an older record for another one, unless it was named', () => {
  const createdAt = '2026-05-04T08:00:00.000Z'
  const task = { id: '1', status: 'done' }
  // A sent id skips the check of age. Without one, a record 1 ms older than the limit is refused,
  // and one made exactly at the limit still counts.
  expect(isMadeFrom(task, Date.parse(createdAt) + 1)({ ...task, createdAt })).toBe(true)
  expect(isMadeFrom({ name: 'A' }, Date.parse(createdAt) + 1)({ name: 'A', createdAt })).toBe(false)
  expect(isMadeFrom({ name: 'A' }, Date.parse(createdAt))({ name: 'A', createdAt })).toBe(true)
})
