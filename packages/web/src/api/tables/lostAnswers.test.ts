import { addDays, todayIso } from '@vandrel/shared'
import { afterEach, expect, it, vi } from 'vitest'
import { absencesApi } from './absencesApi'
import { api } from './api'
import { docRecordApi } from './docRecordApi'
import { craftsmanOrdersApi } from './hvApi'

afterEach(() => vi.unstubAllGlobals())

const day = addDays(todayIso(), 40)
const leave = { kind: 'vacation' as const, start: day, end: day, userId: 'u1' }
const deadline = { title: 'Einspruch', dueDate: day, kind: 'objection' }
const order = { objekt: 'Ahornweg 3', einheit: null, handwerker: 'Wolff', beschreibung: '', schaetzung: null }
const lastMonth = new Date(Date.now() - 30 * 86_400_000).toISOString()

it.each([
  ['refused leave', () => absencesApi.create(leave), { items: [{ ...leave, status: 'rejected' }] }],
  ['a deadline that is done', () => api.deadlines.create(deadline), [{ ...deadline, status: 'done' }]],
  [
    'an earlier order',
    () => craftsmanOrdersApi.create(order),
    { items: [{ ...order, status: 'beauftragt', createdAt: lastMonth }] },
  ],
])('doesn’t take %s for what got lost on its way', async (_case, create, stored) => {
  const post = vi.fn().mockRejectedValueOnce(new TypeError('fetch failed')).mockResolvedValue({ id: 'new' })
  vi.stubGlobal('fetch', async (_url: string, { method }: RequestInit) =>
    Response.json(method === 'POST' ? await post() : stored),
  )
  await expect(create()).rejects.toMatchObject({ status: 0 })
  expect(await create()).toEqual({ id: 'new' })
})

it('tells that papers lie in the trash, though only the second try got an answer', async () => {
  const asked: string[][] = []
  vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit) => {
    if (method !== 'POST') return Response.json({ trash: url.includes('/kept/') ? null : {} })
    asked.push(JSON.parse(body as string).ids)
    if (asked.length === 1) throw new TypeError('fetch failed')
    return Response.json({ trashed: [], skipped: [{ id: 'kept', reason: 'Gebucht.' }] })
  })
  const trash = () => docRecordApi.trashMany(['a', 'kept', 'b'])
  await expect(trash()).rejects.toMatchObject({ status: 0 })
  expect(await trash()).toEqual({ trashed: ['a', 'b'], skipped: [{ id: 'kept', reason: 'Gebucht.' }] })
  expect(asked).toEqual([['a', 'kept', 'b'], ['kept']])
})
