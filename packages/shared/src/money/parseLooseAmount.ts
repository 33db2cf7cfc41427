import { NO_CENTS, writtenFigure } from './writtenFigure'

/**
 * Reads an amount out of a draft, where it may be a number or written in German or English.
 * Unlike what people type into a field it is not rounded, and a lone comma is always the decimal one.
 */
export function parseLooseAmount(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null
  const written = typeof value === 'string' ? writtenFigure(value).replace(NO_CENTS, '') : ''
  const amount = written ? Number(withDecimalPoint(written)) : NaN
  return Number.isFinite(amount) ? amount : null
}

function withDecimalPoint(written: string): string {
  if (written.includes(',')) {
    const isEnglish = written.lastIndexOf('.') > written.lastIndexOf(',')
    return isEnglish ? written.replaceAll(',', '') : written.replaceAll('.', '').replace(',', '.')
  }
  // Thousands don't begin with a zero: "0.125" is an eighth.
  return /^-?[1-9]\d{0,2}(\.\d{3})+$/.test(written) ? written.replaceAll('.', '') : written
}
