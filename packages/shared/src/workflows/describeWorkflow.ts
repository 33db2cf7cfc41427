/*
 * Turns a workflow definition into German display text: one node for the trigger, one for a step,
 * and a single line for the whole. Label tables translate the stored keys, and a key without a
 * label falls back to itself or to a general word, so odd data still gives a sentence. The
 * functions keep no state. The summary reuses the node titles and cuts off their "Wenn: " and
 * "Dann: ", so a new wording of these prefixes has to be made in both places.
 */
import { scheduleText } from '../calendar/scheduleText'
import { DOC_TYPE_IDS, DOC_TYPES, isDocTypeId } from '../documents/documentTypes'
import type { Tone } from '../look/tone'
import { formatAmountShort } from '../money/germanFormat'
import type {
  ApprovalStep,
  ExportStep,
  WaitStep,
  WorkflowCondition,
  WorkflowDefinition,
  WorkflowStep,
  WorkflowTrigger,
} from './workflowDefinition'

/**
 * Several cases share an icon: both kinds of export use `export`, and `trigger` stands for the
 * events without an icon of their own.
 */
export type WorkflowIcon =
  | 'trigger'
  | 'date'
  | 'watchdog'
  | 'schedule'
  | 'approval'
  | 'task'
  | 'tag'
  | 'folder'
  | 'export'
  | 'notify'
  | 'wait'
  | 'escalate'
  | 'ai'

/** The trigger or a step of a workflow in German words. */
export interface WorkflowNode {
  icon: WorkflowIcon
  tone: Tone
  title: string
  sub: string
  /** The step's place among the steps; absent for the trigger. */
  stepIndex?: number
}

/**
 * Keys are plain strings because stored values may be missing from a table. Read through
 * `labelIn`, which answers undefined for those.
 */
type Labels = Readonly<Record<string, string>>

export const CONDITION_OPS: Labels = {
  eq: '=',
  neq: '≠',
  gt: '>',
  gte: '≥',
  lt: '<',
  lte: '≤',
  contains: 'enthält',
}

/**
 * These labels win over the ones that document types give their fields. `describeCondition` writes
 * "Typ" itself, so a new label for `docType` has to be changed there too.
 */
export const CONDITION_FIELDS: Labels = {
  amountGross: 'Betrag',
  amountNet: 'Netto',
  docType: 'Typ',
  sender: 'Absender',
  title: 'Titel',
  project: 'Projekt',
  quelle: 'Eingangsweg',
}

export const STEP_ROLE_LABELS: Labels = {
  owner: 'Inhaber',
  admin: 'Administrator',
  member: 'Mitarbeiter',
  guest: 'Gast',
  manager: 'Leitung',
}

export const TASK_KIND_LABELS: Labels = {
  review: 'Prüfen',
  approve: 'Freigeben',
  reply: 'Antworten',
  pay: 'Bezahlen',
  sign: 'Unterschreiben',
  custom: 'Aufgabe',
}

export const DEADLINE_KIND_LABELS: Labels = {
  payment: 'Zahlungsfrist',
  skonto: 'Skonto-Frist',
  objection: 'Einspruchsfrist',
  cancellation: 'Kündigungsfrist',
  reminder: 'Erinnerung',
  appointment: 'Termin',
  retention: 'Aufbewahrungsfrist',
  custom: 'Frist',
}

/**
 * Each text starts with "bis" because `waitStepText` opens the subtitle with it and appends the
 * time limit.
 */
export const WAIT_EVENT_TEXTS: Labels = {
  'document.paid': 'bis die Rechnung bezahlt ist',
  'invoice.linked': 'bis die passende Rechnung da ist',
  'document.tagged': 'bis ein Schlagwort gesetzt wird',
}

/** The label of a key; a table has no entry "constructor". */
const labelIn = (labels: Labels, key: string | undefined) =>
  key !== undefined && Object.hasOwn(labels, key) ? labels[key] : undefined

const roleName = (role: string) => labelIn(STEP_ROLE_LABELS, role) ?? role

/**
 * Only exactly 1 is singular. The default turns an undefined count into "0 Tage"; it doesn't catch
 * null.
 */
const days = (count = 0) => (count === 1 ? '1 Tag' : `${count} Tage`)
/** After "nach" or "in". */
const daysDative = (count = 0) => (count === 1 ? '1 Tag' : `${count} Tagen`)

/* ---------- Conditions ---------- */

export function workflowFieldLabel(key: string): string {
  // Searches the fields of all document types; when several types share a key, the first in the
  // order of `DOC_TYPE_IDS` gives the label.
  const fields = DOC_TYPE_IDS.flatMap((id) => DOC_TYPES[id].fields)
  return labelIn(CONDITION_FIELDS, key) ?? fields.find((field) => field.key === key)?.label ?? key
}

