/*
 * Runs a real test server and follows the papers of a house over HTTP, from upload and filing to
 * the yearly costs, the statement for the tenant, the tax summary and the bookkeeping preview. One
 * server and one archive serve all tests, so what one test stores is still there for the next.
 * Each test therefore uses houses of its own and filters by them, or checks a figure across houses
 * only as a lower bound or for a message.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { OperatingCostResult } from '@vandrel/shared/wire/rental'
import { sampleInvoice } from '../testing/sampleInvoice'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let office: Archive
beforeAll(async () => {
  server = await startTestServer()
  office = await archiveOf(server, 'director')
})
afterAll(() => server.stop())

const HOUSE = 'Birkenweg 7'
const WATER = '2 Wasserversorgung'
const SHARED = 'Betriebskosten (umlagefähig)'

/**
 * The day goes in without its year: '20.11' gives the number 2025-2011 and the date 20.11.2025.
 */
const paper = (kind: string, day: string, total: string) =>
  `${kind} Nr. 2025-${day.replace('.', '')}\nStadtwerke Lauffen GmbH\nDatum: ${day}.2025\nGesamtbetrag: ${total} EUR`

it('reckons a year with a credit note, papers in every folder of the house, and a vacant flat', async () => {
  const { call } = office
  const house = (await call('POST', '/cases', { kind: 'object', name: HOUSE })).body
  const folders: { id: string; name: string; parentId: string; caseId: string }[] =
    await office.get('/folders')
  // Creating the case has also made its folders: one tied to the case itself and at least one
  // below it, which carries the parent's id.
  const own = folders.find(({ caseId }) => caseId === house.id)!
  const inside = folders.find(({ parentId }) => parentId === own.id)!
  const invoices = folders.find(({ name }) => name === 'Eingangsrechnungen')!

  const letFlat = (einheit: string, mieter: string, beginn: string, flaeche: number) =>
    call('POST', '/vermieter/vertraege', {
      ...{ objekt: HOUSE, einheit, mieter, beginn, flaeche, vorauszahlung: 20, kaltmiete: 700 },
      ...{ email: null, personen: null, mieterIban: null, ende: null, kaution: null, mietart: 'fest' },
    })
  await letFlat('EG', 'Rosa Blum', '2020-05-01', 60)
  await letFlat('OG', 'Jan Rosen', '2026-01-01', 40) // vacant in 2025

  // One credit note is printed with a minus and the other without, yet both must lower the costs.
  // The last two papers have no cost kind, and the very last has no tax category either.
  const papers: [text: string, folderId: string, betrkv: string | null, anlageV: string | null][] = [
    [paper('Rechnung', '20.11', '809,39'), invoices.id, WATER, SHARED],
    [paper('Gutschrift', '12.12', '-119,00'), own.id, WATER, SHARED],
    [paper('Gutschrift', '13.12', '10,00'), inside.id, WATER, SHARED],
    [paper('Rechnung', '03.04', '238,00'), inside.id, null, 'Erhaltungsaufwand'],
    [paper('Rechnung', '05.05', '50,00'), own.id, null, null],
  ]
  for (const [text, folderId, betrkv, anlage_v] of papers) {
    const { id } = await office.upload(text)
    await call('POST', `/documents/${id}/confirm`, {})
    // From here on the house comes from the case, whatever the text of the paper names.
    await call('PATCH', `/documents/${id}`, { caseId: house.id })
    expect((await call('POST', `/folders/${folderId}/documents`, { documentIds: [id] })).status).toBe(200)
    // Asked after the move, to show that both columns are offered in the house's own folders and
    // not just in the one for invoices. Further columns may come along.
    const { columns } = await office.get(`/documents/${id}/ablage`)
    expect(columns.map(({ key }: { key: string }) => key)).toEqual(
      expect.arrayContaining(['betrkv', 'anlage_v']),
    )
    expect((await call('PATCH', `/documents/${id}/fields`, { betrkv, anlage_v })).status).toBe(200)
  }

  // 809,39 − 119,00 − 10,00 = 680,39
  const costs = await office.get(
    `/vermieter/nebenkosten/kosten?jahr=2025&objekt=${encodeURIComponent(HOUSE)}`,
  )
  // The list must hold exactly this one group. The two papers without a kind, 238,00 and 50,00,
  // are only counted.
  expect(costs).toMatchObject({
    gruppen: [{ kostenart: 'Wasserversorgung', cents: 68_039 }],
    ohneKostenart: 2,
  })

  // The tenant has 60 of 100 m²: 408,23 €. The vacant flat's 272,16 € stay with the owner.
  const { body }: { body: OperatingCostResult } = await call('POST', '/vermieter/nebenkosten/entwurf', {
    ...{ objekt: HOUSE, from: '2025-01-01', to: '2025-12-31' },
    kosten: [{ kostenart: 'Wasserversorgung', totalCents: costs.gruppen[0].cents, key: 'wohnflaeche' }],
  })
  // 680,39 × 60 / 100 = 408,23. Twelve advances of 20,00 make 240,00, so 168,23 remain to be paid.
  expect(body.abrechnungen).toMatchObject([{ mieter: 'Rosa Blum', kostenCents: 40_823, saldoCents: 16_823 }])
  expect(body.hinweise.map(({ text }) => text).join()).toMatch(/Auf Leerstand entfallen 272,16\s€/)

  const income = await office.get('/vermieter/steuer/anlage-v?jahr=2025')
  const rows = income.zeilen.filter(({ objekt }: { objekt: string }) => objekt === HOUSE)
  // Three papers share a category and fall into one row. The repair counts here with its 238,00,
  // although it has no cost kind for tenants.
  expect(rows).toMatchObject([
    { kategorie: SHARED, belege: 3, cents: 68_039 },
    { kategorie: 'Erhaltungsaufwand', belege: 1, cents: 23_800 },
  ])
  expect(income.ohneKategorie).toBeGreaterThanOrEqual(1)

  // Both credit notes are dated in December and must appear as negative amounts, also the one
  // printed as 10,00.
  const { bookings } = await office.get('/datev/preview?month=2025-12')
  expect(bookings.map(({ amount }: { amount: number }) => amount)).toEqual(
    expect.arrayContaining([-119, -10]),
  )
})

