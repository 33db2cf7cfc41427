/*
 * Checks that the history of a paper hides from a guest the entry about a share link, while its
 * maker sees it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type DemoCaller, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('names to colleagues for whom a link to the paper was made, but to no guest', async () => {
  const owner = await archiveOf(server, 'owner')
  const { id } = await owner.paper('Hofer, Abschlag Küche')
  const terms = { mode: 'view', expiresInDays: 7, password: null, watermark: false }
  const link = { resourceType: 'document', resourceId: id, recipientLabel: 'Kanzlei Brandt', ...terms }
  await owner.call('POST', '/share-links', link)

  // Reads the history afresh as the given person and keeps the labels alone.
  const labelsFor = async (person: DemoCaller) => {
    const { history } = await (await archiveOf(server, person)).get(`/documents/${id}`)
    return history.map(({ label }: { label: string }) => label)
  }
  const all = await labelsFor('owner')
  expect(all.at(-1)).toBe('Link für Kanzlei Brandt erstellt')
  // The link entry is the owner's last, so the guest's list must equal all before it, with nothing
  // else held back.
  expect(await labelsFor('guest')).toEqual(all.slice(0, -1))
})
