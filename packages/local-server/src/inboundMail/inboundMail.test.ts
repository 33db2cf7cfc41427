/*
 * Runs the inbound mail routes against a server with demo data, as the owner. The first test
 * decides the one held mail, the second gives a zone an address, renews it and deletes the zone.
 * Both share one server, so what a test changes stays for the next.
 */
import type { InboundMail } from '@vandrel/shared/wire/inboundMail'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

it('files an accepted mail with its attachments and remembers the sender, once', async () => {
  const mails: InboundMail[] = await owner.get('/mail/inbound')
  const held = mails.find(({ status }) => status === 'held')!
  const accept = () => owner.call('POST', `/mail/inbound/${held.id}/accept`, { allowSender: true })
  const { body } = await accept()
  expect(body).toMatchObject({ status: 'filed', attachments: 1 })
  expect((await owner.get(`/documents/${body.documentId}`)).title).toBe(held.subject)
  // The mail and its attachment are filed as two documents, and both are found by the invoice
  // number.
  expect((await owner.get('/documents?q=20561')).items).toHaveLength(2)
  expect((await owner.get('/mail/address')).allowSenders).toContain(held.sender)
  // The mail is no longer held, so a second decision is refused.
  expect((await accept()).status).toBe(409)
})

it('gives a zone an address of its own, which ends with the zone', async () => {
  const [zone] = (await owner.get('/dropzones')).filter(({ isInbox }: { isInbox: boolean }) => !isInbox)
  const path = `/mail/address?zoneId=${zone.id}`
  expect(await owner.get(path)).toBeNull()
  const first = (await owner.call('POST', '/mail/address', { zoneId: zone.id })).body
  const list = { zoneId: zone.id, allowSenders: ['@Brandner.example'] }
  // Senders are stored in lower case, however they were typed.
  expect((await owner.call('PATCH', '/mail/address', list)).body.allowSenders).toEqual(['@brandner.example'])
  const second = (await owner.call('POST', '/mail/address/rotate', { zoneId: zone.id })).body
  expect(second.address).not.toBe(first.address)
  // Renewing replaces the address but carries the list over.
  expect(second.allowSenders).toEqual(['@brandner.example'])
  expect((await owner.get(`/dropzones/${zone.id}`)).health.channels.mailAddress).toBe(true)

  await owner.call('DELETE', `/dropzones/${zone.id}`)
  expect((await owner.call('GET', path)).status).toBe(404)
  // The firm's address has a record of its own and outlives the zone's.
  expect((await owner.get('/mail/address')).address).toMatch(/@/)
})
