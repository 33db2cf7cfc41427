import {
  computeInvoiceTotals,
  computePositionTotals,
  firstPresent,
  firstText,
  formatEur,
  givesBack,
  isRecord,
  looseText,
  parseLooseAmount,
  positionSums,
  rowTotal,
  sanitizeVatRate,
  totalToStore,
} from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta, StoredPosition } from '@vandrel/shared/wire/editor'

/** A position while it is edited: its texts are as typed. */
export interface PositionRow {
  key: string
  description: string
  quantity: string
  unit: string
  unitPrice: string
  /** As it was stored; it holds until quantity or price change. */
  total?: number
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
  const { quantity, unitPrice, total } = figuresOf(entry)
  const vatRate = parseLooseAmount(entry.vatRate)
  return {
    key: newRowKey(),
    description: firstText(entry, ['description', 'text', 'bezeichnung', 'title', 'name']),
    quantity: shown(quantity, String),
    unit: firstText(entry, ['unit', 'einheit']),
    unitPrice: shown(unitPrice, priceText),
    ...(total !== null && { total }),
    ...(vatRate !== null && { vatRate }),
  }
}

const PRICE_DECIMALS = 4

/** "12.50", but "0.014": cents are always written. */
const priceText = (price: number) => price.toFixed(PRICE_DECIMALS).replace(/0{1,2}$/, '')

/** A price as it counts: in euros, with four decimals at most. Other texts stay as typed. */
export function countedPrice(typed: string): string {
  const price = parseLooseAmount(typed)
  if (price === null) return typed
  const isWhatCounts = Number(price.toFixed(PRICE_DECIMALS)) === price && !typed.includes('%')
  return isWhatCounts ? typed : priceText(price).replace('.', ',')
}

/** "1,5 Std" as a quantity and its unit: only the figure of a quantity is kept. Other texts stay as typed. */
export function countedQuantity(typed: string): Partial<Pick<PositionRow, 'quantity' | 'unit'>> {
  const [, quantity, unit] = /^(\D*\d[\d.,\s]*?)\s*(\p{L}.*)$/u.exec(typed.trim()) ?? []
  return quantity && unit && parseLooseAmount(typed) !== null ? { quantity, unit } : {}
}

/** Where only the total is given, the price follows from it. */
function figuresOf(entry: Record<string, unknown>) {
  const quantity = firstPresent(entry, ['quantity', 'qty', 'menge'])
  const unitPrice = firstPresent(entry, ['unitPrice', 'price', 'einzelpreis', 'ep'])
  const total = parseLooseAmount(firstPresent(entry, ['total', 'amount', 'gesamt', 'gp']))
  if (total === null || parseLooseAmount(unitPrice) !== null) return { quantity, unitPrice, total }

  const count = parseLooseAmount(quantity) || 1
  return { quantity: count, unitPrice: total / count, total }
}

function shown(value: unknown, write: (figure: number) => string): string {
  const figure = parseLooseAmount(value)
  return figure === null ? looseText(value) : write(figure).replace('.', ',')
}

const stored = (typed: string) => parseLooseAmount(typed) ?? (typed.trim() || null)

/** The figures of a row, as far as they can be read. */
const readFigures = ({ quantity, unitPrice, total }: PositionRow) => ({
  quantity: parseLooseAmount(quantity),
  unitPrice: parseLooseAmount(unitPrice),
  total,
})

export function positionsForSave(rows: readonly PositionRow[]): StoredPosition[] {
  return rows.map((row) => {
    const { description, quantity, unit, unitPrice, vatRate } = row
    const total = totalToStore(readFigures(row))
    return {
      description: description.trim(),
      quantity: stored(quantity),
      unit: unit.trim(),
      unitPrice: stored(unitPrice),
      ...(total !== undefined && { total }),
      ...(vatRate !== undefined && { vatRate }),
    }
  })
}

export const positionTotals = (rows: readonly PositionRow[], vatRate: number) =>
  computePositionTotals(positionsForSave(rows), vatRate)

