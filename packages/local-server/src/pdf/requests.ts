/*
 * Turns what was sent for work on a PDF into checked values, or throws a refusal that names the
 * field at fault. The readers look only at the form of the input: whether a page exists is known
 * once the PDF is open, so page numbers have no upper limit here.
 */
import { isRecord } from '@vandrel/shared'
import type { PageEditRequest, PagePlace, PdfFormValues } from '@vandrel/shared/wire/documentTools'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'

const isPageNumber = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 1

export const noSuchPage = (path: string) => invalid(path, 'Diese Seite gibt es in dem Dokument nicht.')

/**
 * Both ends count, so 0 and 1 are valid places. A number sent as a string is refused.
 */
export function readFraction({ values }: Input, name: string): number {
  const value = values[name]
  if (typeof value !== 'number' || value < 0 || value > 1)
    throw invalid(name, 'Die Stelle liegt nicht auf der Seite.')
  return value
}

export function readPagePlace(input: Input): PagePlace {
  const { page } = input.values
  if (!isPageNumber(page)) throw noSuchPage('page')
  return { page, x: readFraction(input, 'x'), y: readFraction(input, 'y') }
}

/** Each page at most once. */
export function readPageNumbers({ values }: Input, name: string): number[] {
  const pages = values[name]
  // A repeated page makes the set smaller: [3, 3] has two entries but a set of one. An empty list
  // passes, so callers that need a page must check that themselves.
  if (!Array.isArray(pages) || !pages.every(isPageNumber) || new Set(pages).size < pages.length) {
    throw invalid(name, 'Die Liste der Seiten ist ungültig.')
  }
  return pages
}

/**
 * A turn by 0° is refused, as is one counterclockwise: that has to be sent as 270.
 */
const isTurn = (op: unknown): op is PageEditRequest['ops'][number] =>
  isRecord(op) && op.op === 'rotate' && isPageNumber(op.page) && [90, 180, 270].includes(op.degrees as number)

export function readPageEdit(input: Input): PageEditRequest {
  const order = readPageNumbers(input, 'order')
  if (order.length === 0) throw invalid('order', 'Ein Dokument braucht mindestens eine Seite.')
  const { ops = [], append } = input.values
  if (!Array.isArray(ops) || !ops.every(isTurn))
    throw invalid('ops', 'So lässt sich eine Seite nicht drehen.')
  // `append` is left out altogether unless an object was sent, so callers can test for its
  // presence.
  return { order, ops, ...(isRecord(append) && { append: { documentId: String(append.documentId) } }) }
}

export function readFormValues({ values: { values } }: Input): PdfFormValues {
  const entered = isRecord(values) ? Object.values(values) : []
  // An unticked box counts as entered, since `false` is a boolean; numbers, null and nested values
  // are refused.
  if (entered.length === 0 || !entered.every((value) => ['string', 'boolean'].includes(typeof value))) {
    throw invalid('values', 'Es ist noch nichts eingetragen.')
  }
  return values as PdfFormValues
}

export const PNG_URL_START = 'data:image/png;base64,'

/** A drawing as a PNG data URL, or a typed name; null when none was sent. */
export function readSignature(input: Input, name = 'image'): string | null {
  // A drawing may take a million characters, a typed name only 80. The value is unchecked at this
  // point, so it is made a string before the comparison.
  const isPicture = String(input.values[name]).startsWith(PNG_URL_START)
  return input.optionalText(name, { label: 'Die Unterschrift', max: isPicture ? 1_000_000 : 80 })
}
