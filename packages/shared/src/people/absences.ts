import type { Tone } from '../look/tone'

export type AbsenceKind =
  'vacation' | 'sick' | 'child_sick' | 'special' | 'training' | 'comp_time' | 'unpaid' | 'other' | 'absent'

export interface AbsenceKindDef {
  readonly label: string
  readonly icon: string
  readonly tone: Tone
  readonly countsAgainstVacation: boolean
  /** Until the firm decides otherwise. */
  readonly needsApprovalDefault: boolean
  readonly allowsNote: boolean
}

/** Why people are away, in display order. */
export const ABSENCE_KINDS: Readonly<Record<AbsenceKind, AbsenceKindDef>> = {
  vacation: {
    label: 'Urlaub',
    icon: 'umbrella-beach',
    tone: 'yellow',
    countsAgainstVacation: true,
    needsApprovalDefault: true,
    allowsNote: true,
  },
  sick: {
    label: 'Krank',
    icon: 'bed',
    tone: 'rose',
    countsAgainstVacation: false,
    needsApprovalDefault: false,
    allowsNote: false,
  },
  child_sick: {
    label: 'Kind krank',
    icon: 'child',
    tone: 'rose',
    countsAgainstVacation: false,
    needsApprovalDefault: false,
    allowsNote: false,
  },
  special: {
    label: 'Sonderurlaub',
    icon: 'star',
    tone: 'violet',
    countsAgainstVacation: false,
    needsApprovalDefault: true,
    allowsNote: true,
  },
  training: {
    label: 'Fortbildung',
    icon: 'graduation-cap',
    tone: 'blue',
    countsAgainstVacation: false,
    needsApprovalDefault: true,
    allowsNote: true,
  },
  comp_time: {
    label: 'Freizeitausgleich',
    icon: 'clock-rotate-left',
    tone: 'blue',
    countsAgainstVacation: false,
    needsApprovalDefault: true,
    allowsNote: true,
  },
  unpaid: {
    label: 'Unbezahlt frei',
    icon: 'calendar-minus',
    tone: 'gray',
    countsAgainstVacation: false,
    needsApprovalDefault: true,
    allowsNote: true,
  },
  other: {
    label: 'Sonstiges',
    icon: 'calendar-xmark',
    tone: 'gray',
    countsAgainstVacation: false,
    needsApprovalDefault: true,
    allowsNote: true,
  },
  absent: {
    label: 'Abwesend',
    icon: 'user-slash',
    tone: 'gray',
    countsAgainstVacation: false,
    needsApprovalDefault: false,
    allowsNote: false,
  },
}

export function isSickKind(kind: string): boolean {
  return kind === 'sick' || kind === 'child_sick'
}

/** Where the certificate for a sick note stands. */
export const SICK_NOTE_STATUSES = [
  'none',
  'pending',
  'received',
  'eau_requested',
  'eau_retrieved',
  'not_needed',
] as const

export type SickNoteStatus = (typeof SICK_NOTE_STATUSES)[number]

export const SICK_NOTE_STATUS_LABELS: Readonly<Record<SickNoteStatus, string>> = {
  none: 'Noch nichts',
  pending: 'Wird nachgereicht',
  received: 'Liegt vor',
  eau_requested: 'eAU angefragt',
  eau_retrieved: 'eAU abgerufen',
  not_needed: 'Nicht nötig',
}

export interface AbsencePolicy {
  /** Days of leave a year for five working days a week. */
  readonly defaultAnnualDays: number
  /** Kinds that somebody has to approve; sickness never is one. */
  readonly approvalKinds: readonly AbsenceKind[]
  /** Whether colleagues may see that somebody is on vacation, or only that they are away. */
  readonly teamVisibility: 'vacation_visible' | 'absent_only'
  /** Warns when so many people are away at the same time. */
  readonly overlapWarnAt: number
  /** The day of sickness from which a certificate is due. */
  readonly certificateAfterDays: number
  /** Years for which the details of sick notes are kept. */
  readonly sickRetentionYears: number
}

/** Holds until the firm saves rules of its own. */
export const ABSENCE_POLICY_DEFAULTS: AbsencePolicy = {
  defaultAnnualDays: 30,
  approvalKinds: ['vacation', 'special', 'training', 'comp_time', 'unpaid', 'other'],
  teamVisibility: 'vacation_visible',
  overlapWarnAt: 2,
  certificateAfterDays: 4,
  sickRetentionYears: 3,
}

/** Reminds a person of their remaining leave; the words in braces are filled in. */
export const VACATION_REMINDER_TEMPLATE =
  'Du hast für {jahr} noch {rest} Urlaubstage. Bitte plane sie bis {frist} ein und stell rechtzeitig einen Antrag. Nicht genommener Urlaub kann sonst zum {frist} verfallen (§ 7 Abs. 3 BUrlG).'

interface LeaveLeft {
  year: number
  remaining: number
  carryoverExpires: string | null
  carryoverLeft?: number
}

/** The leave that lapses next, for the notice about it: what was carried into the year, then the year's own. */
export function lapsingLeave({ year, remaining, carryoverExpires, carryoverLeft }: LeaveLeft, today: string) {
  if (!carryoverExpires || carryoverExpires < today || carryoverLeft === 0)
    return { year, remaining, deadline: `${year + 1}-03-31` }
  return carryoverLeft !== undefined && carryoverExpires.startsWith(`${year}-`)
    ? { year: year - 1, remaining: carryoverLeft, deadline: carryoverExpires }
    : { year, remaining, deadline: carryoverExpires }
}

/** The leave that the law grants at least: 24 days for six working days a week. */
export function statutoryLeaveDays(workdaysPerWeek: number): number {
  const workdays = Math.min(Math.max(Math.round(workdaysPerWeek), 0), 6)
  return (workdays * 24) / 6
}
