import { percentOfCents, toCents, toEuros } from './cents'
import { firstPresent, firstText, type DraftData } from '../editor/draftValues'
import { isRecord } from '../values/isRecord'
import { parseLooseAmount } from './parseAmount'
import { rowTotal } from './rowTotal'
import { sanitizeVatRate } from './vat'

/** One position of an offer or invoice. */
export interface PositionLine {
  pos: string
  description: string
  quantity: number | null
  unit: string
  unitPrice: number | null
  total: number | null
}

/** A position with the record it was read from. */
export interface ReadPosition {
  line: PositionLine
  entry: DraftData
}

export interface PositionTotals {
  lines: PositionLine[]
  /** Null when no line has a total. */
  totals: { net: number; vat: number; gross: number } | null
  vatRate: number
}

/** Adds up positions that are all taxed at one rate. */
export function computePositionTotals(positions: unknown, vatRate: unknown = 19): PositionTotals {
  const rate = sanitizeVatRate(vatRate)
  const lines = readPositions(positions).map(({ line }) => line)
  const cents = lines.flatMap(({ total }) => (total === null ? [] : toCents(total)))
  if (cents.length === 0) return { lines, totals: null, vatRate: rate }

  const net = cents.reduce((sum, total) => sum + total)
  const vat = percentOfCents(net, rate)
  return {
    lines,
    totals: { net: toEuros(net), vat: toEuros(vat), gross: toEuros(net + vat) },
    vatRate: rate,
  }
}

/** Reads positions as the assistant or an import writes them, with German or English keys. */
export function readPositions(positions: unknown): ReadPosition[] {
  const entries: unknown[] = Array.isArray(positions) ? positions : []
  const read: ReadPosition[] = []
  for (const entry of entries.filter(isRecord)) {
    const description = firstText(entry, ['description', 'text', 'title', 'bezeichnung', 'name'])
    if (!description) continue

    const quantity = parseLooseAmount(firstPresent(entry, ['quantity', 'qty', 'menge']))
    const unitPrice = parseLooseAmount(firstPresent(entry, ['unitPrice', 'price', 'einzelpreis', 'ep']))
    const total = parseLooseAmount(firstPresent(entry, ['total', 'amount', 'gesamt', 'gp']))
    read.push({
      line: {
        pos: firstText(entry, ['pos', 'position', 'nr']) || String(read.length + 1),
        description,
        quantity,
        unit: firstText(entry, ['unit', 'einheit']),
        unitPrice,
        total: rowTotal({ quantity, unitPrice, total }),
      },
      entry,
    })
  }
  return read
}

/** The list of positions in the data of a draft. */
export function positionListOf(draft: DraftData): unknown {
  return firstPresent(draft, ['positions', 'items', 'positionen'])
}

/** The VAT rate in the data of a draft, as it is written there. */
export function draftVatRateOf(draft: DraftData): unknown {
  return firstPresent(draft, ['vatRate', 'ustSatz', 'taxRate'])
}

/** Adds positions and rate under the editor's names, which win wherever both stand. */
export function withOwnPositionKeys<Draft extends DraftData>(draft: Draft): Draft {
  const positions = positionListOf(draft)
  const vatRate = draftVatRateOf(draft)
  return {
    ...draft,
    ...(positions !== undefined && { positions }),
    ...(vatRate !== undefined && { vatRate }),
  }
}
