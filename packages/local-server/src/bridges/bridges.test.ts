/*
 * Runs the import of tenant lists and the scan protocols through the HTTP interface of one test
 * server that all tests here share. What one test saves is still there for the next, so they
 * compare with a state read before or look only at a property of their own. Calls are made as a
 * director unless another token is given.
 */
import type { HvUnit } from '@vandrel/shared/wire/rental'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let token: string
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('director')
})
afterAll(() => server.stop())

const call = (method: string, path: string, body?: object, by = token) => server.call(method, path, body, by)

it('looks at a list of tenants without saving, and takes it over once somebody in charge says so', async () => {
  // Row 1 meets a known flat, row 2 a new one, and the last has no property. "Mieter-Nr." stands
  // before "Mieter", so the import must not take 17 for the tenant's name.
  const content =
    'Liegenschaft;Wohnung;Mieter-Nr.;Mieter;Wohnfläche\nLindenhof 3;1. OG;17;Familie Berg;98,40\nLindenhof 5;EG;;Leerstand;61\n;EG;;;'
  const body = { format: 'csv', content, apply: false }
  const unitsOf = async (): Promise<HvUnit[]> => (await call('GET', '/hv/units')).body.items
  const before = await unitsOf()

  const { body: preview } = await call('POST', '/bruecken/hv/import', body)
  expect(preview.rows).toMatchObject([
    { action: 'wird aktualisiert', flaeche: 98.4 },
    { action: 'wird angelegt' },
  ])
  expect(preview.errors).toEqual(['Zeile 4: Objekt oder Einheit fehlt.'])
  expect(await unitsOf()).toEqual(before)

  const staff = await server.tokenOf('staff')
  // The same list that staff may not save was open to a preview; only the flag makes the
  // difference.
  expect((await call('POST', '/bruecken/hv/import', { ...body, apply: true }, staff)).status).toBe(403)
  await call('POST', '/bruecken/hv/import', { ...body, apply: true })
  const after = await unitsOf()
  // Of three rows one adds a unit, one updates a unit and one is skipped, hence a single unit
  // more.
  expect(after).toHaveLength(before.length + 1)
  expect(after.find(({ objekt }) => objekt === 'Lindenhof 5')).toMatchObject({ mieter: null })
  // What the list doesn't tell stays, but for the former tenant's own.
  const flat = () => unitsOf().then((all) => all.find(({ einheit }) => einheit === '1. OG'))
  expect(await flat()).toMatchObject({ mieter: 'Familie Berg', mea: 330, email: null, einzug: null })
  const again = 'Objekt;Einheit;Mieter;E-Mail\nLindenhof 3;1. OG;Familie Berg;berg@post.example'
  await call('POST', '/bruecken/hv/import', { ...body, content: again, apply: true })
  // "Berg, Jana" shares a word with "Familie Berg", so this counts as the same tenant and the
  // e-mail address from the list before must survive.
  const otherwise = 'Objekt;Einheit;Mieter\nLindenhof 3;1. OG;Berg, Jana'
  await call('POST', '/bruecken/hv/import', { ...body, content: otherwise, apply: true })
  expect(await flat()).toMatchObject({ mieter: 'Berg, Jana', email: 'berg@post.example' })
})

it('keeps the former tenant of a flat beside the next one, each with their days', async () => {
  const head = 'Objekt;Einheit;Mieter;MEA;Einzug;Auszug'
  const importRows = (...rows: string[]) =>
    call('POST', '/bruecken/hv/import', { format: 'csv', content: [head, ...rows].join('\n'), apply: true })
  const old = 'Talstr. 1;EG;Alt, Otto;105,5;01.04.2019;31.10.2026'
  // A short year and a day without its zero are read too: 1.11.26 is 2026-11-01.
  const next = 'Talstr. 1;EG;Neu, Nina;105,5;1.11.26;'
  await importRows(old, next)
  // The first two rows come a second time and must find their own records instead of adding new
  // ones. The third tenant moves in on 16.01.2027, which ends the open tenancy before it on
  // 2027-01-15.
  await importRows(old, next, 'Talstr. 1;EG;Berg, Lars;;16.01.2027;')
  const { items }: { items: HvUnit[] } = (await call('GET', '/hv/units')).body
  const flat = items.filter(({ objekt }) => objekt === 'Talstr. 1')
  // The last tenant's share is null, as a new record takes nothing over from the tenant before.
  expect(flat.map(({ mieter, mea, einzug, auszug }) => [mieter, mea, einzug, auszug])).toEqual([
    ['Alt, Otto', 105.5, '2019-04-01', '2026-10-31'],
    ['Neu, Nina', 105.5, '2026-11-01', '2027-01-15'],
    ['Berg, Lars', null, '2027-01-16', null],
  ])
})

it.each([
  ['an empty flat', 'Leerstand', null],
  ['a tenant with the same first name', 'Neumann, Otto', 'Neumann, Otto'],
])('keeps the former tenant before %s, in whatever order they are listed', async (_, written, mieter) => {
  // Both names contain "Otto" in the second case, so only the dates can keep the two tenants
  // apart.
  const rows = ['EG;Alt, Otto;01.04.2019;31.10.2026', `EG;${written};01.11.2026;`]
  for (const [place, order] of [rows, rows.toReversed()].entries()) {
    // The place in the name gives each order a flat of its own, untouched by the other run.
    const objekt = `${written} ${place}`
    const content = ['Objekt;Einheit;Mieter;Einzug;Auszug', ...order.map((row) => `${objekt};${row}`)].join(
      '\n',
    )
    // The second round must recognise both records, otherwise the flat would end up with more than
    // two.
    for (let time = 0; time < 2; time++)
      await call('POST', '/bruecken/hv/import', { format: 'csv', content, apply: true })
    const { items }: { items: HvUnit[] } = (await call('GET', '/hv/units')).body
    const flat = items.filter((unit) => unit.objekt === objekt)
    expect(flat.map((unit) => [unit.mieter, unit.einzug]).toSorted()).toEqual(
      [
        ['Alt, Otto', '2019-04-01'],
        [mieter, '2026-11-01'],
      ].toSorted(),
    )
  }
})

it('lets no paper be destroyed whose scan differs from it', async () => {
  const { body } = await call('GET', '/documents?limit=1')
  // All checks are passed, so the 7 pages of paper against 1 scanned page are the only difference.
  const checks = { vollstaendig: true, lesbar: true, rueckseiten: true, reihenfolge: true, farbe: true }
  const draft = {
    name: 'Stapel',
    documentIds: [body.items[0].id],
    paperPages: 7,
    checks,
    deviations: 'Ein Blatt ist zerrissen.',
    paperAfter: 'vernichten',
    destroyAfter: null,
  }
  expect((await call('POST', '/scan-protokolle', draft)).status).toBe(422)
  expect(
    (await call('POST', '/scan-protokolle', { ...draft, paperAfter: 'aufbewahren' })).body,
  ).toMatchObject({
    qualityOk: false,
    scannedPages: 1,
  })
  // With 1 page on both sides the same draft is accepted, even with the paper to be destroyed.
  const exact = await call('POST', '/scan-protokolle', { ...draft, paperPages: 1 })
  expect(exact.body.qualityOk).toBe(true)
})
