import { formatIsoDate, proceduralDeadlineById } from '@vandrel/shared'
import type { LegalDeadline, LegalDeadlineItem } from '@vandrel/shared/wire/law'
import type { LegalBadge } from '../deadlineTexts'

export const NOTFRIST_BADGE: LegalBadge = { label: 'Notfrist', icon: 'gavel', tone: 'ink' }

/** "204/25 · Weidner ./. Autohaus Remstal" */
export const fileLabel = ({ aktenzeichen, name }: NonNullable<LegalDeadlineItem['case']>) =>
  [aktenzeichen, name].filter(Boolean).join(' · ')

// The book is evidence: its times are read as the server wrote them, whatever the device's time zone.
export const timeOf = (timestamp: string) => timestamp.slice(11, 16)

/** "Sven Maurer am 02.03.2026, 09:14 Uhr"; a dash when nobody has done it yet. */
export function whoAndWhen(person: { name: string } | null, at: string | null): string {
  if (!person) return '–'
  return at ? `${person.name} am ${formatIsoDate(at)}, ${timeOf(at)} Uhr` : person.name
}

/** The rule that a deadline follows, with its paragraph, which no line breaks. */
export function ruleText(legal: LegalDeadline | null): string {
  const rule = proceduralDeadlineById(legal?.ruleId ?? '')
  return rule ? `${rule.label} · ${rule.basis.replaceAll(' ', '\u00A0')}` : 'Freie Frist'
}
