/*
 * Drives imports and exports through the HTTP interface of one test server, which all tests here
 * share, so what one test files is still there for the next. Most tests follow the same path:
 * stage files in a run, start it with a confirmation, wait until it is done, then look the
 * documents up by title. Titles therefore have to differ between tests. Only the test of forged
 * ZIP sizes calls the unpacking directly.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { zipEntries } from './zipEntries'

let server: TestServer
let token: string
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('owner')
})
afterAll(() => server.stop())

const get = async (path: string) => (await server.call('GET', path, undefined, token)).body
const post = (path: string, body?: unknown, as = token) => server.call('POST', path, body, as)
/**
 * Resolves to the finished run itself, as the callback yields either false or the run. It serves
 * exports as well, which report their status the same way.
 */
const whenDone = (path: string) =>
  vi.waitUntil(() => get(path).then((run) => run.status === 'done' && run), { timeout: 20_000 })
const titled = async (title: string) =>
  (await get('/documents?limit=200')).items.filter((one: { title: string }) => one.title === title)

/**
 * Sends each file in a request of its own. The folders travel in the path field, while the File
 * has only the last name. With a run given in begun, the files are added to that one.
 */
async function stage(files: Record<string, string | Uint8Array>, begun?: string) {
  const run = begun ?? `/imports/${(await post('/imports')).body.id}`
  for (const [path, content] of Object.entries(files)) {
    const form = new FormData()
    form.set('path', path)
    form.set('file', new File([Buffer.from(content)], path.split('/').at(-1)!))
    expect((await post(`${run}/files`, form)).status).toBe(204)
  }
  return run
}

/**
 * The date makes it a paper of 2019, and two with different numbers differ in their bytes, so
 * neither is a duplicate of the other.
 */
const invoice = (number: number) =>
  `Holzwurm GmbH\nRechnung\nRechnungsnummer: ${number}\nRechnungsdatum: 03.02.2019`

it('files nothing before the yes, then each file once, in the folder of its innermost mapped path', async () => {
  const run = await stage({
    'Alt/Post/Meier/2019/eins.txt': 'Eins',
    'Alt/zwei.txt': 'Zwei',
    'Alt/nochmal.txt': 'Zwei',
    'Alt/film.mov': 'x',
    'Alt/.DS_Store': 'x',
  })
  // Of five files three count: the film is refused and listed, while .DS_Store is dropped without
  // a word. “nochmal.txt” has the bytes of “zwei.txt”, which makes one duplicate.
  expect(await get(run)).toMatchObject({
    total: 3,
    duplicates: 1,
    skipped: [{ path: 'Alt/film.mov' }],
    tree: {
      children: [{ path: 'Alt', total: 3, duplicates: 1, children: [{ path: 'Alt/Post', total: 1 }] }],
    },
  })
  expect(await titled('eins')).toEqual([])
  // A run is visible only to the account that began it, even for an administrator.
  expect((await server.call('GET', run, undefined, await server.tokenOf('admin'))).status).toBe(404)

  const [outer, inner] = await Promise.all(
    ['Außen', 'Innen'].map(async (name) => (await post('/folders', { name })).body.id),
  )
  // “eins” lies in Alt/Post/Meier/2019. Alt and Alt/Post are both mapped, and the deeper one wins;
  // the two names below it, Meier and 2019, become tags.
  const yes = { mapping: { Alt: outer, 'Alt/Post': inner }, skipDuplicates: true, confirm: true }
  // The refusal must leave the run in staging, or the start on the next line would fail.
  expect((await post(`${run}/start`, { ...yes, confirm: false })).status).toBe(422)
  await post(`${run}/start`, yes)
  // This holds whether the run is still going or already done, since neither status is staging.
  expect((await post(`${run}/start`, yes)).status).toBe(409)
  expect(await whenDone(run)).toMatchObject({ filed: 2, duplicates: 1, failed: 0 })
  const folderOf = async (title: string) => (await get(`/documents/${(await titled(title))[0].id}`)).folder.id
  expect([await folderOf('eins'), await folderOf('zwei')]).toEqual([inner, outer])
  // Whose paper it is stands only in the names of the folders that have no target.
  const { items } = await get('/search?q=Meier')
  expect(items).toMatchObject([{ document: { title: 'eins', tags: ['Meier', '2019'] } }])
})

