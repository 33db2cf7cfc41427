/*
 * Puts one absence into the German words, chips and confirm questions that its detail sheet shows.
 * The functions are pure: they take an absence or a part of it and return texts or a request for
 * the confirm dialog, and saving is left to the caller. Days are ISO strings, so comparing them as
 * text compares them as dates. The question about replacing an entry reuses the range text and the
 * status chips, so both places word an absence alike.
 */
import { addDays, formatIsoDate, isSickKind, todayIso, type Tone } from '@vandrel/shared'
import type { Absence, AbsenceStatus, SickNoteInfo } from '@vandrel/shared/wire/absences'
import { formatDate } from '@/platform/time'
import type { ConfirmRequest } from '@/stores/confirm'
import { absenceKindOf } from '../absenceTexts'

export const STATUS_CHIPS: Readonly<Record<AbsenceStatus, { label: string; tone: Tone }>> = {
  requested: { label: 'beantragt', tone: 'yellow' },
  approved: { label: 'freigegeben', tone: 'gray' },
  rejected: { label: 'abgelehnt', tone: 'rose' },
  cancelled: { label: 'storniert', tone: 'rose' },
  reported: { label: 'gemeldet', tone: 'gray' },
}

/**
 * Sick details count only for a sick kind; for other kinds they are undefined even if the record
 * carries some.
 */
export const sickNoteOf = ({ kind, sick }: Absence) => (isSickKind(kind) ? sick : undefined)

export const detailTitle = ({ person, masked, kind }: Absence) =>
  `${person.name} · ${masked ? 'abwesend' : absenceKindOf(kind).label}`

export function detailRangeText(absence: Absence): string {
  const write = (day: string, isHalf: boolean) => formatIsoDate(day) + (isHalf ? ' (halb)' : '')
  const start = write(absence.start, absence.startHalf)
  // An open end wins over the stored end, which is then not shown at all.
  if (sickNoteOf(absence)?.expectedEndUnknown) return `ab ${start} · Ende noch offen`
  // For a single day the start's half flag alone decides: with start and end on the same day,
  // endHalf is not looked at.
  return absence.start === absence.end ? start : `${start} – ${write(absence.end, absence.endHalf)}`
}

/**
 * Rows without a value drop out at the end, so the labels need no checks of their own. A decider
 * without a time is shown by name alone.
 */
export function detailFacts({ substitute, note, status, decidedBy, decidedAt, decisionNote }: Absence) {
  return [
    { label: 'Vertretung', value: substitute?.name },
    { label: 'Bemerkung', value: note },
    {
      label: status === 'rejected' ? 'Abgelehnt von' : 'Entschieden von',
      value: decidedBy && decidedAt ? `${decidedBy} · ${formatDate(decidedAt)}` : decidedBy,
    },
    { label: 'Begründung', value: decisionNote },
  ].filter(({ value }) => value)
}

export function certificateReminder({ certificateDueBy, certificateStatus }: SickNoteInfo): string | null {
  // Nothing is left to ask for without a due date, or once the certificate is in, retrieved or not
  // needed.
  if (!certificateDueBy || ['received', 'eau_retrieved', 'not_needed'].includes(certificateStatus))
    return null
  return `Bitte bis ${formatIsoDate(certificateDueBy)} nachreichen – oder die Firma ruft die eAU ab.`
}

/** The last day of a sickness that is over today: yesterday, but never before it began. */
export const lastSickDay = ({ start }: Absence, today: string) => (start < today ? addDays(today, -1) : start)

export const rejectQuestion = (reason: string): ConfirmRequest => ({
  title: 'Antrag ablehnen?',
  text: reason
    ? `Die Person bekommt Bescheid: „${reason}“`
    : 'Die Person bekommt Bescheid. Eine Begründung hilft ihr weiter.',
  confirmLabel: 'Ja, ablehnen',
  danger: true,
})

/** Nobody can tell what got no answer from what somebody else had entered for the same days. */
export const replaceQuestion = (absence: Absence): ConfirmRequest => ({
  title: 'Früheren Eintrag ersetzen?',
  text: `Schon eingetragen: ${absenceKindOf(absence.kind).label}, ${detailRangeText(absence)} (${STATUS_CHIPS[absence.status].label}). Soll der neue Eintrag an seine Stelle treten?`,
  confirmLabel: 'Ersetzen',
  cancelLabel: 'Beide behalten',
  needsAnswer: true,
})

/** A request is withdrawn, an entry is cancelled. */
export function cancelWords({ status, start }: Absence, today = todayIso()) {
  const isRequest = status === 'requested'
  // Starting today does not count as begun, because no earlier day has been taken yet. A request
  // still waiting never gets the extra warning.
  const hasBegun = status === 'approved' && start < today
  const question: ConfirmRequest = {
    title: isRequest ? 'Antrag zurückziehen?' : 'Abwesenheit stornieren?',
    text: 'Der Eintrag verschwindet aus dem Team-Kalender. Das wird protokolliert.',
    details: hasBegun ? ['Auch schon genommene Tage zählen dann nicht mehr. Trag sie neu ein.'] : [],
    confirmLabel: isRequest ? 'Ja, zurückziehen' : 'Ja, stornieren',
    danger: true,
  }
  return {
    question,
    label: isRequest ? 'Zurückziehen' : 'Stornieren',
    done: isRequest ? 'Antrag zurückgezogen.' : 'Storniert.',
  }
}
