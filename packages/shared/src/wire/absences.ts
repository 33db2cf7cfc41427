import type { AbsenceKind, AbsencePolicy as AbsenceRules, SickNoteStatus } from '../people/absences'

/* Days are ISO dates; counts of days may have fractions. */

/** Sick reports are `reported`. */
export type AbsenceStatus = 'requested' | 'approved' | 'rejected' | 'cancelled' | 'reported'

export interface SickNoteInfo {
  certificateStatus: SickNoteStatus
  certificateDueBy: string | null
  certificateDocumentId: string | null
  /** The health insurer, or empty. */
  insurance: string
  expectedEndUnknown: boolean
}

export interface Absence {
  id: string
  userId: string
  person: { name: string }
  kind: AbsenceKind
  status: AbsenceStatus
  start: string
  /** The last day. While the end is open, the day up to which the entry is drawn. */
  end: string
  startHalf: boolean
  endHalf: boolean
  openEnded: boolean
  /** Working days. */
  days: number | null
  note: string
  substitute: { name: string } | null
  decidedBy: string | null
  decidedAt: string | null
  decisionNote: string | null
  /** The viewer may only know that the person is away. */
  masked: boolean
  canDecide: boolean
  canCancel: boolean
  canEdit: boolean
  sick?: SickNoteInfo
}

export interface TeamPerson {
  userId: string
  name: string
  isMe: boolean
  /** The days off of someone who works part time. */
  nonWorkdays: string[]
  /** Of someone who works in another state than the firm; the others have the firm's. */
  holidays?: { date: string; name: string }[]
}

export interface AbsenceOverlap {
  date: string
  count: number
  /** The firm's threshold is reached. */
  warn: boolean
  people: { name: string }[]
}

export interface TeamAbsenceRange {
  from: string
  to: string
  people: TeamPerson[]
  items: Absence[]
  holidays: { date: string; name: string }[]
  overlaps: AbsenceOverlap[]
  /** May enter absences for others, and manage sick notes. */
  canManage: boolean
  visibility: AbsenceRules['teamVisibility']
}

export type CarryoverStatus = 'none' | 'open' | 'used' | 'forfeit_unclear' | 'forfeit_documented'

/** What a manager may change in a leave account. */
export interface BalanceChanges {
  carryoverDays: number
  carryoverExpires: string | null
  adjustmentDays: number
  adjustmentNote: string
  /** Leave from years of illness lapses only 15 months after the year's end. */
  longIllnessReview: boolean
  contractClause: string | null
}

/** The leave account of one person in one year. */
export interface AbsenceBalance extends BalanceChanges {
  userId: string
  name: string
  year: number
  annualDays: number
  carryoverStatus: CarryoverStatus
  /** What of the carry-over is neither taken nor planned by the day on which it lapses. */
  carryoverLeft?: number
  taken: number
  planned: number
  requested: number
  /** Given back for days of leave on which the person was sick with a certificate. */
  sickCredited: number
  remaining: number
  /** The firm has not saved its rules yet, so the default entitlement was used. */
  needsReview: boolean
  entitlementNote: string
  belowLegalMinimum: boolean
  legalMinimum: number
  noticeSentAt: string | null
}

export interface AbsencePolicy extends AbsenceRules {
  /** Null while the defaults were never saved. */
  updatedAt: string | null
}

export interface ProfileChanges {
  /** Null for the firm's default. */
  annualDays: number | null
  /** 0 is Sunday; kept Monday first. */
  weekdays: number[]
  /** Whose holidays count; null for the company's state. */
  state: string | null
  startDate: string | null
  endDate: string | null
}

export interface AbsenceProfile extends ProfileChanges {
  userId: string
  name: string
  /** The entitlement, converted to the person's working days. */
  effectiveAnnualDays: number
  stateName: string
}

/** What a planned request would count. */
export interface AbsencePreview {
  days: number
  balanceAfter: number | null
  warnings: { code: string; text: string; tone: 'info' | 'warning' | 'error' }[]
}

export interface TodayAbsentEntry {
  userId: string
  name: string
  isMe: boolean
  label: string
  until: string | null
}

/** Its flags travel only when they are true. */
export interface AbsenceRequest {
  kind: AbsenceKind
  start: string
  end: string
  startHalf?: true
  endHalf?: true
  note?: string
  substituteId?: string
  /** Only when it is entered for someone else. */
  userId?: string
  approveNow?: true
}

export interface SickReport {
  kind: 'sick' | 'child_sick'
  start: string
  expectedEnd: string | null
  followUp?: true
  accident?: true
  userId?: string
}

export interface SickReportResult {
  absence: Absence
  overlapsVacation: { days: number } | null
}
