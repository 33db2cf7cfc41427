/*
 * Runs template filling and preview against small files built in memory. The Word test feeds the
 * output of fillTemplate into previewOf, so it checks the written file by reading it back.
 */
import { DOCX_MIME, XLSX_MIME } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { sampleLetter, zipOf } from '../testing/sampleFiles'
import { previewOf } from './preview'
import { fillTemplate, placeholdersIn } from './template'

it('fills placeholders, also those cut into pieces, and keeps values from becoming XML', () => {
  expect(placeholdersIn(sampleLetter())).toEqual(['datum', 'name', 'leistung', 'preis'])

  // "preis" is left out on purpose: it must be reported as missing and stay visible as [preis].
  // "$&" would insert the matched text if it were used as a replacement pattern, and "<Söhne>"
  // would break the XML if it were not escaped.
  const values = new Map(
    Object.entries({ datum: '05.03.2026', name: 'Hofer & <Söhne>', leistung: '$& Regal' }),
  )
  const { bytes, missing } = fillTemplate(sampleLetter(), values)
  expect(missing).toEqual(['preis'])
  expect(previewOf(bytes, DOCX_MIME).blocks).toMatchObject([
    { t: 'h', level: 1, text: 'Angebot vom 05.03.2026' },
    {
      t: 'p',
      runs: [
        { text: 'Guten Tag Hofer & <Söhne>', b: false },
        { text: ', danke!', b: true },
      ],
    },
    {
      t: 'table',
      rows: [
        ['Leistung', 'Preis'],
        ['$& Regal', '[preis]'],
      ],
    },
  ])
})

it('shows the cells of a workbook in their columns', () => {
  // The sheets are named in the opposite order to their files, so they must be found by
  // relationship id, once with a relative and once with an absolute target. B1 is absent, yet
  // "12.5" has to stay in the third column.
  const workbook = zipOf({
    'xl/workbook.xml': '<workbook><sheet name="März" r:id="b"/><sheet name="Leer" r:id="a"/></workbook>',
    'xl/_rels/workbook.xml.rels':
      '<all><Relationship Id="a" Target="sheets/1.xml"/><Relationship Id="b" Target="/xl/sheets/2.xml"/></all>',
    'xl/sharedStrings.xml': '<sst><si><t>Eiche</t></si></sst>',
    'xl/sheets/1.xml': '<worksheet/>',
    'xl/sheets/2.xml':
      '<worksheet><row><c r="A1" t="s"><v>0</v></c><c r="C1"><v>12.5</v></c></row></worksheet>',
  })
  expect(previewOf(workbook, XLSX_MIME).blocks).toEqual([
    { t: 'table', name: 'März', rows: [['Eiche', '', '12.5']] },
    { t: 'table', name: 'Leer', rows: [] },
  ])
})

it('says in German that a file is none of Word', () => {
  // A plain string to toThrow matches part of the message.
  expect(() => previewOf(Buffer.from('kein ZIP'), DOCX_MIME)).toThrow('kann ich nicht lesen')
})
