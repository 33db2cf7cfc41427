/*
 * Turns the day's figures into the German sentences on its screen: a greeting, a summary and a
 * note on who covers for whom. The functions hold no state and take the time or the user as
 * arguments, so the result follows from the input.
 */
import { formatWeekdayDate } from '@vandrel/shared'
import type { StandInEntry } from '@vandrel/shared/wire/people'
import type { TodayOverview } from '@vandrel/shared/wire/today'
import { counted } from '@/platform/format'

export interface SummaryItem {
  key: 'filed' | 'open' | 'processing'
  text: string
  to?: string
}

export function greetingAt(now: Date, firstName: string): string {
  const hour = now.getHours()
  // Each limit belongs to the later greeting: 11:00 is Guten Tag, 18:00 Guten Abend. From midnight
  // on it is Guten Morgen.
  const greeting = hour < 11 ? 'Guten Morgen' : hour < 18 ? 'Guten Tag' : 'Guten Abend'
  return firstName ? `${greeting}, ${firstName}` : greeting
}

/** The day in one line. */
export function buildTodaySummary(
  { filedSinceYesterday }: Pick<TodayOverview['stats'], 'filedSinceYesterday'>,
  openCount: number,
  processing = 0,
): SummaryItem[] {
  const summary: SummaryItem[] = [
    filedSinceYesterday > 0
      ? { key: 'filed', text: `${filedSinceYesterday} abgelegt seit gestern`, to: '/ablage' }
      : { key: 'filed', text: 'Seit gestern nichts Neues' },
    {
      key: 'open',
      text: openCount > 0 ? counted(openCount, 'braucht Dich', 'brauchen Dich') : 'nichts offen',
    },
  ]
  // Nothing being read adds no item, whereas the first two items have a wording for zero.
  if (processing > 0)
    summary.push({ key: 'processing', text: `${counted(processing, 'wird', 'werden')} gerade gelesen` })
  return summary
}

export function standInSentence(entry: StandInEntry, userId: string | undefined): string {
  const { absentName, standInId, standInName, until, openTasks, pendingApprovals } = entry
  const who = standInId === userId ? 'Du vertrittst' : `${standInName} vertritt`
  // Noon without a zone is local time; a bare date would be read as UTC and could name the day
  // before.
  const covering = `${who} ${absentName} bis ${formatWeekdayDate(new Date(`${until}T12:00`))}.`
  const leftOpen = [
    openTasks > 0 && counted(openTasks, 'offene Aufgabe', 'offene Aufgaben'),
    pendingApprovals > 0 && counted(pendingApprovals, 'Freigabe wartet', 'Freigaben warten'),
  ].filter(Boolean)
  return leftOpen.length > 0
    ? `${covering} Bei ${absentName} war schon offen: ${leftOpen.join(', ')}.`
    : covering
}
