import { todayIso } from '@vandrel/shared'
import { absences, holds, touches, type StoredAbsence } from '../absences/absences'
import { wholeFirm, type Firm } from '../core/session'
import { stillHere } from './colleagues'
import { settingsOf } from './personSettings'

/** Of those entries the one that counts today for each person who is away. */
export function awayToday(entries: readonly StoredAbsence[]): StoredAbsence[] {
  const today = todayIso()
  const away = entries
    .filter((absence) => holds(absence) && touches(absence, today, today))
    // A person's last entry counts: falling sick on leave must not dismiss whom the leave names.
    .sort((one, other) => Number(!!one.substituteId) - Number(!!other.substituteId))
  return [...new Map(away.map((absence) => [absence.userId, absence])).values()]
}

/** Whoever an absence names covers for it, else the person's usual stand-in. */
export const standInDuring = (firm: Firm, { userId, substituteId }: StoredAbsence) =>
  stillHere(firm, substituteId) ?? stillHere(firm, settingsOf(firm, userId).standInId)

/** Who covers for the person today; null when they are here themselves, or nobody does. */
export function standInToday(scope: Firm, userId: string): string | null {
  const firm = wholeFirm(scope)
  const [absence] = awayToday(absences(firm).where('userId', userId))
  return (absence && standInDuring(firm, absence)) || null
}
