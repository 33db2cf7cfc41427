/*
 * Turns a quick choice into an ISO day, counted from today: the same day, the next or seven days
 * on.
 */
import { addDaysIso, todayLocalIso } from './isoDates'

export type QuickDate = 'heute' | 'morgen' | 'naechste-woche'

export const QUICK_DATE_LABELS: Readonly<Record<QuickDate, string>> = {
  heute: 'Heute',
  morgen: 'Morgen',
  'naechste-woche': 'In 1 Woche',
}

export function quickDateIso(kind: QuickDate, today = todayLocalIso()): string {
  return addDaysIso(today, kind === 'heute' ? 0 : kind === 'morgen' ? 1 : 7)
}
