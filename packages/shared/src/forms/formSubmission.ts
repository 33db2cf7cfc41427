/*
 * Checks what was entered in a form and turns it into the data that is submitted. validateForm
 * runs validateField on the visible fields, and a rows field comes back to validateField for its
 * columns, so a problem inside a row is reported under the key of the whole field.
 * normalizeFormValues and submittedValue call each other in the same way. They report nothing: a
 * number that can't be read is simply left out, so validation has to come first if the user is to
 * hear of it.
 */
import { parseIsoDay } from '../calendar/calendarDay'
import { DEFAULT_FEDERAL_STATE } from '../calendar/holidays'
import { isRecord } from '../values/isRecord'
import { evalComputedField, type WorkdayCounts } from './computedFields'
import type { FormField, FormFieldKind } from './formTemplates'
import {
  fieldNumber,
  fieldText,
  filledRows,
  isDateRange,
  isFieldVisible,
  timeUnitProblem,
  type FormDateRange,
  type FormLevel,
  type FormValues,
} from './formValues'

/** One German message for each field that is wrong. */
export type FormErrors = Record<string, string>

const MISSING: Partial<Record<FormFieldKind, string>> = {
  checkbox: 'Bitte bestätige das.',
  signature: 'Bitte unterschreibe hier.',
  photo: 'Bitte füge ein Foto hinzu.',
  select: 'Bitte wähle etwas aus.',
  daterange: 'Bitte gib Beginn und Ende an.',
  date: 'Bitte wähle ein Datum.',
}

const hasBothEnds = (value: unknown): value is FormDateRange =>
  isDateRange(value) && !!value.from && !!value.to

/**
 * A required checkbox counts only when it is ticked, and text made of spaces counts as empty. The
 * number 0 is filled.
 */
function isFilled({ type }: FormField, value: unknown): boolean {
  if (type === 'checkbox') return value === true
  if (type === 'daterange') return hasBothEnds(value)
  return typeof value === 'string'
    ? value.trim() !== ''
    : value !== undefined && value !== null && value !== false
}

function rowsProblem(field: FormField, value: unknown): string | undefined {
  // Untouched rows are left out first, so the one blank row that a new form starts with doesn't
  // satisfy a required field.
  const rows = filledRows(field, value)
  if (field.required && rows.length === 0) return 'Bitte mindestens eine Zeile ausfüllen.'
  for (const [index, row] of rows.entries()) {
    for (const column of field.columns ?? []) {
      const problem = isFieldVisible(column, row) && validateField(column, row[column.key])
      if (problem) return `Zeile ${index + 1}, ${column.label}: ${problem}`
    }
  }
  return undefined
}

function rangeProblem({ from, to }: FormDateRange): string | undefined {
  if (from && !parseIsoDay(from)) return 'Der Beginn ist kein gültiges Datum.'
  if (to && !parseIsoDay(to)) return 'Das Ende ist kein gültiges Datum.'
  if (!from !== !to) return MISSING.daterange // one day alone is no range, and would not be submitted
  // Here both ends are valid ISO days or both are empty, so comparing them as text gives their
  // order. A single day, with equal ends, passes.
  return to < from ? 'Das Ende liegt vor dem Beginn.' : undefined
}

/**
 * The order matters: rows judge `required` themselves, so they branch off before the general
 * check. After the date range everything is read as text, and a value that isn't a string counts
 * as empty and passes.
 */
export function validateField(field: FormField, value: unknown): string | undefined {
  const { type, options } = field
  if (field.computed) return undefined
  if (type === 'rows') return rowsProblem(field, value)
  if (field.required && !isFilled(field, value)) return MISSING[type] ?? 'Bitte ausfüllen.'
  if (type === 'daterange') return isDateRange(value) ? rangeProblem(value) : undefined

  const text = fieldText(value)
  if (type === 'select' && text && options && !options.includes(text))
    return 'Bitte wähle eine der Möglichkeiten.'
  if (!text.trim()) return undefined
  // The loose reading comes first: what is no number at all is told so, and the euro message is
  // left for a figure in something else, such as "890 DKK".
  if ((type === 'number' || type === 'money') && fieldNumber(text) === null)
    return 'Das ist keine gültige Zahl.'
  if (type === 'money' && fieldNumber(text, type) === null) return 'Bitte nur den Betrag in Euro.'
  if (type === 'number') return timeUnitProblem(field.label, text)
  return type === 'date' && !parseIsoDay(text) ? 'Das Datum ist nicht gültig.' : undefined
}

