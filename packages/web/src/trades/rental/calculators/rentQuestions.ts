/*
 * Turns the text of two rent calculators into questions for the server. Each function returns
 * either the question or a German sentence saying what is missing, so a caller has to tell a
 * string from an object before sending.
 */
import { readEuros } from '@vandrel/shared'
import type { IndexRentQuestion, RentIncreaseQuestion } from '@vandrel/shared/wire/rental'
import { parseEuroAmount, parseMeasure } from '../rentalValues'

/* What is typed into the calculators, as the server is asked; or why it can't be. */

export interface RentIncreaseForm {
  current: string
  threeYearsAgo: string
  wish: string
  usual: string
  since: string | null
  arrival: string | null
  cap: 15 | 20
}

export function rentIncreaseQuestion(form: RentIncreaseForm): RentIncreaseQuestion | string {
  const aktuelle = parseEuroAmount(form.current)
  const wunsch = parseEuroAmount(form.wish)
  // Only null is refused for the amounts, so a rent of 0 passes.
  if (aktuelle === null || wunsch === null || !form.since)
    return 'Gib aktuelle Miete, Wunschmiete und das Datum der letzten Erhöhung ein.'
  // Only an empty field means nothing: the limit would come out wrong for an amount that was overlooked.
  const vor3Jahren = readEuros(form.threeYearsAgo)
  const vergleichsmiete = readEuros(form.usual)
  // NaN stands for text that is no amount, null for an empty field. Null passes both checks: the
  // rent of three years ago then falls back to the current one, and the comparative rent is sent
  // as null.
  if (Number.isNaN(vor3Jahren)) return 'Die Kaltmiete vor 3 Jahren bitte als Zahl, z. B. 700,00.'
  if (Number.isNaN(vergleichsmiete)) return 'Die Vergleichsmiete bitte als Zahl, z. B. 850,00.'
  return {
    aktuelle,
    vor3Jahren: vor3Jahren ?? aktuelle,
    wunsch,
    vergleichsmiete,
    kappungProzent: form.cap,
    seit: form.since,
    ...(form.arrival && { zugang: form.arrival }),
  }
}

export interface IndexRentForm {
  current: string
  indexBefore: string
  indexNow: string
  since: string | null
  arrival: string | null
}

export function indexRentQuestion(form: IndexRentForm): IndexRentQuestion | string {
  const aktuelle = parseEuroAmount(form.current)
  const altIndex = parseMeasure(form.indexBefore)
  const neuIndex = parseMeasure(form.indexNow)
  // An index of 0 is refused like an unreadable one, while a rent of 0 is let through.
  if (aktuelle === null || !altIndex || !neuIndex || !form.since)
    return 'Gib Miete, beide Indexstände und das Datum der letzten Anpassung ein.'
  // An empty or null arrival spreads nothing, so "zugang" is left out rather than sent empty.
  return { aktuelle, altIndex, neuIndex, seit: form.since, ...(form.arrival && { zugang: form.arrival }) }
}

/** "12,5" or "3,125" */
export const percentText = (percent: number) => percent.toLocaleString('de-DE', { maximumFractionDigits: 3 })
