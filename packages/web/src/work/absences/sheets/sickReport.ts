/*
 * Builds a sick report from quick answers about how long the illness will last, and words what
 * remains to be done about the certificate. lastDayOf picks the day to count from,
 * resolveQuickStart turns the choice into a date, and sickReportOf puts the result into the report
 * as its expected end.
 */
import { addDays, formatIsoDate, todayIso, weekdayOf } from '@vandrel/shared'
import type { SickReport, SickReportResult } from '@vandrel/shared/wire/absences'
import { dayCount } from '../absenceTexts'

export const CERTIFICATE_FILES = 'image/*,application/pdf'

/** For `usePhotoSending`. */
export const CERTIFICATE_SENDING = {
  unsent: 'Die Bescheinigung ist noch nicht gesendet.',
  placeOf: (absenceId: string) => ({ absenceId }),
}

export const END_CHOICES = [
  { value: 'today', label: 'Heute' },
  { value: 'tomorrow', label: 'Morgen' },
  { value: 'friday', label: 'Bis Freitag' },
  { value: 'unknown', label: 'Weiß ich noch nicht' },
  { value: 'date', label: 'Datum …' },
] as const

export type EndChoice = (typeof END_CHOICES)[number]['value']

export type PhotoState = 'none' | 'sent' | 'failed'

/**
 * The prefilled last day, two days after today, has no effect until the choice is 'date'.
 */
export const emptySickForm = (today: string) => ({
  start: today as string | null,
  endChoice: 'unknown' as EndChoice,
  lastDay: addDays(today, 2) as string | null,
  isChild: false,
  followUp: false,
  accident: false,
})

/** The Friday on or after the day. */
export const nextFriday = (day: string) => addDays(day, (5 - weekdayOf(day) + 7) % 7)

/** The last day that a choice means; null when it is unknown. */
export function resolveQuickStart(choice: EndChoice, base: string, chosen?: string | null): string | null {
  if (choice === 'today') return base
  if (choice === 'tomorrow') return addDays(base, 1)
  // From a Saturday this leads to the following week: (5 - 6 + 7) % 7 is 6 days on.
  if (choice === 'friday') return nextFriday(base)
  // A picked date before the base gives null, just as an unknown end does.
  return choice === 'date' && chosen && chosen >= base ? chosen : null
}

type SickForm = ReturnType<typeof emptySickForm>

/** Who has been ill since Monday says on Wednesday "Heute", and means Wednesday. */
export function lastDayOf(choice: EndChoice, { start, lastDay }: SickForm, today = todayIso()) {
  if (!start) return null
  // Quick answers count from the later of start and today, a picked date from the start. Ill since
  // Monday 2 March and reporting on Wednesday the 4th, "Morgen" means the 5th, while a picked 3
  // March still holds. With a start on the 6th, "Heute" means the 6th.
  return resolveQuickStart(choice, choice === 'date' || start > today ? start : today, lastDay)
}

/** Null without a first day. */
export function sickReportOf(form: SickForm, userId?: string): SickReport | null {
  if (!form.start) return null
  return {
    kind: form.isChild ? 'child_sick' : 'sick',
    start: form.start,
    expectedEnd: lastDayOf(form.endChoice, form),
    followUp: form.followUp || undefined,
    accident: form.accident || undefined,
    userId,
  }
}

/** What is left to say about the certificate after a report. */
export function certificateText(photo: PhotoState, { absence }: SickReportResult): string | null {
  // What became of the photo comes first; the due date is mentioned only if no photo was sent or
  // failed.
  if (photo === 'sent') return 'AU-Foto abgelegt – nur Inhaber und Admins sehen es.'
  if (photo === 'failed')
    return 'Das AU-Foto ging nicht durch. Du kannst es im Kalender beim Eintrag nachreichen.'
  const dueBy = absence.sick?.certificateDueBy
  return dueBy
    ? `Bitte reich die Bescheinigung bis ${formatIsoDate(dueBy)} nach – oder Deine Firma ruft die eAU ab.`
    : null
}

export const leaveCreditText = (days: number) =>
  `Das fällt in Deinen Urlaub: Mit Attest bekommst Du ${dayCount(days)} gutgeschrieben (§ 9 BUrlG).`
