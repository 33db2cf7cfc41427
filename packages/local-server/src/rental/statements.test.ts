/*
 * Sends requests to the rental routes of one test server, as a director, and checks the answers.
 * The tests share that server and whatever is stored on it, so each works on records of its own: a
 * house let for the purpose, the papers of another house, and an order picked by its estimate. The
 * first pins the arithmetic of a statement, the others how papers lead to costs and to a settled
 * order.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { todayIso } from '@vandrel/shared'
import type { CraftsmanOrder, OperatingCostResult } from '@vandrel/shared/wire/rental'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let call: Awaited<ReturnType<TestServer['callerFor']>>
beforeAll(async () => {
  server = await startTestServer()
  call = await server.callerFor('director')
})
afterAll(() => server.stop())

/**
 * Only what tells the tenancies apart is passed in: the size in m², the advance in euros a month.
 */
const letTo = (mieter: string, einheit: string, beginn: string, flaeche: number, vorauszahlung: number) =>
  call('POST', '/vermieter/vertraege', {
    ...{ objekt: 'Ahornweg 2', einheit, mieter, beginn, flaeche, vorauszahlung, kaltmiete: 700 },
    ...{ email: null, personen: null, mieterIban: null, ende: null, kaution: null, mietart: 'fest' },
  })

it('accounts for each tenancy to the cent, and leaves a vacancy to the owner', async () => {
  await letTo('Rosa Blum', 'EG', '2020-05-01', 100, 50)
  await letTo('Jan Rosen', 'OG', '2025-07-01', 50, 100)
  // The house is in lower case here and has a capital in the contracts, so this also tests that
  // the two names match.
  const { body }: { body: OperatingCostResult } = await call('POST', '/vermieter/nebenkosten/entwurf', {
    ...{ objekt: 'ahornweg 2', from: '2025-01-01', to: '2025-12-31' },
    kosten: [{ kostenart: 'Grundsteuer', totalCents: 150_000, key: 'wohnflaeche' }],
  })

  // 1.000 € for the ground floor; 500 € upstairs, of which 184 of 365 days are 252,05 €.
  const sums = body.abrechnungen.map(({ mieter, tage, kostenCents, vorausCents, saldoCents }) => [
    mieter,
    tage,
    kostenCents,
    vorausCents,
    saldoCents,
  ])
  // Upstairs, 50 m² × 184 days make 9,200 of the house's 54,750, and 150,000 × 9,200 / 54,750
  // rounds to 25,205 cents. Twelve advances of 50 € and six of 100 € both come to 60,000.
  expect(sums).toEqual([
    ['Rosa Blum', 365, 100_000, 60_000, 40_000],
    ['Jan Rosen', 184, 25_205, 60_000, -34_795],
  ])
  expect(body.frist.dueDate).toBe('2026-12-31')
  // The other 181 days upstairs bear 24,795 cents, which with 100,000 and 25,205 make exactly
  // 150,000.
  expect(body.hinweise.map(({ text }) => text).join()).toMatch(/Auf Leerstand entfallen 247,95\s€/)
  // Amounts can hold a no-break space before the euro sign, which the plain space in the expected
  // text wouldn't match.
  const letter = body.abrechnungen[1]!.entwurf.text.replaceAll('\u00a0', ' ')
  expect(letter).toContain('Wohnfläche (m²): 50 von 150')
  expect(letter).toContain('Guthaben: 347,95 €')
})

it('collects the costs of a house from its papers, by kind', async () => {
  // Counted back from today, so the papers on the server have to be dated relative to the clock
  // too.
  const lastYear = Number(todayIso().slice(0, 4)) - 1
  const { body } = await call(
    'GET',
    `/vermieter/nebenkosten/kosten?jahr=${lastYear}&objekt=${encodeURIComponent('Lindenhof 3')}`,
  )
  expect(body.ohneKostenart).toBeGreaterThan(0)
  expect(body.gruppen).toMatchObject([
    { kostenart: 'Wasserversorgung', cents: 80_939 }, // 312 m³ at 2,18 € and 19 %
    { kostenart: 'Straßenreinigung und Müll', cents: 44_506 },
    { kostenart: 'Beleuchtung (Allgemeinstrom)' },
    { kostenart: 'Sach- und Haftpflichtversicherung' },
  ])
})

it('settles an order with its invoice, and reopens the account without it', async () => {
  const { items }: { items: CraftsmanOrder[] } = (await call('GET', '/hv/auftraege')).body
  const order = items.find(({ schaetzung }) => schaetzung === 400)!
  const [found] = (await call('GET', `/hv/auftraege/${order.id}/vorschlaege`)).body.items
  expect(found).toMatchObject({ title: 'Lüfter im Treppenhaus', by: 'bestellnummer' })

  const { documentId } = found
  const settled = await call('POST', `/hv/auftraege/${order.id}/dokumente`, { documentId, rolle: 'rechnung' })
  // 443.28 invoiced against an estimate of 400 leaves a deviation of 43.28.
  expect(settled.body).toMatchObject({ status: 'abgerechnet', rechnungSumme: 443.28, abweichung: 43.28 })
  expect((await call('GET', `/hv/auftraege/${order.id}/vorschlaege`)).body.items).toEqual([])
  // As long as the invoice is attached, a status set by hand doesn't undo the settling.
  const late = await call('PATCH', `/hv/auftraege/${order.id}`, { status: 'erledigt' })
  expect(late.body.status).toBe('abgerechnet')
  const open = await call('DELETE', `/hv/auftraege/${order.id}/dokumente/${documentId}`)
  expect(open.body).toMatchObject({ status: 'erledigt', rechnungSumme: null, dokumente: [] })
})
