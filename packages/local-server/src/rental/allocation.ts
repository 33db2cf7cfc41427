import { addDays, daysBetween, type CostAllocationKey } from '@vandrel/shared'
import type { Allocation, AllocationRow, HvUnit } from '@vandrel/shared/wire/rental'
import { Refusal } from '../http/refusal'

/** One tenant's time in a unit; a unit that changed hands has several. `mieter` is null for a vacant one. */
export type Tenancy = Omit<HvUnit, 'objekt' | 'email'>

interface Period {
  from: string
  to: string
}

/** A tenancy or a vacancy, as far as it lies in the period. */
export interface Stay extends AllocationRow {
  /** The days of the unit that it stands for: fewer than its own where tenants overlap. */
  unitDays: number
  flaeche: number | null
  personen: number | null
  mea: number | null
}

const daysIn = ({ from, to }: Period) => Math.max(0, daysBetween(from, to) + 1)

/** What of the tenancy lies in the period. */
const clipped = ({ einzug, auszug }: Tenancy, { from, to }: Period): Period => ({
  from: einzug && einzug > from ? einzug : from,
  to: auszug && auszug < to ? auszug : to,
})

/** Days on which nobody lived there. */
function vacantDays(stays: readonly Period[], period: Period) {
  let vacant = 0
  let next = period.from
  for (const { from, to } of stays.toSorted((a, b) => (a.from < b.from ? -1 : 1))) {
    if (from > next) vacant += daysBetween(next, from)
    if (to >= next) next = addDays(to, 1)
  }
  return vacant + daysIn({ from: next, to: period.to })
}

/** Who had which unit for how long. The days between two tenants are a vacancy, for which the owner pays. */
export function staysIn(period: Period, tenancies: readonly Tenancy[]): Stay[] {
  const units = new Map<string, Tenancy[]>()
  for (const tenancy of tenancies) {
    const name = tenancy.einheit.trim().toLocaleLowerCase('de')
    if (!units.get(name)?.push(tenancy)) units.set(name, [tenancy])
  }
  return [...units.values()].flatMap((unit) => staysInUnit(unit, period))
}

function staysInUnit(unit: readonly Tenancy[], period: Period): Stay[] {
  const flaeche = unit.find((one) => one.flaeche !== null)?.flaeche ?? null
  const mea = unit.find((one) => one.mea !== null)?.mea ?? null
  const tenants = unit
    .filter(({ mieter }) => mieter)
    .map((tenancy) => ({ tenancy, time: clipped(tenancy, period) }))
    .filter(({ time }) => daysIn(time) > 0)
  const letDays = tenants.reduce((sum, { time }) => sum + daysIn(time), 0)
  const vacant = vacantDays(
    tenants.map(({ time }) => time),
    period,
  )
  // Two tenants at once, also for the day of a handover, share what falls to their unit.
  const crowding = letDays > 0 ? (daysIn(period) - vacant) / letDays : 1

  const stays = tenants.map(({ tenancy, time }): Stay => {
    const { id, einheit, mieter, personen } = tenancy
    const days = daysIn(time)
    const size = { flaeche: tenancy.flaeche ?? flaeche, mea: tenancy.mea ?? mea }
    return { id, einheit, mieter, days, unitDays: days * crowding, personen, ...size }
  })
  if (vacant === 0) return stays
  const { id, einheit, personen } = unit.find(({ mieter }) => !mieter) ?? {
    id: `${unit[0]!.id}-leer`,
    einheit: unit[0]!.einheit,
    personen: 0,
  }
  const owner = { id, einheit, mieter: null, days: vacant, unitDays: vacant }
  return [...stays, { ...owner, flaeche, mea, personen: personen ?? 0 }]
}

type Measure = (stay: Stay, consumption: Record<string, number>) => number | null

const times = (size: number | null, days: number) => (size === null ? null : size * days)

const MEASURES: Record<CostAllocationKey, Measure> = {
  wohnflaeche: ({ flaeche, unitDays }) => times(flaeche, unitDays),
  personen: ({ personen, days }) => times(personen, days),
  einheiten: ({ unitDays }) => unitDays,
  mea: ({ mea, unitDays }) => times(mea, unitDays),
  // A meter has counted only the days that count.
  verbrauch: ({ id }, consumption) => consumption[id] ?? 0,
}

const MISSING: Record<CostAllocationKey, string> = {
  wohnflaeche: 'die Wohnfläche',
  personen: 'die Zahl der Personen',
  einheiten: 'die Einheit',
  mea: 'der Miteigentumsanteil',
  verbrauch: 'der Verbrauch',
}

/** By how much a stay counts for the key: its size times its days. Null when the size is missing. */
export const weightOf = (key: CostAllocationKey, stay: Stay, consumption: Record<string, number> = {}) =>
  MEASURES[key](stay, consumption)

/** What falls to each stay by the key, in whole cents that add up to the amount. */
export function allocate(
  totalCents: number,
  key: CostAllocationKey,
  stays: readonly Stay[],
  consumption: Record<string, number> = {},
): Allocation['shares'] {
  const weights = stays.map((stay) => {
    const weight = weightOf(key, stay, consumption)
    // Counted as nothing, the others would pay for it.
    if (weight === null) throw cannotAllocate(`Bei „${stay.einheit}“ fehlt ${MISSING[key]}.`)
    return weight
  })
  if (!weights.some((weight) => weight > 0)) throw cannotAllocate(`Zum Verteilen fehlt ${MISSING[key]}.`)
  return splitCents(totalCents, weights).map((cents, at) => ({ id: stays[at]!.id, cents }))
}

const cannotAllocate = (problem: string) =>
  new Refusal(
    422,
    'cannot_allocate',
    `${problem} Ergänz das bei der Wohnung, oder wähl einen anderen Schlüssel.`,
  )

/** Divides an amount in proportion. The cents that rounding down leaves go to the parts that lost most by it. */
export function splitCents(totalCents: number, weights: readonly number[]): number[] {
  const sum = weights.reduce((all, weight) => all + weight, 0)
  const exact = weights.map((weight) => (totalCents * weight) / sum)
  const cents = exact.map(Math.floor)
  const left = totalCents - cents.reduce((all, part) => all + part, 0)
  const lost = (at: number) => exact[at]! - cents[at]!
  const byLoss = [...cents.keys()].sort((a, b) => lost(b) - lost(a))
  for (const at of byLoss.slice(0, left)) cents[at]! += 1
  return cents
}
