import { GERMAN_MONTHS } from '@vandrel/shared'
import type { TableData } from '@vandrel/shared/wire/figureCards'
import type { BarChartBar, BarUnit } from '../chart/bars'
import { formatTableCell, isFilled, isMoneyColumn, isNumericColumn, parseNumericCell } from './tableCells'

export const TABLE_CHART_MAX_ROWS = 36
const LABEL_MAX = 18

const LEGAL_FORM =
  /(?:\s*,)?\s*(?<![\p{L}\p{N}])(?:GmbH\s*&\s*Co\.?\s*KG|GmbH|mbH|AG|KG|OHG|UG(?:\s*\(haftungsbeschränkt\))?|e\.\s?K\.|GbR|SE)(?![\p{L}\p{N}])\.?/gu

/** What fits under a bar: a month's short name, a firm without its legal form. */
export function shortChartLabel(text: string): string {
  const trimmed = text.trim()
  const [, isoMonth] = /^\d{4}-(\d{2})(?:-\d{2})?$/.exec(trimmed) ?? []
  if (isoMonth) return GERMAN_MONTHS[Number(isoMonth) - 1]?.slice(0, 3) ?? text
  const month = GERMAN_MONTHS.find((name) => name.toLowerCase() === trimmed.toLowerCase())
  if (month) return month.slice(0, 3)

  const name = text.replace(LEGAL_FORM, '').replace(/\s+/g, ' ').trim() || text
  return name.length > LABEL_MAX ? `${name.slice(0, LABEL_MAX - 1).trimEnd()}…` : name
}

/** The row that a table is added up in: beside its parts, it would count everything twice. */
const SUM_ROW = /^\W*(?:gesamt|insgesamt|total|zusammen|(?:gesamt|zwischen)?summe)\W*$/i

export interface TableChart {
  bars: BarChartBar[]
  valueLabel: string
  unit: BarUnit
}

/** The last column of numbers that has anything to draw. */
export function tableAsBars({ columns, rows: all }: TableData): TableChart | null {
  const rows = all.filter(([name]) => !SUM_ROW.test(String(name ?? '')))
  if (rows.length > TABLE_CHART_MAX_ROWS) return null

  for (let column = columns.length - 1; column > 0; column--) {
    const filled = rows.map((row) => row[column]).filter(isFilled)
    const valueLabel = columns[column] ?? ''
    if (filled.length < 2 || !isNumericColumn(valueLabel, filled)) continue

    const money = isMoneyColumn(valueLabel, filled)
    const bars = rows.map((row) => ({
      label: shortChartLabel(String(row[0] ?? '')),
      value: parseNumericCell(row[column]) ?? 0,
      display: formatTableCell(row[column] || 0, { numeric: true, money }),
    }))
    if (bars.some(({ value }) => value > 0)) return { bars, valueLabel, unit: money ? 'eur' : 'num' }
  }
  return null
}
