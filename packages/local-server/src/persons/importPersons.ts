/*
 * Reads a CSV list of persons, finds out which column holds what, and reports for each row whether
 * the person is already on record. Preview and import run through the same steps; `confirm` only
 * decides whether addPerson is called at the end, so the preview shows what the import would do
 * with the same data.
 */
import { parseDateText, parseWrittenDay, personKey, type RecordKind } from '@vandrel/shared'
import type { NewPersonRecord, RecordImportPreview, RecordImportRow } from '@vandrel/shared/wire/persons'
import { together, type Firm } from '../core/session'
import { readCsv } from '../imports/readCsv'
import { addPerson } from './newPerson'
import { persons } from './records'

type Column = 'first' | 'last' | 'name' | 'birth' | 'group' | 'family' | 'email'

/** How school and office programs name the columns; the surest come first. */
const COLUMNS: [Column, RegExp][] = [
  ['first', /vorname|rufname/i],
  ['email', /mail/i],
  ['birth', /geburtsdatum|geb\.$|^geb(?!.*(ort|name|land))/i],
  ['group', /klasse|gruppe|tour/i],
  ['family', /familie$/i],
  ['last', /nachname|familienname|zuname/i],
  ['name', /name|sch(ü|ue)ler|patient|kind/i],
]

/** Tells whom a list brings; only with `confirm` their records are made. */
export function importPersons(
  firm: Firm,
  kind: RecordKind,
  content: string,
  confirm: boolean,
): RecordImportPreview {
  const table = readCsv(content)
  const places = new Map<Column, number>()
  // Each heading is given away once, in the order of COLUMNS. With "Nachname;Vorname", both are
  // taken before the broad pattern for `name` gets its turn, so it can't claim either of them.
  for (const [column, words] of COLUMNS) {
    const taken = [...places.values()]
    const at = table?.columns.findIndex((head, place) => !taken.includes(place) && words.test(head)) ?? -1
    if (at >= 0) places.set(column, at)
  }
  if (!table || !(places.has('name') || places.has('last')))
    return { rows: [], skipped: 0, created: 0, errors: ['Ich finde keine Spalte mit den Namen.'] }

  // Only records of the same kind are compared: a patient doesn't stop a child of the same name.
  const known = persons(firm)
    .where('kind', kind)
    .map(({ name, birthDate }) => ({ key: personKey(name), birthDate }))
  const errors: string[] = []
  const rows: RecordImportRow[] = []
  const added: NewPersonRecord[] = []
  for (const { line, cells } of table.rows) {
    // A column that wasn't found leads to place -1 and so to null, just like an empty cell.
    const cell = (column: Column) => cells[places.get(column) ?? -1]?.trim().slice(0, 200) || null
    const name = [cell('first'), cell('last') ?? cell('name')].filter(Boolean).join(' ')
    if (!name) {
      errors.push(`Zeile ${line}: Der Name fehlt.`)
      continue
    }
    const birthText = cell('birth')
    // A date that can't be read is reported, but the person is still taken over, without a
    // birthday.
    const birthDate = birthText && parseDateText(birthText) && parseWrittenDay(birthText, 'birth')
    if (birthText && !birthDate) errors.push(`Zeile ${line}: „${birthText}“ ist kein Datum.`)

    const key = personKey(name)
    // Two people may share a name, but hardly their birthday, too.
    const existing = known.some(
      (one) => one.key === key && (!birthDate || !one.birthDate || one.birthDate === birthDate),
    )
    // The row itself is known from now on, so a second row for the same person is skipped.
    known.push({ key, birthDate })
    rows.push({ name, birthDate, group: cell('group'), existing })
    const email = cell('email')
    const guardians = email?.includes('@') ? [{ name: '', email, lang: null }] : []
    if (!existing)
      added.push({ kind, name, birthDate, group: cell('group'), family: cell('family'), guardians })
  }
  if (confirm) together(firm, () => added.forEach((details) => addPerson(firm, details)))
  // Rows without a name are in neither count; they show up in `errors` alone.
  return { rows, skipped: rows.length - added.length, errors, created: confirm ? added.length : 0 }
}