export function describeCondition({ field, op, value }: WorkflowCondition): string {
  const symbol = labelIn(CONDITION_OPS, op) ?? op
  const isAmount = field === 'amountGross' || field === 'amountNet'
  // Numeric strings count as well: `lte` with "4999.5" becomes "≤ 4.999,50 €". A value such as
  // "viel" is NaN and goes on to the last line, which names the field.
  if (isAmount && Number.isFinite(Number(value))) return `${symbol} ${formatAmountShort(Number(value))}`
  if (field === 'docType') return `Typ ${symbol} ${isDocTypeId(value) ? DOC_TYPES[value].label : value}`
  return `${workflowFieldLabel(field)} ${symbol} ${value}`
}

/**
 * A missing list gives an empty string, just as an empty one does.
 */
export const describeConditions = (
  conditions: readonly WorkflowCondition[] | null | undefined,
  separator = ' · ',
) => (conditions ?? []).map(describeCondition).join(separator)

/* ---------- Trigger ---------- */

const ANY_DOCUMENT = 'Dokument'

/**
 * `whenAbsent` applies only if no type is set. An unknown type reads "Dokument" even where the
 * caller passes "Lieferschein" or "Rechnung".
 */
function typeLabel({ docType }: WorkflowTrigger, whenAbsent = ANY_DOCUMENT): string {
  if (!docType) return whenAbsent
  return isDocTypeId(docType) ? DOC_TYPES[docType].label : ANY_DOCUMENT
}

export function describeTrigger({ trigger, conditions }: WorkflowDefinition): WorkflowNode {
  const [icon, title, sub] = triggerWords(trigger)
  // Conditions replace the trigger's own subtitle instead of joining it, so the hint on how
  // documents arrive shows only without conditions.
  return {
    icon,
    tone: 'yellow',
    title: `Wenn: ${title}`,
    sub: conditions?.length ? `nur wenn ${describeConditions(conditions, ' und ')}` : sub,
  }
}

function triggerWords(trigger: WorkflowTrigger): [icon: WorkflowIcon, title: string, sub: string] {
  const type = typeLabel(trigger)
  switch (trigger.event) {
    case 'date':
      return ['date', dateWords(trigger), `bei jedem Dokument: ${type}`]
    case 'watchdog':
      return ['watchdog', watchdogWords(trigger), 'ich schaue jeden Tag nach']
    case 'schedule':
      // `scheduleText` ends with the time, as in "Täglich um 08:00", and "Uhr" completes it.
      return [
        'schedule',
        trigger.cadence ? `${scheduleText(trigger.cadence)} Uhr` : 'nach Zeitplan',
        'ganz ohne Dokument',
      ]
    case 'document.filed':
      return ['trigger', `${type} wird abgelegt`, 'sobald es sicher erkannt oder von Dir bestätigt ist']
    case 'field.changed':
      return [
        'trigger',
        `„${trigger.field ? workflowFieldLabel(trigger.field) : 'Wert'}“ geändert wird`,
        `bei jedem Dokument: ${type} – einmal je neuem Wert`,
      ]
    case 'form.submitted':
      return ['trigger', 'Formular wird eingereicht', 'sobald jemand das Formular abschickt']
    // Takes `document.received` and any event without a case above.
    default:
      return [
        'trigger',
        `${type} kommt an`,
        trigger.docType === 'rechnung' ? 'Mail, Scan, Foto, E-Rechnung' : 'Mail, Scan, Foto oder Upload',
      ]
  }
}

function dateWords({ date }: WorkflowTrigger): string {
  // Any source other than `field`, and also a missing date, is worded as a deadline.
  const reference =
    date?.source === 'field'
      ? `„${date.field ? workflowFieldLabel(date.field) : 'Datum'}“`
      : `der ${labelIn(DEADLINE_KIND_LABELS, date?.deadlineKind) ?? 'Frist'}`
  // An offset of -14 gives "14 Tage vor …", 1 gives "1 Tag nach …"; 0 or none means the day
  // itself.
  return date?.offsetDays ? `${distance(date.offsetDays)} ${reference}` : `am Tag ${reference}`
}

/** "3 Tage vor" */
const distance = (offsetDays: number) => `${days(Math.abs(offsetDays))} ${offsetDays < 0 ? 'vor' : 'nach'}`

function watchdogWords(trigger: WorkflowTrigger): string {
  // Without watchdog settings the text falls through to the unpaid invoice, with 0 days after
  // receipt.
  const { expect, days: count, from } = trigger.watchdog ?? {}
  if (expect === 'invoice_for_delivery')
    return `${typeLabel(trigger, 'Lieferschein')} nach ${daysDative(count)} ohne Rechnung`
  const since = from === 'due' ? 'Fälligkeit' : 'Eingang'
  return `${typeLabel(trigger, 'Rechnung')} ${days(count)} nach ${since} unbezahlt`
}

/* ---------- Steps ---------- */

