import { readEuros } from '@vandrel/shared'

/**
 * The amount in a field that is about to be saved; null when it is empty. What can't be read fails with a sentence for
 * the user: left out, it would be gone, and the amount that was stored before with it.
 */
export function typedEuros(text: string): number | null {
  const euros = readEuros(text)
  if (Number.isNaN(euros)) {
    throw new Error(`„${text.trim()}“ ist kein Betrag. Schreib ihn bitte als Zahl, z. B. 250,00.`)
  }
  return euros
}
