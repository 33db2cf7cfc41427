import {
  computeInvoiceTotals,
  normalizeSearchText,
  parseLooseAmount,
  rowTotal,
  toCents,
  toEuros,
  type InvoiceLine,
  type OutgoingDocKind,
} from '@vandrel/shared'
import type { AufmassProgress } from '@vandrel/shared/wire/construction'
import { measuredForOthers } from '../billing/followUps'
import type { Session } from '../core/session'
import { counts, documents, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'
import { billingTypeOf, caseIdOf, editorDocs, type StoredEditorDoc } from '../editor/editorDocs'

export interface MeasuredLine {
  text: string
  quantity: number
  unit: string
  what: string
}

/** A position of an order with what was measured of it. */
export interface MeasuredPosition {
  position: InvoiceLine
  measured: number
}

const ORDER_TYPES: OutgoingDocKind[] = ['auftragsbestaetigung', 'angebot']

/** Spellings of one unit. */
const UNITS = [
  ['stk', 'st', 'stck', 'stueck'],
  ['m', 'lfm', 'lfdm', 'meter'],
  ['m2', 'qm'],
  ['m3', 'cbm'],
  ['std', 'h', 'stunde', 'stunden'],
  ['psch', 'pschl', 'pauschal', 'pauschale', 'pausch'],
  ['kg'],
  ['t', 'to'],
]

function unitOf(written: string): string {
  const plain = normalizeSearchText(written.replace('²', '2').replace('³', '3')).replace(/[^a-z\d]/g, '')
  return UNITS.find((spellings) => spellings.includes(plain))?.[0] ?? ''
}

/** The number of a numbered line is no quantity. */
const LINE = /^\s*(?:[-•]|\d{1,3}[.)](?=\s+\d))?\s*(\d[\d.,]*)\s*(\S+)(.*)/

/** "4 x 2,60 m", "2,60 m x 4": how much that is, a person has to say. Such a line is shown as one that matches nothing. */
const SIDES = /^(?:\S+\s+)?[x×*]\s*\d/i

const QUANTITIES = /[1-9][\d.,]*\s*([^\d\s]\S*)/g

/** "Flur: 20 m² Wände", "Dach Süd 12,40 x 6,80": a person has to say what that is, too. */
const holdsQuantity = (line: string) =>
  /\d\s*[x×*]\s*\d/i.test(line) || [...line.matchAll(QUANTITIES)].some(([, unit = '']) => unitOf(unit))

/** "42,5 m² Bodenplatte C25/30"; lines without a quantity say nothing that could be billed. */
export function readMeasuredLines(text: string): MeasuredLine[] {
  const lines = text.split('\n')
  const isPlainList = lines.some((line) => /^\s*\d/.test(line) && holdsQuantity(line))
  return lines.flatMap((line) => {
    // Beside lines without a dash, it may be a minus, for the door in a tiled wall: a person has to say that, too.
    const mayBeMinus = isPlainList && /^\s*-\s*\d/.test(line)
    const [, written = '', second = '', rest = ''] = LINE.exec(line) ?? []
    const quantity = mayBeMinus ? 0 : (parseLooseAmount(written) ?? 0)
    if (quantity <= 0)
      return mayBeMinus || holdsQuantity(line) ? { text: line.trim(), quantity, unit: '', what: '' } : []
    const unit = unitOf(second)
    const what = SIDES.test(second + rest) ? '' : unit ? rest : second + rest
    return { text: line.trim(), quantity, unit, what }
  })
}

const wordsOf = (text: string) =>
  normalizeSearchText(text)
    .split(/[^a-z\d]+/)
    .filter((word) => word.length > 2)
    .map((word) => word.replace(/([aou])e/g, '$1')) // "Bank" and "Bänke"

/** Endings may differ, but "Fenster" is no "Fensterbank", and a cable of 5x1,5 none of 5x16. */
const isSameWord = (a: string, b: string) =>
  a === b ||
  ((a.startsWith(b) || b.startsWith(a)) &&
    Math.abs(a.length - b.length) <= 2 &&
    !(/\d/.test(a) && /\d/.test(b)))

const PLACE =
  /(?:zimmer|kuche|bad|flur|keller|garage|buro|geschoss|treppenhaus|dach|fassade|balkon|terrasse)$/
const isPlace = (word: string) => PLACE.test(word)

/**
 * How much of a measured line's wording stands in a position: 0 to 1. Its first word has to: "Decken streichen" is no
 * "Wände streichen". "Fenster" is rather „Fenster“ than „Fenster lackieren“. The place says little, unless the position
 * has one, too; nor does what the hours of „Montage“ were spent on.
 */
function likeness(line: MeasuredLine, position: InvoiceLine): number {
  const unit = unitOf(position.unit)
  if (line.unit && unit && line.unit !== unit) return 0
  const there = wordsOf(position.description)
  const wanted = wordsOf(line.what)
  const found = wanted.filter((word) => there.some((one) => isSameWord(one, word)))
  if (found.length === 0 || found[0] !== wanted[0]) return 0
  const isWhole = there.length <= found.length
  const saysLittle = (word: string) =>
    (isPlace(word) && !there.some(isPlace)) || (isWhole && unit === 'std' && wanted.length === 2)
  const others = wanted.filter((word) => !found.includes(word))
  const all = others.reduce((sum, word) => sum + (saysLittle(word) ? 0.02 : 1), found.length)
  return (found.length / all) * (isWhole ? 1 : 0.99)
}