it("keeps closed what lay under the name of a closed folder, but not in another project's", async () => {
  const { folder } = await archiveOf(server, 'owner')
  // The parent is a folder inside “Baustellen”, so this closed folder belongs to a project and
  // must not attract papers by its name.
  const costing = { name: 'Kalkulation', parentId: (await folder('Baustellen')).children[0]!.id }
  const { id } = (await post('/folders', costing)).body
  await server.call('PUT', `/folders/${id}/rights`, { mode: 'admins' }, token)
  // Three cases: a note under the name of a closed folder, written in lower case; a bill in the
  // same place, which goes to the bills all the same; and a note whose folder is named like the
  // closed one of the project.
  const run = await stage({
    'Alt/personal/Gespräch Jonas.txt': 'Kam zweimal zu spät.',
    'Alt/personal/Erste-Hilfe-Kurs.txt': invoice(815),
    'Alt/Haus Seiler/Kalkulation/Notiz.txt': 'Offen',
  })
  await post(`${run}/start`, { mapping: {}, skipDuplicates: true, confirm: true })
  await whenDone(run)
  const folderOf = async (title: string) =>
    (await get(`/documents/${(await titled(title))[0].id}`)).folder?.name
  const places = () => Promise.all(['Gespräch Jonas', 'Holzwurm GmbH 815', 'Notiz'].map(folderOf))
  // Polled, not read once: the bill is looked up by a title made from its text, not from its file
  // name, and that need not stand yet when the run is done.
  await vi.waitFor(async () => expect(await places()).toEqual(['Personal', 'Rechnungen', 'Eingang']), 10_000)
})

it('keeps duplicates when told to, but not what came twice as its folder was chosen again', async () => {
  const folder = { 'a/doppelt.txt': 'Doppelt', 'b/doppelt.txt': 'Doppelt', 'b/film.mov': 'x' }
  // The inner call runs first and yields the run, then the same three files are sent to it again.
  // Each has the same path and bytes as before, so none is added.
  const run = await stage(folder, await stage(folder))
  // The second refusal of the film replaces the note of the first.
  expect((await get(run)).skipped).toHaveLength(1)
  await post(`${run}/start`, { mapping: {}, skipDuplicates: false, confirm: true })
  // The two texts are equal but lie in different folders, so both are staged, and with
  // skipDuplicates off both are filed.
  expect(await whenDone(run)).toMatchObject({ filed: 2, duplicates: 0 })
  expect(await titled('doppelt')).toHaveLength(2)
})

it('takes an old bill of the archive for paid, until its day turns out to be misread', async () => {
  const bill = (number: number, daysAgo: number) =>
    `Holzwurm GmbH\nRechnung\nRechnungsnummer: ${number}\nZahlbar bis: ${formatIsoDate(addDays(todayIso(), -daysAgo))}\nGesamtbetrag: 119,00 €`
  // Due 400 and 20 days ago: the first is old enough to be taken for paid, the second is not.
  const run = await stage({ 'alt.txt': bill(4711, 400), 'neulich.txt': bill(4712, 20) })
  await post(`${run}/start`, { mapping: {}, skipDuplicates: true, confirm: true })
  await whenDone(run)
  const deadlinesOf = async (number: number) => {
    // An empty array is truthy, so the length has to be asked for, or the wait would end before
    // the paper has its title.
    const [paper] = await vi.waitUntil(async () => {
      const found = await titled(`Holzwurm GmbH ${number}`)
      return found.length > 0 && found
    })
    return (await get(`/documents/${paper.id}`)) as DocumentDetail
  }
  const old = await deadlinesOf(4711)
  expect(old.deadlines).toMatchObject([{ kind: 'payment', status: 'done' }])
  expect((await deadlinesOf(4712)).deadlines).toMatchObject([{ kind: 'payment', status: 'open' }])

  const form = new FormData()
  // It names the same bill number as the old one but is due today. Its deadline must stay open,
  // though that of the bill counts as done.
  const reminder = `Holzwurm GmbH\nMahnung\nRechnungsnummer: 4711\nOffener Betrag: 119,00 €\nZahlbar bis: ${formatIsoDate(todayIso())}`
  form.set('file', new File([reminder], 'mahnung.txt'))
  const { id: reminderId } = (await post('/documents', form)).body.document
  await vi.waitFor(async () =>
    expect((await get(`/documents/${reminderId}`)).deadlines).toMatchObject([
      { status: 'open', amount: 119 },
    ]),
  )

  // The due date read from the old bill is corrected to today, which must open its deadline again.
  const { id } = old.facts.find(({ key }) => key === 'due_date')!
  await server.call('PATCH', `/facts/${id}`, { valueText: formatIsoDate(todayIso()) }, token)
  expect((await deadlinesOf(4711)).deadlines).toMatchObject([{ kind: 'payment', status: 'open' }])
})

