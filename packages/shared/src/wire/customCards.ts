import type { Card } from '../pendro/cards'
import type { TableCell } from './figureCards'

export interface CustomCardColumn {
  key: string
  label: string
  /** `money`, `number`, `date`; any other type is shown as text. */
  type: string
}

export type CustomCardRow = Record<string, TableCell>

/** The result of one query, as the server has reckoned it. */
export interface CustomCardDataSet {
  label: string
  columns: CustomCardColumn[]
  rows: CustomCardRow[]
  /** The document that each row stands for. */
  documentIds?: (string | null)[]
  truncated?: boolean
  /** A German sentence when the query failed. */
  error?: string | null
}

export type CustomCardAction = { label: string; icon?: string } & (
  | {
      kind: 'ask'
      /** May hold `{field}` slots. */
      text: string
    }
  | { kind: 'open'; route: string }
)

export interface CustomCardFormField {
  key: string
  label: string
  /** `select`, `date`, `number`; anything else is one line of text. */
  type: string
  required?: boolean
  options?: string[]
}

/** The fields of each type of block. `from` names a data set of the card. */
interface BlockFields {
  kpi: {
    label: string
    from: string
    column?: string
    agg: 'count' | 'sum' | 'avg' | 'min' | 'max'
    unit?: string
  }
  title: { text: string }
  text: { text: string; from?: string; documentIds?: string[] }
  table: { from: string; columns?: string[]; title?: string }
  chart: { from: string; x: string; y: string; chart: string; title?: string }
  list: { from: string; label: string; detail?: string; action?: CustomCardAction }
  form: { title?: string; fields: CustomCardFormField[]; submit: CustomCardAction }
  timeline: { from: string; date: string; label: string }
  preview: { from?: string; documentIds?: string[] }
  buttons: { items: CustomCardAction[] }
}

export type CustomCardBlock<Type extends keyof BlockFields = keyof BlockFields> = {
  [Each in Type]: { type: Each; tab?: number } & BlockFields[Each]
}[Type]

/** It goes back to the server as it came, with whatever else the server has written into it. */
export interface CustomCardSpec {
  title: string
  /** `tabs`, `grid`; with any other the blocks stand one below the other. */
  layout?: string
  tabs?: string[]
  blocks: CustomCardBlock[]
}

export interface CustomCardData extends Card {
  kind: 'custom'
  spec: CustomCardSpec
  data: Record<string, CustomCardDataSet>
  refreshedAt?: string
  /** Present while the card is pinned to the today screen. */
  tileId?: string
}

export interface PinnedTile {
  id: string
  card: CustomCardData
}
