/*
 * Turns a workflow step into text fields for its form and back again, and puts edited steps into a
 * workflow that may have changed elsewhere. stepToDraft fills the fields; buildStep has stepOf
 * check them and returns either a new step or the sentence to show. The checks throw a Fault at
 * the first field that fails, so the user gets one sentence at a time. replaceStep and mergeSteps
 * work on whole definitions and leave those they are given unchanged.
 */
import {
  TASK_KINDS,
  type ApprovalStep,
  type StepRole,
  type WaitStep,
  type WorkflowDefinition,
  type WorkflowStep,
  type WorkflowStepKind,
} from '@vandrel/shared'
import { isSameValue } from '@/platform/changedFields'

/** A step as its form holds it: every field is text. */
export interface StepDraft {
  label: string
  role: string
  /** "user:…" or "group:…"; empty for everyone with the role. */
  approver: string
  taskKind: string
  dueInDays: string
  tag: string
  caseName: string
  target: string
  waitMode: string
  days: string
  untilField: string
  offsetDays: string
  untilEvent: string
  timeoutDays: string
  onEvent: string
  afterDays: string
  instruction: string
}

const EMPTY: StepDraft = {
  label: '',
  role: '',
  approver: '',
  taskKind: 'custom',
  dueInDays: '',
  tag: '',
  caseName: '',
  target: 'datev',
  waitMode: 'days',
  days: '',
  untilField: '',
  offsetDays: '',
  untilEvent: 'document.paid',
  timeoutDays: '',
  onEvent: 'continue',
  afterDays: '',
  instruction: '',
}

/**
 * Zero has to stay visible as "0": only a missing count gives an empty field, which parseDayCount
 * reads back as null.
 */
const asText = (count: number | undefined) => (count == null ? '' : String(count))

export function stepToDraft(step: WorkflowStep): StepDraft {
  const draft = {
    ...EMPTY,
    label: 'label' in step ? step.label : '',
    role: ('role' in step && step.role) || '',
  }
  switch (step.kind) {
    case 'approval':
      return { ...draft, approver: approverOf(step) }
    case 'task':
      return { ...draft, taskKind: step.taskKind, dueInDays: asText(step.dueInDays) }
    case 'tag':
      return { ...draft, tag: step.tag }
    case 'move_to_case':
      return { ...draft, caseName: step.caseName }
    case 'export':
      return { ...draft, target: step.target }
    case 'escalate':
      return { ...draft, afterDays: asText(step.afterDays) }
    case 'ai':
      return { ...draft, instruction: step.instruction }
    // An event outranks a date field, and days are what remains, so a step with both untilEvent
    // and days opens in event mode.
    case 'wait':
      return {
        ...draft,
        waitMode: step.untilEvent ? 'event' : step.untilField ? 'field' : 'days',
        days: asText(step.days),
        untilField: step.untilField ?? '',
        offsetDays: asText(step.offsetDays),
        untilEvent: step.untilEvent ?? EMPTY.untilEvent,
        timeoutDays: asText(step.timeoutDays),
        onEvent: step.onEvent ?? EMPTY.onEvent,
      }
    default:
      return draft
  }
}

function approverOf({ assigneeId, groupId }: ApprovalStep): string {
  if (assigneeId) return `user:${assigneeId}`
  return groupId ? `group:${groupId}` : ''
}

/** Null for an empty field, NaN for anything but a whole number of at most four digits. */
export function parseDayCount(text: string): number | null {
  const trimmed = text.trim()
  if (!trimmed) return null
  // A typographic minus is accepted but has to become a hyphen, as Number can't read it: "−14"
  // gives -14, while "1.5" and "12345" give NaN.
  return /^[-−+]?\d{1,4}$/.test(trimmed) ? Number(trimmed.replace('−', '-')) : NaN
}

/** The sentence for what the user still has to mend. */
class Fault extends Error {}

export type BuiltStep = { step: WorkflowStep; fault?: never } | { step?: never; fault: string }

/**
 * Turns the form back into a step, which holds only what the form knows, and of the old step its conditions and its
 * month.
 */
export function buildStep(kind: WorkflowStepKind, draft: StepDraft, old: WorkflowStep): BuiltStep {
  try {
    return { step: stepOf(kind, draft, old) }
  } catch (error) {
    // Only a Fault is the user's to mend; any other error is passed on instead of appearing as a
    // sentence in the form.
    if (error instanceof Fault) return { fault: error.message }
    throw error
  }
}

function need(text: string, fault: string, shortest = 1): string {
  const trimmed = text.trim()
  if (trimmed.length < shortest) throw new Fault(fault)
  return trimmed
}

function optionalCount(text: string, min: number, max: number, fault: string): number | undefined {
  const count = parseDayCount(text)
  if (count === null) return undefined
  // Written as a negation because NaN fails both comparisons: "abc" ends up here just as 400 does
  // with a maximum of 365.
  if (!(count >= min && count <= max)) throw new Fault(fault)
  return count
}

function needCount(text: string, min: number, max: number, fault: string): number {
  const count = optionalCount(text, min, max, fault)
  if (count === undefined) throw new Fault(fault)
  return count
}

const TAG_MAX = 40
const INSTRUCTION_MAX = 500

