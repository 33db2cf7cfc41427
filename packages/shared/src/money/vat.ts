import { formatNumber } from './germanFormat'
import { parseLooseAmount } from './parseAmount'

/** What e-invoices call the ways to tax (EN 16931): standard rate, zero rate, reverse charge, exempt. */
export type VatCategory = 'S' | 'Z' | 'AE' | 'E'

/** The German standard rate in percent. */
const STANDARD_VAT_RATE = 19

export const REVERSE_CHARGE_NOTE =
  'Steuerschuldnerschaft des Leistungsempfängers (§ 13b UStG). Die Umsatzsteuer schuldet der Leistungsempfänger.'

export const SMALL_BUSINESS_NOTE = 'Gemäß § 19 UStG wird keine Umsatzsteuer berechnet.'

/** A rate from 0 to 100 percent, as a number or as written; the standard rate for anything else. */
export function sanitizeVatRate(value: unknown): number {
  const rate = parseLooseAmount(value)
  return rate !== null && rate >= 0 && rate <= 100 ? rate : STANDARD_VAT_RATE
}

/** Names the tax in the totals: "zzgl. 19 % USt." */
export function vatGroupLabel({ category, rate }: { category: VatCategory; rate: number }): string {
  if (category === 'AE') return 'USt. (§ 13b UStG)'
  if (category === 'E') return 'USt. (§ 19 UStG)'
  return `zzgl. ${formatNumber(rate)} % USt.`
}
