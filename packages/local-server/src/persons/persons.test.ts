/*
 * Checks the records of persons through the HTTP interface of a running test server: who may see
 * what, proofs and their deadlines, import, papers, absences, photos and deletion. All tests share
 * one server with its demo data and run as director unless they fetch another token. What one test
 * adds stays for the next, so a new test should look for its own entries rather than count all of
 * them.
 */
import { addDays, addMonths, todayIso } from '@vandrel/shared'
import type { ExpiringEntry, PersonRecord, PersonRecordSummary } from '@vandrel/shared/wire/persons'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

/**
 * A data URL, the form in which the photo route takes its picture.
 */
const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

let server: TestServer
let token: string
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('director')
})
afterAll(() => server.stop())

/**
 * Sends the director's token. Tests about other roles use `server.call` with a token of their own.
 */
const call = (method: string, path: string, body?: unknown) => server.call(method, path, body, token)
const get = async (path: string) => (await call('GET', path)).body
/**
 * For files, whose body is wanted as raw text.
 */
async function download(path: string): Promise<string> {
  const answer = await fetch(`${server.url}/api${path}`, { headers: { Authorization: `Bearer ${token}` } })
  return answer.text()
}
/**
 * Takes the first hit of the search, so the name must be distinct enough; without a hit this
 * throws.
 */
async function recordOf(name: string): Promise<PersonRecord> {
  const { items } = await get(`/akten?q=${encodeURIComponent(name)}`)
  return get(`/akten/${items[0].id}`)
}

// Two different refusals: without the packs the routes seem not to exist (404), while a guest of a
// firm that has them is turned away (403).
it('answers 404 to a firm without the packs, and shows guests nobody', async () => {
  const carpenter = await server.tokenOf('owner')
  expect((await server.call('GET', '/akten', undefined, carpenter)).status).toBe(404)
  const guest = await server.tokenOf('auditor')
  // The path is compared along with the status, so a failure tells which one it was.
  for (const path of ['/akten', '/akten/ruecklaeufe', '/akten/familien'])
    expect([path, (await server.call('GET', path, undefined, guest)).status]).toEqual([path, 403])
})

it('shows the record of a colleague only to those who lead the firm', async () => {
  const { id } = await recordOf('Dr. Lena Voss')
  const staff = await server.tokenOf('staff')
  const read = async (path: string) => server.call('GET', path, undefined, staff)
  const { items, kinds } = (await read('/akten')).body
  // An empty list would pass the next check without proving anything.
  expect(items.length).toBeGreaterThan(0)
  expect([...kinds, ...items.map(({ kind }: PersonRecordSummary) => kind)]).not.toContain('personal')
  // 404 rather than 403, so the answer doesn't even confirm that there is such a record.
  expect((await read(`/akten/${id}`)).status).toBe(404)
  expect((await read(`/akten/${id}/verlauf.txt`)).status).toBe(404)
  // 3000 days are more than eight years, so an entry of hers would hardly be missing just because
  // it runs out late.
  expect(JSON.stringify((await read('/akten/ablauf?tage=3000')).body)).not.toContain(id)
})

it("closes a paper to the team once it lies in a colleague's record, but leaves a receipt to those who book it", async () => {
  const { id } = await recordOf('Dr. Lena Voss')
  const { upload, whenRead } = await archiveOf(server, 'director')
  const staff = await server.tokenOf('staff')
  // Gives the status alone: 201 if the paper was filed, 409 if it hasn't been read yet.
  const file = async (documentId: string) =>
    (await call('POST', `/akten/${id}/eintraege`, { kind: 'dokument', documentId })).status
  const seenByStaff = async (documentId: string) =>
    (await server.call('GET', `/documents/${documentId}`, undefined, staff)).status

  const form = new FormData()
  form.append('file', new File(['Ermahnung\nFrau Dr. Voss'], 'Notiz.txt', { type: 'text/plain' }))
  // A failed expectation makes waitFor run the whole step again, with a new upload, until one is
  // caught before it has been read.
  const note = await vi.waitFor(async () => {
    const { document } = (await call('POST', '/documents', form)).body
    expect(await file(document.id)).toBe(409) // read later, it would lie open; a busy machine may have read it by now
    return document
  })
  await whenRead(note.id)
  // Filed at last, and from then on the same paper is 404 to staff.
  expect([await file(note.id), await seenByStaff(note.id)]).toEqual([201, 404])

  // Filed in the same record, but recognised as a receipt, so staff can still open it.
  const receipt = await upload('Quittung\nErste-Hilfe-Kurs\nBetrag dankend erhalten: 60,00 EUR')
  expect(receipt.docType).toBe('quittung')
  expect([await file(receipt.id), await seenByStaff(receipt.id)]).toEqual([201, 200])
})

