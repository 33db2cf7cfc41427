/*
 * Runs the site routes against a real test server: diary entries and their versions, the monthly
 * paper, the position and the weather. All tests share one server and one project, and nothing is
 * reset in between, so each works on its own dates. The first test expects its day at the head of
 * the diary list and therefore has to run before those that save later days.
 */
import type { BauDiarySave } from '@vandrel/shared/wire/construction'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let site: string
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
  // Needs a server that already has at least one case for the owner; the first one listed serves
  // all tests.
  const [{ id }] = await owner.get('/cases')
  site = `/bau/projects/${id}`
})
afterAll(() => server.stop())

/**
 * It carries no version, and all saves share one client id, so a test sets only what it is about.
 */
const body: BauDiarySave = {
  staff: [{ name: 'Kolonne Nord', kind: 'own', count: 4, hours: 7.5 }],
  workDone: 'Bodenplatte betoniert',
  deliveries: '',
  hindrances: 'Stahl kommt nicht',
  notes: '',
  dictation: null,
  photoIds: [],
  clientId: 'made on the device',
}
const save = (date: string, changes: object = {}) =>
  owner.call('PUT', `${site}/diary/${date}`, { ...body, ...changes })

it('keeps the newest text of a day, also when it comes under the same client id', async () => {
  // A day without an entry is answered with an empty one at version 0, not with an error.
  expect((await owner.get(`${site}/diary/2031-02-28`)).entry).toMatchObject({
    id: null,
    version: 0,
    staff: [],
  })
  expect((await save('2031-02-28')).body).toMatchObject({ created: true, entry: { version: 1 } })
  // The same client id does not make this a mere repetition: the new text is taken and the version
  // goes up.
  const again = await save('2031-02-28', { workDone: 'Bodenplatte fertig' })
  expect(again.body).toMatchObject({ created: false, entry: { version: 2, workDone: 'Bodenplatte fertig' } })
  expect((await owner.get(site)).diaryDays[0]).toBe('2031-02-28')
  // February has no 30th, so the date fits the pattern but is still refused.
  expect((await save('2031-02-30')).status).toBe(422)
})

it('files a month as a paper of the project, and refuses an empty one', async () => {
  // Saved in reverse order on purpose of the check below, which expects the 4th before the 5th in
  // the paper.
  await save('2031-03-05')
  await save('2031-03-04', { weather: { text: 'Regen', source: 'manual' } })
  const { body: filed } = await owner.call('POST', `${site}/diary/export`, { month: '2031-03' })
  expect(filed).toMatchObject({ entries: 2, document: { title: expect.stringContaining('März 2031') } })
  const paper = await owner.get(`/documents/${filed.document.id}`)
  expect(paper).toMatchObject({
    docType: 'bautagebuch',
    documentDate: '2031-03-31',
    organizedSummary: { missing: [] },
  })
  // The s flag lets the dots run across line breaks, so this proves the order of the days and that
  // the weather stands with the first.
  expect(paper.textPreview).toMatch(/Dienstag, 04\.03\.2031.*Regen.*Mittwoch, 05\.03\.2031/s)
  expect((await owner.call('POST', `${site}/diary/export`, { month: '2031-04' })).status).toBe(422)

  // Corrected, it is the same paper's next version.
  await save('2031-03-05', { workDone: 'Schalung gestellt' })
  // The answer equals the first one in full, including the document id; only the version count
  // below shows the renewal.
  expect((await owner.call('POST', `${site}/diary/export`, { month: '2031-03' })).body).toEqual(filed)
  const renewed = await owner.get(`/documents/${filed.document.id}`)
  expect(renewed).toMatchObject({ status: 'filed', title: paper.title, documentDate: '2031-03-31' })
  expect(renewed.textPreview).toContain('Schalung gestellt')
  expect((await owner.get(`/documents/${filed.document.id}/versions`)).current).toBe(2)
})

it('knows no weather, and says that it has no position or no report', async () => {
  // Must come before the position is saved, since the same request is answered with 501
  // afterwards.
  expect(await owner.get(`${site}/weather?date=2031-03-04`)).toEqual({ weather: null })
  await owner.call('PUT', `${site}/site`, {
    lat: 49.14,
    lng: 9.22,
    label: 'Standort vom Handy',
    source: 'device',
  })
  expect((await owner.get(site)).site).toMatchObject({ label: 'Standort vom Handy' })
  expect((await owner.call('GET', `${site}/weather?date=2031-03-04`)).status).toBe(501)

  const details = { baustelle: 'Lindenstraße 5, Lauffen' }
  await owner.call('PATCH', site.replace('/bau/projects', '/cases'), { meta: { details } })
  // The position was saved along with the former address, so the new address makes it disappear.
  expect(await owner.get(site)).toMatchObject({ site: null, siteText: details.baustelle })
})

it('refuses a day that was merged with an older one, and takes a device that names none', async () => {
  // Version 0 says that the device knew of no entry. The first save makes version 1, so the same
  // claim then conflicts; naming 1 leads to version 2, and a save without a version is taken as
  // version 3.
  await save('2031-05-02', { version: 0 })
  expect((await save('2031-05-02', { version: 0 })).body).toMatchObject({
    error: { code: 'version_conflict' },
  })
  expect((await save('2031-05-02', { version: 1 })).status).toBe(200)
  expect((await save('2031-05-02')).body.entry.version).toBe(3)
})
