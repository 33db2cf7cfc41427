/*
 * Checks the temperature report, the recall search and the product number's check digit, the first
 * two over HTTP against one test server. Its demo data supplies the warm day, the forgotten day
 * and the delivered batches. The server is shared by the whole run, so what one test submits is
 * still there for the next.
 */
import { addDays, todayIso, weekdayOf } from '@vandrel/shared'
import type { ColdChainReport, RecallReport } from '@vandrel/shared/wire/pharmacy'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { hasCheckDigit } from './recall'

let server: TestServer
let token: string
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('director')
})
afterAll(() => server.stop())

it('tells warm days and forgotten ones of each area, also of what a form has just brought', async () => {
  const check = async (from = addDays(todayIso(), -29), to = todayIso()): Promise<ColdChainReport> =>
    (await server.call('GET', `/apotheke/kuehlkette?von=${from}&bis=${to}`, undefined, token)).body
  const before = await check()
  const fridge = before.areas.find(({ bereich }) => bereich === 'Arzneimittelkühlschrank')!
  expect(before.ok).toBe(false)
  // The demo's only warm afternoon: 9.5 lies above the fridge's upper limit of 8.
  expect(fridge.deviations).toMatchObject([{ tMax: 9.5, marked: true, handled: false }])
  expect(fridge.missingDays.length).toBeGreaterThan(0)
  const forgotten = fridge.missingDays[0]!
  // A period of one day still lists the fridge, because areas are also known from readings before
  // the period. The other area has its reading that day, so it misses nothing.
  const thatDay = await check(forgotten, forgotten)
  expect(thatDay.ok).toBe(false)
  expect(thatDay.areas).toMatchObject([
    { bereich: fridge.bereich, missingDays: [forgotten] },
    { missingDays: [] },
  ])

  const { body: forms } = await server.call('GET', '/forms', undefined, token)
  const form = (forms.items ?? forms).find(({ name }: { name: string }) => name === 'Temperaturprotokoll')
  // The box for a deviation is left unticked on purpose: 1 °C lies below the fridge's minimum of 2
  // and must be reported all the same.
  const data = {
    datum: forgotten,
    bereich: 'Arzneimittelkühlschrank',
    t_min: 1,
    t_max: 5,
    mitarbeiter: 'Ruth Albers',
  }
  expect((await server.call('POST', `/forms/${form.id}/submissions`, { data }, token)).status).toBe(201)
  const after = (await check()).areas.find(({ bereich }) => bereich === fridge.bereich)!
  // The new reading fills the forgotten day, even though its value is a deviation.
  expect(after.missingDays).toHaveLength(fridge.missingDays.length - 1)
  expect(after.deviations.find(({ tMin }) => tMin === 1)).toMatchObject({
    marked: false,
    documentId: expect.any(String),
  })

  const { documentId } = after.deviations.find(({ tMin }) => tMin === 1)!
  await server.call('POST', `/documents/${documentId}/trash`, {}, token)
  // With its document in the trash the reading no longer holds, so the whole report returns to its
  // first state.
  expect(await check()).toEqual(before)

  // Highest and lowest are exchanged. The 29 in the field for the minimum must still be measured
  // against the upper limit of 25.
  const swapped = { ...data, bereich: 'Lager', t_min: 29, t_max: 19 }
  await server.call('POST', `/forms/${form.id}/submissions`, { data: swapped }, token)
  const store = (await check()).areas.find(({ bereich }) => bereich === 'Lager')!
  expect(store.deviations).toMatchObject([{ tMin: 29, marked: false }])
  // With a single reading, nearly all open days are missing for this area, and Saturdays count as
  // open.
  expect(store.missingDays.some((day) => weekdayOf(day) === 6)).toBe(true)
})

it('finds a recalled batch in the delivery it came with, as a whole word only', async () => {
  const search = async (charge: string, pzn = ''): Promise<RecallReport> =>
    (await server.call('GET', `/apotheke/rueckruf?charge=${charge}&pzn=${pzn}`, undefined, token)).body
  const { hits, pznValid } = await search('gl4471, x7k22a', '02013219')
  expect(hits).toMatchObject([{ charges: ['gl4471', 'x7k22a'], pzn: '02013219' }])
  expect(pznValid).toBe(true)
  // Only the beginning of X7K22A: the 2 that follows on the paper prevents a match.
  expect((await search('x7k2')).hits).toEqual([])
  // A blank in the search may be missing on the paper, but a hyphen, as in the next search, must
  // be there.
  expect((await search('X7K 22A')).hits).toHaveLength(1)
  expect((await search('GL-44 71')).hits).toEqual([])
})

it('answers 404 to a firm without the pack', async () => {
  const carpenter = await server.tokenOf('owner')
  expect((await server.call('GET', '/apotheke/rueckruf?charge=abc', undefined, carpenter)).status).toBe(404)
})

// Seven digits are filled up with a leading zero; nine are refused whatever the last one is.
it.each([
  ['02013219', true],
  ['2013219', true],
  ['02013218', false],
  ['123456789', false],
])('checks the last digit of the product number %s', (pzn, isValid) =>
  expect(hasCheckDigit(pzn)).toBe(isValid),
)
