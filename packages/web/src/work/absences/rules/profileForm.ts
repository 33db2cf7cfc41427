/*
 * Converts leave profiles and balances into the texts a form edits, and back into the changes that
 * are sent. profileToForm and profileChanges are a pair, as are balanceToForm and balanceChanges;
 * the form types are derived from the first of each. In between, an empty field stands for null or
 * 0 depending on the field. The remaining functions check, toggle or describe these values without
 * changing what they are given.
 */
import { formatIsoDate } from '@vandrel/shared'
import type { AbsenceProfile, BalanceChanges, ProfileChanges } from '@vandrel/shared/wire/absences'
import { readFigure } from '@/platform/typedFigures'
import { formatDays } from '../absenceTexts'

/**
 * Sunday has the value 0 but stands last, as the German week begins on Monday.
 */
export const weekdayOptions = [
  { value: 1, label: 'Mo' },
  { value: 2, label: 'Di' },
  { value: 3, label: 'Mi' },
  { value: 4, label: 'Do' },
  { value: 5, label: 'Fr' },
  { value: 6, label: 'Sa' },
  { value: 0, label: 'So' },
] as const

/** The last working day can't be switched off. The result is Monday first. */
export function toggleWeekday(weekdays: readonly number[], day: number): number[] {
  const toggled = weekdays.includes(day) ? weekdays.filter((one) => one !== day) : [...weekdays, day]
  // Counting Sunday's 0 as 7 puts it at the end: adding 3 to [1, 0] gives [1, 3, 0]. toSorted
  // returns a copy, so the list passed in stays as it was.
  return (toggled.length > 0 ? toggled : weekdays).toSorted((one, other) => (one || 7) - (other || 7))
}

/** An empty text is 0, and what is no number is NaN. */
export const typedNumber = (text: string) => readFigure(text) ?? 0

/** Unrounded, so that saving an untouched field changes nothing. */
export const numberToType = (value: number) => String(value).replace('.', ',')

/**
 * NaN fails both comparisons, so a text that is no number gets the same message as one out of
 * range.
 */
export const leaveDaysError = (days: number) =>
  days >= 0 && days <= 366 ? undefined : 'Bitte eine Zahl zwischen 0 und 366.'

/**
 * No days of one's own shows as an empty field, which differs from a typed 0. The weekdays are
 * copied, so editing the form leaves the profile alone.
 */
export const profileToForm = ({ annualDays, weekdays, state, startDate, endDate }: ProfileChanges) => ({
  annualDays: annualDays === null ? '' : numberToType(annualDays),
  weekdays: [...weekdays],
  state: state ?? '',
  startDate,
  endDate,
})

export type ProfileForm = ReturnType<typeof profileToForm>

/**
 * The blank check has to come before typedNumber, which would turn an empty field into 0 days
 * instead of null. An unreadable number passes through as NaN, which leaveDaysError can tell.
 */
export const profileChanges = (form: ProfileForm): ProfileChanges => ({
  annualDays: form.annualDays.trim() ? typedNumber(form.annualDays) : null,
  weekdays: form.weekdays,
  state: form.state || null,
  startDate: form.startDate || null,
  endDate: form.endDate || null,
})

/** Only the firm's days are converted: somebody's own stay what they were in another week, until they are typed anew. */
export function otherWeekText(opened: ProfileChanges, form: ProfileForm): string | null {
  const { annualDays } = opened
  const [before, now] = [opened.weekdays.length, form.weekdays.length]
  // There is no hint without own days, with an equal number of weekdays, or once the days were
  // retyped. Numbers are compared, not texts, so another way of writing the same figure counts as
  // unchanged.
  if (annualDays === null || before === now || profileChanges(form).annualDays !== annualDays) return null
  // With 30 days for 5 weekdays and now 4, this names 30 × 4 / 5 = 24 days.
  return `${formatDays(annualDays)} Tage galten für ${before} Arbeitstage in der Woche. Bei ${now} entspricht das ${formatDays((annualDays * now) / before)} Tagen.`
}

export const balanceToForm = (balance: BalanceChanges) => ({
  carryoverDays: numberToType(balance.carryoverDays),
  carryoverExpires: balance.carryoverExpires,
  adjustmentDays: numberToType(balance.adjustmentDays),
  adjustmentNote: balance.adjustmentNote ?? '',
  longIllnessReview: balance.longIllnessReview,
  contractClause: balance.contractClause ?? '',
})

export type BalanceForm = ReturnType<typeof balanceToForm>

export function balanceChanges(form: BalanceForm): BalanceChanges {
  // Unreadable numbers become 0 here. Carried-over days can't go below 0, while a correction keeps
  // its sign. A blank note is sent as an empty text, but a blank clause as null.
  return {
    carryoverDays: Math.max(0, typedNumber(form.carryoverDays) || 0),
    carryoverExpires: form.carryoverExpires || null,
    adjustmentDays: typedNumber(form.adjustmentDays) || 0,
    adjustmentNote: form.adjustmentNote.trim(),
    longIllnessReview: form.longIllnessReview,
    contractClause: form.contractClause.trim() || null,
  }
}

export function fillNoticeTemplate(
  text: string,
  { year, remaining, deadline }: { year: number; remaining: number; deadline: string },
): string {
  // Replaces each occurrence, and other text in braces stays as it is. The values put in are
  // figures and a date, so they don't bring in new placeholders.
  return text
    .replaceAll('{jahr}', String(year))
    .replaceAll('{rest}', formatDays(remaining))
    .replaceAll('{frist}', formatIsoDate(deadline))
}

/** "24 Tage · 4 Tage/Woche · Bayern · bis 30.06.2027" */
export function profileLine({ effectiveAnnualDays, weekdays, stateName, endDate }: AbsenceProfile): string {
  // Five different days without Saturday and Sunday can only be Monday to Friday. Five days that
  // include a Saturday read "5 Tage/Woche" instead.
  const isUsualWeek = weekdays.length === 5 && !weekdays.includes(6) && !weekdays.includes(0)
  const week = isUsualWeek ? 'Mo–Fr' : `${weekdays.length} Tage/Woche`
  return `${formatDays(effectiveAnnualDays)} Tage · ${week} · ${stateName}${endDate ? ` · bis ${formatIsoDate(endDate)}` : ''}`
}