it('gives a proof its usual period and a deadline without a name; a newer proof replaces it', async () => {
  const { id, pseudonym, name } = await recordOf('Dr. Lena Voss')
  const proofOn = (date: string) =>
    call('POST', `/akten/${id}/eintraege`, { kind: 'nachweis', date, data: { art: 'hygiene' } })
  // The list covers the whole firm, so it is narrowed to this one record.
  const due = async (): Promise<ExpiringEntry[]> =>
    (await get('/akten/ablauf?tage=60')).items.filter(({ akteId }: ExpiringEntry) => akteId === id)

  // 370 days ago plus 12 months lies 4 or 5 days in the past: the proof has run out, and the list
  // must still show it.
  const date = addDays(todayIso(), -370)
  expect((await proofOn(date)).status).toBe(201)
  const validUntil = addMonths(date, 12)
  expect(await due()).toMatchObject([{ entry: { title: 'Hygieneschulung', validUntil }, akteName: name }])
  // The reminder's title carries the pseudonym, since deadlines are seen by more people than the
  // record.
  const reminders = async () => {
    const deadlines: Deadline[] = (await get('/deadlines')).items ?? (await get('/deadlines'))
    const title = `${pseudonym}: Hygieneschulung läuft ab`
    return deadlines.filter((deadline) => deadline.title === title).map(({ dueDate }) => dueDate)
  }
  expect(await reminders()).toEqual([validUntil])

  await proofOn(todayIso())
  // The new proof ends in 12 months, beyond the 60 days asked for, and the old one counts as
  // replaced.
  expect(await due()).toEqual([])
  // Exactly one date: the reminder for the old proof must be gone, not merely joined by a new one.
  expect(await reminders()).toEqual([addMonths(todayIso(), 12)])
})

it('lets no other proof of a kind of its own replace one that runs out', async () => {
  const { id } = await recordOf('Nadine Schröter')
  const prove = (title: string, days: number) => {
    const validUntil = addDays(todayIso(), days)
    return call('POST', `/akten/${id}/eintraege`, {
      kind: 'nachweis',
      title,
      validUntil,
      data: { art: 'sonstiges' },
    })
  }
  // Both are of the kind 'sonstiges', where only the title tells proofs apart. If the kind alone
  // counted, the one with 900 days would hide the one with 10.
  await prove('Rettungsschwimmen', 10)
  await prove('Busführerschein', 900)
  const { items }: { items: ExpiringEntry[] } = await get('/akten/ablauf?tage=60')
  expect(items.map(({ entry }) => entry.title)).toContain('Rettungsschwimmen')
})

it('takes over a list once, also with umlauts and names in two columns', async () => {
  // "Geburtsort" stands before "Geburtsdatum" and must not be taken for the birthday. The third
  // person has a date that can't be read, and the last row is empty.
  const list = {
    format: 'csv',
    kind: 'kind',
    content:
      'Nachname;Vorname;Geburtsort;Geburtsdatum;Klasse\nHartung;Mila;Hanau;14.03.2021;1a\nGrün;Jörg;Gera;01.02.2020;1a\nOhne;Datum;;irgendwann;1b\n;;;;',
  }
  const preview = (await call('POST', '/akten/import', { ...list, confirm: false })).body
  expect(preview).toMatchObject({ skipped: 1, created: 0, errors: [expect.stringContaining('Zeile 4')] })
  // The given name comes first, though the list has the surname in front.
  expect(preview.rows[1]).toEqual({
    name: 'Jörg Grün',
    birthDate: '2020-02-01',
    group: '1a',
    existing: false,
  })

  expect((await call('POST', '/akten/import', { ...list, confirm: true })).body.created).toBe(2)
  // All three are known by now, also the one without a birthday, who is recognised by name alone.
  expect((await call('POST', '/akten/import', { ...list, confirm: true })).body).toMatchObject({
    created: 0,
    skipped: 3,
  })
})

it('knows a patient again whose year of birth the list writes with two digits', async () => {
  // The second row has a day without a year, which is no complete birthday and must give null.
  const content = 'Name;geb.\nWilhelm Ehlers;19.02.31\nOhne Jahr;19.02.'
  const { rows } = (
    await call('POST', '/akten/import', { format: 'csv', kind: 'patient', content, confirm: false })
  ).body
  // 31 is read as 1931, since nobody on the list can be born in the future. A wrong century would
  // make the birthdays differ and the patient seem new.
  expect(rows).toMatchObject([{ birthDate: '1931-02-19', existing: true }, { birthDate: null }])
})

