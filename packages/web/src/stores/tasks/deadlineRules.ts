import { daysBetween, formatComingDay, GERMAN_WEEKDAYS, todayIso, weekdayOf } from '@vandrel/shared'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import type { KindMeta } from './taskRules'

const CUSTOM_DEADLINE: KindMeta = { label: 'Frist', icon: 'calendar-days', tone: 'gray' }
const DEADLINE_KINDS = new Map<string, KindMeta>([
  ['payment', { label: 'Zahlung', icon: 'wallet', tone: 'yellow' }],
  ['skonto', { label: 'Skonto', icon: 'percent', tone: 'violet' }],
  ['objection', { label: 'Einspruch', icon: 'landmark', tone: 'rose' }],
  ['cancellation', { label: 'Kündigung', icon: 'shield-halved', tone: 'teal' }],
  ['reminder', { label: 'Erinnerung', icon: 'bell', tone: 'yellow' }],
  ['appointment', { label: 'Termin', icon: 'file-pen', tone: 'violet' }],
  ['retention', { label: 'Aufbewahrung', icon: 'box-archive', tone: 'gray' }],
])

/** Only the book finishes a legal deadline. */
export const deadlineBookPath = ({ legal, caseId }: Deadline) =>
  legal ? `/fristenbuch${caseId ? `?akte=${encodeURIComponent(caseId)}` : ''}` : undefined

/** A bill is opened again where it is marked as paid: a slip here would have it paid twice. */
export const canReopen = ({ status, kind, document, legal }: Deadline) =>
  status === 'done' && !legal && !(document && ['payment', 'skonto'].includes(kind))

/** Follows the word that one is done: nobody is told of the next day to cancel a contract by, unless it is entered. */
export const nextDeadlineHint = (finished: Deadline | undefined) =>
  finished?.kind === 'cancellation' ? ' Läuft der Vertrag weiter? Trag die nächste Frist ein.' : ''

export const deadlineKindMeta = (kind: string) => DEADLINE_KINDS.get(kind) ?? CUSTOM_DEADLINE

export interface DueInfo {
  text: string
  /** For a tooltip. */
  long: string
  tone: 'rose' | 'yellow' | 'gray'
  overdue: boolean
  /** Below zero once the day has passed. */
  days: number
}

const LAST_DAY_OF_WEEK = 6

export const daysUntil = (dueDate: string, now = new Date()) => daysBetween(todayIso(now), dueDate)

export const overdueSince = (days: number) => `Seit ${days === -1 ? 'gestern' : `${-days} Tagen`} überfällig`

export function dueInfo(dueDate: string, now = new Date()): DueInfo {
  const days = daysUntil(dueDate, now)
  const weekday = GERMAN_WEEKDAYS[weekdayOf(dueDate)] ?? ''
  const day = formatComingDay(dueDate, todayIso(now))
  const date = `${weekday}, ${day}`

  if (days < 0) {
    return {
      text: 'überfällig',
      long: `${overdueSince(days)} (${date})`,
      tone: 'rose',
      overdue: true,
      days,
    }
  }
  if (days <= 1) {
    const text = days === 0 ? 'Heute' : 'Morgen'
    return { text, long: `${text} fällig (${date})`, tone: 'yellow', overdue: false, days }
  }
  const text = days <= LAST_DAY_OF_WEEK ? weekday.slice(0, 2) : day
  return { text, long: date, tone: 'gray', overdue: false, days }
}

export function dueLabel({ text, overdue, days }: DueInfo): string {
  if (overdue) return 'überfällig'
  if (days === 0) return 'heute fällig'
  return days === 1 ? 'morgen fällig' : `bis ${text}`
}

export const sortOpenDeadlines = (deadlines: readonly Deadline[]) =>
  deadlines
    .filter(({ status }) => status === 'open')
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate) || a.title.localeCompare(b.title, 'de'))

/** A missed cancellation or objection can't be made good, so these count as near whatever their day. */
export function splitDeadlinesByWeek(deadlines: readonly Deadline[], now = new Date()) {
  const isNear = ({ kind, dueDate }: Deadline) =>
    kind === 'cancellation' || kind === 'objection' || daysUntil(dueDate, now) <= LAST_DAY_OF_WEEK
  const open = sortOpenDeadlines(deadlines)
  return { thisWeek: open.filter(isNear), later: open.filter((deadline) => !isNear(deadline)) }
}
