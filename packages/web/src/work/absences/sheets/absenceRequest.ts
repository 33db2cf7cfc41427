/*
 * Holds the form for requesting an absence and derives from it what the preview needs. planOf
 * turns the form into a query, or null while the range can't be counted, and previewText words the
 * answer to it.
 */
import { ABSENCE_KINDS, type AbsenceKind } from '@vandrel/shared'
import type { AbsencePreview } from '@vandrel/shared/wire/absences'
import type { PreviewQuery } from '@/api/tables/absencesApi'
import { dayCount, workdayCount } from '../absenceTexts'

export type KindChoice = 'vacation' | 'other' | 'sick'

export const KIND_CHOICES = (['vacation', 'other', 'sick'] as const).map((value) => ({
  value,
  label: ABSENCE_KINDS[value].label,
  icon: ABSENCE_KINDS[value].icon,
}))

export const DETAIL_KINDS = (['special', 'training', 'comp_time', 'unpaid', 'other'] as const).map(
  (value) => ({
    value,
    label: ABSENCE_KINDS[value].label,
  }),
)

/**
 * The detailKind matters only while the choice is 'other'. Either day may be null while it is
 * being picked.
 */
export interface RequestForm {
  choice: KindChoice
  detailKind: AbsenceKind | null
  start: string | null
  end: string | null
  startHalf: boolean
  endHalf: boolean
  personId: string | null
  substituteId: string
  note: string
  approveNow: boolean
}

export const emptyRequestForm = (day: string, personId: string | null): RequestForm => ({
  choice: 'vacation',
  detailKind: 'special',
  start: day,
  end: day,
  startHalf: false,
  endHalf: false,
  personId,
  substituteId: '',
  note: '',
  approveNow: false,
})

/**
 * A missing day is no error here, though planOf still returns null for it.
 */
export const rangeErrorOf = ({ start, end }: RequestForm) =>
  start && end && end < start ? 'Das Ende liegt vor dem Beginn.' : undefined

/** What decides how a request is counted; null while its days are missing or in the wrong order. */
export function planOf(form: RequestForm, userId?: string): PreviewQuery | null {
  const { start, end } = form
  if (!start || !end || end < start) return null
  // Half flags are sent as true or left undefined. On a single day endHalf is dropped, so from 2
  // to 2 March startHalf alone can make it a half day.
  return {
    kind: form.choice === 'other' ? (form.detailKind ?? 'other') : 'vacation',
    from: start,
    to: end,
    startHalf: form.startHalf || undefined,
    endHalf: (form.endHalf && end > start) || undefined,
    userId,
  }
}

/** "3 Arbeitstage · Rest danach 12,5 Tage" */
export function previewText({ days, balanceAfter }: AbsencePreview, isVacation: boolean): string {
  return (
    workdayCount(days) +
    (isVacation && balanceAfter !== null ? ` · Rest danach ${dayCount(balanceAfter)}` : '')
  )
}
