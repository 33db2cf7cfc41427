/*
 * Runs one kind of document through its life against a test server: refused to a member, created
 * by the owner, matched to a paper, removed and created anew.
 */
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

const LEASE = { name: 'Pacht', keywords: ['Pachtzins'], fields: [{ label: 'Beginn', type: 'date' }] }

it('gives a kind its folder, recognises its papers, and takes the folder again after a removal', async () => {
  expect((await (await server.callerFor('member'))('POST', '/doc-kinds', LEASE)).status).toBe(403)
  const { id } = (await owner.call('POST', '/doc-kinds', LEASE)).body
  // Names are compared regardless of case, so pacht collides with Pacht.
  expect((await owner.call('POST', '/doc-kinds', { ...LEASE, name: 'pacht' })).status).toBe(409)

  const paper = await owner.upload('Der PACHTZINS für den Holzplatz')
  const kindOf = () => owner.get(`/documents/${paper.id}/doc-kind`)
  expect(await kindOf()).toMatchObject({
    kind: { folderName: 'Pacht' },
    inFolder: false,
    matched: ['Pachtzins'],
  })

  // Moving the paper first shows later that the folder outlives its kind.
  await owner.move([paper.id], 'Pacht')
  await owner.call('DELETE', `/doc-kinds/${id}`)
  expect((await kindOf()).kind).toBeNull()
  expect((await owner.call('POST', '/doc-kinds', LEASE)).body.fields).toEqual(LEASE.fields)
  // The new kind has taken the old folder, in which the paper still lies.
  expect((await kindOf()).inFolder).toBe(true)
})
