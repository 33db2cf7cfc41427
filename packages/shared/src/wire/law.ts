import type {
  DEADLINE_ALERT_LABELS,
  DEADLINE_BOOK_FILTERS,
  DEADLINE_STATUS_LABELS,
  PROOF_KINDS,
} from '../law/deadlineBook'
import type { CONFLICT_HIT_LABELS, CONFLICT_RESULT_LABELS, PARTY_ROLES } from '../law/mandates'
import type { DeadlineTrigger } from '../law/proceduralDeadlines'
import type { Deadline } from './tasks'

/* Days are ISO dates. Of a timestamp the screens show day and time as the server wrote them. */

/* ---------- The deadline book ---------- */

export type LegalDeadlineState = keyof typeof DEADLINE_STATUS_LABELS
export type DeadlineAlert = keyof typeof DEADLINE_ALERT_LABELS
export type DeadlineBookFilter = (typeof DEADLINE_BOOK_FILTERS)[number]
export type ProofKind = (typeof PROOF_KINDS)[number]

/** One line of the way in which a due day was reckoned, such as a rule that was applied. */
export interface CalcStep {
  text: string
  /** The paragraph it stands on. */
  basis?: string | null
}

/** What makes a deadline a legal one: how its day came about, and who did what. */
export interface LegalDeadline {
  /** Empty for a free deadline. */
  ruleId: string | null
  state: LegalDeadlineState
  /** It can't be extended. */
  notfrist: boolean
  /** The Vorfrist: the day on which the work on it has to begin. */
  preDueDate: string | null
  triggerKind: DeadlineTrigger | null
  triggerDate: string | null
  /** The day comes from the document's date, and still has to be confirmed. */
  triggerFromDocumentDate: boolean
  verkuendungDate: string | null
  /** Served abroad. */
  abroad: boolean
  /** The due day before the last extension. */
  extendedFrom: string | null
  /** Why the due day differs from the reckoned one. */
  overrideReason: string | null
  calc: CalcStep[]
  enteredBy: { id: string; name: string } | null
  enteredAt: string | null
  checkedBy: { name: string } | null
  checkedAt: string | null
  doneBy: { name: string } | null
  doneAt: string | null
  proofKind: ProofKind | null
  proofDocument: { title: string } | null
  doneNote: string | null
  /** It was completed before a second person had checked it. */
  doneUnchecked: boolean
  dismissedReason: string | null
}

/** One entry of the deadline book. */
export interface LegalDeadlineItem {
  deadline: Pick<Deadline, 'id' | 'title' | 'dueDate' | 'status'>
  /** Missing for a plain deadline of the case. */
  legal: LegalDeadline | null
  case: { id: string; name: string; aktenzeichen: string | null } | null
  needs: DeadlineAlert[]
}

export interface DeadlineBookList {
  items: LegalDeadlineItem[]
  counts: { notfristHeute: number; vorfristHeute: number; ueberfaellig: number; ungeprueft: number }
  /** The server's day, which the screens take for today. */
  today: string
  fourEyes: boolean
}

/** The length of a free deadline: one of the three, at least 1. */
export type DeadlineOffset = { days: number } | { weeks: number } | { months: number }

export interface DeadlineTriggerInput {
  triggerKind: DeadlineTrigger
  triggerDate: string
  /** Only for rules with an outer limit. */
  verkuendungDate: string | null
  abroad: boolean
}

/** Either `ruleId` or `customOffset` is set. */
export interface DeadlineCalcRequest extends DeadlineTriggerInput {
  ruleId: string | null
  customOffset: DeadlineOffset | null
}

export interface DeadlineCalcResult {
  dueDate: string
  preDueDate: string
  notfrist: boolean
  label: string
  steps: CalcStep[]
  warnings: string[]
  /** Whose holidays counted; `DE` when the firm's data lack the federal state. */
  state: string
}

export interface NewLegalDeadline extends DeadlineCalcRequest {
  caseId: string
  title: string | null
  dueDateOverride: string | null
  overrideReason: string | null
}

export interface DeadlineCompletion {
  proofKind: ProofKind
  proofDocumentId: string | null
  note: string
}

/* ---------- The daily control of what goes out ---------- */

export interface OutgoingCheckEntry {
  by: { name: string }
  at: string
  /** How many deadlines were still open at that moment. */
  openCount: number
  note?: string | null
}

export interface OutgoingCheckDay {
  day: string
  /** Time of day from which the reminder runs. */
  dueAfter: string
  /** The day's deadlines that are open or without proof. */
  open: number
  items: LegalDeadlineItem[]
  checks: OutgoingCheckEntry[]
}

/* ---------- Conflicts of interest ---------- */

export type PartyRole = (typeof PARTY_ROLES)[number]

export interface PartyEntry {
  name: string
  role: PartyRole
}

export interface ConflictHit {
  severity: keyof typeof CONFLICT_HIT_LABELS
  /** It lies in a case file that the viewer may not see. */
  hidden: boolean
  /** The name of the check that hit. */
  name: string
  matchedName: string
  /** `absender` for the sender of a filed document. */
  foundRole: PartyRole | 'absender'
  case: { aktenzeichen: string | null; name: string; year: number; status: string } | null
}

export type ConflictDecision = 'cleared' | 'refused'

/** Names compared with the firm's case files and senders, for conflicts of interest. */
export interface ConflictCheck {
  id: string
  names: PartyEntry[]
  verdict: keyof typeof CONFLICT_RESULT_LABELS
  decision: ConflictDecision | 'open'
  decidedBy: { name: string } | null
  reason: string | null
  /** The viewer may decide it now. */
  canDecide: boolean
  /** It allows a new case file or a further party. */
  usable: boolean
  hits: ConflictHit[]
  createdAt: string
}

/* ---------- Case files ---------- */

export interface CaseParty extends PartyEntry {
  id: string
}

/** The law firm's side of a case. */
export interface LawCaseFile {
  parties: CaseParty[]
  /** The file's last one. */
  conflictCheck: ConflictCheck | null
  mandateEndedOn: string | null
  /** How long the hand file has to be kept. */
  retentionUntil: string | null
}

export interface NewLawCase {
  name: string
  /** By the keys of the case's detail fields, such as `aktenzeichen_intern`. */
  details: Record<string, string>
  parties: PartyEntry[]
  conflictCheckId: string
}

/* ---------- Settings ---------- */

export interface LawFirmSettingsInput {
  /** Who enters a deadline doesn't check it. */
  fourEyes: boolean
  /** How many days before the due day the Vorfrist lies, for deadlines of a month or more. */
  vorfristDays: number
  outgoingCheckTime: string
  /** Besides owners and admins, who always count. */
  lawyerIds: string[]
}

export interface LawFirmSettings extends LawFirmSettingsInput {
  canEdit: boolean
  isLawyer: boolean
  /** A standing notice about the check by a second person. */
  fourEyesHint?: string | null
}
