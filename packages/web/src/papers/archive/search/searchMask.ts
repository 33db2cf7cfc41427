import {
  docTypeLabel,
  extractableFields,
  filteredSince,
  formatIsoDate,
  meantYearOf,
  parseWrittenDay,
  yearOfEnd,
  type DocTypeId,
  type FieldDef,
  type SmartQuery,
} from '@vandrel/shared'
import { readFigure } from '@/platform/typedFigures'

export const MASK_NAME_MAX = 80
const TEXT_MAX = 120

type Condition = NonNullable<SmartQuery['fields']>[number]

/** One input of the mask. A field has one, or two for a range. */
export interface MaskInput {
  id: string
  op: Condition['op']
  label: string
}

/** What is typed, by the id of the input. */
export type MaskTexts = Record<string, string | undefined>

/** A label that ends in such a word itself would read "Zahlen bis bis". */
const opWords = ({ label }: FieldDef) =>
  / (von|ab|bis)$/.test(label)
    ? { contains: '', gte: 'frühestens ', lte: 'spätestens ' }
    : { contains: '', gte: 'ab ', lte: 'bis ' }

export const isRangeField = ({ type }: FieldDef) => ['money', 'number', 'percent', 'date'].includes(type)

export const maskInputs = (field: FieldDef): MaskInput[] =>
  (isRangeField(field) ? (['gte', 'lte'] as const) : (['contains'] as const)).map((op) => ({
    id: `${field.key}:${op}`,
    op,
    label: `${field.label} ${opWords(field)[op]}`.trim(),
  }))

const filledInputs = (field: FieldDef, texts: MaskTexts) =>
  maskInputs(field)
    .map(({ id, op }) => ({ op, text: texts[id]?.trim() ?? '' }))
    .filter(({ text }) => text)

function readNumber(text: string) {
  const number = readFigure(text)
  return Number.isNaN(number) ? null : number
}

function readValue(field: FieldDef, op: Condition['op'], text: string, start?: unknown) {
  if (!isRangeField(field)) return text.slice(0, TEXT_MAX)
  if (field.type !== 'date') return readNumber(text)
  const since = typeof start === 'string' ? start : filteredSince(field.key) // a period ends after its first day
  const year = meantYearOf(field.label)
  return parseWrittenDay(text, op === 'lte' ? yearOfEnd(year) : year, { since })
}

/** `invalid`: the labels of the fields with a text that can't be read. */
export function maskToSmartQuery(
  docType: DocTypeId,
  texts: MaskTexts,
): { query: SmartQuery; invalid: string[] } {
  const fields: Condition[] = []
  const invalid = new Set<string>()
  for (const field of extractableFields(docType)) {
    for (const { op, text } of filledInputs(field, texts)) {
      const value = readValue(field, op, text, fields.find(({ key }) => key === field.key)?.value)
      if (value === null) invalid.add(field.label)
      else fields.push({ key: field.key, op, value })
    }
  }
  return { query: { docTypes: [docType], ...(fields.length > 0 && { fields }) }, invalid: [...invalid] }
}

/** "Rechnungen · Lieferant Brandner · Brutto ab 500": the type and its first two conditions. */
export function maskFolderName(docType: DocTypeId, texts: MaskTexts): string {
  const { fields = [] } = maskToSmartQuery(docType, texts).query
  const conditions = extractableFields(docType).flatMap((field) => {
    const words = filledInputs(field, texts).map(({ op, text }) => {
      const day = field.type === 'date' && fields.find(({ key, op: end }) => key === field.key && end === op)
      // With its year: the folder goes on holding this one's days, also after New Year.
      return opWords(field)[op] + (day ? formatIsoDate(String(day.value)) : text)
    })
    return words.length > 0 ? [[field.label, ...words].join(' ')] : []
  })
  return [docTypeLabel(docType, true), ...conditions.slice(0, 2)].join(' · ').slice(0, MASK_NAME_MAX)
}
