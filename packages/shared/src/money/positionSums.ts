import { looseText } from '../editor/draftValues'
import { isRecord } from '../values/isRecord'
import { formatEur, formatIsoDate, formatNumber } from './germanFormat'
import { computeInvoiceTotals, type Deduction, type InvoiceTotals } from './invoiceTotals'
import { REVERSE_CHARGE_NOTE, SMALL_BUSINESS_NOTE, vatGroupLabel } from './vat'

export interface SumLine {
  label: string
  /** Euros. */
  amount: number
  /** The gross amount, and after deductions what is still due. */
  isTotal: boolean
}

export interface PositionSums {
  lines: SumLine[]
  /** What the customer must know beside the sums. */
  notes: string[]
}

/** What stands below the positions, on screen as on paper. Null as long as no position has an amount. */
export function positionSums(meta: unknown): PositionSums | null {
  const totals = computeInvoiceTotals(meta)
  if (!totals.hasAmounts) return null
  return {
    lines: [part('Nettosumme', totals.net), ...taxLines(totals), ...closingLines(totals)],
    notes: [
      ...totals.deductions.flatMap(prepaidTax),
      taxNote(totals),
      skontoNote(totals),
      isRecord(meta) && looseText(meta.paymentTerms),
    ].filter((note) => !!note) as string[],
  }
}

const part = (label: string, amount: number): SumLine => ({ label, amount, isTotal: false })
const total = (label: string, amount: number): SumLine => ({ label, amount, isTotal: true })

function taxLines({ groups }: InvoiceTotals): SumLine[] {
  return groups.map((group) =>
    part(vatGroupLabel(group) + (groups.length > 1 ? ` auf ${formatEur(group.net)}` : ''), group.vat),
  )
}

function closingLines({ gross, deductions, due }: InvoiceTotals): SumLine[] {
  if (deductions.length === 0) return [total('Gesamtbetrag', gross)]
  return [
    total('Gesamtbetrag der Leistung', gross),
    ...deductions.map(deductionLine),
    total('Noch zu zahlen', due),
  ]
}

function deductionLine({ number, date, gross }: Deduction): SumLine {
  const label = ['abzgl. Abschlag', number, date && `vom ${formatIsoDate(date)}`].filter(Boolean).join(' ')
  return part(label, -gross)
}

/** A final invoice that doesn't name the tax of its partial invoices owes it a second time (§ 14 Abs. 5 UStG). */
const prepaidTax = ({ number, net, vat }: Deduction) =>
  vat === 0 ? [] : `Abschlag ${number}: ${formatEur(net)} netto und ${formatEur(vat)} USt.`

function skontoNote({ skonto }: InvoiceTotals): string | null {
  if (!skonto) return null
  const { percent, days, amount, until } = skonto
  const term = until ? `bis ${formatIsoDate(until)}` : `innerhalb von ${formatNumber(days)} Tagen`
  return `Bei Zahlung ${term} gewähren wir ${formatNumber(percent)}\u00a0%\u00a0Skonto (${formatEur(amount)}).`
}

function taxNote({ reverseCharge, smallBusiness }: InvoiceTotals): string | null {
  if (reverseCharge) return REVERSE_CHARGE_NOTE
  return smallBusiness ? SMALL_BUSINESS_NOTE : null
}
