/*
 * Tests the export for auditors from outside, by downloading the ZIP from a running test server
 * and reading the lists in it. All tests share one server and its archive, so what one uploads is
 * still there for the next. They therefore look for their own paper by its id, compare sums before
 * and after, or use a year that no other test here fills. Each export also writes to the log, on
 * which some tests rely.
 */
import { createHash } from 'node:crypto'
import { readEuros, toCents, todayIso } from '@vandrel/shared'
import { strFromU8, unzipSync } from 'fflate'
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const download = async (person: 'owner' | 'member', path: string) =>
  fetch(`${server.url}/api/gobd/${path}`, {
    headers: { Authorization: `Bearer ${await server.tokenOf(person)}` },
  })

const unpack = async (year: number) =>
  unzipSync(new Uint8Array(await (await download('owner', `export?year=${year}`)).arrayBuffer()))
/**
 * Drops the heading and splits the lines plainly, which suffices as long as no cell that is looked
 * at contains a semicolon or a quotation mark.
 */
const rowsOf = (table: Uint8Array | undefined) =>
  strFromU8(table!)
    .trim()
    .split('\r\n')
    .slice(1)
    .map((line) => line.replaceAll('"', '').split(';'))

it('packs the papers of the year asked for, each with its true checksum, and notes that it did', async () => {
  const thisYear = new Date().getFullYear()
  const files = await unpack(thisYear - 1)
  const papers = rowsOf(files['Belege.csv'])
  expect(papers.length).toBeGreaterThan(3)
  for (const row of papers) {
    expect(row[3]).toContain(`.${thisYear - 1}`)
    // The last two columns are the path within the ZIP and the checksum. The hash is taken of the
    // unpacked bytes, so a wrong path fails here just as a wrong checksum does.
    expect(createHash('sha256').update(files[row.at(-2)!]!).digest('hex')).toBe(row.at(-1))
  }
  expect(strFromU8(files['index.xml']!)).toContain('<URL>Ausgangsrechnungen.csv</URL>')
  // The log goes by when something happened, not by the year exported: last year's export was made
  // just now and stands in this year's log.
  expect(strFromU8((await unpack(thisYear))['Protokoll.csv']!)).toContain(
    `Prüfer-Export ${thisYear - 1} erstellt`,
  )
})

it('packs the earlier versions of a paper, too', async () => {
  const owner = await archiveOf(server, 'owner')
  const { id, sha256 } = await owner.upload('Rechnung über 107,10')
  const form = new FormData()
  form.append('file', new File(['Rechnung über 95,20'], 'neu.txt'))
  await owner.call('POST', `/documents/${id}/versions`, form)
  await owner.whenRead(id)
  const files = await unpack(new Date().getFullYear())
  const row = rowsOf(files['Versionen.csv']).find(([paper]) => paper === id)!
  // The upload became version 1 when the second file replaced it, and must keep the checksum it
  // had at first.
  expect([row[1], row.at(-1)]).toEqual(['1', sha256])
  expect(strFromU8(files[row.at(-2)!]!)).toBe('Rechnung über 107,10')
})

it('lists outgoing invoices so that they add up to what was billed', async () => {
  const owner = await archiveOf(server, 'owner')
  const today = todayIso()
  const post = async (path: string, body = {}) => (await owner.call('POST', path, body)).body
  const finalize = async ({ id }: { id: string }) => (await post(`/invoices/${id}/finalize`)).doc
  // Sums whole cents, so that no rounding of fractions disturbs the comparison. An unreadable
  // amount counts as 0.
  const listed = async () => {
    const rows = rowsOf((await unpack(Number(today.slice(0, 4))))['Ausgangsrechnungen.csv'])
    return rows.reduce((cents, row) => cents + toCents(readEuros(row[5]!) ?? 0), 0)
  }
  // Other invoices may already be listed, so only the difference is tested.
  const before = await listed()

  const positions = [{ description: 'Regal', quantity: 1, unit: 'Stk', unitPrice: 1000 }]
  const meta = { recipient: 'Anna Hofer\nRebenweg 18', serviceDate: today, positions }
  const offer = await finalize(await post('/editor-docs', { kind: 'offer', meta }))
  const follow = async ({ id }: { id: string }, billingType: string, percent?: number) =>
    finalize(await post(`/invoices/${id}/derive`, { billingType, percent }))
  const closing = await follow(await follow(offer, 'abschlagsrechnung', 30), 'schlussrechnung')
  // One shelf at 1000 € comes to 1190 € with 19 percent VAT, that is 119,000 cents. If the 30
  // percent count as 357 €, the closing invoice may add only 833 €; listed in full, it would bring
  // the sum to 1547 €.
  expect((await listed()) - before).toBe(119_000)
  // The credit note for the closing invoice has to take back the full 1190 €, including the part
  // billed in advance.
  await follow(closing, 'gutschrift')
  expect(await listed()).toBe(before)
})

