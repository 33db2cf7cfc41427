/*
 * Builds the columns of a document table from a folder's own fields and a fixed set of built-in
 * document properties, and carries cell values between stored form, shown text and typed text. The
 * full list from allColumns goes through resolveColumns, which picks and orders columns by the
 * saved choice or by defaults. For each column, cellValue then reads a row, while fieldInputText
 * and parseFieldInput handle the way into an edit box and back. The choice of columns and the
 * preference for table or cards are kept on the device, and whatever is read back is checked
 * before use.
 */
import {
  DATA_CLASS_INFO,
  docTypeLabel,
  documentStatusLabel,
  type FolderFieldType,
  formatAmount,
  formatEur,
  formatIsoDate,
  formatTwoDecimals,
  isPaid,
  isRecord,
  localDayOf,
  parseAmount,
  parseLooseAmount,
  parseWrittenDay,
  readEuros,
} from '@vandrel/shared'
import type { FieldValue, FolderField, FolderTableRow } from '@vandrel/shared/wire/folders'
import { readLocalJson, readLocalText, writeLocalJson, writeLocalText } from '@/platform/localText'

export const FIELD_TYPE_LABELS: Readonly<Record<FolderFieldType, string>> = {
  text: 'Text',
  number: 'Zahl',
  money: 'Betrag',
  date: 'Datum',
  checkbox: 'Haken',
  select: 'Auswahl',
  person: 'Person',
  link: 'Verknüpfung',
}
export const FIELD_TYPES = Object.keys(FIELD_TYPE_LABELS) as readonly FolderFieldType[]

export const isNumericType = (type: FolderFieldType) => type === 'money' || type === 'number'

export interface FolderColumn {
  /** A folder field's key, or a built-in one, which begins with @. */
  key: string
  label: string
  type: FolderFieldType
  builtin: boolean
  field: FolderField | null
  /** Under which a value is saved; none when the column can't be edited. */
  patchKey: string | null
  sortKey: string
  align: 'left' | 'right'
  required: boolean
}

type BuiltinColumn = Pick<FolderColumn, 'key' | 'label' | 'type'> & { patchKey?: string }

export const BUILTIN_COLUMNS: readonly BuiltinColumn[] = [
  { key: '@docType', label: 'Typ', type: 'text' },
  { key: '@sender', label: 'Absender', type: 'text' },
  { key: '@date', label: 'Belegdatum', type: 'date' },
  { key: '@amount', label: 'Betrag', type: 'money' },
  { key: '@case', label: 'Projekt', type: 'link', patchKey: 'project' },
  { key: '@paid', label: 'Bezahlt', type: 'checkbox', patchKey: 'paid' },
  { key: '@status', label: 'Status', type: 'text' },
  { key: '@tags', label: 'Schlagworte', type: 'text' },
  { key: '@created', label: 'Erfasst am', type: 'date' },
  { key: '@dataClass', label: 'Datenklasse', type: 'text' },
]

export function builtinColumn({ key, label, type, patchKey }: BuiltinColumn, editable = true): FolderColumn {
  return {
    key,
    label,
    type,
    builtin: true,
    field: null,
    patchKey: (editable && patchKey) || null,
    sortKey: key,
    align: isNumericType(type) ? 'right' : 'left',
    required: false,
  }
}

/**
 * The spread of builtinColumn comes first, so that builtin, field and required below overwrite its
 * values. A read-only field keeps its column but gets a null patchKey, even when the table as a
 * whole is editable.
 */
export const fieldColumn = (field: FolderField, editable = true): FolderColumn => ({
  ...builtinColumn({ ...field, patchKey: field.key }, editable && !field.readOnly),
  builtin: false,
  field,
  required: field.required,
})

/**
 * Sorts a copy, because sort works in place and the array belongs to the caller.
 */
const inOrder = (fields: readonly FolderField[]) => [...fields].sort((one, other) => one.order - other.order)

export const allColumns = (fields: readonly FolderField[] | null, editable = true): FolderColumn[] => [
  ...inOrder(fields ?? []).map((field) => fieldColumn(field, editable)),
  ...BUILTIN_COLUMNS.map((column) => builtinColumn(column, editable)),
]

/** The built-in column itself, or a folder's field that is read from it. */
const showsBuiltin = ({ key, field }: FolderColumn, builtinKey: string) =>
  key === builtinKey || (field?.sourceKey ?? '').split('|').some((source) => source.trim() === builtinKey)

export const isCaseColumn = (column: FolderColumn) => showsBuiltin(column, '@case')
export const isPaidColumn = (column: FolderColumn) => showsBuiltin(column, '@paid')

/** `null` stands for the archive outside any folder. */
function defaultColumnKeys(fields: readonly FolderField[] | null): string[] {
  if (!fields) return ['@docType', '@sender', '@date', '@amount', '@case']
  // A folder without fields of its own would otherwise show an empty table, so it gets three
  // built-in columns.
  return fields.length > 0 ? inOrder(fields).map(({ key }) => key) : ['@sender', '@date', '@amount']
}

