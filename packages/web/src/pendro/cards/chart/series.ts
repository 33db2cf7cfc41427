import type { Tone } from '@vandrel/shared'
import type { ChartCardData, ChartSeries } from '@vandrel/shared/wire/figureCards'
import { formatChartValue } from './bars'

export const SERIES_COLOURS: readonly Tone[] = ['ink', 'yellow', 'violet', 'teal', 'rose', 'gray']
export const RING_COLOURS: readonly Tone[] = ['yellow', 'ink', 'violet', 'teal', 'rose', 'gray']

export const colourAt = (colours: readonly Tone[], index: number) => colours[index % colours.length] ?? 'gray'

/** Each colour has a hatching of its own, and each line its dashes, for those who can't tell the colours apart. */
export const seriesClasses = (index: number) => [
  `tone-${colourAt(SERIES_COLOURS, index)}`,
  `is-pattern-${index % SERIES_COLOURS.length}`,
]

export const chartSeries = ({ series, title, values = [], documentIds }: ChartCardData): ChartSeries[] =>
  series?.length ? series : [{ label: title, values, ...(documentIds && { documentIds }) }]

/** The figures that stand for the whole chart. A card that brings only series has them in its first one. */
export const leadingValues = (card: ChartCardData) =>
  card.values?.length ? card.values : (card.series?.[0]?.values ?? [])

export const hasDocuments = (series: readonly ChartSeries[]) =>
  series.some(({ documentIds }) => documentIds?.some((ids) => ids?.length))

/** The documents behind one label: of one series, or of all. */
export function drillDocumentIds(series: readonly ChartSeries[], index: number, seriesIndex?: number) {
  const asked = seriesIndex === undefined ? series : [series[seriesIndex]]
  return [...new Set(asked.flatMap((one) => one?.documentIds?.[index] ?? []))]
}

export function describeChart(card: ChartCardData) {
  const values = leadingValues(card)
  const points = card.labels.map((label, at) => `${label} ${formatChartValue(values[at] ?? 0, card.unit)}`)
  return `${card.title}: ${points.join(', ')}`
}
