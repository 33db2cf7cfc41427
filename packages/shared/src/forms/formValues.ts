import { countCalendarDays } from '../calendar/holidays'
import { toCents, toEuros } from '../money/cents'
import { parseLooseAmount, readEuros } from '../money/parseAmount'
import { isRecord } from '../values/isRecord'
import type { FormField, FormFieldKind, FormTemplate } from './formTemplates'

/** What was entered, by field key. A value of the wrong shape for its field counts as empty. */
export type FormValues = Record<string, unknown>

/** A form, or the columns of one of its `rows` fields. */
export type FormLevel = Pick<FormTemplate, 'fields'>

export interface FormDateRange {
  from: string
  to: string
}

export const isDateRange = (value: unknown): value is FormDateRange =>
  isRecord(value) && 'from' in value && 'to' in value

export const isCompleteRange = (value: unknown): value is FormDateRange =>
  isDateRange(value) && countCalendarDays(fieldText(value.from), fieldText(value.to)) > 0

export const dateRangeKey = ({ from, to }: FormDateRange) => `${from}|${to}`

export const asRows = (value: unknown): FormValues[] => (Array.isArray(value) ? value : [])

export const fieldText = (value: unknown) => (typeof value === 'string' ? value : '')

/**
 * Money is read in euros, to the cent: "890 DKK" is no 890 €. A measured value is read as it stands: a water meter shows
 * 123,456 m³.
 */
export function fieldNumber(value: unknown, type?: FormFieldKind): number | null {
  if (type !== 'money' || typeof value !== 'string') return parseLooseAmount(value)
  const euros = readEuros(value)
  return euros === null || Number.isNaN(euros) ? null : toEuros(toCents(euros))
}

const HOURS = /(?<!\p{L})(?:std|stunden?|h)(?!\p{L})/iu
const MINUTES = /(?<!\p{L})min(?:uten?)?(?!\p{L})/iu
/** "min" may also mean "l/min" or "mindestens", where 0,8 is a figure like any other. */
const SURELY_MINUTES = /minuten/i

/** "45 min" in a field for hours, or "1 Std." or "0,5" in one for minutes: read as a figure, it would be 45 hours. */
export function timeUnitProblem(label: string, text: string): string | undefined {
  const isForHours = HOURS.test(label)
  if (isForHours === MINUTES.test(label)) return undefined
  if (isForHours) return MINUTES.test(text) ? 'Bitte in Stunden, z. B. 0,75 statt 45 min.' : undefined
  const isInHours = HOURS.test(text) || (SURELY_MINUTES.test(label) && /^0[.,]\d+$/.test(text.trim()))
  return isInHours ? 'Bitte in Minuten, z. B. 45 statt 0,75 Std.' : undefined
}

function isEntered(value: unknown): boolean {
  if (isDateRange(value)) return value.from !== '' || value.to !== ''
  return Array.isArray(value) ? value.length > 0 : (value ?? '') !== '' && value !== false
}

/** The rows in which anything was entered. */
export const filledRows = ({ columns = [] }: FormField, value: unknown) =>
  asRows(value).filter((row) => isRecord(row) && columns.some(({ key }) => isEntered(row[key])))

/** The ranges for which it is worth asking the server how many working days they have. */
export const completeDateRanges = ({ fields }: FormLevel, values: FormValues): FormDateRange[] =>
  fields
    .filter(({ type }) => type === 'daterange')
    .map(({ key }) => values[key])
    .filter(isCompleteRange)

function isSet(value: unknown): boolean {
  if (typeof value === 'string') return value.trim() !== '' && value !== 'false'
  return Array.isArray(value) ? value.length > 0 : value === true || Number.isFinite(value)
}

/** `values` are those of the field's own level: the form's, or its row's. */
export function isFieldVisible({ showIf }: FormField, values: FormValues): boolean {
  if (!showIf?.field) return true
  const value = values[showIf.field]
  const { equals } = showIf
  if (equals === undefined || equals === null) return isSet(value)
  if (typeof equals === 'boolean') return (value === true || value === 'true' || value === 'ja') === equals
  const plain = (anything: unknown) =>
    String(anything ?? '')
      .trim()
      .toLowerCase()
  return plain(value) === plain(equals)
}

function emptyValue({ type }: FormField) {
  if (type === 'daterange') return { from: '', to: '' }
  if (type === 'rows') return []
  return type === 'checkbox' ? false : ''
}

export const emptyRow = ({ columns = [] }: FormField): FormValues =>
  Object.fromEntries(columns.map((column) => [column.key, emptyValue(column)]))

export const emptyFormValues = ({ fields }: FormLevel): FormValues =>
  Object.fromEntries(
    fields.map((field) => [field.key, field.type === 'rows' ? [emptyRow(field)] : emptyValue(field)]),
  )

const isForProjectName = ({ key, type }: FormField) =>
  /^proje[ck]t$/i.test(key) && (type === 'text' || type === 'select')

/** Where people write which project or site the form is about; a protocol may add what was done there. */
export const isProjectField = (field: FormField) =>
  isForProjectName(field) || (field.type === 'text' && /^Objekt\b|Bauvorhaben/.test(field.label))

/** Puts the name into the form's field for the project, if that is empty and can take it. */
export function prefillProjectField(
  { fields }: FormLevel,
  values: FormValues,
  name?: string | null,
): FormValues {
  const field = fields.find(isForProjectName)
  if (!field || !name || fieldText(values[field.key]).trim()) return values
  if (field.type === 'select' && field.options && !field.options.includes(name)) return values
  return { ...values, [field.key]: name }
}
