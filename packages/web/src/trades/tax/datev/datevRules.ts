/*
 * Prepares what a DATEV export needs: the months on offer, the numbers in a form, and the texts
 * about batches. datevForm turns stored numbers into field texts, checkDatevForm names the fields
 * that are wrong, and datevNumbers turns the texts back. Check before converting, because
 * datevNumbers doesn't validate: letters in a number field become NaN.
 */
import { formatIsoDate, GERMAN_MONTHS, todayIso } from '@vandrel/shared'
import type { ChartOfAccounts, DatevExport, DatevNumbers } from '@vandrel/shared/wire/datev'

/** A year's accounts may be made until the end of February two years later. */
const MONTHS_OFFERED = 26

export const CHART_OF_ACCOUNTS_OPTIONS = [
  { value: 'SKR03', label: 'SKR 03' },
  { value: 'SKR04', label: 'SKR 04' },
] as const

/**
 * The value is the name of the month, not its number; datevForm and datevNumbers translate by its
 * position in GERMAN_MONTHS.
 */
export const FISCAL_MONTH_OPTIONS = GERMAN_MONTHS.map((month) => ({ value: month, label: month }))

/** This month and those before it, written YYYY-MM. */
export function monthOptions(today = todayIso()) {
  // Counting months through all years makes the way back a plain subtraction: 2027-02 is 24325,
  // and two less, 24323, splits into 2026 and 11, which is December.
  const now = Number(today.slice(0, 4)) * 12 + Number(today.slice(5, 7)) - 1
  return Array.from({ length: MONTHS_OFFERED }, (_, back) => {
    // The month is zero-based here, as the index into GERMAN_MONTHS needs it; the value adds 1
    // again.
    const [year, month] = [Math.floor((now - back) / 12), (now - back) % 12]
    return {
      value: `${year}-${String(month + 1).padStart(2, '0')}`,
      label: `${GERMAN_MONTHS[month]} ${year}`,
    }
  })
}

/** The numbers as typed. */
export interface DatevForm {
  advisorNumber: string
  clientNumber: string
  chart: ChartOfAccounts
  fiscalYearStart: string
  advisorEmail: string
}

export const datevForm = (numbers: DatevNumbers): DatevForm => ({
  advisorNumber: numbers.advisorNumber?.toString() ?? '',
  clientNumber: numbers.clientNumber?.toString() ?? '',
  chart: numbers.chart,
  fiscalYearStart: GERMAN_MONTHS[numbers.fiscalYearStart - 1] ?? '',
  advisorEmail: numbers.advisorEmail ?? '',
})

export type DatevErrors = Partial<Record<'advisorNumber' | 'clientNumber', string>>

/**
 * Only wrong fields get a key, so an empty object means that the form may be sent. Blank fields
 * pass, as both numbers are optional.
 */
export function checkDatevForm({ advisorNumber, clientNumber }: DatevForm): DatevErrors {
  const [advisor, client] = [advisorNumber.trim(), clientNumber.trim()]
  return {
    ...(advisor &&
      !(/^\d{4,7}$/.test(advisor) && Number(advisor) >= 1001) && {
        advisorNumber: 'Die Beraternummer hat 4 bis 7 Ziffern (ab 1001).',
      }),
    ...(client && !/^\d{1,5}$/.test(client) && { clientNumber: 'Die Mandantennummer hat 1 bis 5 Ziffern.' }),
  }
}

/**
 * Falls back rather than fails: an unknown month gives index -1, so 0, and then 1 for January; a
 * chart other than SKR04 becomes SKR03.
 */
export function datevNumbers(form: DatevForm): DatevNumbers {
  // Blank text is caught first, because Number('') would be 0 and not a missing number.
  const number = (text: string) => (text.trim() ? Number(text) : null)
  return {
    advisorNumber: number(form.advisorNumber),
    clientNumber: number(form.clientNumber),
    chart: form.chart === 'SKR04' ? 'SKR04' : 'SKR03',
    fiscalYearStart: GERMAN_MONTHS.findIndex((month) => month === form.fiscalYearStart) + 1 || 1,
    advisorEmail: form.advisorEmail.trim() || null,
  }
}

/** As the server wrote it, whatever the time zone. */
export const momentText = (time: string) => `${formatIsoDate(time.slice(0, 10))}, ${time.slice(11, 16)} Uhr`

export const papersText = (count: number) => `${count} ${count === 1 ? 'Beleg' : 'Belege'}`

/** What the adviser has of a month: a later batch replaces the one before. */
export const lastBatchOf = (batches: readonly DatevExport[], period: string) =>
  batches
    .filter((batch) => batch.period === period)
    .reduce<DatevExport | null>(
      (last, batch) => (last && last.createdAt > batch.createdAt ? last : batch),
      null,
    )
