import type { DocTypeId } from '../documents/documentTypes'

/** What a field asks for, and with that how its value is kept. */
export type FormFieldKind =
  | 'text'
  | 'textarea'
  | 'date' // an ISO date
  | 'daterange' // first and last day, as `from` and `to`
  | 'number'
  | 'money' // euros
  | 'select'
  | 'checkbox'
  | 'person' // a name
  | 'photo'
  | 'signature'
  | 'rows' // a list of records, keyed by the columns

export interface FormField {
  /** Submitted values are kept under it. */
  readonly key: string
  readonly label: string
  readonly type: FormFieldKind
  readonly required?: boolean
  readonly help?: string
  /** Select: the choices, shown and kept as they stand. */
  readonly options?: readonly string[]
  /** Shows a result instead of an input: `workdays(zeitraum)`, `days(zeitraum)`, `sum(fahrt,hotel)`, `sum(stunden.stunden)`. */
  readonly computed?: string
  readonly showIf?: FormFieldCondition
  /** Rows: the fields of one row. */
  readonly columns?: readonly FormField[]
  readonly maxRows?: number
}

/** Shows a field only while another one has this value; any value when none is named. */
export interface FormFieldCondition {
  readonly field: string
  readonly equals?: string | boolean
}

/** Who can approve: a role that users have, or `manager`, the superior of whoever submits. */
export type ApprovalRole = 'owner' | 'admin' | 'member' | 'manager'

export interface FormApproval {
  readonly role: ApprovalRole
  /** Names the step in the course of the approval. */
  readonly label: string
}

export interface FormFileTo {
  readonly docType: DocTypeId
  /** The project or case that receives the submission. */
  readonly caseName?: string
}

/** A form as the office keeps it. Packs and folders name it by its title. */
export interface FormTemplate {
  readonly title: string
  readonly description: string
  readonly fields: readonly FormField[]
  readonly submitLabel: string
  /** Null when nobody has to approve. */
  readonly approval: FormApproval | null
  readonly fileTo: FormFileTo
}

export function makeFormField(
  key: string,
  label: string,
  type: FormFieldKind,
  more: Omit<FormField, 'key' | 'label' | 'type'> = {},
): FormField {
  return { key, label, type, ...more }
}

export const EMPLOYEE_FIELD = makeFormField('mitarbeiter', 'Mitarbeiter/in', 'person', { required: true })

export const SIGNATURE_FIELD = makeFormField('unterschrift', 'Unterschrift', 'signature')