function stepOf(kind: WorkflowStepKind, draft: StepDraft, old: WorkflowStep): WorkflowStep {
  // Both tag and move_to_case return before the label is checked: they have none, and need would
  // refuse the empty field.
  if (kind === 'tag') return { kind, tag: need(draft.tag, 'Bitte nenne das Schlagwort.').slice(0, TAG_MAX) }
  if (kind === 'move_to_case')
    return { kind, caseName: need(draft.caseName, 'Bitte nenne das Projekt oder die Akte.') }

  const label = need(draft.label, 'Bitte gib dem Schritt eine Beschriftung.')
  // An approval or escalation without a role falls to the owner. The notify case reads draft.role
  // itself, because there an empty role is left out of the step.
  const role = (draft.role || 'owner') as StepRole
  switch (kind) {
    case 'approval': {
      const when = old.kind === 'approval' && old.when?.length ? old.when : undefined
      return { kind, label, role, ...(when && { when }), ...readApprover(draft.approver) }
    }
    case 'task': {
      const dueInDays = optionalCount(
        draft.dueInDays,
        0,
        365,
        'Die Frist muss zwischen 0 und 365 Tagen liegen.',
      )
      const taskKind = TASK_KINDS.find((one) => one === draft.taskKind) ?? 'custom'
      // Compared with undefined, since 0 is a valid deadline that a check for truthiness would
      // lose.
      return { kind, label, taskKind, ...(dueInDays !== undefined && { dueInDays }) }
    }
    case 'export': {
      const target = (['email', 'webhook'] as const).find((one) => one === draft.target) ?? 'datev'
      return { kind, label, target }
    }
    case 'notify':
      return {
        kind,
        label,
        ...(draft.role && draft.role !== 'manager' && { role: draft.role as StepRole }),
      }
    case 'datev_export':
      return { kind, label, ...(old.kind === 'datev_export' && old.period && { period: old.period }) }
    case 'ai': {
      const fault = 'Was soll die KI im Dokument nachsehen? Bitte ein paar Worte.'
      return { kind, label, instruction: need(draft.instruction, fault, 3).slice(0, INSTRUCTION_MAX) }
    }
    case 'escalate': {
      const afterDays = needCount(draft.afterDays, 1, 365, 'Nach wie vielen Tagen? Bitte 1 bis 365.')
      return { kind, label, role, afterDays }
    }
    case 'wait':
      return waitStepOf(label, draft)
  }
}

function readApprover(approver: string): Pick<ApprovalStep, 'assigneeId' | 'groupId'> {
  // "user:42" gives the target 'user' and the id '42'. Without a match the empty array leaves id
  // undefined, and the approval names nobody in particular.
  const [, target, id] = /^(user|group):(.+)$/.exec(approver) ?? []
  if (!id) return {}
  return target === 'user' ? { assigneeId: id } : { groupId: id }
}

function waitStepOf(label: string, draft: StepDraft): WaitStep {
  const kind = 'wait'
  // Only the fields of the chosen mode are read, so days typed before switching to an event don't
  // reach the step.
  if (draft.waitMode === 'event') {
    const timeoutDays = optionalCount(draft.timeoutDays, 1, 365, 'Höchstens wie viele Tage? Bitte 1 bis 365.')
    return {
      kind,
      label,
      untilEvent: draft.untilEvent as WaitStep['untilEvent'],
      ...(timeoutDays !== undefined && { timeoutDays }),
      ...(draft.onEvent === 'stop' && { onEvent: 'stop' }),
    }
  }
  if (draft.waitMode === 'field') {
    const untilField = need(draft.untilField, 'Bitte wähle das Datum im Dokument.')
    const fault = 'Der Versatz muss zwischen -365 und 365 Tagen liegen.'
    const offsetDays = optionalCount(draft.offsetDays, -365, 365, fault)
    // Zero and an empty field both leave offsetDays out, so a typed 0 comes back as an empty
    // field.
    return { kind, label, untilField, ...(offsetDays && { offsetDays }) }
  }
  const days = needCount(draft.days, 0, 365, 'Wie viele Tage soll ich warten? Bitte 0 bis 365.')
  return { kind, label, days }
}

/** A copy with another step in this place; an index outside the steps changes nothing. */
export function replaceStep(
  definition: WorkflowDefinition,
  index: number,
  step: WorkflowStep,
): WorkflowDefinition {
  // Checked first because with() throws for an index past the end and counts a negative one from
  // the back.
  if (!definition.steps[index]) return definition
  return { ...definition, steps: definition.steps.with(index, step) }
}

/** The steps changed since `known`, put into the workflow as it is `now`. Null without any, or where both were changed. */
export function mergeSteps(known: WorkflowDefinition, own: WorkflowDefinition, now: WorkflowDefinition) {
  // Steps are compared place by place. With known [a, b], own [a, mine] and now [hers, b], only
  // place 1 has changed here, and the result is [hers, mine].
  const changed = own.steps.flatMap((step, at) => (isSameValue(step, known.steps[at]) ? [] : [{ at, step }]))
  const changeIn = (definition: WorkflowDefinition) =>
    changed.reduce((before, { at, step }) => replaceStep(before, at, step), definition)
  // The places changed here must still be as they were in `known`. Even the same change made on
  // both sides counts as a conflict.
  const isFree = changed.every(({ at }) => isSameValue(now.steps[at], known.steps[at]))
  // Replacing can't add or remove steps or alter the trigger, so an own definition that differs in
  // such a way doesn't match and gives null.
  const isAll = isSameValue(changeIn(known), own) // else it was rebuilt
  return changed.length > 0 && isFree && isAll ? changeIn(now) : null
}
