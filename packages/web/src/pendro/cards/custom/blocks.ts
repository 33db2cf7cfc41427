/*
 * Turns the blocks of a custom card into what is drawn: table and chart cards, list and timeline
 * entries, and the document ids of a preview. Each builder looks up the data set that its block
 * names, and those for tables, charts, lists and timelines treat a set with an error like a
 * missing one. They then give null or an empty list. The builders change nothing in the card they
 * are given, and document ids belong to rows by position, so rows must not be reordered without
 * them.
 */
import type {
  CustomCardBlock,
  CustomCardData,
  CustomCardRow,
  CustomCardSpec,
} from '@vandrel/shared/wire/customCards'
import type { ChartCardData, TableCardData } from '@vandrel/shared/wire/figureCards'
import { columnOf, dataSetOf, formatColumnValue } from './dataSets'

const CHART_POINTS_MAX = 24
const LIST_ITEMS_MAX = 50
const TIMELINE_ITEMS_MAX = 30
const PREVIEW_DOCUMENTS_MAX = 12

/**
 * A block without a tab belongs to the first one, and without the tabs layout the tab number is
 * ignored.
 */
export const blocksOfTab = ({ layout, blocks }: CustomCardSpec, tab: number) =>
  layout === 'tabs' ? blocks.filter((block) => (block.tab ?? 0) === tab) : blocks

function soundSet(card: CustomCardData, name: string) {
  const set = dataSetOf(card, name)
  return set?.error ? undefined : set
}

/**
 * Compares by character code, which puts ISO dates such as 2026-03-07 and 2026-03-30 in the order
 * of time.
 */
const compareTexts = (a: string, b: string) => Number(a > b) - Number(a < b)

export function tableBlockCard(
  card: CustomCardData,
  block: CustomCardBlock<'table'>,
  index: number,
): TableCardData | null {
  const set = soundSet(card, block.from)
  if (!set) return null
  // Named columns come in the order of the block, and a key that the set does not have is dropped.
  // Without names, all columns are shown.
  const columns = block.columns?.length
    ? block.columns.flatMap((key) => columnOf(set, key) ?? [])
    : set.columns
  const cellsOf = (row: CustomCardRow) =>
    columns.map((column) => {
      // Money and dates become text here; other values pass through raw, with null for a missing
      // cell.
      const value = row[column.key] ?? null
      const isWrittenHere = column.type === 'money' || column.type === 'date'
      return value !== null && isWrittenHere ? formatColumnValue(column, value) : value
    })

  // The index of the block keeps the ids of two tables in one card apart. Document ids are passed
  // on whole, gaps included, so that they still match the rows, and left out if no row has one.
  return {
    id: `${card.id}-t${index}`,
    kind: 'table',
    title: block.title || set.label,
    columns: columns.map(({ label }) => label),
    rows: set.rows.map(cellsOf),
    ...(set.documentIds?.some(Boolean) && { documentIds: set.documentIds }),
  }
}

/** Over dates it shows the latest points, else the first. */
export function chartBlockCard(
  card: CustomCardData,
  block: CustomCardBlock<'chart'>,
  index: number,
): ChartCardData | null {
  const set = soundSet(card, block.from)
  if (!set?.rows.length) return null
  const [x, y] = [columnOf(set, block.x), columnOf(set, block.y)]
  // A row without a date sorts first, so it is the first to go when there are more than 24.
  const dayOf = (row: CustomCardRow) => String(row[block.x] ?? '')
  // Sorts a copy, since the rows belong to the card. Of 30 days the first 6 fall away.
  const rows =
    x?.type === 'date'
      ? [...set.rows].sort((a, b) => compareTexts(dayOf(a), dayOf(b))).slice(-CHART_POINTS_MAX)
      : set.rows.slice(0, CHART_POINTS_MAX)

  // A value that is not a number is drawn as 0, so that labels and values stay equally long.
  return {
    id: `${card.id}-c${index}`,
    kind: 'chart',
    chart: block.chart,
    title: block.title || `${y?.label ?? block.y} je ${x?.label ?? block.x}`,
    unit: y?.type === 'money' ? '€' : '',
    labels: rows.map((row) => formatColumnValue(x, row[block.x])),
    values: rows.map(({ [block.y]: value }) => (typeof value === 'number' ? value : 0)),
  }
}

export function listBlockItems(card: CustomCardData, { from, label, detail }: CustomCardBlock<'list'>) {
  const set = soundSet(card, from)
  if (!set) return []
  const detailColumn = columnOf(set, detail)
  // Cutting from the front keeps `at` equal to the row's position in the set, which the lookup of
  // the document id needs.
  return set.rows.slice(0, LIST_ITEMS_MAX).map((row, at) => ({
    label: formatColumnValue(columnOf(set, label), row[label]),
    detail: detail ? `${detailColumn?.label ?? detail}: ${formatColumnValue(detailColumn, row[detail])}` : '',
    values: row,
    documentId: set.documentIds?.[at] || null,
  }))
}

/** The earliest first; those without a date last. */
export function timelineBlockItems(card: CustomCardData, { from, date, label }: CustomCardBlock<'timeline'>) {
  const set = soundSet(card, from)
  if (!set) return []
  // The document id is attached before sorting, while `at` still is the row's position. The key
  // '9999' puts rows without a date behind ISO dates, and cutting comes last so that the earliest
  // 30 remain.
  return set.rows
    .map((row, at) => ({
      sortKey: String(row[date] ?? '9999'),
      date: formatColumnValue(columnOf(set, date), row[date]),
      label: formatColumnValue(columnOf(set, label), row[label]),
      documentId: set.documentIds?.[at] || null,
    }))
    .sort((a, b) => compareTexts(a.sortKey, b.sortKey))
    .slice(0, TIMELINE_ITEMS_MAX)
}

export function previewBlockDocumentIds(card: CustomCardData, block: CustomCardBlock<'preview'>): string[] {
  // Ids named by the block itself win and are not cut; otherwise the filled ids of the rows are
  // used, up to 12.
  if (block.documentIds?.length) return block.documentIds
  const ofRows = dataSetOf(card, block.from)?.documentIds ?? []
  return ofRows.flatMap((id) => id || []).slice(0, PREVIEW_DOCUMENTS_MAX)
}
