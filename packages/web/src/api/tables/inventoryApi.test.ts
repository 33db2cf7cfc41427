/*
 * Checks what inventoryApi does when a colleague has acted first. A mocked global fetch plays the
 * server as it stands now, while `shown` or `known` holds what the screen last saw. The tests then
 * look at whether a call returns what is there, sends its POST, or refuses with a message.
 */
import type { InventoryItem } from '@vandrel/shared/wire/inventory'
import { expect, it, vi } from 'vitest'
import { inventoryApi } from './inventoryApi'

it('leads to the item that a colleague has made of the same bill, and makes one of another bill', async () => {
  const saw = { id: 'saw', name: 'Kappsäge KGS', moves: [], documents: [{ documentId: 'bill' }] }
  const made = { id: 'new', name: 'Kappsäge' }
  // A GET ending in `/saw` gets the single item and other GETs get the list, because create reads
  // the list first and then each candidate in full.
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

// The dates and notes in a row are what the server holds now; the screen always shows 2026-03-12
// and 2027-03-12. Row one agrees with the screen, so the POST goes out. Row two differs, but its
// day and `ohne Mängel` fit the entry, so it counts as done. Row three has other notes and is
// refused.
it.each([
  ['enters a check', '2026-03-12', '2027-03-12', '', 'entered'],
  ['enters it once', '2027-03-12', '2028-03-12', 'UVV: ohne Mängel', 'there'],
  [
    'leaves the early day that a colleague has just set',
    '2027-03-12',
    '2027-03-26',
    'UVV: Messer locker',
    /26\.03\.2027/,
  ],
])('%s', async (_what, lastChecked, nextDue, notes, outcome) => {
  const shown = {
    id: 'saw',
    checks: [{ checkKind: 'UVV', lastChecked: '2026-03-12', nextDue: '2027-03-12' }],
  }
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, request) =>
    Response.json(
      request?.method === 'POST'
        ? { id: 'entered' }
        : { id: 'there', checks: [{ checkKind: 'UVV', lastChecked, nextDue }], notes },
    ),
  )
  const check = { checkKind: 'UVV', checkedOn: '2027-03-12', nextDue: null, result: 'ohne Mängel' }
  // Success yields an id and refusal a message, so one toMatch covers both.
  const answer = await inventoryApi.addCheck(shown as never, check).then(
    ({ id }) => id,
    ({ message }: Error) => message,
  )
  expect(answer).toMatch(outcome)
})

it('moves nothing that a colleague has moved since it was shown, and says where it is', async () => {
  const shown = { id: 'ladder', status: 'active', holder: null, moves: [] } as never
  const site = { type: 'location', label: 'Baustelle' }
  let now: object
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(now))

  now = { id: 'ladder', status: 'retired', holder: null, moves: [{ id: 'end', kind: 'retired' }] }
  const taken = inventoryApi.hand(shown, { holder: site, onDate: '2027-03-12' } as never)
  await expect(taken).rejects.toThrow('gerade: ausgemustert.')

  // The status is still active, so retire cannot return early and must notice the unknown move
  // `out`.
  now = { id: 'ladder', status: 'active', holder: site, moves: [{ id: 'out', kind: 'out' }] }
  await expect(inventoryApi.retire(shown)).rejects.toThrow('Baustelle')
})
