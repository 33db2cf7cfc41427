/*
 * Drives share links over HTTP against one running test server, from making a link to opening,
 * unlocking, uploading and ending it. The tests share the server, the owner's archive and one
 * invoice, and each makes the links it needs with `share`. What the recipient does goes through
 * `visit`, a bare fetch that sends no session, or through `unlock`.
 */
import { addDays, localDayOf, todayIso } from '@vandrel/shared'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let invoiceId: string

beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
  invoiceId = (await owner.paper('Brandner 40-1187')).id
})
afterAll(() => server.stop())
// The test of the expiry sets a false clock; it has to be undone even when an expectation fails
// halfway.
afterEach(() => vi.useRealTimers())

const TERMS = { resourceType: 'document', mode: 'view', expiresInDays: 7, password: null, watermark: false }
/**
 * `terms` is spread last, so a test can override any default, the resource included. The default
 * name has letters outside Latin-1, which the watermark has to cope with as well.
 */
const ask = (terms: object, maker = owner) =>
  maker.call('POST', '/share-links', {
    ...TERMS,
    resourceId: invoiceId,
    recipientLabel: 'Şahin 王',
    ...terms,
  })
const share = async (terms: object = {}, maker = owner) => (await ask(terms, maker)).body
const visit = (path: string) => fetch(`${server.url}/api${path}`)
const unlock = (path: string, password: string) => server.call('POST', `${path}/unlock`, { password })

/**
 * Reads the state as the maker's side sees it. The recipient gets the same 404 for a link that is
 * revoked, locked or expired, so the tests check both sides.
 */
async function stateOf(id: string, resourceId = invoiceId) {
  const links = await owner.get(`/share-links?resourceType=document&resourceId=${resourceId}`)
  return links.find((link: { id: string }) => link.id === id).state
}

function formOf(text: string, name: string, type: string) {
  const form = new FormData()
  form.append('file', new Blob([text], { type }), name)
  return form
}

it('tells nothing before the password, opens only its own link with it, and keeps neither secret', async () => {
  const { path } = await share({ password: 'Eiche-massiv' })
  const other = await share({ password: 'Buche-massiv' })
  expect((await server.call('GET', path)).body).toEqual({ locked: true })
  expect((await visit(`${path}/file`)).status).toBe(401)

  // The space at the end is intended: the route trims what was typed, so it still matches.
  const { session } = (await unlock(path, 'Eiche-massiv ')).body
  expect((await server.call('GET', `${path}?session=${session}`)).body.title).toMatch(/^Brandner/)
  expect((await visit(`${path}/file?session=${session}`)).headers.get('Content-Type')).toBe('application/pdf')
  // The link has the mode `view`: the same session that shows the file may not download it.
  expect((await visit(`${path}/file?session=${session}&download=1`)).status).toBe(403)
  expect((await visit(`${other.path}/file?session=${session}`)).status).toBe(401)

  // `slice(3)` cuts off `/s/` and leaves the bare token. Neither it nor the password may stand in
  // the journal as plain text.
  const kept = readFileSync(join(server.data, 'journal.ndjson'), 'utf8')
  expect([kept.includes('Eiche-massiv'), kept.includes(path.slice(3))]).toEqual([false, false])
})

it('slows guessing down and then locks the link, for the right password too', async () => {
  const { link, path } = await share({ password: 'Eiche-massiv' })
  const guess = async (times: number) =>
    (await Promise.all(Array.from({ length: times }, () => unlock(path, 'geraten')))).map(
      ({ status }) => status,
    )
  // Of nine tries at once one is held back with 429 and isn't counted, which leaves eight wrong
  // ones. The four after the restart bring the count to 12, the value of `MOST_WRONG_PASSWORDS`.
  expect((await guess(9)).filter((status) => status === 429)).toHaveLength(1)
  await server.restart() // ends the pause, but not the count
  await guess(4)
  expect([await stateOf(link.id), (await unlock(path, 'Eiche-massiv')).status]).toEqual(['locked', 404])
})

it('ends with its revoking, with its time, and when its maker may no longer see the paper', async () => {
  const revoked = await share()
  await owner.call('POST', `/share-links/${revoked.link.id}/revoke`)
  expect([await stateOf(revoked.link.id), (await visit(`${revoked.path}/file`)).status]).toEqual([
    'revoked',
    404,
  ])

  // The link belongs to a member, while the owner moves the note to a folder where that member no
  // longer sees it. The owner still does, and so can read the state `expired`.
  const note = await owner.upload('Aufmaß Treppe')
  const members = await share({ resourceId: note.id }, await archiveOf(server, 'member'))
  const seen = async () => [await stateOf(members.link.id, note.id), (await visit(members.path)).status]
  expect(await seen()).toEqual(['active', 200])
  await owner.move([note.id], 'Personal')
  expect(await seen()).toEqual(['expired', 404])

  const short = await share({ expiresInDays: 1 })
  const end = Date.parse(short.link.expiresAt)
  const statusAt = async (now: number) => {
    // Only `Date` is faked. Timers go on as usual, so the requests themselves don't hang.
    vi.useFakeTimers({ toFake: ['Date'], now })
    return (await visit(short.path)).status
  }
  // One day means until the end of tomorrow: `endOfDayIn(1)` sets the hours to 48 less one
  // millisecond, which is 23:59:59.999 of the next local day.
  expect(localDayOf(short.link.expiresAt)).toBe(addDays(todayIso(), 1))
  // The end itself no longer belongs to the link, since `stateOf` compares with `<=`.
  expect([await statusAt(end - 1000), await statusAt(end)]).toEqual([200, 404])
})

