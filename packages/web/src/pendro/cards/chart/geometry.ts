/*
 * Turns chart values into percentages, points, SVG paths and ring slices, without touching the
 * page. Columns and rings count negative or missing values as 0, while lines keep them and stretch
 * their scale below zero. Where a scale could come out as 0, a fallback of 1 keeps the divisions
 * finite.
 */
import type { ChartSeries } from '@vandrel/shared/wire/figureCards'
import { colourAt, RING_COLOURS, SERIES_COLOURS } from './series'

/** The space in which lines are drawn; it is stretched to the card. */
export const LINE_SPACE = { width: 320, height: 120, margin: 8 } as const
export const RING_RADIUS = 42

export interface Point {
  x: number
  y: number
}

const atLeastZero = (value: number | undefined) => Math.max(0, value ?? 0)

/**
 * Negative values don't lower the sum: 30 and -5 give 30.
 */
const positiveSum = (values: readonly (number | undefined)[]) =>
  values.reduce<number>((sum, value) => sum + atLeastZero(value), 0)

export function stackColumns(labels: readonly string[], series: readonly ChartSeries[], stacked: boolean) {
  const totals = labels.map((_, at) => positiveSum(series.map(({ values }) => values[at])))
  const isStacked = stacked || series.length === 1
  // With a single series, the total of a column is its value, so scaling by totals holds there
  // too. If nothing is above 0, the top is 1 and all columns stay at 0 percent.
  const top = Math.max(0, ...(isStacked ? totals : series.flatMap(({ values }) => values))) || 1
  // Rounds to a tenth of a percent: 10 of 30 gives 333.3, rounded to 333, then 33.3.
  const percentOf = (value: number | undefined) => Math.round((atLeastZero(value) / top) * 1000) / 10

  // `value` keeps its sign for display, while `percent` treats a negative value as 0.
  return labels.map((label, at) => ({
    label,
    total: totals[at] ?? 0,
    percent: percentOf(totals[at]),
    segments: series.map(({ values }, index) => ({
      series: index,
      value: values[at] ?? 0,
      percent: percentOf(values[at]),
      colour: colourAt(SERIES_COLOURS, index),
    })),
  }))
}

/** Gives the height at which a value is drawn. The scale always includes 0. */
export function lineScale(values: readonly number[]) {
  const { height, margin } = LINE_SPACE
  const bottom = Math.min(0, ...values)
  // If all values are 0, the range becomes 1, and the line runs along the bottom margin.
  const range = Math.max(0, ...values) - bottom || 1
  // Heights in SVG count downwards, hence the 1 minus: the largest value lands on the margin at 8,
  // the lowest at 112.
  return (value: number) => margin + (height - 2 * margin) * (1 - (value - bottom) / range)
}

export function linePoints(values: readonly number[], heightOf = lineScale(values)): Point[] {
  const { width, margin } = LINE_SPACE
  // For a single value this divides by 0. The result goes unused, as `x` then takes the middle.
  const step = (width - 2 * margin) / (values.length - 1)
  return values.map((value, at) => ({
    x: values.length > 1 ? margin + at * step : width / 2,
    y: heightOf(value),
  }))
}

/** All series on one scale. */
export function seriesLinePoints(series: readonly ChartSeries[]): Point[][] {
  // One scale for all, because separate ones would draw 10 in one series as high as 100 in
  // another.
  const heightOf = lineScale(series.flatMap(({ values }) => values))
  return series.map(({ values }) => linePoints(values, heightOf))
}

export const linePath = (points: readonly Point[]) =>
  points.map(({ x, y }, at) => `${at ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join(' ')

/** The area between a line and the bottom edge. */
export function areaPath(points: readonly Point[]) {
  // Without points there are no corners to close the area with, so the path stays empty.
  const [first, last] = [points[0], points.at(-1)]
  if (!first || !last) return ''
  return `${linePath([...points, { x: last.x, y: LINE_SPACE.height }, { x: first.x, y: LINE_SPACE.height }])} Z`
}

export function donutSlices(
  labels: readonly string[],
  values: readonly number[],
  circumference = 2 * Math.PI * RING_RADIUS,
) {
  const sum = positiveSum(values) || 1
  let walked = 0
  return values.map((value, at) => {
    const share = atLeastZero(value) / sum
    const length = share * circumference
    // Each slice is moved back by the length of those before it. Subtracting from 0 makes the
    // first offset 0, where a mere minus sign would give -0.
    const offset = 0 - walked
    walked += length
    return {
      label: labels[at] ?? '',
      value: value ?? 0,
      share,
      length,
      colour: colourAt(RING_COLOURS, at),
      dash: `${length.toFixed(2)} ${(circumference - length).toFixed(2)}`,
      offset,
    }
  })
}
