/*
 * Turns cold chain readings and gaps into German text, leaving out what doesn't apply.
 */
import { formatIsoDate } from '@vandrel/shared'
import type { ColdChainDeviation } from '@vandrel/shared/wire/pharmacy'

const SHOWN_DAYS = 12

export const temperatureText = (value: number | null) =>
  value === null ? '–' : `${String(value).replace('.', ',')} °C`

/** The first days in full, and how many there are more. */
export function missingDaysText(days: readonly string[]): string {
  const shown = days.slice(0, SHOWN_DAYS).map(formatIsoDate).join(', ')
  // For 15 days this is 3; for 12 or fewer it is zero or negative, and the sentence ends with the
  // last date.
  const more = days.length - SHOWN_DAYS
  return `Ohne Eintrag: ${shown}${more > 0 ? ` und ${more} weitere` : ''}`
}

/**
 * Conditions that don't hold yield false, which the filter removes before joining.
 */
export const deviationText = ({ tMin, tMax, marked, handled }: ColdChainDeviation) =>
  [
    `${temperatureText(tMin)} bis ${temperatureText(tMax)}`,
    !marked && 'nicht als Abweichung angekreuzt',
    !handled && 'Maßnahme fehlt',
  ]
    .filter(Boolean)
    .join(' · ')
