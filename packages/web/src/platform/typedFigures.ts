import { parseLooseAmount, readEuros } from '@vandrel/shared'

/**
 * A number as people type it, with or without its unit: "2,5", "8,5 Std.", "30 %". Unrounded; null for an empty field,
 * NaN for what is no number.
 */
export const readFigure = (text: string): number | null =>
  text.trim() ? (parseLooseAmount(text) ?? NaN) : null

/** Why a field's text would be lost when it is saved; empty when it can be read. */
export const euroProblem = (text: string) =>
  Number.isNaN(readEuros(text))
    ? `„${text.trim()}“ ist kein Betrag. Schreib ihn bitte als Zahl, z. B. 250,00.`
    : ''

export const figureProblem = (text: string) =>
  Number.isNaN(readFigure(text)) ? `„${text.trim()}“ ist keine Zahl. Schreib sie bitte so: 2,5.` : ''

/**
 * The amount in a field that is about to be saved; null when it is empty. What can't be read fails with a sentence for
 * the user: left out, it would be gone, and the amount that was stored before with it.
 */
export function typedEuros(text: string): number | null {
  const problem = euroProblem(text)
  if (problem) throw new Error(problem)
  return readEuros(text)
}
