/*
 * Serves the lists of suppliers and cost centres: reading and searching them, adding a cost
 * centre, and importing a CSV file in two steps. The preview keeps the file's text with its column
 * mapping and shows what would change; confirming works the plan out again and stores the entries.
 * Guests are refused on the routes below /lookups/, and whatever changes a list needs an
 * administrator.
 */
import { isRecord, lookupListColumns, MAX_CSV_BYTES } from '@vandrel/shared'
import type {
  LookupEntryPage,
  LookupImportPreview,
  LookupImportResult,
  LookupList,
  LookupListKey,
  LookupMapping,
} from '@vandrel/shared/wire/lookups'
import { together, userTable, type Session } from '../core/session'
import { refuseGuests, requireAdmin, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { readCsv } from '../imports/readCsv'
import { addDemoLookups } from './demoLookups'
import { guessMapping, planImport } from './importPlan'
import { addCostCenter, findEntries, listNamed, lookupEntries } from './lookups'

const SHOWN_ENTRIES = 100
const SAMPLE_ROWS = 8
const SHOWN_PROBLEMS = 50
/** Each change of the mapping makes a new one. */
const KEPT_PREVIEWS = 3

const LIST_NAMES: Record<LookupListKey, string> = {
  lieferanten: 'Lieferanten',
  kostenstellen: 'Kostenstellen',
}

/**
 * Holds the input of an import and not its plan. The plan is made from it when needed, against the
 * list as it stands at that moment.
 */
interface PreparedImport {
  id: string
  list: LookupListKey
  csv: string
  mapping: LookupMapping
  /** Once it is confirmed: whoever missed the answer asks again. */
  result?: LookupImportResult
}

const imports = userTable<PreparedImport>('lookupImports', {
  missing: 'Diese Vorschau gilt nicht mehr. Bitte wähle die Datei noch einmal.',
})

export default {
  routes(api) {
    api.use('/lookups/*', refuseGuests('Stammdaten'))

    api.get('/lookups', (c) => {
      const items = Object.entries(LIST_NAMES).map(([key, name]): LookupList => {
        const list = listNamed(key)
        // Folders of this server take no values from the lists.
        return {
          key: list,
          name,
          count: lookupEntries(c.var.session).where('list', list).length,
          bindings: [],
        }
      })
      return c.json({ items })
    })

    api.get('/lookups/:list/entries', (c) => {
      const found = findEntries(c.var.session, listNamed(c.req.param('list')), c.req.query('q') ?? '')
      // At most 100 entries are sent, while total counts all that were found.
      const items = found
        .slice(0, SHOWN_ENTRIES)
        .map(({ id, label, code, keys }) => ({ id, label, code, keys }))
      return c.json({ items, total: found.length } satisfies LookupEntryPage)
    })

    api.post('/lookups/kostenstellen/entries', requireAdmin, async (c) => {
      const input = await readInput(c)
      const code = input.text('code', { label: 'Die Nummer', max: 40 })
      const { id, label, keys } = addCostCenter(
        c.var.session,
        code,
        input.text('name', { label: 'Die Bezeichnung', max: 120 }),
      )
      return c.json({ id, label, code, keys }, 201)
    })

    api.post('/lookups/:list/import/preview', requireAdmin, async (c) => {
      const { session } = c.var
      const list = listNamed(c.req.param('list'))
      const { csv, mapping: wanted } = (await readInput(c)).values
      if (typeof csv !== 'string') throw invalid('csv', 'Die Datei fehlt.')
      if (csv.length > MAX_CSV_BYTES)
        throw new Refusal(413, 'too_large', 'Die Datei ist zu groß (höchstens 2 MB).')
      // Read before anything is stored, so a file without a table ends here and leaves no preview
      // behind.
      const { columns } = tableOf(csv)
      // A mapping that is sent replaces the guess as a whole: a column missing from it isn't
      // guessed.
      const mapping = isRecord(wanted) ? readMapping(list, wanted, columns) : guessMapping(list, columns)
      const prepared = together(session, () => {
        const rows = imports(session)
        // 1 - 3 is -2, so all but the last two in the list go, and the new one makes three. With
        // two or fewer, the slice is empty and nothing is removed.
        for (const { id } of rows.list().slice(0, 1 - KEPT_PREVIEWS)) rows.remove(id)
        return rows.add({ list, csv, mapping })
      })
      return c.json(describeImport(session, prepared))
    })

    api.post('/lookups/imports/:id/confirm', requireAdmin, (c) => {
      const { session } = c.var
      const prepared = imports(session).require(c.req.param('id'))
      // Confirming again returns the stored result, with no new plan and no second write.
      if (prepared.result) return c.json(prepared.result)
      const present = lookupEntries(session).where('list', prepared.list)
      // The list may have changed since the preview, so these counts can differ from those shown
      // there.
      const { counts, entries } = planImport(prepared.list, present, tableOf(prepared.csv), prepared.mapping)
      // entries holds each entry once, however many rows touched it. One new row and two rows that
      // change the same supplier give two entries, so created is 1 and updated is 1. A new entry
      // that a later row completes counts as created only.
      const result: LookupImportResult = {
        created: counts.new,
        updated: entries.length - counts.new,
        skipped: counts.invalid + counts.duplicates,
      }
      // Entries and result are written in one together call, since the result is what tells a
      // repeated request that the import is done.
      together(session, () => {
        for (const entry of entries) lookupEntries(session).put(entry)
        imports(session).patch(prepared.id, { csv: '', result })
      })
      return c.json(result)
    })
  },

  addDemo: ({ owner }) => addDemoLookups(owner),
} satisfies Subject

function tableOf(csv: string) {
  const table = readCsv(csv)
  if (!table) throw invalid('csv', 'In dieser Datei finde ich keine Tabelle. Speichere sie bitte als CSV.')
  return table
}

const readMapping = (list: LookupListKey, wanted: Record<string, unknown>, columns: readonly string[]) =>
  Object.fromEntries(
    lookupListColumns[list].flatMap(({ key }) => {
      // The index must be one of the table's columns: with two columns 0 and 1 pass, while 7, -1
      // and 0.5 are dropped. A dropped key is treated like a column that the file doesn't have.
      const index = wanted[key]
      return typeof index === 'number' && index in columns ? [[key, index]] : []
    }),
  )

function describeImport(session: Session, { id, list, csv, mapping }: PreparedImport): LookupImportPreview {
  const table = tableOf(csv)
  // Counts cover every row of the file, even though sample and problems are cut to 8 and 50 rows.
  const { rows, counts } = planImport(list, lookupEntries(session).where('list', list), table, mapping)
  const problems = rows.filter(({ state }) => state === 'conflict' || state === 'invalid')
  return {
    importId: id,
    columns: table.columns,
    mapping,
    counts,
    sample: rows.slice(0, SAMPLE_ROWS),
    problems: problems.slice(0, SHOWN_PROBLEMS),
  }
}
