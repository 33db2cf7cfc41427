import type { DocTypeId } from '../documents/documentTypes'
import type { ScheduleCadence } from '../wire/schedules'
import { isRecord } from '../values/isRecord'
import type { UserRole } from '../wire/session'

export interface WorkflowCondition {
  /**
   * `amountGross`, `amountNet`, `docType`, `sender`, `title`, `project`, `quelle` (the way in), or the key of a field
   * that a document type has.
   */
  readonly field: string
  readonly op: 'eq' | 'neq' | 'gt' | 'gte' | 'lt' | 'lte' | 'contains'
  /** Euros, the id of a document type, or any other value. */
  readonly value: number | string
}

/** A day counted from a date that a document carries. */
export interface WorkflowDate {
  readonly source: 'field' | 'deadline'
  /** For the source `field`. */
  readonly field?: string
  /** For the source `deadline`. */
  readonly deadlineKind?: string
  /** Negative before the date. */
  readonly offsetDays?: number
}

/** Something that should be there and isn't: an invoice for a delivery note, or the payment of an invoice. */
export interface WorkflowWatchdog {
  readonly expect: 'invoice_for_delivery' | 'payment'
  readonly days?: number
  /** Counts from the due date; otherwise from the day the document came. */
  readonly from?: 'due' | 'received'
}

export interface WorkflowTrigger {
  /** Any other value than these means that a document arrives, too. */
  readonly event:
    | 'document.received'
    | 'document.filed'
    | 'field.changed'
    | 'form.submitted'
    | 'date'
    | 'watchdog'
    | 'schedule'
  /** Absent for any document. */
  readonly docType?: DocTypeId
  /** For `field.changed`. */
  readonly field?: string
  readonly date?: WorkflowDate
  readonly watchdog?: WorkflowWatchdog
  readonly cadence?: ScheduleCadence
}

/** A role that users have, or `manager`, the superior of whoever it is about. */
export type StepRole = UserRole | 'manager'

export const TASK_KINDS = ['review', 'approve', 'reply', 'pay', 'sign', 'custom'] as const
export type TaskKind = (typeof TASK_KINDS)[number]

export interface ApprovalStep {
  readonly kind: 'approval'
  readonly label: string
  readonly role: StepRole
  /** Limits the approval to documents for which all of these hold. */
  readonly when?: readonly WorkflowCondition[]
  /** One person or group, in place of everyone with the role. */
  readonly assigneeId?: string
  readonly groupId?: string
}

export interface TaskStep {
  readonly kind: 'task'
  readonly label: string
  readonly taskKind: TaskKind
  readonly dueInDays?: number
}

export interface TagStep {
  readonly kind: 'tag'
  readonly tag: string
}

export interface MoveStep {
  readonly kind: 'move_to_case'
  readonly caseName: string
}

export interface ExportStep {
  readonly kind: 'export'
  readonly label: string
  readonly target: 'datev' | 'email' | 'webhook'
}

export interface NotifyStep {
  readonly kind: 'notify'
  readonly label: string
  /** Absent for the user whose workflow it is. */
  readonly role?: StepRole
}

/** Waits some days, or until a date of the document, or until something happens. */
export interface WaitStep {
  readonly kind: 'wait'
  readonly label: string
  readonly days?: number
  readonly untilField?: string
  /** Negative before the date. */
  readonly offsetDays?: number
  readonly untilEvent?: 'document.paid' | 'invoice.linked' | 'document.tagged'
  readonly timeoutDays?: number
  /** `stop` ends the workflow when the event comes; otherwise it goes on. */
  readonly onEvent?: 'stop'
}

/** Hands on what is still open after some days. */
export interface EscalateStep {
  readonly kind: 'escalate'
  readonly label: string
  readonly afterDays: number
  readonly role: StepRole
}

export interface DatevExportStep {
  readonly kind: 'datev_export'
  readonly label: string
  /** Absent for the previous month. */
  readonly period?: 'current_month' | 'previous_month'
}

/** The assistant looks something up in the document. */
export interface AiStep {
  readonly kind: 'ai'
  readonly label: string
  readonly instruction: string
}

export type WorkflowStep =
  | ApprovalStep
  | TaskStep
  | TagStep
  | MoveStep
  | ExportStep
  | NotifyStep
  | WaitStep
  | EscalateStep
  | DatevExportStep
  | AiStep

export type WorkflowStepKind = WorkflowStep['kind']

/** One trigger, conditions that must all hold, and steps in their order. */
export interface WorkflowDefinition {
  readonly trigger: WorkflowTrigger
  readonly conditions?: readonly WorkflowCondition[]
  readonly steps: readonly WorkflowStep[]
}

const isRecords = (value: unknown) => Array.isArray(value) && value.every(isRecord)
const isOptionalList = (value: unknown) => value == null || isRecords(value)

/** Takes a definition from outside, whose steps and values may still be any; null when it is none. */
export function readWorkflowDefinition(value: unknown): WorkflowDefinition | null {
  if (!isRecord(value) || !isRecord(value.trigger) || !isRecords(value.steps)) return null
  const definition = value as unknown as WorkflowDefinition
  const hasKinds = definition.steps.every(
    (step) => typeof step.kind === 'string' && isOptionalList((step as { when?: unknown }).when),
  )
  return hasKinds && isOptionalList(value.conditions) ? definition : null
}