it('shows nothing of a paper while it lies in the trash, and can still be revoked then', async () => {
  const { id } = await owner.upload('Skizze Regal')
  const { link, path } = await share({ resourceId: id })
  await owner.call('POST', '/documents/trash-many', { ids: [id], confirm: true })
  // A paper in the trash leaves the link no allowed mode, so `openLink` answers as if there were
  // no such link. The link's own record remains, which is why it can be revoked below.
  expect([(await visit(path)).status, (await visit(`${path}/file`)).status]).toEqual([404, 404])
  expect((await owner.call('POST', `/share-links/${link.id}/revoke`)).body.state).toBe('revoked')
})

it('writes the recipient onto the pages, and shows a page from outside as text', async () => {
  async function sizeOf(terms: object) {
    const { path } = await share({ mode: 'view_download', ...terms })
    return (await (await visit(`${path}/file?download=1`)).blob()).size
  }
  // The size stands in for the content: a marked copy differs from the plain one, and from one
  // marked with a longer name.
  const marked = await sizeOf({ watermark: true })
  expect(marked).not.toBe(await sizeOf({}))
  expect(marked).not.toBe(
    await sizeOf({ watermark: true, recipientLabel: 'Elektro Sommer, Inhaber Max Sommer' }),
  )

  const page = await owner.call(
    'POST',
    '/documents',
    formOf('<script>steal()</script>', 'a.html', 'text/html'),
  )
  // The script must arrive as plain text, and `nosniff` keeps the browser from taking it for a
  // page after all.
  const { headers } = await visit(`${(await share({ resourceId: page.body.document.id })).path}/file`)
  expect([headers.get('Content-Type'), headers.get('X-Content-Type-Options')]).toEqual([
    'text/plain; charset=utf-8',
    'nosniff',
  ])
}, 60_000)

it('takes files into a folder and gives nothing of it away', async () => {
  const folder = await owner.folder('Korrespondenz')
  const mailbox = { resourceType: 'folder', resourceId: folder.id }
  // A folder offers `upload` alone, so `view` fails as invalid input.
  expect((await ask({ ...mailbox, mode: 'view' })).status).toBe(422)
  const { path } = await share({ ...mailbox, mode: 'upload' })
  const send = (target: string, name: string, type: string) =>
    server.call('POST', `${target}/upload`, formOf('Guten Tag', name, type))

  expect((await send(path, 'Gruß.txt', 'text/plain')).body).toEqual({ fileName: 'Gruß.txt' })
  const { id, folder: place } = await owner.paper('Gruß')
  expect(place?.id).toBe(folder.id)
  const { history }: DocumentDetail = await owner.get(`/documents/${id}`)
  expect(new Set(history.map(({ actorKind }) => actorKind))).toEqual(new Set(['system'])) // no colleague has sent it
  expect((await owner.get(`/documents/${id}/versions`)).items[0].createdBy).toBeNull()
  expect((await send(path, 'a.html', 'text/html')).status).toBe(415)
  // The default link is one to a document with the mode `view`, which takes no files.
  expect((await send((await share()).path, 'b.txt', 'text/plain')).status).toBe(403)
  expect((await visit(`${path}/file`)).status).toBe(403)
})

it('keeps the wages that the tax adviser sends from the colleagues, unless the folder is closed', async () => {
  const closed = (await owner.call('POST', '/folders', { name: 'Lohnbüro' })).body
  await owner.call('PUT', `/folders/${closed.id}/rights`, { mode: 'admins' })
  const open = await owner.folder('Korrespondenz')
  // Sends the text through a new upload link and tells in which folder it ends up. The folder's
  // name is added to the text so that the payslip, sent twice, has different bytes each time and
  // isn't taken for the same file.
  const folderOf = async (text: string, { id, name }: { id: string; name: string }) => {
    const { path } = await share({ resourceType: 'folder', resourceId: id, mode: 'upload' })
    await server.call('POST', `${path}/upload`, formOf(`${text}\n${name}`, 'Lohn.txt', 'text/plain'))
    const [newest] = (await owner.get('/documents?limit=1')).items
    return (await owner.whenRead(newest.id)).folder?.name
  }
  const payslip = 'Lohnabrechnung\nSteuerklasse 1\nSozialversicherung\nNettoverdienst'
  expect(await folderOf(payslip, open)).toBe('Personal')
  expect(await folderOf('Lohnjournal 12/2026\nDemir, Leyla 3.100,00', open)).toBe('Personal')
  // A folder that only admins see is closed enough, so the payslip stays where it was sent.
  expect(await folderOf(payslip, closed)).toBe('Lohnbüro')
  // The tax return on wages names no single person's pay and stays in the open folder, although it
  // speaks of wages too.
  expect(await folderOf('Finanzamt\nLohnsteuer-Anmeldung', open)).toBe('Korrespondenz')
})

it('tells a corrected version from the former one, also of the same name and length', async () => {
  const { id } = await owner.upload('Honorar pauschal 1.500 Euro')
  const { path } = await share({ resourceId: id })
  // Both texts are equally long, so the length can't tell them apart. The ETag does, as it is made
  // from the file's SHA-256.
  const marks = async () => {
    const { headers } = await visit(`${path}/file`)
    return ['etag', 'content-length', 'content-disposition'].map((name) => headers.get(name))
  }
  const former = await marks()
  await owner.call(
    'POST',
    `/documents/${id}/versions`,
    formOf('Honorar pauschal 1.200 Euro', 'scan.txt', 'text/plain'),
  )
  expect(await marks()).not.toEqual(former)
})
