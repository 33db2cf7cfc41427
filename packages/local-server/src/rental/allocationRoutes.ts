/*
 * Splits one amount over the units of a property for a period, without storing the result. The
 * handler reads and checks the input, turns the property's units into stays, and hands these to
 * allocate; input that doesn't hold up ends in a refusal before anything is divided.
 */
import { COST_ALLOCATION_KEYS, isRecord } from '@vandrel/shared'
import type { Allocation } from '@vandrel/shared/wire/rental'
import type { Api } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import { allocate, staysIn } from './allocation'
import { units } from './units'

export const ALLOCATION_KEYS = COST_ALLOCATION_KEYS.map(({ key }) => key)

export function allocationRoutes(api: Api) {
  api.post('/hv/umlage/objekt', async (c) => {
    const input = await readInput(c)
    const objekt = input.text('objekt', { label: 'Das Objekt', max: 200 })
    const totalCents = readCents(input, 'totalCents')
    const key = input.oneOf('key', ALLOCATION_KEYS)
    const period = readPeriod(input)
    const stays = staysIn(period, units(c.var.session).where('objekt', objekt))
    // Even a unit without a tenant gives a stay, its vacancy, so an empty list means that no unit
    // was found for the property.
    if (stays.length === 0) throw invalid('objekt', 'Dieses Objekt hat keine Einheiten.')
    return c.json({
      units: stays.map(({ id, einheit, mieter, days }) => ({ id, einheit, mieter, days })),
      shares: allocate(totalCents, key, stays, readConsumption(input)),
      totalCents,
    } satisfies Allocation)
  })
}

/**
 * Whole cents only, since splitCents hands out the remainder cent by cent. Negative amounts pass,
 * as for a refund.
 */
export function readCents(input: Input, name: string): number {
  const cents = input.values[name]
  if (!Number.isSafeInteger(cents)) throw invalid(name, 'Der Betrag ist ungültig.')
  return cents as number
}

/**
 * ISO dates compare correctly as strings. A period of a single day is valid, as both ends count.
 */
export function readPeriod(input: Input) {
  const from = input.date('from')
  const to = input.date('to')
  if (!from || !to || to < from) throw invalid('to', 'Der Zeitraum ist ungültig.')
  return { from, to }
}

/**
 * Keyed by the id of a stay. Without values the result is empty, which matters only for the key
 * 'verbrauch'.
 */
function readConsumption(input: Input): Record<string, number> {
  const values = input.values.values ?? {}
  if (!isRecord(values) || !Object.values(values).every((value) => typeof value === 'number' && value >= 0))
    throw invalid('values', 'Der Verbrauch ist ungültig.')
  return values as Record<string, number>
}
