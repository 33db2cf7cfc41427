/*
 * Checks how an amount is split over the tenants of a house: whole cents that add up, days counted
 * for each stay, and refusals where a size or a consumption is missing. Most cases send tenancies
 * through staysIn and its stays on into allocate. The expected arrays go by position, so they
 * depend on the order in which staysIn returns the stays.
 */
import type { CostAllocationKey } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { allocate, splitCents, staysIn, type Tenancy } from './allocation'

const YEAR = { from: '2025-01-01', to: '2025-12-31' }

const tenancy = (id: string, einheit: string, details: Partial<Tenancy> = {}): Tenancy => ({
  ...{ id, einheit, mieter: id, flaeche: null, personen: null, mea: null, einzug: null, auszug: null },
  ...details,
})

// A refund is rounded down too: -33,33… becomes -34 three times, 2 cents too low in sum, so the
// first two parts get one back. Where the losses are equal, the earlier part comes first.
it.each([
  ['thirds: the cent left goes to the first', 10_000, [1, 1, 1], [3334, 3333, 3333]],
  ['to whom rounding down takes most', 100, [1, 2, 4], [14, 29, 57]], // 14,28… 28,57… 57,14…
  ['a refund', -100, [1, 1, 1], [-33, -33, -34]],
  ['nothing to a weight of 0', 1, [0, 1, 1], [0, 1, 0]],
])('divides %s', (_case, cents, weights, parts) => {
  expect(splitCents(cents, weights)).toEqual(parts)
})

/* Three flats. In the first, Alt leaves in the middle of the year and Neu comes a month later. */
const HOUSE = [
  tenancy('Alt', 'EG', { flaeche: 50, personen: 1, mea: 200, auszug: '2025-06-30' }),
  tenancy('Neu', 'EG', { flaeche: 50, personen: 3, mea: 200, einzug: '2025-08-01' }),
  tenancy('Oben', 'OG', { flaeche: 100, personen: 2, mea: 500 }),
  tenancy('leer', 'DG', { flaeche: 50, mea: 300, mieter: null }),
]

// The 31 days of July follow both tenants of EG because the vacancy is appended last; 181 + 153 +
// 31 = 365.
it('counts whose unit it was, day by day, and the days between two tenants', () => {
  expect(staysIn(YEAR, HOUSE).map(({ einheit, mieter, days }) => [einheit, mieter, days])).toEqual([
    ['EG', 'Alt', 181],
    ['EG', 'Neu', 153],
    ['EG', null, 31],
    ['OG', 'Oben', 365],
    ['DG', null, 365],
  ])
  // Clipped to August, Alt has no days left and Neu fills all 31, so EG gives one stay and no
  // vacancy.
  expect(staysIn({ from: '2025-08-01', to: '2025-08-31' }, HOUSE)).toHaveLength(3)
})

it.each<[CostAllocationKey, number, number[]]>([
  // 1.000 €: a quarter for the ground floor (250 € over 365 days), half, a quarter
  ['wohnflaeche', 100_000, [12_397, 10_480, 2123, 50_000, 25_000]],
  // 1.370 person days for 1.370 €: 181 + 459 + 730, and nobody where it is vacant
  ['personen', 137_000, [18_100, 45_900, 0, 73_000, 0]],
  // 365 € for each of three units
  ['einheiten', 109_500, [18_100, 15_300, 3100, 36_500, 36_500]],
  ['mea', 365_000, [36_200, 30_600, 6200, 182_500, 109_500]],
  ['verbrauch', 100_001, [25_000, 0, 0, 75_001, 0]],
])('allocates by %s to the cent', (key, totalCents, expected) => {
  // No stay has the id “elsewhere”, so its 60 stays out of the sum: of 100_001, Alt gets 10/40 =
  // 25_000,25 and Oben 75_000,75, and with it the cent left over.
  const shares = allocate(totalCents, key, staysIn(YEAR, HOUSE), { Alt: 10, Oben: 30, elsewhere: 60 })
  expect(shares.map(({ cents }) => cents)).toEqual(expected)
  expect(expected.reduce((sum, cents) => sum + cents, 0)).toBe(totalCents)
})

it('lets tenants of one day, or of one flat, share what falls to it', () => {
  const house = [
    tenancy('Alt', 'EG', { auszug: '2025-07-01' }),
    tenancy('Neu', 'EG', { einzug: '2025-07-01' }),
    tenancy('Oben', 'OG'),
  ]
  // Alt has 182 days and Neu 184, together one more than the year. Both are scaled by 365/366, so
  // EG weighs no more than OG.
  const [old, next, upstairs] = allocate(20_000, 'einheiten', staysIn(YEAR, house))
  expect(old!.cents + next!.cents).toBe(10_000)
  expect(upstairs!.cents).toBe(10_000)
})

it('refuses to let the others pay for a unit whose size is missing', () => {
  const stays = staysIn(YEAR, [tenancy('Eins', 'EG', { flaeche: 50 }), tenancy('Zwei', 'OG')])
  // A missing size is taken only from the same unit, so the 50 of EG doesn't help OG.
  expect(() => allocate(100, 'wohnflaeche', stays)).toThrow('Bei „OG“ fehlt die Wohnfläche.')
  expect(() => allocate(100, 'verbrauch', stays)).toThrow('Zum Verteilen fehlt der Verbrauch.')
})
