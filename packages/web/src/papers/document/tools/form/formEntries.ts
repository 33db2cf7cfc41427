import type { PdfFormField, PdfFormInfo, PdfFormValues } from '@vandrel/shared/wire/documentTools'

/** A field that may be filled, with what stands in it now. */
export interface FormEntry {
  field: PdfFormField
  value: string | boolean
  /** Where the suggestion for it comes from. */
  source: string | null
}

function storedValue({ type, value }: PdfFormField) {
  if (type === 'checkbox') return value === true
  return typeof value === 'string' ? value : ''
}

/** Empty fields begin with the server's suggestion; `typed` holds what the user has changed, by the field's name. */
export function formEntries(
  { fields, suggestions }: PdfFormInfo,
  typed: ReadonlyMap<string, FormEntry['value']>,
): FormEntry[] {
  const suggested = new Map(Object.entries(suggestions))
  return fields
    .filter(({ readOnly }) => !readOnly)
    .map((field) => {
      const stored = storedValue(field)
      const suggestion = suggested.get(field.name)
      return {
        field,
        value: typed.get(field.name) ?? (stored === '' ? (suggestion?.value ?? '') : stored),
        source: suggestion?.source ?? null,
      }
    })
}

/** What differs from the file: also suggestions nobody touched, and fields that were emptied. */
export const changedValues = (entries: readonly FormEntry[]): PdfFormValues =>
  Object.fromEntries(
    entries
      .filter(({ field, value }) => value !== storedValue(field))
      .map(({ field, value }) => [field.name, value]),
  )
