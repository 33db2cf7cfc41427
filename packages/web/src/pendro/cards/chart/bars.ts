import { formatEur, formatNumber, toCents, toEuros } from '@vandrel/shared'
import { counted } from '@/platform/format'

export interface BarChartBar {
  label: string
  /** A bar of 0 or less is drawn empty. */
  value: number
  /** The value as the user reads it. */
  display: string
}

export type BarUnit = 'eur' | 'num'

/** Up to so many columns each has room for its value and its label. */
export const ROOMY_COLUMNS = 8
const FULL_VALUE_BARS = 4

export const formatChartValue = (value: number, unit?: string) =>
  unit === '€' ? formatEur(value) : formatNumber(value)

/** Which of `count` labels an axis writes out. */
export const axisLabelIndices = (count: number) =>
  count <= 6
    ? Array.from({ length: count }, (_, index) => index)
    : [0, Math.floor((count - 1) / 2), count - 1]

/** In percent. The smallest value above 0 still shows. */
export function barHeights(bars: readonly BarChartBar[]): number[] {
  const top = Math.max(1, ...bars.map(({ value }) => value))
  return bars.map(({ value }) => (value > 0 ? Math.max(3, Math.round((value / top) * 100)) : 0))
}

export function compactBarValue({ value, display }: BarChartBar, barCount: number, unit: BarUnit) {
  if (barCount <= FULL_VALUE_BARS) return display
  // German shortens nothing below a million: there "6.120 €" reads better than "6120,4 €".
  const isWhole = Math.abs(value) >= 100 && Math.abs(value) < 1_000_000
  return value.toLocaleString('de-DE', {
    ...(unit === 'eur' && { style: 'currency', currency: 'EUR' }),
    notation: 'compact',
    useGrouping: true,
    minimumFractionDigits: 0,
    maximumFractionDigits: isWhole ? 0 : 1,
  })
}

export function barTotal(bars: readonly BarChartBar[], unit: BarUnit) {
  const sum = toEuros(toCents(bars.reduce((total, { value }) => total + value, 0)))
  return {
    label: `Zusammen (${counted(bars.length, 'Wert', 'Werte')})`,
    display: unit === 'eur' ? formatEur(sum) : formatNumber(sum),
  }
}
