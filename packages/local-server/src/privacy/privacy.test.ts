/*
 * Runs the privacy routes against a real test server as the owner, from the search for a person
 * through report and export to erasure. One server serves all the tests, so papers, members and
 * folders of an earlier test are still there in a later one. That is why the tests look for their
 * own names and ids.
 */
import { unzipSync } from 'fflate'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { PrivacyDocument, PrivacySubject } from '@vandrel/shared/wire/privacy'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

/**
 * Fills in an empty query, so that a test names just the fields it is about.
 */
const about = (query: object) => ({ name: '', partyIds: [], userId: null, ...query })
const report = async (query: object) =>
  (await owner.call('POST', '/privacy/subject/report', about(query))).body
const titles = ({ documents }: { documents: PrivacyDocument[] }) => documents.map(({ title }) => title)

it('reports, packs and erases what names the person, and nothing else', async () => {
  const letter = await owner.upload('Guten Tag,\nhier die Skizze für Petra Ottweiler.\nGruß')
  // The counterexample: "Ottweilersen" begins with the wanted name but is another word, so this
  // paper must never be found.
  const other = await owner.upload('Guten Tag,\nhier die Skizze für Petra Ottweilersen.\nGruß')
  const invoice = await owner.upload(
    'Glaserei Winter GmbH\nRechnung\nRechnungsnummer: 77\nRechnungsdatum: 03.03.2026\nGesamtbetrag: 119,00 €\nLieferung an Petra Ottweiler',
  )
  // Lower case on purpose: the papers write the name with capitals and must match all the same.
  const query = { name: 'petra ottweiler' }
  const { documents } = await report(query)
  expect(documents.map(({ id }: PrivacyDocument) => id).sort()).toEqual([letter.id, invoice.id].sort())

  const token = await server.tokenOf('owner')
  const answer = await fetch(`${server.url}/api/privacy/subject/export`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(about(query)),
  })
  const packed = Object.keys(unzipSync(new Uint8Array(await answer.arrayBuffer())))
  expect(packed).toContain('auskunft.txt')
  expect(packed.filter((name) => name.startsWith('Dokumente/'))).toHaveLength(2)
  // The ZIP is built in the uploads folder and has to be gone once the answer is sent.
  expect(readdirSync(join(server.data, 'uploads'))).toEqual([])

  // The third id doesn't belong to the person. It is sent along to show that the server checks the
  // ids against its own findings.
  const documentIds = [letter.id, invoice.id, other.id]
  const erase = (terms: object) =>
    owner.call('POST', '/privacy/subject/erase', about({ ...query, documentIds, ...terms }))
  expect((await erase({})).status).toBe(422)
  const { results, reply } = (await erase({ confirm: true })).body
  // The letter is in the trash by now, yet it is still found and again reported as trashed, so a
  // repeated request gets the same answer.
  expect((await erase({ confirm: true })).body, 'after a lost answer').toEqual({ results, reply })
  // Results keep the order of documentIds: the letter goes, the invoice is held by its retention
  // period, and the stranger's paper is refused.
  expect(results.map(({ status }: { status: string }) => status)).toEqual(['trashed', 'kept', 'kept'])
  expect(results[1].reason).toContain('§ 147 AO')
  expect(reply).toContain(results[1].reason)
  expect(reply, 'what was not searched').toMatch(/Ordner, die nur andere sehen; Akten/)
  expect((await owner.get(`/documents/${other.id}/protection`)).trash).toBeNull()
})

it('finds colleagues and contacts, and asks for a name where the query has none', async () => {
  const { items } = await owner.get('/privacy/subjects?q=brand')
  expect(items.map(({ kind }: PrivacySubject) => kind)).toEqual(expect.arrayContaining(['member', 'party']))
  const party = items.find(({ kind }: PrivacySubject) => kind === 'party')
  // The report may hold more than the search counted, since it also takes papers that merely
  // mention the contact.
  expect(titles(await report({ partyIds: [party.id] })).length).toBeGreaterThanOrEqual(party.documents)
  expect((await owner.call('POST', '/privacy/subject/report', about({}))).status).toBe(422)
})

it('finds somebody who has left the firm, with what was theirs', async () => {
  const find = async () =>
    (await owner.get('/privacy/subjects?q=roth')).items.find(({ kind }: PrivacySubject) => kind === 'member')
  const { id: userId } = await find()
  // Written before the member is removed. Its title names Emma Roth, so the report has at least
  // one task to count, whoever it is assigned to.
  await owner.call('POST', '/todos', { title: 'Werkzeug von Emma Roth prüfen' })
  await owner.call('DELETE', `/members/${userId}`)
  expect(await find()).toMatchObject({ id: userId, name: 'Emma Roth' })
  expect((await report({ userId })).tasks).toBeGreaterThan(0)
})

it('names no contact whose papers are all a colleague’s own', async () => {
  const member = await archiveOf(server, 'member')
  const { id } = (await member.call('POST', '/folders', { name: 'Nur Jonas' })).body
  await member.call('PUT', `/folders/${id}/rights`, { mode: 'private' })
  const letter = await member.upload('Zirkelmann GmbH\nRechnung\nRechnungsnummer: 7\nGesamtbetrag: 119,00 €')
  const found = async () => (await owner.get('/privacy/subjects?q=zirkelmann')).items.length
  // Shows that the owner finds the contact while the letter is still visible, so the 0 after the
  // move is down to the private folder.
  expect(await found()).toBe(1)
  await member.move([letter.id], 'Nur Jonas')
  expect(await found()).toBe(0)
})