const HALF = 0.5

const rounded = (quantity: number) => Math.round(quantity * 1000) / 1000

/** Gives every measured line to the position that it names best, and says which name none, or several at different prices. */
export function matchMeasured(positions: readonly InvoiceLine[], lines: readonly MeasuredLine[]) {
  const measured = positions.map((position): MeasuredPosition => ({ position, measured: 0 }))
  const unmatched = lines.filter((line) => {
    const likes = measured.map(({ position }) => likeness(line, position))
    const most = Math.max(...likes)
    const [best, ...others] = measured.filter((_, at) => likes[at] === most)
    const isUnclear = others.some(({ position }) => position.unitPrice !== best?.position.unitPrice)
    if (!best || most <= HALF || isUnclear) return true
    best.measured = rounded(best.measured + line.quantity)
    return false
  })
  return { measured, unmatched }
}

/** With what is due at the end although nobody measures it: lump sums and discounts, as they were ordered. */
export const withLumpSums = (measured: readonly MeasuredPosition[]): MeasuredPosition[] =>
  measured.map(({ position, measured }) => {
    const isLumpSum = unitOf(position.unit) === 'psch' || (position.total ?? 0) < 0
    return { position, measured: measured || (isLumpSum && position.quantity) || 0 }
  })

/** Order confirmations and offers with prices, the latest of each first. */
export function ordersOf(session: Session, caseId: string): StoredEditorDoc[] {
  const priced = editorDocs(session)
    .list((doc) => caseIdOf(session, doc) === caseId)
    .filter(({ meta, issue }) => !issue?.isCancelled && computeInvoiceTotals(meta).hasAmounts)
    .toReversed()
  return ORDER_TYPES.flatMap((type) => priced.filter((doc) => billingTypeOf(doc) === type))
}

const sheetsOf = (session: Session, caseId: string): StoredDocument[] =>
  documents(session)
    .where('caseId', caseId)
    .filter((document) => document.docType === 'aufmass' && counts(document))

const linesOf = ({ facts }: StoredDocument) =>
  readMeasuredLines(activeFact(facts, ['positions'])?.valueText ?? '')

/** Without what was billed by these positions. */
function withoutBilled(lines: readonly MeasuredLine[], billed: readonly InvoiceLine[]): MeasuredLine[] {
  const left = billed.map(({ quantity }) => Math.max(0, quantity ?? 0))
  return lines.flatMap((line) => {
    const at = matchMeasured(billed, [line]).measured.findIndex(({ measured }) => measured > 0)
    const taken = Math.min(left[at] ?? 0, line.quantity)
    left[at] = rounded((left[at] ?? 0) - taken)
    return taken === line.quantity ? [] : { ...line, quantity: rounded(line.quantity - taken) }
  })
}

const totalOf = ({ position, measured }: MeasuredPosition) =>
  rowTotal({ quantity: measured, unitPrice: position.unitPrice }) ?? 0

export function measure(session: Session, order: StoredEditorDoc) {
  const { lines: positions, net: offerNet } = computeInvoiceTotals(order.meta)
  const caseId = caseIdOf(session, order)
  const lines = caseId ? sheetsOf(session, caseId).flatMap(linesOf) : []
  const own = measuredForOthers(session, order).reduce(withoutBilled, lines)
  const { measured, unmatched } = matchMeasured(positions, own)
  const cents = measured.reduce((sum, entry) => sum + toCents(totalOf(entry)), 0)
  const percent = offerNet > 0 ? Math.round((cents / toCents(offerNet)) * 10_000) / 100 : 0
  return { measured, unmatched, offerNet, measuredNet: toEuros(cents), percent }
}

export function progressOf(session: Session, caseId: string, offerId?: string): AufmassProgress {
  const orders = ordersOf(session, caseId)
  const sheets = sheetsOf(session, caseId)
  const lines = sheets.flatMap(linesOf)
  const strangeTo = ({ meta }: StoredEditorDoc) =>
    matchMeasured(computeInvoiceTotals(meta).lines, lines).unmatched.length
  // Unless one is chosen, what most was measured for: the latest may be a small extra.
  const [closest] = orders.toSorted((one, other) => strangeTo(one) - strangeTo(other))
  const order = orders.find(({ id }) => id === offerId) ?? closest
  const result = order && measure(session, order)
  return {
    offerId: order?.id ?? '',
    offers: orders.map((doc) => ({
      id: doc.id,
      billingType: billingTypeOf(doc)!,
      number: doc.issue?.number ?? null,
      title: doc.title,
      net: computeInvoiceTotals(doc.meta).net,
    })),
    sources: sheets.map(({ id, title }) => ({ id, title })),
    measured: lines.map(({ text }) => ({ text })),
    progress: result
      ? {
          percent: result.percent,
          measuredNet: result.measuredNet,
          offerNet: result.offerNet,
          lines: result.measured.map((entry) => ({
            description: entry.position.description,
            measured: entry.measured,
            offered: entry.position.quantity,
            unit: entry.position.unit,
            total: totalOf(entry),
          })),
          unmatched: result.unmatched.map(({ text }) => ({ text })),
        }
      : null,
  }
}
