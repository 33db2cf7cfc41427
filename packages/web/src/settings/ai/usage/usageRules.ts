/*
 * Prepares AI usage for display: the choices of period and metric, a formatter for each metric, a
 * sentence about the month and the rectangles of a bar chart. `usageDays` picks one metric out of
 * the daily report, and the values of its days are what `usageBars` can lay out. Everything here
 * is pure and keeps no state.
 */
import type { UsagePeriod, UsageReport } from '@vandrel/shared/wire/ai'
import { formatBigNumber, formatInt, formatMoney } from '@/platform/format'

export const USAGE_PERIODS: readonly { value: UsagePeriod; label: string }[] = [
  { value: 'today', label: 'Heute' },
  { value: '7d', label: '7 Tage' },
  { value: '30d', label: '30 Tage' },
  { value: 'month', label: 'Monat' },
  { value: 'year', label: 'Jahr' },
]

export type UsageMetric = 'calls' | 'tokens' | 'cost'

export const USAGE_METRICS: readonly { value: UsageMetric; label: string }[] = [
  { value: 'calls', label: 'Anfragen' },
  { value: 'tokens', label: 'Tokens' },
  { value: 'cost', label: 'Kosten' },
]

export const METRIC_FORMATS: Readonly<Record<UsageMetric, (value: number) => string>> = {
  calls: formatInt,
  tokens: formatBigNumber,
  cost: (value) => formatMoney(value),
}

export interface UsageDay {
  date: string
  value: number
}

export function usageDays({ byDay }: Pick<UsageReport, 'byDay'>, metric: UsageMetric): UsageDay[] {
  // The report calls this field `costEur`; the other metrics are named as in the report.
  const key = metric === 'cost' ? 'costEur' : metric
  return byDay.map((day) => ({ date: day.date, value: day[key] }))
}

/** "05.03." for "2026-03-05" */
export const shortDayLabel = (iso: string) => `${iso.slice(8, 10)}.${iso.slice(5, 7)}.`

export function shortUsageText({ calls, localCalls }: Pick<UsageReport['totals'], 'calls' | 'localCalls'>) {
  if (calls === 0) return 'Diesen Monat hast Du die KI noch nicht gebraucht.'
  const count = calls === 1 ? 'eine Anfrage' : `${formatInt(calls)} Anfragen`
  const done = `Diesen Monat hat die KI ${count} für Dich erledigt`
  if (!localCalls) return `${done}.`
  return `${done} – ${localCalls >= calls ? 'alle' : formatInt(localCalls)} davon lokal und kostenlos.`
}

export interface UsageBar {
  x: number
  y: number
  width: number
  height: number
}

export const CHART = { width: 600, height: 120, most: 116 } as const

/** Bars on the chart's base line. A small value next to a large one still shows. */
export function usageBars(values: readonly number[]): UsageBar[] {
  const count = Math.max(1, values.length)
  // Gaps shrink as bars are added. 30 values get a gap of 2 and a width of (600 - 2 * 29) / 30,
  // about 18.07.
  const gap = count > 60 ? 0.5 : count > 20 ? 2 : 4
  const width = (CHART.width - gap * (count - 1)) / count
  // The leading 0 keeps an empty list from giving -Infinity.
  const largest = Math.max(0, ...values)
  return values.map((value, index) => {
    const height = largest === 0 || value <= 0 ? 0 : Math.max(2, (value / largest) * CHART.most)
    // The y axis points down, so a bar starts at the chart's height less its own: 50 next to 100
    // is 58 high at y 62. From 601 values on, the computed width falls below 0.5 and is held
    // there.
    return { x: index * (width + gap), y: CHART.height - height, width: Math.max(0.5, width), height }
  })
}