it('leaves out what somebody keeps for themselves, and says so before the month is booked', async () => {
  const owner = await archiveOf(server, 'owner')
  const { id: folderId } = (await owner.call('POST', '/folders', { name: 'Miriam privat' })).body
  await owner.call('PUT', `/folders/${folderId}/rights`, { mode: 'private' })
  const bill = ['Rechnungsnummer: PK-8841', 'Rechnungsdatum: 05.03.2024', 'Brutto 1.785,00 €']
  const { id } = await owner.upload(['Privatklinik Bergblick GmbH', 'Rechnung', ...bill].join('\n'))
  await owner.call('POST', `/documents/${id}/confirm`, {})
  // Gives the number of bookings for March 2024, the reason of the first note and the number of
  // papers in the export of 2024. The last counts the whole year, so another test that uploads a
  // paper of 2024 would upset it.
  const handedOn = async () => {
    const { bookings, notes } = await owner.get('/datev/preview?month=2024-03')
    return [bookings.length, notes[0]?.reason, rowsOf((await unpack(2024))['Belege.csv']).length]
  }
  expect(await handedOn()).toEqual([1, 'Noch nicht als bezahlt markiert.', 1])
  await owner.move([id], 'Miriam privat')
  // The owner moved the paper and can see it, yet it is in neither the bookings nor the export;
  // only the note tells why.
  expect(await handedOn()).toEqual([0, 'Liegt im Ordner „Miriam privat“, den nur Du siehst.', 0])

  await owner.move([id], 'Rechnungen') // open to all again, also with what has happened to it
  const log = strFromU8((await unpack(new Date().getFullYear()))['Protokoll.csv']!)
  expect(log).toContain(id)
  // The history of the paper comes back with it, but the name of the private folder must not
  // appear there.
  expect(log).not.toContain('Miriam privat')
})

it('packs a bill of January also with the year into which it was booked by hand', async () => {
  const owner = await archiveOf(server, 'owner')
  const { id } = await owner.upload(
    'Holz Maier GmbH\nRechnung Nr. HM-4\nRechnungsdatum: 04.01.2023\nBrutto 50,00 €',
  )
  // Dated January 2023 but booked into December 2022, so the paper belongs to both years and is
  // expected as the first row of each.
  await owner.call('PUT', `/documents/${id}/booking-period`, { period: '2022-12' })
  for (const year of [2022, 2023]) expect(rowsOf((await unpack(year))['Belege.csv'])[0]?.[0]).toBe(id)
})

it('still packs a year of which a paper has been deleted for good, with its row as proof', async () => {
  const former = await archiveOf(server, 'owner')
  const { id, documentDate } = await former.paper('Angebot Küche Hofer')
  await former.call('POST', `/documents/${id}/trash`, {})
  // Only the date is faked; real timers go on, so requests and waiting still work. The clock moves
  // 32 days ahead, after which the purge is expected to succeed.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 32 * 24 * 3_600_000 })
  onTestFinished(() => void vi.useRealTimers())
  const owner = await archiveOf(server, 'owner')
  const decisions = [{ documentId: id, decision: 'delete' }]
  const { body } = await owner.call('POST', `/retention/purge-review/${id}/decide`, { decisions })
  expect(body.results).toEqual([{ ok: true, result: 'purged' }])

  const files = await unpack(Number(documentDate!.slice(0, 4)))
  // The paper itself is gone, but its row is still found by its id.
  const row = rowsOf(files['Belege.csv']).find(([paperId]) => paperId === id)
  // Compares the third and second cell from the end: the remark and the path, which is empty as
  // there is no file any more. The checksum in the last cell is left out of the comparison.
  expect(row?.slice(-3, -1)).toEqual(['Endgültig gelöscht', ''])
})

it('cuts the log of a year, and tells its times, by the German clock', async () => {
  // Half past eleven at night in UTC is 00:30 on 1 January 2032 in Germany, so the two clocks
  // disagree about the year.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2031-12-31T23:30:00Z') })
  onTestFinished(() => void vi.useRealTimers())
  // The export serves only to leave an entry in the log at that moment; which year it covers
  // doesn't matter.
  await unpack(2030)
  const times = async (year: number) => rowsOf((await unpack(year))['Protokoll.csv']).map(([time]) => time)
  // Cut by UTC, the entry would turn up here.
  expect(await times(2031)).toEqual([])
  expect(await times(2032)).toContain('2032-01-01T00:30:00+01:00')
})

it('writes the procedure as a PDF that can be read, for administrators only', async () => {
  // Both downloads are refused to a plain member, the procedure as well as the export.
  expect((await download('member', 'verfahrensdoku.pdf')).status).toBe(403)
  expect((await download('member', 'export?year=2025')).status).toBe(403)

  // Feeds the PDF back into the archive as an upload, so that the archive's own reading shows
  // whether its text can be extracted.
  const form = new FormData()
  form.append('file', await (await download('owner', 'verfahrensdoku.pdf')).blob(), 'Doku.pdf')
  const owner = await archiveOf(server, 'owner')
  await owner.call('POST', '/documents', form)
  // The text appears only some time after the upload, hence the polling for up to 20 seconds.
  await expect
    .poll(async () => (await owner.paper('Doku')).textPreview, { timeout: 20_000 })
    .toContain('Wer gibt Zahlungen frei?')
})
