import { NO_CENTS } from './writtenFigure'

const DECIMALS = '(?:,\\d*)?'
/** "1.250", "1.234.567,50": points between groups of three digits, the first without a leading 0. */
const GROUPED = new RegExp(`^[1-9]\\d{0,2}(?:\\.\\d{3})+${DECIMALS}$`)
const PLAIN = new RegExp(`^(?:\\d+${DECIMALS}|,\\d+|\\d*\\.\\d+|\\d+\\.)$`)

const CURRENCY = /^(?:€|EURO?)|(?:€|EURO?)$/gi

/**
 * An amount as people type it, unrounded: null for an empty field, NaN for what is no amount.
 * A point groups thousands where it can ("1.250"), and else marks the decimals ("250.00", "0.125").
 */
export function readEuros(text: string): number | null {
  const typed = text.replaceAll(/\s/g, '').replaceAll(CURRENCY, '').replace(NO_CENTS, '')
  if (!typed) return null
  const sign = typed.startsWith('-') ? -1 : 1
  const digits = sign < 0 ? typed.slice(1) : typed
  if (GROUPED.test(digits)) return sign * Number(digits.replaceAll('.', '').replace(',', '.'))
  return PLAIN.test(digits) ? sign * Number(digits.replace(',', '.')) : NaN
}
