import type { InventoryItem } from '@vandrel/shared/wire/inventory'
import { expect, it, vi } from 'vitest'
import { inventoryApi } from './inventoryApi'

it('leads to the item that a colleague has made of the same bill, and makes one of another bill', async () => {
  const saw = { id: 'saw', name: 'Kappsäge KGS', moves: [], documents: [{ documentId: 'bill' }] }
  const made = { id: 'new', name: 'Kappsäge' }
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, request) => {
    const isItem = String(url).endsWith('/saw')
    return Response.json(request?.method === 'POST' ? made : isItem ? saw : { items: [saw] })
  })
  const take = async (fromDocumentId: string, known?: Pick<InventoryItem, 'id'>[]) =>
    (await inventoryApi.create({ name: 'Kappsäge', fromDocumentId }, known)).id
  expect(await take('bill')).toBe('saw')
  expect(await take('other bill')).toBe('new')
  expect(await take('bill', [saw])).toBe('new') // its second saw
})
