/*
 * Checks the project routes over HTTP against one server that all tests here share: a project's
 * totals, the details and drop zones of a new one, and the conversations about it. The first test
 * reads a project that the server holds from its start. The others add projects under names of
 * their own, so they leave the first one's figures alone. Expected sums are worked out from the
 * documents in the answer, not written down as numbers.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('adds up what a project has cost, by kind, and what the firm has billed', async () => {
  const owner = await archiveOf(server, 'owner')
  const { id } = (await owner.get('/cases')).find(({ name }: { name: string }) => name === 'Praxis Lindner')
  const { documents, totals, doneDeadlines, deadlines } = await owner.get(`/cases/${id}`)
  const grossOf = (title: RegExp) =>
    documents.find((document: { title: string }) => title.test(document.title)).amountGross
  const wood = grossOf(/^Brandner 40-0964/)
  // The bill and the credit note belong to one category, so their amounts are added as they come.
  // The sum is of fractional euros, hence the rounding to cents and `closeTo` below.
  const glass = grossOf(/^Glas Mayr 2291/) + grossOf(/^Glas Mayr, Gutschrift/)
  // The order of `categories` is compared too: wood has to cost more than glass, as the largest
  // sum comes first. `outgoingGross` equals a single invoice, so a further outgoing bill that
  // counts in this project would change it.
  expect(totals).toEqual({
    documents: documents.length,
    invoicedGross: Math.round((wood + glass) * 100) / 100,
    outgoingGross: grossOf(/^Lindner, Abschlag/),
    categories: [
      { label: 'Holz', gross: wood },
      { label: 'Glas', gross: expect.closeTo(glass) },
    ],
  })
  expect(deadlines.every(({ status }: { status: string }) => status === 'open')).toBe(true)
  // `every` also holds for an empty list, so this is the check that needs a deadline to exist.
  expect(doneDeadlines.length).toBeGreaterThan(0)
})

it('keeps the fields of the trade with a new project, which has a folder and zones of its own', async () => {
  const owner = await server.callerFor('owner')
  const { id } = (await owner('POST', '/cases', { name: 'Halle Nord', number: 'P-1' })).body
  const save = (details: object) => owner('PATCH', `/cases/${id}`, { meta: { details } })
  await save({ baustelle: ' Hafenstraße 1 ', bauherr: 'Nordbau' })
  // Spaces around a value are trimmed, and a blank `bauherr` clears the one saved before. The next
  // save is one character over the limit of 500; the read after it still finds this value, so a
  // refused change keeps nothing.
  await save({ baustelle: 'Hafenstraße 2', bauherr: '  ' })
  expect((await save({ baustelle: 'x'.repeat(501) })).status).toBe(422)
  const { details } = (await owner('GET', `/cases/${id}`)).body
  // An empty object matches any field, but the list must still have exactly six entries in this
  // order.
  expect(details).toMatchObject([
    { key: 'bauherr', value: null },
    { key: 'baustelle', type: 'text', value: 'Hafenstraße 2' },
    { key: 'beginn', type: 'date' },
    {},
    {},
    { key: 'vertragsart', type: 'select', options: ['VOB/B', 'BGB'] },
  ])

  const zones = (await owner('GET', `/dropzones?caseId=${id}`)).body
  expect(zones[0]).toMatchObject({ name: 'Halle Nord', folderId: null })
  expect(zones[1].folder.path).toEqual(['Baustellen', 'Halle Nord', 'Pläne & Fotos'])
})

it('lists a conversation about a project there, for the one who had it alone', async () => {
  const [owner, admin] = await Promise.all([server.callerFor('owner'), server.callerFor('admin')])
  const { id } = (await owner('POST', '/cases', { name: 'Halle Süd' })).body
  const token = await server.tokenOf('owner')
  const question = { question: 'Was ist offen?', context: { caseId: id } }
  const answer = await fetch(`${server.url}/api/ask`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify(question),
  })
  // Reading the body to its end waits for the whole answer before the conversations are listed.
  await answer.text()
  expect((await owner('GET', `/cases/${id}/conversations`)).body).toMatchObject([{ title: 'Was ist offen' }])
  // The admin gets an empty list, not a refusal: the project is visible to both, the conversation
  // only to its owner.
  expect((await admin('GET', `/cases/${id}/conversations`)).body).toEqual([])
})
