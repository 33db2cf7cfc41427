/*
 * Writes a small workbook and reads it back through previewOf, then looks into the zipped XML for
 * what the preview doesn't show: cell types and number formats.
 */
import { XLSX_MIME } from '@vandrel/shared'
import { strFromU8, unzipSync } from 'fflate'
import { expect, it } from 'vitest'
import { previewOf } from './preview'
import { writeXlsx } from './writeXlsx'

it('writes amounts as numbers that look as they did, and all else as text', async () => {
  const bytes = await writeXlsx({
    name: 'Umsätze 2024 / Q1: [alle] Baustellen und Lager',
    columns: ['Nummer', 'Betrag', 'Notiz'],
    rows: [
      ['117', '-1.234,50\u00a0€', '=1+1'],
      ['Holz & <Leim>\u0000', '1,859\u00a0€', '01067'],
      ['Glas', '', '1.200'],
    ],
  })

  // Signs not allowed in a sheet name become single spaces, and the name is cut at 31 characters.
  expect(previewOf(bytes, XLSX_MIME).blocks).toEqual([
    {
      t: 'table',
      name: 'Umsätze 2024 Q1 alle Baustellen',
      rows: [
        ['Nummer', 'Betrag', 'Notiz'],
        ['117', '-1234.5', '=1+1'],
        ['Holz & <Leim>', '1.859', '01067'],
        ['Glas', '', '1200'],
      ],
    },
  ])
  const parts = unzipSync(bytes)
  // Three cells are real numbers: -1234.5, 1.859 and 1200. "117" stays text as a row's name,
  // "01067" because of its leading zero.
  expect(strFromU8(parts['xl/worksheets/sheet1.xml']!).match(/<v>/g)).toHaveLength(3)
  expect(strFromU8(parts['xl/styles.xml']!).match(/#,##0[.0]*/g)).toEqual(['#,##0.00', '#,##0.000', '#,##0'])
})
