/*
 * Gives deadlines their words, badges and groups for the screen. The functions get today as an ISO
 * day from the caller instead of reading the clock, so one list is reckoned from one day. Sorting
 * into groups goes through bucketOf, which puts an item into exactly one, and then through
 * byUrgency within the group.
 */
import {
  addDays,
  daysBetween,
  DEADLINE_ALERT_LABELS,
  DEADLINE_STATUS_LABELS,
  isLegalOpen,
  PROCEDURAL_DEADLINES,
  todayIso,
  type Tone,
} from '@vandrel/shared'
import type { DeadlineAlert, LegalDeadlineItem, LegalDeadlineState } from '@vandrel/shared/wire/law'

/**
 * Cuts off the time of day, so '2025-02-03T10:00' counts as its day. The result is positive for a
 * day ahead: 2026-03-30 seen from 2026-03-12 gives 18.
 */
const daysUntil = (day: string, today: string) => daysBetween(today.slice(0, 10), day.slice(0, 10))

/** Today by the server's day in an answer: without network, that stays on the screen overnight. */
export const dayAfterAnswer = (serverDay: string, answeredAt: Date, now: Date) =>
  addDays(serverDay, Math.max(0, daysBetween(todayIso(answeredAt), todayIso(now))))

/** "in 4 Tagen", "heute", "seit gestern" */
export function relativeDayText(day: string, today: string): string {
  const days = daysUntil(day, today)
  if (days === 0) return 'heute'
  if (days > 0) return days === 1 ? 'morgen' : `in ${days} Tagen`
  return days === -1 ? 'seit gestern' : `seit ${-days} Tagen`
}

/* ---------- Badges ---------- */

export interface LegalBadge {
  label: string
  icon: string
  tone: Tone
}

/**
 * The Record type demands a look for each state, so a new state can't be forgotten here.
 */
const STATE_LOOKS: Record<LegalDeadlineState, Omit<LegalBadge, 'label'>> = {
  vorgeschlagen: { icon: 'lightbulb', tone: 'violet' },
  eingetragen: { icon: 'pen', tone: 'yellow' },
  geprueft: { icon: 'clipboard-check', tone: 'teal' },
  erledigt: { icon: 'circle-check', tone: 'gray' },
  gestrichen: { icon: 'ban', tone: 'gray' },
}

const ALERT_LOOKS: Record<DeadlineAlert, Omit<LegalBadge, 'label'>> = {
  trigger_bestaetigen: { icon: 'calendar-check', tone: 'yellow' },
  pruefen: { icon: 'clipboard-check', tone: 'yellow' },
  nachweis: { icon: 'stamp', tone: 'yellow' },
  vorfrist_heute: { icon: 'hourglass-half', tone: 'yellow' },
  notfrist_heute: { icon: 'gavel', tone: 'rose' },
  ueberfaellig: { icon: 'triangle-exclamation', tone: 'rose' },
}

export function legalStateBadge(state: LegalDeadlineState, fourEyes = true): LegalBadge {
  const waits = state === 'eingetragen' && fourEyes
  return { label: DEADLINE_STATUS_LABELS[state] + (waits ? ' · Prüfung offen' : ''), ...STATE_LOOKS[state] }
}

export const legalAlertBadge = (key: DeadlineAlert): LegalBadge => ({
  label: DEADLINE_ALERT_LABELS[key],
  ...ALERT_LOOKS[key],
})

/* ---------- The groups of the deadline book ---------- */

const BUCKETS = [
  { key: 'ueberfaellig', label: 'Überfällig', icon: 'triangle-exclamation' },
  { key: 'heute', label: 'Heute fällig', icon: 'gavel' },
  { key: 'vorfrist', label: 'Vorfrist erreicht', icon: 'hourglass-half' },
  { key: 'woche', label: 'Diese Woche', icon: 'calendar-week' },
  { key: 'spaeter', label: 'Später', icon: 'calendar-days' },
  { key: 'abgeschlossen', label: 'Erledigt & gestrichen', icon: 'circle-check' },
] as const

type BucketKey = (typeof BUCKETS)[number]['key']

export interface DeadlineBucket {
  key: BucketKey
  label: string
  icon: string
  items: LegalDeadlineItem[]
}

function bucketOf(item: LegalDeadlineItem, today: string): BucketKey {
  const { dueDate } = item.deadline
  // The first match wins. Closed comes first, or a deadline finished yesterday would count as
  // overdue.
  if (!isLegalOpen(item)) return 'abgeschlossen'
  // ISO days in the same form sort as text, so plain comparison is enough.
  if (dueDate < today) return 'ueberfaellig'
  if (dueDate === today) return 'heute'
  // Comes before the week test: with a preDueDate of today, a deadline due in 4 days stands under
  // vorfrist and not under woche.
  if (item.legal?.preDueDate && item.legal.preDueDate <= today) return 'vorfrist'
  // The seventh day still belongs to this week, so on 12 March the 19th is woche and the 20th
  // spaeter.
  return daysUntil(dueDate, today) <= 7 ? 'woche' : 'spaeter'
}

const compareTitles = new Intl.Collator('de').compare

/**
 * A comparison counts once those before it give 0. The first difference is negative when just the
 * first item is a Notfrist, which puts it on top.
 */
const byUrgency = (one: LegalDeadlineItem, other: LegalDeadlineItem) =>
  Number(other.legal?.notfrist ?? false) - Number(one.legal?.notfrist ?? false) ||
  one.deadline.dueDate.localeCompare(other.deadline.dueDate) ||
  compareTitles(one.deadline.title, other.deadline.title)

/** The groups that hold something, the most urgent first. */
export function deadlineBuckets(items: readonly LegalDeadlineItem[], today: string): DeadlineBucket[] {
  // filter makes a new array per group, so sort leaves the caller's list as it was.
  return BUCKETS.map((bucket) => ({
    ...bucket,
    items: items.filter((item) => bucketOf(item, today) === bucket.key).sort(byUrgency),
  })).filter((bucket) => bucket.items.length > 0)
}

/* ---------- The rules to choose from ---------- */

const CODES_BY_AREA = [
  ['ZPO', /^(?!.*(ArbGG|KSchG|VwGO))/],
  ['Arbeitsrecht (ArbGG, KSchG)', /ArbGG|KSchG/],
  ['Verwaltungsrecht (VwGO)', /VwGO/],
] as const

/** The statutory deadlines by area of law. */
export const ruleGroups = () =>
  CODES_BY_AREA.map(([label, codes]) => ({
    label,
    rules: PROCEDURAL_DEADLINES.filter(({ basis }) => codes.test(basis)),
  }))