function approverText({ role, assigneeId, groupId }: ApprovalStep): string {
  // A person goes before a group, and a group before the role; the text doesn't tell which person
  // or group it is.
  if (assigneeId) return 'Genau an eine Person'
  return groupId ? 'Genau an eine Gruppe' : `Rolle: ${roleName(role)}`
}

/** Null for a kind of step that this version doesn't know. */
export function describeStep(step: WorkflowStep): WorkflowNode | null {
  switch (step.kind) {
    case 'approval':
      return {
        icon: 'approval',
        tone: 'violet',
        title: `Freigabe: ${step.label}`,
        sub: approverText(step),
      }
    case 'task': {
      const kind = labelIn(TASK_KIND_LABELS, step.taskKind) ?? 'Aufgabe'
      // The loose comparison drops null and undefined but keeps 0, which reads "in 0 Tagen".
      const due = step.dueInDays == null ? '' : ` · in ${daysDative(step.dueInDays)}`
      return { icon: 'task', tone: 'teal', title: `Dann: Aufgabe „${step.label}“`, sub: kind + due }
    }
    case 'tag':
      return {
        icon: 'tag',
        tone: 'gray',
        title: `Dann: Schlagwort „${step.tag}“`,
        sub: 'wird automatisch gesetzt',
      }
    case 'move_to_case':
      return {
        icon: 'folder',
        tone: 'gray',
        title: `Dann: in „${step.caseName}“ ablegen`,
        sub: 'Projekt oder Akte',
      }
    case 'export':
      return { icon: 'export', tone: 'teal', title: `Dann: ${step.label}`, sub: exportText(step) }
    case 'notify':
      return {
        icon: 'notify',
        tone: 'yellow',
        title: `Dann: ${step.label}`,
        sub: `Benachrichtigung an ${step.role ? roleName(step.role) : 'Dich'}`,
      }
    case 'wait':
      return { icon: 'wait', tone: 'gray', title: `Dann: ${step.label}`, sub: waitStepText(step) }
    case 'escalate':
      return {
        icon: 'escalate',
        tone: 'rose',
        title: `Falls noch offen: ${step.label}`,
        sub: `nach ${daysDative(step.afterDays)} an ${roleName(step.role)}`,
      }
    case 'datev_export': {
      // Any period but `current_month`, a missing one included, means the previous month.
      const month = step.period === 'current_month' ? 'laufenden Monat' : 'Vormonat'
      return {
        icon: 'export',
        tone: 'teal',
        title: `Dann: ${step.label}`,
        sub: `Buchungsstapel für den ${month} – Du gibst ihn dem Steuerberater`,
      }
    }
    case 'ai':
      return {
        icon: 'ai',
        tone: 'violet',
        title: `Dann: ${step.label}`,
        sub: 'Die KI antwortet mit Quelle aus dem Dokument – sie ändert nichts',
      }
    // Callers have to expect null here; the summary then simply leaves the step out.
    default:
      return null
  }
}

function exportText({ target }: ExportStep): string {
  if (target === 'datev') return 'Belegbild + Buchungsvorschlag – Du bestätigst den Export'
  return `Du bestätigst ${target === 'email' ? 'den Versand' : 'das Senden'} vorher`
}

export function waitStepText(step: WaitStep): string {
  // An event goes before a field, and a field before a plain number of days. The time limit and
  // `onEvent` count only together with an event.
  if (step.untilEvent) {
    const event = labelIn(WAIT_EVENT_TEXTS, step.untilEvent) ?? 'bis etwas passiert'
    const limit = step.timeoutDays == null ? '' : ` · höchstens ${days(step.timeoutDays)}`
    return event + limit + (step.onEvent === 'stop' ? ' · dann fertig' : '')
  }
  if (step.untilField) {
    const field = `„${workflowFieldLabel(step.untilField)}“`
    // An offset of -3 gives "bis 3 Tage vor „Fällig am“"; with 0 the distance is left out.
    return step.offsetDays ? `bis ${distance(step.offsetDays)} ${field}` : `bis ${field}`
  }
  return `${days(step.days)} warten`
}

/** "Rechnung wird abgelegt → 2 Freigaben → DATEV-Export" */
export function workflowSummaryLine(definition: WorkflowDefinition): string {
  const approvals = definition.steps.filter(({ kind }) => kind === 'approval').length
  // Approvals are counted separately, and escalations and waits are skipped, so a trailing
  // reminder doesn't hide the real result. Of the remaining steps only the last is named.
  const last = definition.steps.findLast(({ kind }) => !['approval', 'escalate', 'wait'].includes(kind))
  // Without approvals the second entry is false, and without a last step the third is undefined;
  // the filter removes both, so no stray arrow appears.
  return [
    describeTrigger(definition).title.replace(/^Wenn: /, ''),
    approvals === 1 ? 'Freigabe' : approvals > 1 && `${approvals} Freigaben`,
    last && describeStep(last)?.title.replace(/^Dann: /, ''),
  ]
    .filter(Boolean)
    .join(' → ')
}
