import {
  computePositionTotals,
  firstPresent,
  firstText,
  formatEur,
  isRecord,
  looseText,
  parseLooseAmount,
  sanitizeVatRate,
  toCents,
  toEuros,
} from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta, StoredPosition } from '@vandrel/shared/wire/editor'

/** A position while it is edited: its texts are as typed. */
export interface PositionRow {
  key: string
  description: string
  quantity: string
  unit: string
  unitPrice: string
  /** Kept from stored data; no control edits it. */
  vatRate?: number
}

/** The rows live beside the text, in a reactive object that the pane shares with the positions block. */
export interface PositionsStore {
  rows: PositionRow[]
  vatRate: number
  editable: boolean
  /** Its tax options and deductions go into the sums. */
  extras: EditorDocMeta
  kind?: EditorDocKind
  /** After every change of rows or rate. */
  changed: () => void
  /** Takes rows and block out of the document. */
  remove: () => void
}

export const POSITION_UNITS = ['Stk', 'Std', 'm', 'm²', 'm³', 'lfm', 't', 'kg', 'l', 'Tag', 'psch']

let rowsMade = 0
const newRowKey = () => `p${Date.now().toString(36)}${(rowsMade++).toString(36)}`

export function newPositionRow(): PositionRow {
  return { key: newRowKey(), description: '', quantity: '1', unit: 'Stk', unitPrice: '' }
}

/** Rows out of stored positions, or out of the lines of a draft, which has its own names for things. */
export function positionsFromData(value: unknown): PositionRow[] {
  return Array.isArray(value) ? value.filter(isRecord).map(rowOf) : []
}

function rowOf(entry: Record<string, unknown>): PositionRow {
  const { quantity, unitPrice } = figuresOf(entry)
  const vatRate = parseLooseAmount(entry.vatRate)
  return {
    key: newRowKey(),
    description: firstText(entry, ['description', 'text', 'bezeichnung', 'title', 'name']),
    quantity: shown(quantity, String),
    unit: firstText(entry, ['unit', 'einheit']),
    unitPrice: shown(unitPrice, priceText),
    ...(vatRate !== null && { vatRate }),
  }
}

const priceText = (price: number) => toEuros(toCents(price)).toFixed(2)

/** A price as it counts: "0,125" would not make the total that stands beside it. Other texts stay as typed. */
export function countedPrice(typed: string): string {
  const price = parseLooseAmount(typed)
  return price === null || toEuros(toCents(price)) === price ? typed : priceText(price).replace('.', ',')
}

/** A row has no total of its own: where only that is given, the price follows from it. */
function figuresOf(entry: Record<string, unknown>) {
  const quantity = firstPresent(entry, ['quantity', 'qty', 'menge'])
  const unitPrice = firstPresent(entry, ['unitPrice', 'price', 'einzelpreis', 'ep'])
  const total = parseLooseAmount(firstPresent(entry, ['total', 'amount', 'gesamt', 'gp']))
  if (total === null || parseLooseAmount(unitPrice) !== null) return { quantity, unitPrice }

  const count = parseLooseAmount(quantity) || 1
  return { quantity: count, unitPrice: total / count }
}

function shown(value: unknown, write: (figure: number) => string): string {
  const figure = parseLooseAmount(value)
  return figure === null ? looseText(value) : write(figure).replace('.', ',')
}

const stored = (typed: string) => parseLooseAmount(typed) ?? (typed.trim() || null)

export function positionsForSave(rows: readonly PositionRow[]): StoredPosition[] {
  return rows.map(({ description, quantity, unit, unitPrice, vatRate }) => ({
    description: description.trim(),
    quantity: stored(quantity),
    unit: unit.trim(),
    unitPrice: stored(unitPrice),
    ...(vatRate !== undefined && { vatRate }),
  }))
}

export const positionTotals = (rows: readonly PositionRow[], vatRate: number) =>
  computePositionTotals(positionsForSave(rows), vatRate)

/** The VAT rate of a document, in percent. */
export const vatRateLabel = (meta: EditorDocMeta) => sanitizeVatRate(meta.vatRate)

/** Empty while quantity or price can't be read. The price counts in whole cents, as it does in the sums. */
export function positionRowTotal(row: PositionRow): string {
  const [quantity, unitPrice] = [parseLooseAmount(row.quantity), parseLooseAmount(row.unitPrice)]
  if (quantity === null || unitPrice === null) return ''
  return formatEur(toEuros(Math.round(quantity * toCents(unitPrice))))
}

/** Somebody has filled in figures, but without a description the row stays out of the sums. */
export function isUncounted({ description, quantity, unitPrice }: PositionRow): boolean {
  return description.trim() === '' && (unitPrice.trim() !== '' || quantity.trim() !== '1')
}