/** What stands below the rows. */
export const shownSums = ({ rows, vatRate, extras }: PositionsStore) =>
  positionSums({ ...extras, positions: positionsForSave(rows), vatRate })

/** The VAT rate of a document, in percent. */
export const vatRateLabel = (meta: EditorDocMeta) => sanitizeVatRate(meta.vatRate)

/** Empty while quantity or price can't be read. */
export function positionRowTotal(row: PositionRow): string {
  const total = rowTotal(readFigures(row))
  return total === null ? '' : formatEur(total)
}

/** Takes over what was typed; a new quantity or price ends the total that was stored with the former. */
export function changeRow(row: PositionRow, change: Partial<PositionRow>) {
  Object.assign(row, change)
  if ('quantity' in change || 'unitPrice' in change) delete row.total
}

/**
 * A row that came with the document's rate as its own goes along; what is taxed otherwise stays, also when its rate is
 * chosen for a moment.
 */
export function changeVatRate(store: Pick<PositionsStore, 'rows' | 'vatRate' | 'extras'>, vatRate: number) {
  const formerly = vatRateLabel(store.extras)
  for (const row of store.rows) if (row.vatRate === formerly) delete row.vatRate
  store.vatRate = vatRate
}

const TAKEN_OFF =
  /nachla(?:ss|ß)|rabatt|skonto|abzüglich|abzgl|gutschrift|anzahlung|vorschuss|gezahlt|einbehalt/i
const DISCOUNT = /^[^\p{L}]*(?:abzüglich|abzgl|\p{L}*(?:nachla(?:ss|ß)|rabatt|skonto))(?!\p{L})/iu
const PREPAID =
  /^(?:abzüglich|abzgl|bereits|schon|erhaltene|geleistete|[^\p{L}])*(?:anzahlung|vorschuss|abschlag|(?:abschlags|voraus|teil)zahlung|gezahlt|bezahlt|\p{L}*einbehalt)(?!\p{L})/iu

/** What is paid for the client, in the client's name. */
const PASSED_ON = /gerichts(?:kosten|gebühr)|durchlaufend/i

/** Its price may have a minus, which an iPhone's figure keys lack. */
export const mayTakeOff = ({ description }: PositionRow) => TAKEN_OFF.test(description)

/** What a discount, an advance payment, a retention or court fees do to the sum, where something else was meant. */
export function deductionHint({ rows, vatRate, extras }: PositionsStore): string | undefined {
  const netOf = (row: PositionRow) => rowTotal(readFigures(row)) ?? 0
  if (givesBack(extras))
    return rows.reduce((sum, row) => sum + netOf(row), 0) < 0
      ? 'Eine Gutschrift braucht kein Minus: Was hier steht, bekommt der Kunde zurück.'
      : undefined
  const isPrepaid = ({ description }: PositionRow) => PREPAID.test(description)
  // An invoice may ask for nothing but the advance itself.
  const isBill = rows.some((row) => netOf(row) > 0 && !isPrepaid(row))
  for (const row of rows) {
    const [net, name] = [netOf(row), `„${row.description.trim()}“`]
    const alone = { ...extras, deductions: [], positions: positionsForSave([row]), vatRate }
    const { gross } = computeInvoiceTotals(alone)
    if (PASSED_ON.test(row.description) && gross > net)
      return `${name} zählt mit USt. Ohne geht es auf einer eigenen Rechnung mit 0 %, als „durchlaufender Posten“.`
    if (net > 0 && (DISCOUNT.test(row.description) || (isBill && isPrepaid(row))))
      return `${name} kommt zur Summe dazu. Zum Abziehen schreib ein Minus davor, z. B. -${row.unitPrice}.`
    if (net < 0 && isPrepaid(row) && gross !== net)
      return `${name} zählt netto: Mit USt. gehen ${formatEur(-gross)} ab.`
  }
  return undefined
}

/** Somebody has filled in figures, but without a description the row stays out of the sums. */
export function isUncounted({ description, quantity, unitPrice }: PositionRow): boolean {
  return description.trim() === '' && (unitPrice.trim() !== '' || quantity.trim() !== '1')
}