it('goes on after a restart, and files each file once', async () => {
  // All 60 share one file name in folders of their own, so one title finds them all. Their texts
  // differ, so none is a duplicate of another.
  const notes = Array.from({ length: 60 }, (_, index) => [`${index}/Neustart.txt`, strToU8(`Notiz ${index}`)])
  const run = await stage({ 'viele.zip': zipSync(Object.fromEntries(notes)) })
  // With skipDuplicates off, equal bytes don't keep a file from being filed twice. The count of 60
  // thus shows that the restart repeats none.
  await post(`${run}/start`, { mapping: {}, skipDuplicates: false, confirm: true })
  const staysBehind = () => readdirSync(join(server.data, 'uploads')).length
  // Not awaited yet, so that the uploads can be counted while the run is cut short.
  const restarted = server.restart()
  expect(staysBehind()).toBeGreaterThan(30) // or there would be nothing to go on with
  await restarted
  expect(await whenDone(run)).toMatchObject({ filed: 60, duplicates: 0, failed: 0 })
  expect(await titled('Neustart')).toHaveLength(60)
})

it('unpacks a ZIP without following its names, and says which it could not open', async () => {
  // The first name climbs out of its folder, the second has a drive and backslashes, and the third
  // is litter. What is left is etc/Böse.txt and Büro/gut.txt.
  const zip = zipSync({
    '../../etc/Böse.txt': strToU8('böse'),
    'C:\\Büro\\gut.txt': strToU8('gut'),
    '__MACOSX/x.txt': strToU8('x'),
  })
  // Without its last 30 bytes a ZIP lacks the directory's end, so it can't be opened. It is listed
  // under its own name, and the other archive is still taken.
  const run = await get(await stage({ 'alt.zip': zip, 'kaputt.zip': zip.slice(0, -30) }))
  expect(run.tree.children.map(({ path }: { path: string }) => path)).toEqual(['Büro', 'etc'])
  expect(run).toMatchObject({ total: 2, skipped: [{ path: 'kaputt.zip' }] })
})

it.each([
  ['less than it holds', 10, 'Beschädigt'],
  ['more than a file may have', 2 ** 26, 'zu groß'],
  ['more than a ZIP may have', 2 ** 31, 'zu viel'],
])('refuses a packed file that claims %s', async (_, size, words) => {
  // A megabyte of zeros, which packs to very little. The claims are 10 bytes, 64 MiB and 2 GiB.
  const zip = Buffer.from(zipSync({ 'bombe.txt': new Uint8Array(2 ** 20) }))
  // PK\x01\x02 begins an entry of the ZIP's central directory, and the unpacked size stands 24
  // bytes into it, low byte first.
  zip.writeUInt32LE(size, zip.indexOf('PK\x01\x02') + 24)
  // Wrapped in an async function, so that an error thrown by zipEntries itself also arrives as a
  // rejection.
  await expect(async () => zipEntries(zip)[0]!.read()).rejects.toThrow(words)
})

