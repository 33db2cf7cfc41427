/*
 * Feeds pasted lists, as they come from a spreadsheet or are typed with semicolons, to
 * parseSerialRows and compares the complete rows. The first table covers address lines,
 * salutation, own fields and quoted cells; the second covers how many cells belong to the name.
 * The last test covers the limits on rows and on the length of a name.
 */
import { expect, it } from 'vitest'
import { countLeftOut, parseSerialRows } from './parseSerialRows'

it.each([
  [
    'Anna; Weg 4\t74072 Heilbronn; Sehr geehrte Frau Brandt,; Termin = 12. Juni\r\n',
    {
      address: 'Weg 4\n74072 Heilbronn',
      salutation: 'Sehr geehrte Frau Brandt,',
      fields: { termin: '12. Juni' },
    },
  ],
  ['Anna\tWeg\t4\t01099\tDresden\tMoin!', { address: 'Weg 4\n01099 Dresden', salutation: 'Moin!' }],
  ['\n ; ;\n;Anna;', {}],
  ['Anna; Liebenweg 3; mein termin=morgen', { address: 'Liebenweg 3\nmein termin=morgen' }],
  [
    'Anna; Lieber Herr; Moin!; Hallo=ja; hallo=nein; Größe=',
    { salutation: 'Moin!', fields: { hallo: 'nein', größe: '' } },
  ],
  [
    'Anna\t"Haus ""Linde""\nWeg 4"\t"Hof"\tMoin!\r\n',
    { address: 'Haus "Linde"\nWeg 4\n"Hof"', salutation: 'Moin!' },
  ],
  [`Anna; ${'k'.repeat(41)}=1`, { address: `${'k'.repeat(41)}=1` }],
])('reads %j', (text, row) => {
  // The strict comparison also fails on a key that is present but undefined, so a row without an
  // address or fields must not have these keys.
  expect(parseSerialRows(text)).toStrictEqual([{ name: 'Anna', ...row }])
})

// What follows decides where the name ends. In "Familie, Wolter, Dorfstraße, 74072" the postcode
// shows that "Dorfstraße" is the street and no last name, so the name takes two cells. "Frau"
// behind "Brandt" moves to the front, but behind a firm such as "Holz Maier GmbH" it opens the
// address line of the person there.
it.each([
  ['Frau\tAnna\tBrandt\tWeg\t4\t74072\tHeilbronn', 'Frau Anna Brandt', 'Weg 4\n74072 Heilbronn'],
  ['Herr\tTim\tAdler\tDomstr. 9\t50668\tKöln', 'Herr Tim Adler', 'Domstr. 9\n50668 Köln'],
  ['Herr\tJens\tvon der Heide\tAm Markt\t12a', 'Herr Jens von der Heide', 'Am Markt 12a'],
  ['Frau\tSelin\tKaya\tRing\t9-11\t50668\tKöln', 'Frau Selin Kaya', 'Ring 9-11\n50668 Köln'],
  ['Familie\t\tWolter\tDorfstraße\t74072\tHeilbronn', 'Familie Wolter', 'Dorfstraße\n74072 Heilbronn'],
  ['Herr; Jens Lang; Krone; Weg 4', 'Herr Jens Lang', 'Krone\nWeg 4'],
  ['Frau\tDr. med.\tAnna\tBrandt\tWeg 4', 'Frau Dr. med. Anna Brandt', 'Weg 4'],
  ['Frau\tDr. Anna\tBrandt\tWeg 4', 'Frau Dr. Anna Brandt', 'Weg 4'],
  ['Herrn Dr.\tLang\tWeg 4', 'Herrn Dr. Lang', 'Weg 4'],
  ['Firma\tHolz Maier GmbH\tWeg 4', 'Firma Holz Maier GmbH', 'Weg 4'],
  ['Holz Maier GmbH\tFrau\tAnna\tBrandt\tWeg 4', 'Holz Maier GmbH', 'Frau Anna Brandt\nWeg 4'],
  ['Lindenschule\tHerr\tLang\tWeg 4', 'Lindenschule', 'Herr Lang\nWeg 4'],
  ['Anna\tvon Brandt\tWeg 4\t74072\tHeilbronn', 'Anna von Brandt', 'Weg 4\n74072 Heilbronn'],
  ['Brandt\tFrau\tWeg 4\t74072\tHeilbronn', 'Frau Brandt', 'Weg 4\n74072 Heilbronn'],
  ['Brandt\tFrau\tWeg\t4\t74072\tHeilbronn', 'Frau Brandt', 'Weg 4\n74072 Heilbronn'],
  ['Frau\tHerr\tWeg 4', 'Frau Herr', 'Weg 4'],
  ['Rathaus\tMarktplatz\t74072 Heilbronn', 'Rathaus', 'Marktplatz\n74072 Heilbronn'],
  ['von Alten\tDr. Eva\tAm Markt\t4\t74072\tHeilbronn', 'von Alten Dr. Eva', 'Am Markt 4\n74072 Heilbronn'],
])('puts a name together that has a cell for each of its parts: %j', (text, name, address) => {
  expect(parseSerialRows(text)).toStrictEqual([{ name, address }])
})

it('keeps 200 rows and 200 characters of a name, and says how many are left out', () => {
  // The blank line after each name must not count as a recipient: 203 repetitions are 203 rows, 3
  // more than fit.
  const list = `${'n'.repeat(201)}\n\n`
  const rows = parseSerialRows(list.repeat(203))
  expect([rows.length, rows[0]?.name.length]).toEqual([200, 200])
  expect([countLeftOut(list.repeat(203)), countLeftOut(list.repeat(200))]).toEqual([3, 0])
})
