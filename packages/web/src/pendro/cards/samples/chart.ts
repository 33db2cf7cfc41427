/*
 * Samples of the chart card as bars, lines and a ring, with one or two series, linked documents or
 * no data. They are variations of `material`, so a change there reaches the others wherever they
 * don't override it.
 */
import type { ChartCardData } from '@vandrel/shared/wire/figureCards'
import type { CardSamples } from '../sampleKit'
import { answersFor, invoices } from './papers'

const material: ChartCardData = {
  id: 'material',
  kind: 'chart',
  chart: 'bar',
  title: 'Material je Monat',
  unit: '€',
  labels: ['Okt', 'Nov', 'Dez', 'Jan', 'Feb', 'Mär'],
  values: [6120.4, 8455.1, 4310.75, 7268.3, 9842.6, 5914.25],
}
/**
 * One list for each label, in the same order: the fifth, February, leads to two documents, and an
 * empty list to none.
 */
const documentIds = [[], ['invoice-3'], [], [], ['invoice-3', 'invoice-1'], []]

const income = [34120, 41900, 26010, 21600, 38950, 44210]
/**
 * Labels and unit come from `material`, so each series needs six values. Income is given twice, as
 * the plain values and as the first series.
 */
const balance: ChartCardData = {
  ...material,
  title: 'Einnahmen und Ausgaben',
  values: income,
  series: [
    { label: 'Einnahmen', values: income },
    { label: 'Ausgaben', values: [21380, 24200, 29790, 20910, 22280, 24650], documentIds },
  ],
}

/**
 * Some values test the edges: a zero in week 6, a balance below zero, and a ring with documents
 * for its first part only.
 */
export const samples = {
  bars: { card: material },
  manyBars: {
    card: {
      ...material,
      title: 'Belege je Woche',
      unit: '',
      labels: Array.from({ length: 11 }, (_, at) => `KW ${at + 1}`),
      values: [12, 18, 9, 22, 17, 0, 25, 14, 19, 28, 16],
    },
  },
  withDocuments: { card: { ...material, documentIds }, answers: answersFor(invoices) },
  stacked: { card: { ...balance, stacked: true } },
  grouped: { card: balance },
  line: {
    card: {
      ...material,
      chart: 'line',
      title: 'Kontostand',
      values: [4200, 9100, -1800, 2600, 11400, 15300],
    },
  },
  lines: { card: { ...balance, chart: 'line' } },
  ring: {
    card: {
      ...material,
      chart: 'donut',
      title: 'Ausgaben nach Art',
      labels: ['Holz und Platten', 'Beschläge', 'Lack und Öl', 'Fahrzeuge'],
      values: [18420.35, 9310.8, 5240.15, 2874.31],
      documentIds: [['invoice-3']],
    },
  },
  empty: { card: { ...material, labels: [], values: [] } },
} satisfies CardSamples<ChartCardData>
