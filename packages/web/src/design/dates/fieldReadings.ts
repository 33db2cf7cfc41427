import { formatIsoShort, formatMonthLabel } from './dateLabels'
import { inDateBounds } from './isoDates'
import { isTimeValue, parseTimeInput } from './timesOfDay'
import {
  parseComingDate,
  parseDateInput,
  parseMonthInput,
  parseNearbyDate,
  parsePastDate,
} from './typedDates'
import type { Reading } from './useTypedField'

interface Bounds {
  min?: string | null
  max?: string | null
}

/** A day or month as the date field writes it; nothing for a value of another form. */
export const writeDate = (mode: 'day' | 'month', value: string | null | undefined): string =>
  mode === 'month' ? formatMonthLabel(value) : formatIsoShort(value)

export function readDate(
  mode: 'day' | 'month',
  text: string,
  { min, max, coming, nearby, past }: Bounds & { coming?: boolean; nearby?: boolean; past?: boolean },
  today?: string,
): Reading {
  let value = mode === 'month' ? parseMonthInput(text, today) : parseDateInput(text, today)
  const followsMin = min && value && value >= min // the end of a sickness that is entered months later
  if (mode === 'day' && coming && !followsMin) value = parseComingDate(text, today)
  if (mode === 'day' && past) value = parsePastDate(text, today)
  const nearest = mode === 'day' && nearby && parseNearbyDate(text, today)
  if (nearest && inDateBounds(nearest, min, max)) value = nearest // in early January, 31.12. may end what has just begun
  if (!value) {
    return {
      problem:
        mode === 'month'
          ? 'Den Monat verstehe ich nicht – z. B. 10.2026.'
          : 'Das Datum verstehe ich nicht – z. B. 17.10.2026.',
    }
  }
  if (inDateBounds(value, min, max)) return { value }
  return { problem: outside(min && writeDate(mode, min), max && writeDate(mode, max)) }
}

export function readTime(text: string, { min, max }: Bounds, now?: Date): Reading {
  const value = parseTimeInput(text, now)
  if (!value) return { problem: 'Die Uhrzeit verstehe ich nicht – z. B. 9:30.' }
  const [earliest, latest] = [min, max].map((bound) => (isTimeValue(bound) ? bound : undefined))
  // HH:MM sorts as text.
  if (inDateBounds(value, earliest, latest)) return { value }
  return { problem: outside(earliest, latest, ' Uhr') }
}

function outside(min?: string | null, max?: string | null, unit = ''): string {
  if (min && max) return `Bitte zwischen ${min} und ${max}${unit}.`
  return min ? `Frühestens ${min}${unit}.` : `Spätestens ${max}${unit}.`
}
