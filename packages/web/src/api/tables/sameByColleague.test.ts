/*
 * Checks what the creating calls for columns, workflows, stamps and guarantees give back when a
 * like entry already stands on the server. In the first three tests a stubbed `fetch` answers a
 * POST with the id 'new' and other requests with the colleague's entry, so the resulting id tells
 * which of the two was taken. Entries passed as `known` were already in the user's sight and must
 * not pass for the one being made.
 */
import { expect, it, vi } from 'vitest'
import { ablageApi } from './ablageApi'
import { automationsApi } from './automationsApi'
import { bauApi } from './bauApi'
import { filingApi } from './filingApi'

const column = { label: 'Lagerplatz', type: 'text', required: false }
const template = { id: 'dunning', name: 'Mahnungen sofort klären' }

// The type counts as well as the label: a date column "Lagerplatz" beside the wanted text column
// has to end in 'new'.
it.each([
  [
    'the same column',
    () => ablageApi.folders.fields.create('f', column, []),
    { ...column, key: 'lagerplatz' },
    'theirs',
  ],
  [
    'the same workflow',
    () => automationsApi.fromTemplate(template as never),
    { name: template.name },
    'theirs',
  ],
  [
    'a column of another type',
    () => ablageApi.folders.fields.create('f', column, []),
    { ...column, type: 'date' },
    'new',
  ],
])('after a colleague has just made %s, takes the right one', async (_what, make, theirs, id) => {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, request) =>
    Response.json(request?.method === 'POST' ? { id: 'new' } : [{ ...theirs, id: 'theirs' }]),
  )
  expect(await make()).toMatchObject({ id })
})

it.each([
  [
    'bill that a colleague has just stamped as paid',
    'paid',
    [],
    'Leyla hat hier inzwischen schon „Bezahlt“ gestempelt.',
  ],
  ['second payment of a bill, whose stamp is in sight', 'paid', [{ id: 'theirs' }], 'new'],
  ['check by a second person', 'checked', [], 'new'],
] as const)('stamps a %s only if that is meant', async (_what, kind, known, outcome) => {
  const theirs = { id: 'theirs', kind, label: 'Bezahlt', byName: 'Leyla' }
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, request) =>
    Response.json(request?.method === 'POST' ? { id: 'new' } : { items: [theirs] }),
  )
  // A refusal arrives as a rejection, so the id and the error message are folded into one string
  // that `outcome` can be compared with.
  const answer = await filingApi.addStamp('doc', { kind }, known as never, 'Miriam').then(
    ({ id }) => id,
    ({ message }: Error) => message,
  )
  expect(answer).toBe(outcome)
})

it.each([
  ['the same one', 5000, [], 'theirs'],
  ['one of another amount', 2600, [], 'new'],
  ['a like one that is in sight', 5000, [{ id: 'theirs' }], 'new'],
])('enters a guarantee beside %s only if there are two', async (_what, amount, known, id) => {
  const entered = {
    kind: 'vertragserfuellung',
    direction: 'given',
    issuer: 'Volksbank',
    amount: 5000,
  } as const
  // `returnDue` differs from the null that is sent, yet an equal amount of 5000 must still give
  // 'theirs': the return date alone makes no second guarantee.
  const theirs = { ...entered, id: 'theirs', amount, returnDue: '2027-03-01' }
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, request) =>
    Response.json(request?.method === 'POST' ? { security: { id: 'new' } } : { items: [theirs] }),
  )
  const { security } = await bauApi.createSecurity('site', { ...entered, returnDue: null }, known as never)
  expect(security.id).toBe(id)
})

it('enters two like guarantees, also if the answer to the first got lost', async () => {
  const wanted = { kind: 'gewaehrleistung', direction: 'given', issuer: 'Sparkasse', amount: 900 } as const
  const entered: { id: string }[] = []
  let isLost = true
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, request) => {
    if (request?.method !== 'POST') return Response.json({ items: entered })
    const security = { ...wanted, id: `${entered.length}` }
    // Stored before the throw, so the server holds the entry although the caller sees only an
    // error.
    entered.push(security)
    if (isLost) throw new TypeError('Failed to fetch')
    return Response.json({ security })
  })
  const create = (known: unknown) =>
    bauApi.createSecurity('site', { ...wanted, returnDue: null }, known as never)
  await expect(create([])).rejects.toThrow()
  isLost = false
  // An id is the length before the push, so '0' shows that the repeat entered nothing more.
  expect((await create([])).security.id).toBe('0')
  expect((await create([...entered])).security.id).toBe('1')
})
