/*
 * Lays known values into a form without touching what has been entered. `fillableFields` finds the
 * fields that still equal those of an empty form, and `withKnown` copies the values into the
 * fields it is given, each brought into its typed shape by `asEntered`.
 */
import {
  asRows,
  emptyFormValues,
  emptyRow,
  prefillProjectField,
  type FormField,
  type FormLevel,
  type FormValues,
} from '@vandrel/shared'

/** A value that a person didn't type, in the shape in which its field shows it. */
export function asEntered(field: FormField, value: unknown): unknown {
  // A row starts from `emptyRow`, so a column whose value is missing or null stays empty; keys
  // without a column are dropped.
  if (field.type === 'rows') {
    const columns = field.columns ?? []
    return asRows(value).map((row) => ({
      ...emptyRow(field),
      ...Object.fromEntries(
        columns
          .filter(({ key }) => row?.[key] != null)
          .map((column) => [column.key, asEntered(column, row[column.key])]),
      ),
    }))
  }
  if (typeof value !== 'number') return value
  // `toFixed` and `String` group no thousands, so the dot is the decimal point: 1234.5 as money
  // gives "1234,50", 0.125 as a number "0,125".
  return (field.type === 'money' ? value.toFixed(2) : String(value)).replace('.', ',')
}

export const startValues = (schema: FormLevel, projectName?: string | null): FormValues =>
  prefillProjectField(schema, emptyFormValues(schema), projectName)

/** The fields that may take these values: what anybody has entered meanwhile stays. */
export function fillableFields(
  schema: FormLevel,
  values: FormValues,
  known: Record<string, unknown>,
): FormField[] {
  // Compared as JSON text, because date ranges and rows are objects that `===` would tell apart
  // even when alike.
  const empty = emptyFormValues(schema)
  return schema.fields.filter(
    ({ key }) =>
      known[key] !== undefined &&
      known[key] !== null &&
      known[key] !== '' &&
      JSON.stringify(values[key]) === JSON.stringify(empty[key]),
  )
}

export const withKnown = (
  values: FormValues,
  fields: readonly FormField[],
  known: Record<string, unknown>,
): FormValues => ({
  ...values,
  ...Object.fromEntries(fields.map((field) => [field.key, asEntered(field, known[field.key])])),
})