/** Without an entry the form may be submitted. */
export function validateForm({ fields }: FormLevel, values: FormValues): FormErrors {
  return Object.fromEntries(
    fields.flatMap((field) => {
      const problem = isFieldVisible(field, values) && validateField(field, values[field.key])
      return problem ? [[field.key, problem]] : []
    }),
  )
}

/** What the `details` of a refused submission say about the form's fields. */
export function serverFieldErrors({ fields }: FormLevel, details: unknown): FormErrors {
  const messages = isRecord(details) && isRecord(details.fields) ? details.fields : {}
  // Goes by the form's own keys, so a message for an unknown key is dropped, as is one that isn't
  // a string.
  return Object.fromEntries(
    fields.map(({ key }) => [key, fieldText(messages[key])]).filter(([, message]) => message),
  )
}

/** ">500": a meter that shows no more has not measured 500. */
const BOUND = /[<>≤≥]/

const SAME_UNIT: Record<string, string> = {
  stück: 'stk',
  meter: 'm',
  qm: 'm²',
  m2: 'm²',
  cbm: 'm³',
  m3: 'm³',
  liter: 'l',
}

/** "1,5 m" beside an "Einheit" that was left empty: the figure alone doesn't say what of it. */
function unitInQuantity({ label, options }: FormField, { fields }: FormLevel, values: FormValues) {
  if (!/^einheit/i.test(label)) return null
  const quantities = fields.filter(({ type }) => type === 'number').map(({ key }) => fieldText(values[key]))
  // A digit may belong to the unit: "3 m2" gives "m2", which SAME_UNIT turns into "m²". "4 Stück"
  // gives "stück", then "stk", and so finds the option "Stk".
  const typed = quantities.join(' ').match(/\p{L}+[23²³]?/gu) ?? []
  if (!options) return typed.at(-1) ?? null
  const units = typed.map((unit) => unit.toLowerCase()).map((unit) => SAME_UNIT[unit] ?? unit)
  return options.find((option) => units.includes(option.toLowerCase())) ?? null
}

/** Null for a field that is left out. */
function submittedValue(
  field: FormField,
  level: FormLevel,
  values: FormValues,
  state: string,
  serverCounts?: WorkdayCounts,
): unknown {
  const value = values[field.key]
  if (field.type === 'rows') {
    const rows = filledRows(field, value).map((row) =>
      normalizeFormValues({ fields: field.columns ?? [] }, row, state),
    )
    return rows.length > 0 ? rows : null
  }
  if (field.computed) return evalComputedField(field.computed, level, values, state, serverCounts).value
  const text = fieldText(value).trim()
  // The sign is part of the result, so a number field can be submitted as a string.
  if (field.type === 'number' && BOUND.test(text)) return text
  if (field.type === 'number' || field.type === 'money') return fieldNumber(value, field.type)
  // An unticked box is submitted as false; only null is filtered out afterwards.
  if (field.type === 'checkbox') return value === true
  if (field.type === 'daterange') return hasBothEnds(value) ? { from: value.from, to: value.to } : null
  return text || unitInQuantity(field, level, values)
}

/**
 * The data that is submitted: visible fields that hold something, each in its own type. With the server's counts it
 * has the working days that the user has seen.
 */
export function normalizeFormValues(
  schema: FormLevel,
  values: FormValues,
  state: string = DEFAULT_FEDERAL_STATE,
  serverCounts?: WorkdayCounts,
): FormValues {
  // A hidden field is dropped even if it still holds an entry from when it was shown.
  return Object.fromEntries(
    schema.fields
      .filter((field) => isFieldVisible(field, values))
      .map((field) => [field.key, submittedValue(field, schema, values, state, serverCounts)])
      .filter(([, value]) => value !== null),
  )
}
