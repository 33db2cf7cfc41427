import {
  addMonths,
  formatEur,
  formatIsoDate,
  parseLooseAmount,
  placeKey,
  readEuros,
  toEuros,
} from '@vandrel/shared'
import type { RentalContract, RentKind } from '@vandrel/shared/wire/rental'

export const RENT_KIND_LABELS: Readonly<Record<RentKind, string>> = {
  fest: 'Feste Miete',
  index: 'Indexmiete',
  staffel: 'Staffelmiete',
}

export const formatCents = (cents: number) => formatEur(toEuros(cents))

/** An amount in euros as people type it, unrounded; null for an empty field and for what is no amount. */
export function parseEuroAmount(text: string): number | null {
  const euros = readEuros(text)
  return Number.isNaN(euros) ? null : euros
}

/** The same for index values, where a lone point marks the decimals: "117.425". */
export function parseMeasure(text: string): number | null {
  const typed = text.replaceAll(/\s/g, '')
  const value = Number(typed.includes(',') ? typed.replaceAll('.', '').replace(',', '.') : typed)
  return typed && Number.isFinite(value) ? value : null
}

/** For an area, a count or a share that is about to be saved. Taken for nothing, it would change what everybody pays. */
export function typedMeasure(text: string): number | null {
  const value = parseLooseAmount(text)
  if (value === null && text.trim()) {
    throw new Error(`„${text.trim()}“ ist keine Zahl. Schreib sie bitte ohne Einheit, z. B. 72,5.`)
  }
  return value
}

/** A stored number as it stands in its field. */
export const numberText = (value: number | null) => (value === null ? '' : String(value).replace('.', ','))

/**
 * The day of the last increase, where the rent was still another one three years before the next: that begins with the
 * third month after its letter. The limit counts from then.
 */
export function raisedLately({ beginn, letzteErhoehung }: RentalContract, today: string): string | null {
  const threeYearsBefore = `${addMonths(today, 3 - 36).slice(0, 7)}-01`
  const isLate = !!letzteErhoehung && letzteErhoehung > beginn && letzteErhoehung > threeYearsBefore
  return isLate ? letzteErhoehung : null
}

/** " ab 01.03.2027" for a new rent that was entered as soon as it was agreed. */
export const fromWhen = ({ letzteErhoehung }: RentalContract, today: string) =>
  letzteErhoehung && letzteErhoehung > today ? ` ab ${formatIsoDate(letzteErhoehung)}` : ''

/** "03/2025" for a text that begins with a year and a month. */
export const monthYearText = (text: string) => `${text.slice(5, 7)}/${text.slice(0, 4)}`

export const isSamePlace = (one: string, other: string) => placeKey(one) === placeKey(other)

/** The house that is meant, as it stands in the list: spelled another way, it would be a second one, with costs of its own. */
export const knownHouse = (typed: string, houses: readonly string[]) =>
  houses.includes(typed) ? typed : (houses.find((house) => isSamePlace(house, typed)) ?? typed)
