import { addDays, daysBetween, toEuros } from '@vandrel/shared'
import type { DunningInterest } from '@vandrel/shared/wire/editor'
import { everybody, firmTable, type Firm } from '../core/session'

/** The base rate of § 247 BGB in percent, under the day from which it holds. It is set anew every half year. */
export const baseRates = firmTable<{ id: string; rate: number }>('baseRates', { visibleTo: everybody })

export const halfYearOf = (day: string) => `${day.slice(0, 4)}-${day.slice(5, 7) < '07' ? '01' : '07'}-01`
const nextHalfYear = (start: string) => halfYearOf(addDays(start, 190))

/**
 * Interest from the day after the due day through today, as far as the base rates are known. Each part of the amount
 * bears it through its own last day: some may have been paid before.
 */
export function interestOn(
  firm: Firm,
  owed: readonly { cents: number; lastDay: string }[],
  dueDate: string,
  today: string,
  isBusiness: boolean,
): DunningInterest {
  const margin = isBusiness ? 9 : 5
  const from = addDays(dueDate, 1)
  const end = addDays(today, 1)
  let cents = 0
  let missingRateFrom: string | null = null
  for (let day = from; day < end && !missingRateFrom;) {
    const start = halfYearOf(day)
    const until = [nextHalfYear(start), end].sort()[0]!
    const base = baseRates(firm).get(start)
    const centDays = owed.reduce((sum, part) => {
      const days = daysBetween(day, [until, addDays(part.lastDay, 1)].sort()[0]!)
      return sum + part.cents * Math.max(0, days)
    }, 0)
    if (base) cents += (centDays * (base.rate + margin)) / (100 * 365)
    else missingRateFrom = start
    day = until
  }
  return {
    amount: toEuros(Math.round(cents)),
    from,
    margin,
    flatFee: isBusiness ? 40 : null,
    customerKind: isBusiness ? 'business' : 'unknown',
    rule: `${margin} Prozentpunkte über dem Basiszinssatz, ab dem Tag nach der Fälligkeit`,
    source: '§§ 247, 286, 288 BGB',
    missingRateFrom,
  }
}
