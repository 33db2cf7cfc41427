/*
 * Tests custom cards through the HTTP interface: pinning them as tiles, running them without
 * pinning, and what guests may do. Both tests use one server, so documents and folders made in the
 * first are still there in the second.
 */
import type { CustomCardData } from '@vandrel/shared/wire/customCards'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { OPEN_INVOICES_CARD as spec } from './customCards'

let server: TestServer
beforeAll(async () => (server = await startTestServer()))
afterAll(() => server.stop())

/**
 * Gives an empty list when the card holds no such data, so results can be compared directly.
 */
const invoicesOn = (card: CustomCardData) => card.data.openInvoices?.documentIds ?? []

it('keeps a tile once, for its owner alone, and reckons it anew with the rights of the moment', async () => {
  const [owner, member] = [await server.callerFor('owner'), await server.callerFor('member')]
  const tilesOf = async (call: typeof owner) => (await call('GET', '/cards/tiles')).body.tiles

  const { id, card } = (await member('POST', '/cards/tiles', { spec })).body
  // Pinning the same spec again returns the existing tile's id.
  expect((await member('POST', '/cards/tiles', { spec })).body.id).toBe(id)
  expect(await tilesOf(member)).toMatchObject([{ id, card: { kind: 'custom', tileId: id, spec } }])
  expect(await tilesOf(owner)).toEqual([])
  // Another person's tile answers like one that doesn't exist, even to the owner of the firm.
  expect((await owner('DELETE', `/cards/tiles/${id}`)).status).toBe(404)

  const text = 'Haas Werkzeuge KG\nStornorechnung Nr. 88301\nDatum: 03.12.2026\nGesamtbetrag: -952,00 €'
  const cancellation = await (await archiveOf(server, 'owner')).upload(text)
  // The cancellation is read as an invoice with a negative amount, so its type alone would not
  // keep it off the tile.
  expect(cancellation).toMatchObject({ docType: 'rechnung', amountGross: -952 })
  expect(invoicesOn((await tilesOf(member))[0].card)).toEqual(invoicesOn(card)) // it asks for nothing

  // Needs at least one open invoice. Once that one lies in a private folder, the member's
  // unchanged tile loses it while the owner's run still has it.
  const [hidden, ...others] = invoicesOn(card)
  const folder = (await owner('POST', '/folders', { name: 'Nur für mich' })).body
  await owner('PUT', `/folders/${folder.id}/rights`, { mode: 'private' })
  await owner('POST', `/folders/${folder.id}/documents`, { documentIds: [hidden] })
  expect(invoicesOn((await tilesOf(member))[0].card)).toEqual(others)
  expect(invoicesOn((await owner('POST', '/cards/custom/run', { spec })).body.card)).toContain(hidden)

  await member('DELETE', `/cards/tiles/${id}`)
  expect(await tilesOf(member)).toEqual([])
})

it('lets a guest reckon but not pin, and makes up no data for a query it does not know', async () => {
  const guest = await server.callerFor('guest')
  // "constructor" is a name that plain objects inherit, so a bare lookup by key would find
  // something. The answer must be no rows and an error text.
  const strange = { title: 'Fremd', blocks: [{ type: 'table', from: 'constructor' }] }

  const { card } = (await guest('POST', '/cards/custom/run', { spec: strange })).body
  expect(Object.values(card.data)).toMatchObject([{ rows: [], error: expect.any(String) }])
  // A spec without blocks is refused outright, whereas an unknown query reports its error inside
  // the card.
  expect((await guest('POST', '/cards/custom/run', { spec: { title: 'Leer' } })).status).toBe(422)
  expect((await guest('POST', '/cards/tiles', { spec })).status).toBe(403)
})
