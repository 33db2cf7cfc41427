/*
 * Turns typed text into a reading: the value in ISO form, or a German sentence on what is wrong.
 * Dates and times take the same path: the text is parsed, the result is compared with the bounds,
 * and a refusal is worded from those bounds.
 */
import { parseDateInput, type MeantYear, type TypedDayContext } from '@vandrel/shared'
import { formatIsoShort, formatMonthLabel } from './dateLabels'
import { inDateBounds } from './isoDates'
import { isTimeValue, parseTimeInput } from './timesOfDay'
import { parseMonthInput } from './typedMonths'
import type { Reading } from './useTypedField'

interface Bounds {
  min?: string | null
  max?: string | null
}

/** A day or month as the date field writes it; nothing for a value of another form. */
export const writeDate = (mode: 'day' | 'month' | undefined, value: string | null | undefined): string =>
  mode === 'month' ? formatMonthLabel(value) : formatIsoShort(value)

/** `year` says what a day means that is typed without one; months need none. */
export function readDate(text: string, year: MeantYear | undefined, context: TypedDayContext = {}): Reading {
  const mode = year ? 'day' : 'month'
  const value = year ? parseDateInput(text, year, context) : parseMonthInput(text, context.today)
  const { min, max } = context
  if (!value) {
    return {
      problem:
        mode === 'month'
          ? 'Den Monat verstehe ich nicht – z. B. 10.2026.'
          : 'Das Datum verstehe ich nicht – z. B. 17.10.2026.',
    }
  }
  if (inDateBounds(value, min, max)) return { value }
  // The bounds are written as the field writes its values, so a month bound of 2026-10 reads
  // "Oktober 2026".
  return { problem: outside(min && writeDate(mode, min), max && writeDate(mode, max)) }
}

export function readTime(
  text: string,
  { min, max, onlyHours }: Bounds & { onlyHours?: boolean },
  now?: Date,
): Reading {
  const value = parseTimeInput(text, now)
  if (!value) return { problem: 'Die Uhrzeit verstehe ich nicht – z. B. 9:30.' }
  // This goes by the parsed value, so 7 and 7:00 both pass as 07:00.
  if (onlyHours && !value.endsWith(':00')) return { problem: 'Hier gehen nur volle Stunden – z. B. 7 Uhr.' }
  // A bound that is no time must go: letters sort after digits, so a min of "früh" would refuse
  // every time.
  const [earliest, latest] = [min, max].map((bound) => (isTimeValue(bound) ? bound : undefined))
  // HH:MM sorts as text.
  if (inDateBounds(value, earliest, latest)) return { value }
  return { problem: outside(earliest, latest, ' Uhr') }
}

/**
 * Called once a value has missed a bound. With two bounds the sentence names both, whichever was
 * missed.
 */
function outside(min?: string | null, max?: string | null, unit = ''): string {
  if (min && max) return `Bitte zwischen ${min} und ${max}${unit}.`
  return min ? `Frühestens ${min}${unit}.` : `Spätestens ${max}${unit}.`
}
