/*
 * Builds the German choices that the step forms offer, as pairs of value and label. optionsOf
 * lists a record in the order of its keys, so that order is the one the user sees. The values are
 * the texts that a StepDraft holds and buildStep reads back, so a value renamed here has to be
 * renamed there too. The lists of dates and approvers are worked out from data instead.
 */
import { DOC_TYPE_IDS, DOC_TYPES, TASK_KIND_LABELS, type WorkflowStepKind } from '@vandrel/shared'
import type { FirmMember, PeopleGroup } from '@vandrel/shared/wire/people'
import type { SelectOption } from '@/design/selects/selectOption'

const optionsOf = (labels: Readonly<Record<string, string>>): SelectOption<string>[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }))

/**
 * The Record type makes the compiler demand a label for each kind of step.
 */
export const STEP_KIND_LABELS: Readonly<Record<WorkflowStepKind, string>> = {
  approval: 'Freigabe',
  task: 'Aufgabe',
  tag: 'Schlagwort',
  move_to_case: 'Ablegen',
  export: 'Export',
  notify: 'Hinweis',
  wait: 'Warten',
  escalate: 'Weitergeben',
  datev_export: 'DATEV-Export',
  ai: 'KI-Schritt',
}

export const APPROVER_ROLE_OPTIONS = optionsOf({
  owner: 'Geschäftsführung',
  admin: 'Verwaltung',
  manager: 'Vorgesetzte',
  member: 'Team',
})

/**
 * With the empty value buildStep leaves the role out of the step. It drops 'manager' as well, so
 * that role isn't offered.
 */
export const NOTIFY_ROLE_OPTIONS = [
  { value: '', label: 'Dich' },
  ...APPROVER_ROLE_OPTIONS.filter(({ value }) => value !== 'manager'),
]

export const TASK_KIND_OPTIONS = optionsOf(TASK_KIND_LABELS)

export const EXPORT_TARGET_OPTIONS = optionsOf({
  datev: 'DATEV',
  email: 'E-Mail',
  webhook: 'Anderes System',
})

/**
 * waitStepOf treats any value other than 'field' and 'event' as days.
 */
export const WAIT_MODE_OPTIONS = optionsOf({
  days: 'Einige Tage',
  field: 'Bis zu einem Datum im Dokument',
  event: 'Bis etwas passiert',
})

export const WAIT_EVENT_OPTIONS = optionsOf({
  'document.paid': 'Rechnung ist bezahlt',
  'invoice.linked': 'Passende Rechnung ist da',
  'document.tagged': 'Ein Schlagwort wird gesetzt',
})

export const ON_EVENT_OPTIONS = optionsOf({ continue: 'Weitermachen', stop: 'Ablauf beenden' })

/**
 * Types of document can share a key, so the same date may stand here more than once; the filter
 * below keeps the first.
 */
const dateFields = DOC_TYPE_IDS.flatMap((id) => DOC_TYPES[id].fields).filter(({ type }) => type === 'date')

/** Every date that a type of document carries, under the label that it has first. */
export const DATE_FIELD_OPTIONS: readonly SelectOption<string>[] = dateFields
  .filter(({ key }, at) => at === dateFields.findIndex((field) => field.key === key))
  .map(({ key, label }) => ({ value: key, label }))

/** Guests approve nothing. One who was chosen earlier stays readable. */
export const approverOptions = (
  groups: readonly Pick<PeopleGroup, 'id' | 'name'>[],
  members: readonly Pick<FirmMember, 'userId' | 'name' | 'role'>[],
  chosen: string,
): SelectOption<string>[] => [
  { value: '', label: 'Alle mit dieser Rolle' },
  ...groups.map(({ id, name }) => ({ value: `group:${id}`, label: `Gruppe ${name}` })),
  ...members
    .map(({ userId, name, role }) => ({ value: `user:${userId}`, label: name, role }))
    .filter(({ value, role }) => role !== 'guest' || value === chosen),
]
