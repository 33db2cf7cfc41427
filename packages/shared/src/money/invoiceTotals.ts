import { isCalendarDay, parseIsoDay, periodDayIso, shiftPeriodDay } from '../calendar/calendarDay'
import { percentOfCents, toCents, toEuros } from './cents'
import { looseText, type DraftData } from '../editor/draftValues'
import { isRecord } from '../values/isRecord'
import { parseLooseAmount } from './parseAmount'
import { draftVatRateOf, positionListOf, readPositions, type PositionLine } from './positionLines'
import { sanitizeVatRate, type VatCategory } from './vat'

export interface InvoiceLine extends PositionLine {
  /** Percent. */
  vatRate: number
  category: VatCategory
}

/** What the lines of one rate add up to. */
export interface VatGroup {
  category: VatCategory
  /** Percent. */
  rate: number
  net: number
  vat: number
}

/** An earlier partial invoice, which counts as paid. */
export interface Deduction {
  number: string
  date: string | null
  net: number
  vat: number
  gross: number
}

/** What may be kept back for paying soon. */
export interface SkontoTerms {
  percent: number
  days: number
  amount: number
  /** Null as long as the invoice has no date. */
  until: string | null
}

/** All figures of an invoice, in euros. */
export interface InvoiceTotals {
  lines: InvoiceLine[]
  groups: VatGroup[]
  net: number
  vat: number
  gross: number
  prepaid: number
  deductions: Deduction[]
  due: number
  reverseCharge: boolean
  smallBusiness: boolean
  skonto: SkontoTerms | null
  dueDate: string | null
  hasAmounts: boolean
}

/** Works out an invoice from the data of its draft. The date may also stand in the draft. */
export function computeInvoiceTotals(draft: unknown, invoiceDate?: string | null): InvoiceTotals {
  const data = isRecord(draft) ? draft : {}
  const reverseCharge = data.reverseCharge === true
  const smallBusiness = !reverseCharge && data.smallBusiness === true
  const lines = invoiceLines(data, reverseCharge, smallBusiness)
  const groups = vatGroups(lines)
  const deductions = givesBack(data) ? [] : parseDeductions(data.deductions)

  const net = sumCents(groups.map((group) => group.net))
  const vat = sumCents(groups.map((group) => group.vat))
  const prepaid = sumCents(deductions.map((deduction) => deduction.gross))
  const due = net + vat - prepaid
  const date = isoDate(invoiceDate) ?? isoDate(data.date)

  return {
    lines,
    groups,
    net: toEuros(net),
    vat: toEuros(vat),
    gross: toEuros(net + vat),
    prepaid: toEuros(prepaid),
    deductions,
    due: toEuros(due),
    reverseCharge,
    smallBusiness,
    skonto: givesBack(data) ? null : skontoTerms(data.skonto, due, date),
    dueDate: isoDate(data.dueDate) ?? daysAfter(date, readDays(data.paymentDays)),
    hasAmounts: groups.length > 0,
  }
}

function invoiceLines(data: DraftData, reverseCharge: boolean, smallBusiness: boolean): InvoiceLine[] {
  const draftRate = draftVatRateOf(data)
  return readPositions(positionListOf(data)).map(({ line, entry }) => {
    if (reverseCharge) return { ...line, vatRate: 0, category: 'AE' }
    if (smallBusiness) return { ...line, vatRate: 0, category: 'E' }
    const vatRate = sanitizeVatRate(entry.vatRate ?? draftRate)
    return { ...line, vatRate, category: vatRate > 0 ? 'S' : 'Z' }
  })
}

/** The highest rate comes first. Tax is rounded once per group, not per line. */
function vatGroups(lines: readonly InvoiceLine[]): VatGroup[] {
  const counted = lines.filter((line) => line.total !== null)
  const rates = [...new Set(counted.map((line) => line.vatRate))].sort((a, b) => b - a)
  return rates.map((rate) => {
    const ofRate = counted.filter((line) => line.vatRate === rate)
    const net = sumCents(ofRate.map((line) => line.total ?? 0))
    const category = ofRate[0]!.category // lines of one invoice with the same rate share it
    return { category, rate, net: toEuros(net), vat: toEuros(percentOfCents(net, rate)) }
  })
}

/** A credit note or cancellation names what it gives back: what was paid before has no part in that. */
export const givesBack = ({ billingType }: DraftData) =>
  billingType === 'gutschrift' || billingType === 'stornorechnung'

function parseDeductions(value: unknown): Deduction[] {
  const entries: unknown[] = Array.isArray(value) ? value : []
  return entries
    .filter(isRecord)
    .map((entry) => {
      const gross = parseLooseAmount(entry.gross) ?? 0
      const net = parseLooseAmount(entry.net) ?? gross
      const vat = parseLooseAmount(entry.vat) ?? toEuros(toCents(gross - net))
      return { number: looseText(entry.number), date: isoDate(entry.date), net, vat, gross }
    })
    .filter(({ gross, net }) => gross !== 0 || net !== 0)
}

function skontoTerms(value: unknown, dueCents: number, invoiceDate: string | null): SkontoTerms | null {
  if (!isRecord(value)) return null
  const percent = parseLooseAmount(value.percent)
  const days = readDays(value.days)
  if (percent === null || percent <= 0 || percent >= 100 || days === null) return null

  const amount = toEuros(percentOfCents(Math.max(dueCents, 0), percent))
  return { percent, days, amount, until: daysAfter(invoiceDate, days) }
}

function sumCents(euros: readonly number[]): number {
  return euros.reduce((cents, amount) => cents + toCents(amount), 0)
}

/** A number of whole days, not below 0. */
function readDays(value: unknown): number | null {
  const days = parseLooseAmount(value)
  return days !== null && days >= 0 ? Math.round(days) : null
}

/** The text when it names a real day and nothing else. */
function isoDate(value: unknown): string | null {
  const day = typeof value === 'string' ? parseIsoDay(value.trim()) : null
  return day && periodDayIso(day)
}

function daysAfter(isoDay: string | null, days: number | null): string | null {
  const day = isoDay === null ? null : parseIsoDay(isoDay)
  if (!day || days === null) return null
  const shifted = shiftPeriodDay(day, days)
  return isCalendarDay(shifted) ? periodDayIso(shifted) : null
}