// Two contracts whose house names begin alike, and bills that shorten the street. The whole text
// is looked up first, so the second bill finds the house behind. Only the first falls back to the
// part before the comma, as no contract has the town in its name. Hence 640,00 and not 720,00.
it('counts a bill that goes on with the town also for a house without a project, and none of the house behind it', async () => {
  const { call, get, upload } = office
  for (const objekt of ['Rosenstraße 4', 'Rosenstraße 4, Hinterhaus'])
    await call('POST', '/vermieter/vertraege', {
      ...{ objekt, einheit: 'EG', mieter: 'Ute Kern', beginn: '2020-05-01', kaltmiete: 700 },
      ...{ vorauszahlung: 20, mietart: 'fest' },
    })
  for (const [day, total, house] of [
    ['21.11', '640,00', 'Rosenstr. 4, 74348 Lauffen'],
    ['22.11', '80,00', 'Rosenstr. 4, Hinterhaus'],
  ] as const) {
    const { id } = await upload(`${paper('Rechnung', day, total)}\nObjekt: ${house}`)
    await call('PATCH', `/documents/${id}/fields`, { betrkv: WATER })
  }
  const { gruppen } = await get('/vermieter/nebenkosten/kosten?jahr=2025&objekt=Rosenstra%C3%9Fe%204')
  expect(gruppen).toMatchObject([{ kostenart: 'Wasserversorgung', cents: 64_000 }])
})

it('adds no francs to euros, and says so', async () => {
  const { call } = office
  const house = (await call('POST', '/cases', { kind: 'object', name: 'Grenzweg 1' })).body
  // The date moves into the year asked for below. Otherwise the paper would be missing because of
  // its day and the currency would not be tested.
  const invoice = sampleInvoice.replace('2026-03-05', '2025-03-05').replace('>EUR<', '>CHF<')
  const { id } = await office.upload(new File([invoice], 'r17.xml', { type: 'application/xml' }))
  await call('PATCH', `/documents/${id}`, { caseId: house.id })
  await call('PATCH', `/documents/${id}/fields`, { betrkv: WATER, anlage_v: SHARED })

  // The paper stays listed under its kind with 0 cents, and ohneBetrag tells that its amount is
  // not in the sum.
  expect(await office.get('/vermieter/nebenkosten/kosten?jahr=2025&objekt=Grenzweg%201')).toMatchObject({
    gruppen: [{ cents: 0, belege: [id] }],
    ohneBetrag: 1,
  })
  const income = await office.get('/vermieter/steuer/anlage-v?jahr=2025')
  expect(income.zeilen).toContainEqual(expect.objectContaining({ objekt: 'Grenzweg 1', cents: 0 }))
  // The message counts papers of all houses, so a further paper with a category but no euro amount
  // in an earlier test would change this 1.
  expect(income.hinweise.join()).toContain('1 Beleg(e) haben keinen Betrag in Euro')
  expect((await office.get(`/cases/${house.id}`)).totals.invoicedGross).toBe(0)
})
