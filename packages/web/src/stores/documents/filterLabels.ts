/*
 * Turns the archive's filter values into short German labels and offers ready-made periods. The
 * presets are built from whole calendar months, and the period label looks its two dates up among
 * them, so a chosen preset is named instead of spelled out. A filter without a value gets a
 * general word as its label.
 */
import { docTypeLabel, formatEur, formatIsoDate, monthLength, periodDayIso } from '@vandrel/shared'
import type { ArchiveFilters } from './archiveFilters'

/** From the first day of one month to the last day of another, both in one year. */
const months = (y: number, first: number, last = first) => ({
  from: periodDayIso({ y, m: first, d: 1 }),
  to: periodDayIso({ y, m: last, d: monthLength(y, last) }),
})

export function periodPresets(now = new Date()) {
  const year = now.getFullYear()
  const month = now.getMonth() + 1
  // The first month of the quarter: for August, 8 - (7 % 3) = 7, so the quarter runs from month 7
  // to month 9.
  const quarterStart = month - ((month - 1) % 3)
  return [
    { id: 'month', label: 'Dieser Monat', ...months(year, month) },
    {
      id: 'lastmonth',
      label: 'Letzter Monat',
      ...(month === 1 ? months(year - 1, 12) : months(year, month - 1)),
    },
    { id: 'quarter', label: 'Dieses Quartal', ...months(year, quarterStart, quarterStart + 2) },
    { id: 'year', label: `Dieses Jahr (${year})`, ...months(year, 1, 12) },
    { id: 'lastyear', label: `Letztes Jahr (${year - 1})`, ...months(year - 1, 1, 12) },
  ]
}

export function periodLabel(from: string | null, to: string | null, now = new Date()) {
  if (!from) return to ? `bis ${formatIsoDate(to)}` : 'Zeitraum'
  if (!to) return `seit ${formatIsoDate(from)}`
  // Both ends must match a preset as of `now`, so the same dates lose the name "Dieser Monat" once
  // the month is over. The year in brackets is cut from the label found.
  const preset = periodPresets(now).find((days) => days.from === from && days.to === to)
  return preset?.label.replace(/ \(\d+\)$/, '') ?? `${formatIsoDate(from)} – ${formatIsoDate(to)}`
}

export const typeChipLabel = ({ type }: Pick<ArchiveFilters, 'type'>) => (type ? docTypeLabel(type) : 'Typ')

const shortEur = (amount: number) => formatEur(amount).replace(',00', '')

/**
 * Compares with null because 0 is a real limit and must not read as unset.
 */
export function amountRangeLabel(min: number | null, max: number | null) {
  if (min === null) return max === null ? 'Betrag' : `bis ${shortEur(max)}`
  return max === null ? `ab ${shortEur(min)}` : `${shortEur(min)} – ${shortEur(max)}`
}
