import { formatEur, formatIsoDate } from './germanFormat'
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
  /** Why no tax is charged. */
  note: string | null
}

/** What stands below the positions, on screen as on paper. Null as long as no position has an amount. */
export function positionSums(meta: unknown): PositionSums | null {
  const totals = computeInvoiceTotals(meta)
  if (!totals.hasAmounts) return null
  return {
    lines: [part('Nettosumme', totals.net), ...taxLines(totals), ...closingLines(totals)],
    note: taxNote(totals),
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

function taxNote({ reverseCharge, smallBusiness }: InvoiceTotals): string | null {
  if (reverseCharge) return REVERSE_CHARGE_NOTE
  return smallBusiness ? SMALL_BUSINESS_NOTE : null
}
