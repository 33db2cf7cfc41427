import {
  formatAmount,
  formatIsoDate,
  formatNumber,
  GERMAN_MONTHS,
  INVOICE_FIELDS,
  literalPattern,
} from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import type { StoredDocument } from '../documents/documents'
import { isActive, missingFields, newFact } from '../documents/facts'
import type { Einvoice } from '../einvoice/readEinvoice'
import { LABELS } from './factLabels'
import { findFacts, type OwnFirm } from './findFacts'
import { readPaymentTerms } from './paymentTerms'
import type { TextLine } from './pdfReader'
import type { FileContent } from './readContent'

/** No paper's facts stand beyond these, and the patterns that find them are slow on more. */
const MAX_LINES = 5000
const MAX_LINE_LENGTH = 400

const MAX_POSITIONS = 100

const NOWHERE = { page: null, bbox: null, quote: null }
/** Sure enough to go unchecked, but not stated. */
const RECKONED = 0.9
const STATED = { ...NOWHERE, confidence: 1, source: 'einvoice' } as const

/** The facts of a file that was read. What a person entered stays, and so does what still stands on the paper. */
export function factsOf(
  document: StoredDocument,
  docType: string,
  content: FileContent,
  own: OwnFirm,
): Fact[] {
  const lines = content.lines
    .slice(0, MAX_LINES)
    .map((line) => ({ ...line, text: line.text.slice(0, MAX_LINE_LENGTH) }))
  const placed = (fact: Fact) => ({ ...fact, ...placeOf(fact, lines) })
  const found = content.einvoice
    ? [
        ...einvoiceFacts(content.einvoice).map(placed),
        ...reckonedDueDate(content.einvoice),
        ...positionsFact(content.einvoice, content),
      ]
    : findFacts(docType, lines, own).map(({ value, line, confidence, ...field }) => {
        const fact = newFact(field, value, { confidence, page: line.page, bbox: line.box, quote: line.text })
        return { ...fact, bbox: placeOf(fact, [line]).bbox ?? line.box }
      })

  const before = document.facts.filter(isActive)
  const lastAction = document.history.at(-1)?.action
  const isNewVersion = lastAction === 'document.version' || lastAction === 'document.restored'
  // A signature takes nothing away, though a long subject, printed on two lines, isn't found again.
  const isSigned = lastAction === 'document.signed'
  const kept = before.flatMap((former) => {
    const fact = placed(former)
    const isStanding = stillStands(former, fact)
    // The new version may bill something else than the sum that was corrected on the former.
    if (isNewVersion && fact.source === 'user' && fact.valueType === 'money' && !isStanding)
      return { ...fact, status: 'proposed' as const, confidence: 0 }
    // A corrected bill also names the day and the sum of the one that it replaces.
    const isOther = ({ key, valueDate, valueNum }: Fact) =>
      key === fact.key && (valueDate !== fact.valueDate || valueNum !== fact.valueNum)
    const isReplaced = isNewVersion && found.some(isOther)
    const stays = isSigned || (!content.einvoice && isStanding && !isReplaced)
    return fact.source === 'user' || stays ? fact : []
  })
  const isWhole =
    before.length > 0 && kept.length === before.length && missingFields(docType, kept).length === 0
  if (isWhole) return kept

  return [...kept, ...found.filter(({ key }) => !kept.some((fact) => fact.key === key))]
}

/** In a new version the former total may live on as a position: a sum that had its label must still have it. */
function stillStands(former: Fact, now: Fact): boolean {
  const isLabelled = ({ key, quote }: Fact) => LABELS[key]?.test(quote ?? '')
  const hasLostLabel = now.valueType === 'money' && isLabelled(former) && !isLabelled(now)
  return now.page !== null && !hasLostLabel
}

export const einvoiceType = ({ typeCode }: Einvoice) => (typeCode === '381' ? 'gutschrift' : 'rechnung')