/** The columns to show. Fields added after the choice was made join it; those that were hidden stay hidden. */
export function resolveColumns(
  columns: readonly FolderColumn[],
  chosen: readonly string[] | null,
  fields: readonly FolderField[] | null,
  fieldsAtChoice: readonly string[] = [],
): FolderColumn[] {
  // A key missing from fieldsAtChoice counts as added. With fields shown, hidden and new, and
  // fieldsAtChoice holding shown and hidden, only new is added. With the default empty list every
  // field counts as added.
  const added = inOrder(fields ?? []).flatMap(({ key }) => (fieldsAtChoice.includes(key) ? [] : key))
  // The Set drops repeated keys but keeps the first position, so a field that is both chosen and
  // added appears once, where the user put it.
  const keys = chosen ? new Set([...chosen, ...added]) : defaultColumnKeys(fields)
  // The order comes from the keys, not from columns. A key that no longer has a column yields an
  // empty array, which flatMap removes.
  return [...keys].flatMap((key) => columns.find((column) => column.key === key) ?? [])
}

/* ---- Cells */

export type FieldInput = FieldValue['value']
type RowDocument = FolderTableRow['document']

const BUILTIN_VALUES: Readonly<Record<string, (doc: RowDocument) => FieldInput | undefined>> = {
  '@title': (doc) => doc.title,
  '@docType': (doc) => doc.docType,
  '@sender': (doc) => doc.sender?.name,
  '@date': (doc) => doc.documentDate,
  '@amount': (doc) => doc.amountGross,
  '@case': (doc) => doc.case?.name,
  '@paid': isPaid,
  '@status': (doc) => doc.status,
  '@tags': (doc) => doc.tags.join(', ') || null,
  '@created': (doc) => localDayOf(doc.createdAt),
  '@dataClass': (doc) => doc.dataClass ?? 'general',
}

/**
 * The test for @ keeps a plain key such as 'constructor' from finding a property inherited from
 * Object.prototype. Unknown keys and undefined results both end as null.
 */
export const builtinCellValue = (doc: RowDocument, key: string): FieldInput =>
  (key.startsWith('@') ? BUILTIN_VALUES[key]?.(doc) : null) ?? null

/**
 * Codes that have their own labels are worded first. The amount also goes its own way, because
 * formatFieldValue has no parameter for the document's currency.
 */
export function builtinCellText(doc: RowDocument, key: string): string {
  if (key === '@docType') return docTypeLabel(doc.docType)
  if (key === '@status') return documentStatusLabel(doc.status)
  if (key === '@dataClass') return (doc.dataClass && DATA_CLASS_INFO[doc.dataClass]?.label) || 'Allgemein'
  if (key === '@amount') return formatAmount(doc.amountGross, doc.currency)
  const type = BUILTIN_COLUMNS.find((column) => column.key === key)?.type ?? 'text'
  return formatFieldValue(type, builtinCellValue(doc, key))
}

/**
 * Shown numbers group their thousands, typed ones don't: 1250.5 is '1.250,5' in a cell and
 * '1250,5' in an edit box. Both round to four decimals.
 */
const SHOWN_NUMBER = new Intl.NumberFormat('de-DE', { maximumFractionDigits: 4 })
const TYPED_NUMBER = new Intl.NumberFormat('de-DE', { maximumFractionDigits: 4, useGrouping: false })

/**
 * 0 and false are values, not blanks.
 */
const isBlank = (value: unknown) => value == null || value === ''

/**
 * The blank test comes first, so a checkbox nobody has filled in shows nothing instead of 'Nein'.
 * Money or numbers held as text fall through to String and appear unchanged.
 */
export function formatFieldValue(type: FolderFieldType, value: unknown): string {
  if (isBlank(value)) return ''
  if (type === 'checkbox') return value === true || value === 'Ja' ? 'Ja' : 'Nein'
  if (type === 'money' && typeof value === 'number') return formatEur(value)
  if (type === 'number' && typeof value === 'number') return SHOWN_NUMBER.format(value)
  return type === 'date' ? formatIsoDate(String(value)) : String(value)
}

export function cellValue(
  { key, type, builtin }: FolderColumn,
  doc: RowDocument,
  values?: Readonly<Record<string, FieldValue>>,
): FieldValue {
  if (builtin)
    return { value: builtinCellValue(doc, key), text: builtinCellText(doc, key), source: 'document' }
  const held = values?.[key]
  if (!held) return { value: null, text: '', source: null }
  // Text that came with the value wins over formatting it here.
  if (type !== 'checkbox') return { ...held, text: held.text || formatFieldValue(type, held.value) }
  // A boolean is always worded anew as Ja or Nein, whatever text it carries; any other checkbox
  // value keeps its own text.
  return typeof held.value === 'boolean' ? { ...held, text: formatFieldValue(type, held.value) } : held
}