it('finds a child by its name as lists have it, and tells its payments and papers apart', async () => {
  // Surname first with a comma, whereas the import puts names together as "Mila Hartung".
  const { id } = await recordOf('Hartung, Mila')
  const add = (entry: object) => call('POST', `/akten/${id}/eintraege`, entry)
  // Sent without a title: the history must name the month by itself.
  await add({ kind: 'zahlung', status: 'soll', amount: 120, data: { monat: '2027-02' } })
  const paper = (await get('/documents?limit=1')).items[0]
  await add({ kind: 'dokument', documentId: paper.id })
  const history = await download(`/akten/${id}/verlauf.txt`)
  // The paper was filed without a title as well, so it has to appear under that of the document.
  for (const text of ['Zahlung für Februar 2027', paper.title]) expect(history).toContain(text)
})

it('takes up the corrected version of a letter that lies in a record, but not the next patient’s over it', async () => {
  const { id: recordId } = await recordOf('Theo Lindner')
  const { id } = (await call('POST', '/editor-docs', { title: 'Bericht', kind: 'letter' })).body
  // Each call exports the letter as it stands now and gives the id of the resulting document.
  const file = async () => (await call('POST', `/editor-docs/${id}/export`, {})).body.document.id
  await call('POST', `/akten/${recordId}/eintraege`, { kind: 'dokument', documentId: await file() })
  // `version` is the one the letter has before the change. Each PUT raises it by one, hence 0, 1
  // and 2 over the whole test.
  const fileAbout = async (version: number, subject: string) => {
    await call('PUT', `/editor-docs/${id}`, { version, meta: { subject } })
    await file()
    const { items }: PersonRecord = await get(`/akten/${recordId}`)
    return items.flatMap(({ documentTitle }) => documentTitle ?? [])
  }
  const both = ['Bericht', 'Bericht (frühere Fassung)']
  // The subject names the child of this record, so the new export joins the old one, which is
  // marked as the earlier version.
  expect(await fileAbout(0, 'Lindner, Theo')).toEqual(both)
  await call('PUT', `/editor-docs/${id}`, { version: 1, title: 'Bericht Mia' })
  // The same letter is now about another child. The record must keep its two papers and not gain a
  // third.
  expect(await fileAbout(2, 'Mia Lindner')).toEqual(both)
})

it('counts a day of two sick notes once', async () => {
  const { id, pseudonym } = await recordOf('Theo Lindner')
  // The 3rd of February is in both notes: 2 and 3 days, but only 4 different ones.
  for (const [date, validUntil] of [
    ['2026-02-02', '2026-02-03'],
    ['2026-02-03', '2026-02-05'],
  ])
    await call('POST', `/akten/${id}/eintraege`, {
      kind: 'fehlzeit',
      date,
      validUntil,
      status: 'entschuldigt',
    })
  const list = await download('/akten/statistik.csv?von=2026-02-01&bis=2026-02-28')
  // One line for this child, not two, also proves that the notes were joined.
  expect(list.split('\r\n').filter((line) => line.includes(pseudonym))).toEqual([
    expect.stringContaining('"02.02.2026";"05.02.2026";"4"'),
  ])
})

it('puts photos into the portfolio only', async () => {
  const { id } = await recordOf('Ben Kurz')
  const photo = { image: PIXEL, title: 'Sandburg', date: todayIso() }
  expect((await call('POST', `/akten/${id}/foto`, photo)).status).toBe(201)
  // An SVG can carry scripts, so it must be refused as a photo.
  const script = { image: 'data:image/svg+xml;base64,AAAA', date: todayIso() }
  expect((await call('POST', `/akten/${id}/foto`, script)).status).toBe(422)
  // Fetched directly, because `download` would turn the bytes into text.
  const pdf = await fetch(`${server.url}/api/akten/${id}/portfolio.pdf`, {
    headers: { Authorization: `Bearer ${token}` },
  })
  // A PDF marks an embedded picture with /Image, so its presence shows that the photo got in.
  expect(Buffer.from(await pdf.arrayBuffer()).includes('/Image')).toBe(true)
})

it('deletes a record with all of it once its time is over, and never before', async () => {
  const { id } = await recordOf('Gerda Pohl')
  // Even `confirm` doesn't help while the retention period is running.
  expect((await call('POST', `/akten/${id}/loeschen`, { confirm: true })).status).toBe(409)

  // The demo data hold one record whose time is over; the list must be empty once it is deleted.
  const [due]: PersonRecordSummary[] = (await get('/akten/loeschfristen')).items
  expect((await call('POST', `/akten/${due!.id}/loeschen`, { confirm: true })).status).toBe(204)
  expect((await call('GET', `/akten/${due!.id}`)).status).toBe(404)
  expect((await get('/akten/loeschfristen')).items).toEqual([])

  const member = await server.tokenOf('staff')
  expect((await server.call('GET', '/akten/loeschfristen', undefined, member)).status).toBe(403)
})
