import {
  docTypeById,
  isRecord,
  todayIso,
  type FormField,
  type FormTemplate,
  type FormValues,
} from '@vandrel/shared'
import type { FolderField } from '@vandrel/shared/wire/folders'
import { newFact } from '../documents/facts'
import { sourcesOf } from '../folders/fieldValues'
import { ownDay } from './formSubject'
import { answerText } from './submissionPaper'

const AS_ENTERED = {
  source: 'form',
  status: 'confirmed',
  confidence: 1,
  page: 1,
  bbox: null,
  quote: null,
} as const

/** A folder may keep an answer under a key of its own, and yet by the form's words: „Fahrzeug / Gerät“. */
const fieldsByLabel = (fields: readonly FormField[], columns: readonly FolderField[]) =>
  columns.flatMap(({ key, label, type, sourceKey }) => {
    const field = fields.find((one) => `${one.label} /`.startsWith(`${label} /`))
    const isOther = sourceKey || type === 'checkbox' || fields.some((one) => one.key === key)
    return field && !isOther ? { ...field, key, label, answerKey: field.key } : []
  })

/**
 * What the archive shows of a paper of this type; forms name their fields as documents do. What was chosen from a list
 * goes along, since workflows ask for it, and what has a column in the folder.
 */
export function factsOf(
  schema: FormTemplate,
  values: FormValues,
  author: string,
  columns: readonly FolderField[],
) {
  const relabelled = fieldsByLabel(schema.fields, columns)
  const fields = [...schema.fields, ...relabelled]
  const known: Record<string, unknown> = {
    meeting_date: ownDay(schema, values),
    ...Object.fromEntries(relabelled.map(({ key, answerKey }) => [key, values[answerKey]])),
    ...values,
    form_name: schema.title,
    submitted_date: ownDay(schema, values) ?? todayIso(),
    submitted_by: author,
  }
  const docFields = docTypeById(schema.fileTo?.docType).fields
  const shown = columns.flatMap(sourcesOf)
  const others = fields
    .filter(({ key, type }) => type === 'select' || shown.includes(key))
    .filter(({ key }) => !docFields.some((docField) => docField.key === key))
    .map(({ key, label, type }) => ({
      key,
      label,
      type: (['date', 'money', 'number'] as const).find((one) => one === type) ?? ('text' as const),
    }))
  return [...docFields, ...others].flatMap((docField) => {
    const field = fields.find(({ key }) => key === docField.key)
    const value = known[docField.key]
    const text =
      isRecord(value) || Array.isArray(value) ? '' : field ? answerText(field, value) : String(value ?? '')
    return text ? newFact(docField, text, AS_ENTERED) : []
  })
}