/** What an edit box starts with. */
export function fieldInputText(type: FolderFieldType, value: unknown): string {
  if (typeof value !== 'number' || !isNumericType(type)) return String(value ?? '')
  return type === 'money' ? formatTwoDecimals(value) : TYPED_NUMBER.format(value)
}

/**
 * Treats null, undefined and '' as the same, so clearing an empty cell is no change, whereas 0
 * against '' is one.
 */
export const sameFieldValue = (one: unknown, other: unknown) =>
  one === other || (isBlank(one) && isBlank(other))

export type ParsedInput = { ok: true; value: FieldInput } | { ok: false; error: string }

const YES_WORDS = ['ja', 'j', 'x', '1', 'true', 'wahr', 'bezahlt']
const FIELD_TEXT_MAX = 2000

/**
 * Refused input comes back as an error text for the user rather than being thrown. Checkboxes are
 * handled before the blank test, because an empty checkbox means false, while any other type is
 * cleared to null.
 */
export function parseFieldInput(
  type: FolderFieldType,
  input: string | boolean,
  options: readonly string[] = [],
): ParsedInput {
  if (typeof input === 'boolean') return { ok: true, value: input }
  const text = input.trim()
  if (type === 'checkbox') return { ok: true, value: YES_WORDS.includes(text.toLowerCase()) }
  if (!text) return { ok: true, value: null }

  // Only null and undefined count as unreadable, so a typed 0 is accepted.
  const or = (value: FieldInput | undefined, error: string): ParsedInput =>
    value == null ? { ok: false, error } : { ok: true, value }
  switch (type) {
    case 'money':
    case 'number': {
      const isOtherMoney = type === 'money' && Number.isNaN(readEuros(text)) // "100 USD" would become euros
      // The two parsers differ on purpose of type: '1,234' is read as 1.23 for money but as 1.234
      // for a number, which may also carry a unit, as in '12,5 m2'.
      const figure = (type === 'money' ? parseAmount : parseLooseAmount)(text)
      return or(isOtherMoney ? null : figure, 'Bitte gib eine Zahl ein, z. B. 1.250,00.')
    }
    case 'date':
      return or(parseWrittenDay(text, 'nearby'), 'Bitte gib ein Datum ein, z. B. 16.10.2026.')
    case 'select':
      // Matches without regard to case but returns the option's own spelling, so 'rot' is saved as
      // 'Rot'.
      return or(
        options.find((option) => option.toLowerCase() === text.toLowerCase()),
        `Bitte wähle: ${options.join(', ')}.`,
      )
    default:
      // Persons and links arrive here, too. Longer text is cut without an error.
      return { ok: true, value: text.slice(0, FIELD_TEXT_MAX) }
  }
}

/* ---- What the device remembers */

const COLUMNS_KEY = 'zandro.ablage.columns'
const VIEW_KEY = 'zandro.ablage.view'
const CHOICES_MAX = 40

export interface ColumnChoice {
  keys: string[]
  /** The folder's fields when the choice was made. */
  fields: string[]
}

function storedChoices(): Record<string, unknown> {
  const stored = readLocalJson(COLUMNS_KEY)
  return isRecord(stored) ? stored : {}
}

/** `viewKey` is a folder's id, or `all` outside folders. */
export function loadColumnChoice(viewKey: string): ColumnChoice | null {
  // Stored JSON may have any shape. A malformed choice counts as none, and list entries that
  // aren't strings are dropped.
  const choice = storedChoices()[viewKey]
  if (!isRecord(choice) || !Array.isArray(choice.keys) || !Array.isArray(choice.fields)) return null
  const texts = (list: unknown[]) => list.filter((key) => typeof key === 'string')
  return { keys: texts(choice.keys), fields: texts(choice.fields) }
}

/**
 * Saving null removes the view's entry. The slice keeps the last 40 entries, so saving f0 to f40,
 * 41 in all, loses f0.
 */
export function saveColumnChoice(viewKey: string, choice: ColumnChoice | null) {
  const entries = Object.entries({ ...storedChoices(), [viewKey]: choice }).filter(
    ([, kept]) => kept !== null,
  )
  writeLocalJson(COLUMNS_KEY, Object.fromEntries(entries.slice(-CHOICES_MAX)))
}

/** Whether the user chose the table; null while they have not chosen. */
export function loadTableViewPref(): boolean | null {
  const view = readLocalText(VIEW_KEY)
  // Any other stored text reads as not chosen, so the caller can apply its own default.
  return view === 'table' || view === 'cards' ? view === 'table' : null
}

export const saveTableViewPref = (table: boolean) => void writeLocalText(VIEW_KEY, table ? 'table' : 'cards')
