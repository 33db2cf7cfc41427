import { readFigure } from '@/platform/typedFigures'

/** "2,5" for 2.5; nothing for what is no number. */
export const showNumber = (value: unknown) => (Number.isFinite(value) ? String(value).replace('.', ',') : '')

/** Nothing for a blank text and for what is no number. */
export function readNumber(typed: string): number | undefined {
  const number = readFigure(typed) ?? NaN
  return Number.isNaN(number) ? undefined : number
}

/** For days and percentages, which can't be below zero. "2 Wochen" are no two days. */
export function readQuantity(typed: string): number | undefined {
  const number = /wo|mon/i.test(typed) ? undefined : readNumber(typed)
  return number !== undefined && number >= 0 ? number : undefined
}