function einvoiceFacts(invoice: Einvoice): Fact[] {
  const values: Record<string, string | number | null> = {
    sender: invoice.seller,
    recipient: invoice.buyer,
    invoice_number: invoice.number,
    invoice_date: invoice.date,
    total_net: invoice.net,
    total_tax: invoice.vat,
    total_gross: invoice.gross,
    prepaid: invoice.prepaid || null,
    amount_due: invoice.due === invoice.gross ? null : invoice.due,
    currency: invoice.currency === 'EUR' ? null : invoice.currency,
    due_date: invoice.dueDate,
    skonto_percent: invoice.skonto?.percent ?? null,
    skonto_date: invoice.skonto?.until ?? null,
    iban: invoice.iban,
    vat_id: invoice.vatId,
    order_number: invoice.orderNumber,
  }
  return INVOICE_FIELDS.flatMap((field) => {
    const value = values[field.key] ?? null
    if (value === null) return []
    const text = typeof value === 'number' ? value.toFixed(2).replace('.', ',') : value.slice(0, 200)
    return newFact(field, text, STATED)
  })
}

/** For an invoice that names a payment term in place of a day. */
function reckonedDueDate({ dueDate, date, paymentTerms }: Einvoice): Fact[] {
  const value = !dueDate && date ? readPaymentTerms(paymentTerms, date).due : null
  const field = INVOICE_FIELDS.find(({ key }) => key === 'due_date')
  if (!value || !field) return []
  return [newFact(field, value, { ...NOWHERE, confidence: RECKONED, quote: paymentTerms.slice(0, 400) })]
}

/** What is billed, for an invoice that has no page on which to read it. */
function positionsFact({ positions, currency }: Einvoice, { pages }: FileContent): Fact[] {
  if (pages.length > 0 || positions.length === 0) return []
  const lines = positions.slice(0, MAX_POSITIONS).map(({ name, quantity, amount }) => {
    const what = (name ?? 'Position').slice(0, 200).replace(/\s+/g, ' ')
    const times = quantity === null ? '' : `${formatNumber(quantity)} × `
    return amount === null ? times + what : `${times}${what}: ${formatAmount(amount, currency?.slice(0, 3))}`
  })
  if (positions.length > lines.length) lines.push(`… insgesamt ${formatNumber(positions.length)} Positionen`)
  return [newFact({ key: 'positions', label: 'Positionen', type: 'list' }, lines.join('\n'), STATED)]
}

/** Where a value is printed: beside its label if it has one, else a sum at its last place and the rest at their first. */
function placeOf(fact: Fact, lines: readonly TextLine[]): Pick<Fact, keyof typeof NOWHERE> {
  const printed = printedPattern(fact)
  const holders = lines.filter(({ text }) => printed.test(text))
  const line =
    holders.find(({ text }) => LABELS[fact.key]?.test(text)) ??
    holders.at(fact.valueType === 'money' ? -1 : 0)
  if (!line) return NOWHERE
  const { box } = line.pieces?.findLast(({ text }) => printed.test(text)) ?? line
  return { page: line.page, bbox: box, quote: line.text }
}

/** The ways in which a paper writes a value, and never as a part of a longer number. */
function printedPattern({ valueType, valueText, valueNum, valueDate }: Fact): RegExp {
  let forms = [valueText]
  if (valueDate) {
    const [year, month, day] = valueDate.split('-').map(Number) as [number, number, number]
    forms = [
      formatIsoDate(valueDate),
      valueDate,
      `${day}.${month}.${year}`,
      `${day}. ${GERMAN_MONTHS[month - 1]} ${year}`,
    ]
  } else if (valueType === 'money' && valueNum !== null) {
    const plain = Math.abs(valueNum).toFixed(2)
    const german = plain.replace('.', ',')
    forms = [german.replace(/\B(?=(\d{3})+,)/g, '.'), german, plain]
  }
  // Blanks come and go between the pieces of a line, as in an IBAN.
  const loosely = (form: string) =>
    [...form.replace(/\s/g, '').slice(0, 200)].map(literalPattern).join('\\s?')
  return new RegExp(`(?<![\\d][.,]?)(?:${forms.map(loosely).join('|')})(?![.,]?\\d)`, 'i')
}