it('counts the plan, proposes folders, and refuses what needs an AI', async () => {
  // The second heading has the separator inside its quotes and must stay one column. “2019/r1.txt”
  // matches the staged r1.txt by its last name, and fehlt.pdf was never staged: two rows, one
  // match.
  const index = 'Datei;"Betrag; brutto";Notiz\r\n2019/r1.txt;12,00;"sagt ""hallo"""\r\nfehlt.pdf;1;\r\n'
  const run = await stage({ 'r1.txt': invoice(1), 'r2.txt': invoice(2), 'index.csv': index })
  expect(await get(`${run}/plan`)).toMatchObject({
    files: 3,
    years: [{ year: 2019, count: 2 }],
    index: { rows: 2, matched: 1, mapping: { Datei: 'file', 'Betrag; brutto': 'amount', Notiz: 'ignore' } },
  })
  const [proposed] = (await get(`${run}/folder-proposal`)).folders
  expect(proposed).toMatchObject({
    name: 'Rechnungen',
    exists: true,
    children: [{ name: 'Holzwurm GmbH', count: 2 }],
  })
  // The proposal lists children with their counts, but the answer takes bare names. “Rechnungen”
  // exists and is reused; the folder for the sender is new.
  const folders = [{ ...proposed, children: ['Holzwurm GmbH'] }]
  expect((await post(`${run}/folder-proposal`, { folders, confirm: true })).body).toEqual({
    created: 1,
    reused: 1,
  })
  for (const step of ['start-mass', 'ocr'])
    expect((await post(`${run}/${step}`, {})).body.error.code).toBe('not_here')
})

it('exports to administrators only, under names that are unique and stay inside the ZIP', async () => {
  // As a folder in the ZIP this name would lead out of it, so the export has to write it as “_”.
  const folderId = (await post('/folders', { name: '..' })).body.id
  // Two files with one name end up in one folder, and the name starts like a spreadsheet formula.
  const run = await stage({ 'a/=1+1.txt': 'Erste', 'a/b/=1+1.txt': 'Zweite' })
  await post(`${run}/start`, { mapping: { a: folderId }, skipDuplicates: true, confirm: true })
  await whenDone(run)

  const owner = await archiveOf(server, 'owner')
  const { id } = await owner.upload(new File(['alt'], 'Plan.txt'))
  const form = new FormData()
  form.append('file', new File(['neu'], 'Plan.txt'))
  // A second version of Plan.txt, so the export has to hold the earlier text “alt” under a name of
  // its own.
  await owner.call('POST', `/documents/${id}/versions`, form)
  await owner.upload('Holz Weber GmbH\nGutschrift Nr. G-7\nDatum: 29.12.2025\nGesamtbetrag: 80,00 €')
  expect((await post('/exports', undefined, await server.tokenOf('member'))).status).toBe(403)
  const exported = `/exports/${(await post('/exports')).body.id}`
  const { fileCount, totalBytes } = await whenDone(exported)
  const otherAdmin = await server.callerFor('admin')
  expect((await otherAdmin('GET', '/exports')).body.items).toEqual([]) // it holds the private folders of who made it
  expect((await otherAdmin('GET', `${exported}/link`)).status).toBe(404)
  const link = server.url + (await get(`${exported}/link`)).url
  // One character more spoils the link. The right one is fetched without a token, so the link
  // alone must grant the download.
  expect((await fetch(`${link}x`)).status).toBe(403)
  const zip = new Uint8Array(await (await fetch(link)).arrayBuffer())
  const files = unzipSync(zip)
  expect([Object.keys(files).length, zip.length]).toEqual([fileCount, totalBytes])
  // Which of the two gets the “(2)” is left open, hence the sorting.
  const texts = ['Dokumente/_/=1+1.txt', 'Dokumente/_/=1+1 (2).txt'].map((name) => strFromU8(files[name]!))
  expect(texts.sort()).toEqual(['Erste', 'Zweite'])
  const list = strFromU8(files['Verzeichnis.csv']!)
  const earlier = Object.keys(files).find((name) => name.endsWith('/Plan (Version 1).txt'))!
  expect(strFromU8(files[earlier]!)).toBe('alt')
  expect(list).toContain(earlier)
  // The apostrophe makes a spreadsheet show the title as text instead of calculating it.
  expect(list).toContain(`;"'=1+1";`)
  expect(list).toMatch(/;1615,19;"EUR";/) // else francs would be added to euros
  // A credit note of 80,00 is listed with a minus, so that a sum over the column subtracts it.
  expect(list).toMatch(/G-7";"Gutschrift";.*;-80,00;"EUR";/)
  expect(list).toMatch(/"Lackwerk Süd 71399".*;"Ungültig"/) // else it would be added to what counts
})
