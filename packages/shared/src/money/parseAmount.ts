import { writtenFigure } from './writtenFigure'

/**
 * Reads an amount as people type it, with German or English separators, and rounds it to cents.
 * "1.234,56 €", "1,234.56" and "1.234" are read as anyone in the office would; null for what is no amount.
 */
export const parseAmount = (text: string | null | undefined) => parseWith(withDecimalPoint, text)

/** Like `parseAmount` for lengths, hours and other quantities, where "3,125" is a little more than three. */
export const parseQuantity = (text: string | null | undefined) =>
  parseWith(
    (written) => (written.includes('.') ? withDecimalPoint(written) : written.replace(',', '.')),
    text,
  )

function parseWith(toDecimal: (written: string) => string, text: string | null | undefined): number | null {
  if (typeof text !== 'string') return null
  const written = writtenFigure(text)
  // The exponent moves the point in the decimal notation, so that 1.0050 has its half cent to the last bit.
  const cents = written ? Math.round(Number(`${toDecimal(written)}e2`)) : NaN
  return Number.isFinite(cents) ? cents / 100 + 0 : null // + 0 turns a negative zero into zero
}

function withDecimalPoint(written: string): string {
  const [comma, point] = [written.lastIndexOf(','), written.lastIndexOf('.')]
  if (comma >= 0 && point >= 0) {
    // Nobody parts thousands in two ways: where both stand, the later one is the decimal sign.
    return comma > point ? written.replaceAll('.', '').replace(',', '.') : written.replaceAll(',', '')
  }
  if (/,\d{1,2}$/.test(written)) return written.replace(',', '.')
  if (/^-?0[.,]/.test(written)) return written.replace(',', '.') // thousands don't begin with a zero
  return written.replace(/[.,](?=\d{3}(?!\d))/g, '').replace(',', '.')
}
