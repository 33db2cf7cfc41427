import { eachDay, holidayOn, todayIso, weekdayOf } from '@vandrel/shared'
import type { ColdChainArea, ColdChainReport } from '@vandrel/shared/wire/pharmacy'
import { stateOf } from '../absences/rules'
import type { Firm, Session } from '../core/session'
import { holds, readings, type Reading } from './logs'

const COLD = { min: 2, max: 8, basis: 'Kühllagerung nach dem Europäischen Arzneibuch' }
const ROOM = { min: 15, max: 25, basis: 'Raumtemperatur nach dem Europäischen Arzneibuch' }
const RANGES: Partial<Record<string, typeof COLD>> = {
  Arzneimittelkühlschrank: COLD,
  Offizin: ROOM,
  Lager: ROOM,
  'Rezeptur/Labor': ROOM,
}

/** Thermometers show the highest value first: either may stand in the other's field. */
const isOutside = ({ tMin, tMax }: Pick<Reading, 'tMin' | 'tMax'>, { min, max }: typeof COLD) =>
  [tMin, tMax].some((value) => value !== null && (value < min || value > max))

/** The box for it is easily forgotten. */
export function deviates(reading: Omit<Reading, 'id' | 'documentId'>) {
  const range = RANGES[reading.area]
  return reading.marked || (!!range && isOutside(reading, range))
}

/** The days on which a pharmacy is open, from Monday to Saturday. */
export function openDays(firm: Firm, from: string, to: string) {
  const state = stateOf(firm)
  return eachDay(from, to).filter((day) => weekdayOf(day) !== 0 && !holidayOn(day, state))
}

/** What the temperature log says of a period, area by area. Today's entry may still come. */
export function checkColdChain(session: Session, from: string, to: string): ColdChainReport {
  const today = todayIso()
  const workdays = openDays(session, from, to).filter((day) => day < today)
  const untilThen = readings(session).list((one) => one.date <= to && holds(session, one))
  const inPeriod = untilThen.filter(({ date }) => date >= from)
  // An area that nobody wrote down in the whole period is missing there, not in order.
  const known = inPeriod.length > 0 ? untilThen : []
  const names = [...new Set(known.map(({ area }) => area))].sort((a, b) => a.localeCompare(b, 'de'))

  const areas = names.map((bereich): ColdChainArea => {
    const own = inPeriod.filter(({ area }) => area === bereich).sort((a, b) => a.date.localeCompare(b.date))
    return {
      bereich,
      soll: RANGES[bereich] ?? null,
      readings: own.length,
      deviations: own.filter(deviates).map(({ date, tMin, tMax, marked, handled, documentId }) => ({
        date,
        tMin,
        tMax,
        marked,
        handled,
        documentId,
      })),
      missingDays: workdays.filter((day) => !own.some(({ date }) => date === day)),
    }
  })
  return {
    areas,
    ok: areas.every(
      ({ deviations, missingDays }) =>
        missingDays.length === 0 && deviations.every(({ marked, handled }) => marked && handled),
    ),
    hinweis: 'Die Bewertung ersetzt keine fachliche Prüfung.',
  }
}
