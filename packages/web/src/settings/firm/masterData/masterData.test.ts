/*
 * Covers the import of master data without a server: the summary and whether there is something to
 * import, the rows shown, and the reading of a file in either encoding.
 */
import type { LookupImportPreview } from '@vandrel/shared/wire/lookups'
import { expect, it } from 'vitest'
import { importHasChanges, importSummary, shownRows } from './lookupTexts'
import { readCsvText } from './readCsvText'

/**
 * Every count at zero, so that each case names only those that matter to it.
 */
const none = { new: 0, changed: 0, unchanged: 0, conflict: 0, invalid: 0, duplicates: 0 }

it.each([
  [{}, 'Keine Zeilen', false],
  [{ unchanged: 2, invalid: 1, duplicates: 3 }, '2 unverändert · 1 ungültig · 3 doppelt', false],
  [{ conflict: 1 }, '1 Konflikt', true],
])('sums up %j', (some, text, hasChanges) => {
  const counts = { ...none, ...some }
  expect([importSummary(counts), importHasChanges(counts)]).toEqual([text, hasChanges])
})

it('shows a problem among the sample only once', () => {
  const row = (line: number) => ({ line, state: 'invalid' as const, values: {} })
  const preview = { sample: [row(2), row(3)], problems: [row(3), row(9)] } as LookupImportPreview
  expect(shownRows(preview).map(({ line }) => line)).toEqual([2, 3, 9])
})

// The first bytes are no valid UTF-8, so they take the second decoding; the others are done after
// the first.
it.each([
  ['one byte for each umlaut', [0x4d, 0xfc, 0x6c, 0x6c, 0x65, 0x72]],
  ['UTF-8', [...new TextEncoder().encode('Müller')]],
])('reads a table in %s', async (_case, bytes) => {
  expect(await readCsvText(new Blob([new Uint8Array(bytes)]))).toBe('Müller')
})
