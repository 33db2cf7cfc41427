/*
 * Works out the tax returns that a client must file within a period, from the client's rhythms and
 * yearly returns alone. The helpers first produce more due dates than needed, as ISO days. Then
 * filingDeadlines moves each to a working day, drops what lies outside the period and sorts the
 * rest. Nothing is stored here.
 */
import {
  addDays,
  holidayOn,
  isWeekend,
  monthLength,
  TAX_RETURN_LABELS,
  type TaxReturn,
} from '@vandrel/shared'
import type { FilingRhythm, TaxClientDetails, TaxDeadline } from '@vandrel/shared/wire/taxClients'

type Due = Pick<TaxDeadline, 'kind' | 'period' | 'label' | 'dueDate' | 'rule' | 'law'>

/**
 * Rhythms missing here have no length in months: advanceReturns handles 'jahr' before it looks
 * here, and 'keine' yields no returns.
 */
const MONTHS_OF: Partial<Record<FilingRhythm, number>> = { monat: 1, quartal: 3 }

/** Which returns of a client are due in a period; both days count. */
export function filingDeadlines(client: TaxClientDetails, from: string, to: string, state: string): Due[] {
  const all = [
    ...advanceReturns(client.ustRhythmus, from, to, {
      kind: 'ustva',
      label: 'Umsatzsteuer-Voranmeldung',
      monthsLater: client.dauerfrist ? 2 : 1,
      rule: client.dauerfrist
        ? '10. des übernächsten Monats mit Dauerfristverlängerung'
        : '10. des Folgemonats',
      law: client.dauerfrist ? '§ 18 Abs. 1 UStG, § 46 UStDV' : '§ 18 Abs. 1 UStG',
    }),
    ...advanceReturns(client.lohnRhythmus, from, to, {
      kind: 'lohnsteuer',
      label: 'Lohnsteuer-Anmeldung',
      monthsLater: 1,
      rule: '10. nach dem Anmeldungszeitraum',
      law: '§ 41a Abs. 1 EStG',
    }),
    ...client.erklaerungen.flatMap((kind) => yearlyReturns(kind, from, to)),
  ]
  // Move first, then filter: a Sunday the 10th counts as the 11th, also when the period starts on
  // the 11th. ISO days compare correctly as text.
  return all
    .map((due) => ({ ...due, dueDate: nextWorkday(due.dueDate, state) }))
    .filter(({ dueDate }) => dueDate >= from && dueDate <= to)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
}

/** From a little earlier, for a weekend may have moved a day into the period. */
function advanceReturns(
  rhythm: FilingRhythm,
  from: string,
  to: string,
  { monthsLater, label, ...about }: Pick<Due, 'kind' | 'label' | 'rule' | 'law'> & { monthsLater: number },
): Due[] {
  // The return for 2026 is due on 10 January 2027.
  if (rhythm === 'jahr') {
    const years = yearsAround(from, to)
    return years.map((year) => ({
      ...about,
      label: `${label} ${year}`,
      period: String(year),
      dueDate: `${year + 1}-01-10`,
    }))
  }
  const length = MONTHS_OF[rhythm]
  if (!length) return []
  const last = monthNumber(to)
  const dues: Due[] = []
  // Starting four months early is more than the two months of the longest delay need; what comes
  // too early is filtered out by the caller.
  for (let month = monthNumber(from) - 4; month <= last; month++) {
    // Months count from 0, so March 2026 is 2026 * 12 + 2 = 24314, and 24315 divides by 3: it
    // closes the first quarter. With a length of 1 no month is skipped.
    if ((month + 1) % length !== 0) continue // the last month of its period
    const year = Math.floor(month / 12)
    const period =
      length === 1 ? `${year}-${twoDigits((month % 12) + 1)}` : `${year}-Q${Math.floor((month % 12) / 3) + 1}`
    // For a quarter, slice(5) cuts '2026-Q1' down to 'Q1', which gives 'Q1/2026'.
    const name = length === 1 ? `${twoDigits((month % 12) + 1)}/${year}` : `${period.slice(5)}/${year}`
    dues.push({
      ...about,
      label: `${label} ${name}`,
      period,
      dueDate: `${monthText(month + monthsLater)}-10`,
    })
  }
  return dues
}

/** With an adviser, the returns of a year are due at the end of February two years on. */
const yearlyReturns = (kind: TaxReturn, from: string, to: string): Due[] =>
  yearsAround(from, to).map((year) => ({
    kind,
    period: String(year),
    label: `${TAX_RETURN_LABELS[kind]} ${year}`,
    dueDate: `${year + 2}-02-${monthLength(year + 2, 2)}`,
    rule: 'Letzter Tag im Februar des übernächsten Jahres bei steuerlicher Beratung',
    law: '§ 149 Abs. 3 AO',
  }))

/**
 * Three years back covers the yearly returns, which are due two years on: a period in 2027 starts
 * at 2024 and so includes 2025, due in February 2027.
 */
function yearsAround(from: string, to: string): number[] {
  const [first, last] = [Number(from.slice(0, 4)) - 3, Number(to.slice(0, 4))]
  return Array.from({ length: last - first + 1 }, (_, at) => first + at)
}

/**
 * Checks again after each step, since a holiday may follow a weekend or the other way round.
 */
function nextWorkday(day: string, state: string): string {
  let moved = day
  while (isWeekend(moved) || holidayOn(moved, state)) moved = addDays(moved, 1)
  return moved
}

const twoDigits = (value: number) => String(value).padStart(2, '0')
/** Months counted through, so that they can be added. */
const monthNumber = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1
/**
 * Turns monthNumber back into text, across the turn of the year too: December 2026 is 24323, and
 * one more gives '2027-01'.
 */
const monthText = (month: number) => `${Math.floor(month / 12)}-${twoDigits((month % 12) + 1)}`
