/*
 * Expects `members` to add the mail address to a name only if somebody else bears it too and an
 * address is known; the son has none and stays as he is.
 */
import { expect, it, vi } from 'vitest'
import { membersApi } from './membersApi'

it('tells colleagues of one name apart', async () => {
  const items = [
    { userId: 'father', name: 'Josef Huber', email: 'josef@huber.example' },
    { userId: 'son', name: 'Josef Huber', email: null },
    { userId: 'anna', name: 'Anna Huber', email: 'anna@huber.example' },
  ]
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json({ items, canManage: true }))
  const names = (await membersApi.members()).items.map(({ name }) => name)
  expect(names).toEqual(['Josef Huber (josef@huber.example)', 'Josef Huber', 'Anna Huber'])
})
