import type { Tone } from '../look/tone'
import type { Card } from '../pendro/cards'

export type TableCell = string | number | null | undefined

export interface TableData {
  columns: string[]
  /** One list of cells per row, in the order of the columns. */
  rows: TableCell[][]
}

export interface TableCardData extends Card, TableData {
  kind: 'table'
  title?: string
  /** The document that each row stands for. */
  documentIds?: (string | null)[]
}

/** A table as a spreadsheet file. */
export interface TableFile {
  base64: string
  mime: string
  fileName: string
}

export interface ChartSeries {
  label: string
  /** One number per label of the chart. */
  values: number[]
  /** The documents behind each value. */
  documentIds?: string[][]
}

export interface ChartCardData extends Card {
  kind: 'chart'
  title: string
  /** `bar`, `line`; any other word draws a ring. */
  chart: string
  labels: string[]
  values: number[]
  documentIds?: string[][]
  /** When it holds any, they take the place of `values`. */
  series?: ChartSeries[]
  /** Several series share one column instead of standing side by side. */
  stacked?: boolean
  /** `€` writes the values in euros. */
  unit?: string
}

export interface DiagramNode {
  id: string
  label: string
  sub?: string
  date?: string
  icon?: string
  tone?: Tone
  documentId?: string
  /** The place the user is at. */
  current?: boolean
}

export interface DiagramEdge {
  from: string
  to: string
  label?: string
}

export interface DiagramCardData extends Card {
  kind: 'diagram'
  title: string
  variant: 'chain' | 'flow' | 'timeline'
  nodes: DiagramNode[]
  edges: DiagramEdge[]
  caption?: string
}

export interface TasksCardData extends Card {
  kind: 'tasks'
  taskIds: string[]
  title?: string
  /** How many tasks the answer stands for; may be more than it names. */
  total?: number
}
