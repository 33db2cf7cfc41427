/*
 * Holds the rental units of a firm, visible to staff, and turns a request body into the details of
 * one. The tenant's field is filtered on the way: dashes alone and words like "Leerstand" or
 * "(frei)" become null, while a name such as "Freitag" stays.
 */
import type { HvUnit } from '@vandrel/shared/wire/rental'
import { staff, firmTable } from '../core/session'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'

/** The flats and shops of a property manager. */
export const units = firmTable<HvUnit>('rentalUnits', {
  missing: 'Diese Einheit gibt es nicht mehr.',
  visibleTo: staff,
})

/** Lists name a vacant flat in the column of its tenant, who would then get letters. */
export const tenantOf = (written: string | null) =>
  written && !/^\W*(leer(stand|stehend)?|frei|unvermietet|nicht vermietet|vakant)?\W*$/i.test(written)
    ? written
    : null

export type UnitDetails = Omit<HvUnit, 'id'>

export function readUnit(input: Input): UnitDetails {
  // Zero passes and a value left out becomes null, but a string such as "62", a negative number or
  // one that isn't finite is refused under the name of its field.
  const number = (name: string) => {
    const value = input.values[name] ?? null
    if (value !== null && (typeof value !== 'number' || !Number.isFinite(value) || value < 0))
      throw invalid(name, 'Die Zahl ist ungültig.')
    return value
  }
  return {
    objekt: input.text('objekt', { label: 'Das Objekt', max: 200 }),
    einheit: input.text('einheit', { label: 'Die Einheit', max: 120 }),
    mieter: tenantOf(input.optionalText('mieter', { label: 'Der Name', max: 200 })),
    email: input.optionalText('email', { label: 'Die E-Mail', max: 200 }),
    flaeche: number('flaeche'),
    personen: number('personen'),
    mea: number('mea'),
    einzug: input.date('einzug'),
    auszug: input.date('auszug'),
  }
}
