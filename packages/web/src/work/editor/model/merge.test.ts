/*
 * Pins down what becomes of two versions that grew from one base: which blocks, positions, fields
 * and comments come out, and what is reported as a conflict. Both merge functions take the base
 * first, then mine, then theirs. Small helpers build the versions from a shorthand of letters or
 * rows, and the result is turned back into the same shorthand to be compared. The last tests cover
 * the comparing and pairing of plain values.
 */
import { docPlainText, makeNode, makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'
import { expect, it } from 'vitest'
import { canonicalJson, lcsPairs } from './compare'
import {
  CONFLICT_NOTICE,
  hasConflictNotice,
  isDisplaced,
  lastShared,
  mergeBlocks,
  mergeEditorDocs,
} from './merge'

/** A paragraph for each letter; a small letter is its changed version. */
const blocks = (letters: string) => [...letters].map((letter) => paragraph(makeText(letter)))

// In the first row the untouched X keeps the two changes apart, so both go in. In the second, A
// and B are neighbours and the changes touch: the notice comes first, then their blocks, then
// mine. Two additions at one place clash in the same way, and so does my change to a block that
// they deleted. The same change on both sides is no conflict, and nothing counts as taken from
// them.
it.each([
  ['AXB', 'aXB', 'AXb', 'aXb', 0, 1],
  ['AB', 'aB', 'Ab', '!AbaB', 1, 0],
  ['A', 'AC', 'AD', 'A!DC', 1, 0],
  ['AB', 'A', 'AB', 'A', 0, 0],
  ['AB', 'AB', 'A', 'A', 0, 1],
  ['AB', 'Ab', 'A', 'A!b', 1, 0],
  ['AB', 'aBC', 'aBC', 'aBC', 0, 0],
])('from %s, mine %s and theirs %s become %s', (base, mine, theirs, letters, conflicts, tookTheirs) => {
  const merged = mergeBlocks(blocks(base), blocks(mine), blocks(theirs))
  // The notice is shortened to one sign, so that its place among the letters can be seen.
  expect(merged.blocks.map(docPlainText).join('').replace(CONFLICT_NOTICE, '!')).toBe(letters)
  expect(merged).toMatchObject({ conflicts, tookTheirs })
})

it('sees no change in the attributes that an editor adds to the blocks of a template', () => {
  // The base lacks these attributes, and both sides have them on each block. If that were a
  // change, even X would differ from the base, and nothing untouched would hold the two edits
  // apart.
  const edited = (letters: string) =>
    blocks(letters).map((block) => ({ ...block, attrs: { textAlign: null, indent: 0 } }))
  expect(mergeBlocks(blocks('AXB'), edited('aXB'), edited('AXb'))).toEqual({
    blocks: edited('aXb'),
    conflicts: 0,
    tookTheirs: 1,
  })
})

/** A paragraph with a comment on what stands between the brackets, whose first letter is its id. */
const commented = (text: string) =>
  paragraph(
    ...text.split(/(?=<)|>/).map((piece) => {
      // The split leaves `<` at the head of a commented piece and swallows `>`: "Putz, <Estrich>,
      // Fenster" gives "Putz, ", "<Estrich" and ", Fenster". Only the middle piece differs from
      // its words and gets a mark, with the id "E".
      const words = piece.replace('<', '')
      return makeText(words, words === piece ? [] : [{ type: 'comment', attrs: { id: words[0] } }])
    }),
  )
/**
 * The way back, with brackets around each marked piece. Where two comments overlap, the text falls
 * into three pieces, as in `<Putz, ><Estr><ich>`, and the middle one bears both marks. Their ids
 * don't show here.
 */
const brackets = (block: RichTextNode) =>
  block.content?.map(({ text, marks }) => (marks?.length ? `<${text}>` : text)).join('')

it.each([
  [
    'both commented on it',
    'Putz, <Estrich>, Fenster',
    '<Putz, Estr>ich, Fenster',
    '<Putz, ><Estr><ich>, Fenster',
  ],
  ['the other one reworded it', '<Putz>, Estrich, Fenster', 'Neuer Putz, Estrich', 'Neuer <Putz>, Estrich'],
  ['the commented words are gone', '<Putz>, Estrich, Fenster', 'Nur Estrich', 'Nur Estrich'],
])('has a paragraph once, with its comments, when %s', (_case, mine, theirs, merged) => {
  const versions = ['Putz, Estrich, Fenster', mine, theirs].map((text) => [commented(text)])
  // A comment alone doesn't make a paragraph a rival version. It goes over to the reworded
  // paragraph if its words still stand there, and is dropped with them if they don't; neither is a
  // conflict.
  const { blocks, conflicts } = mergeBlocks(versions[0]!, versions[1]!, versions[2]!)
  expect([blocks.map(brackets), conflicts]).toEqual([[merged], 0])
})

it.each([
  ['an equal one stands above it', ['Tür', 'Tür'], ['Tür', '<Tür>'], ['Tür', '<Tür>']],
  ['its words stand above it, too', ['Tür 1', 'Neue Tür'], ['Tür 1', '<Tür> 2'], ['Tür 1', 'Neue <Tür>']],
  ['it was deleted', ['Tür 1'], ['Tür 1', '<Tür> 2'], ['Tür 1']],
  ['it was moved', ['Tür 2', 'Tür 1'], ['Tür 1', '<Tür> 2'], ['<Tür> 2', 'Tür 1']],
])('leaves a comment at its paragraph when %s', (_case, mine, theirs, merged) => {
  // Their text without its brackets is the base, so the comment is all that they added, and
  // whatever else differs was done by me. The word "Tür" occurs in several paragraphs, so finding
  // it isn't enough: the comment has to land in the paragraph it was made on.
  const base = theirs.map((text) => text.replace(/[<>]/g, ''))
  const versions = [base, mine, theirs].map((texts) => texts.map(commented))
  const { blocks } = mergeBlocks(versions[0]!, versions[1]!, versions[2]!)
  expect(blocks.map(brackets)).toEqual(merged)
})

it.each([
  ['aC', 'aCD', true],
  ['aC', 'aBC', false], // both corrected A, and only the save took B out
  ['aC', 'ABCD', false],
])('tells whether the save of %s stands behind %s', (saved, theirs, hasArrived) => {
  const versionOf = (letters: string) => ({ content: makeNode('doc', blocks(letters)), meta: {}, title: '' })
  // The save corrected A and took B out. "aCD" shows both, and a D on top, so the save had arrived
  // and is what both sides last shared. "ABCD" shows neither, so the confirmed version remains the
  // base.
  const [confirmed, save] = [versionOf('ABC'), versionOf(saved)]
  expect(lastShared(confirmed, [save], versionOf(theirs))).toBe(hasArrived ? save : confirmed)
})

it('merges meta and title by field, keeping mine where both changed one', () => {
  const content = makeNode('doc', blocks('A'))
  // Their title and subject are the two things taken. Both sides changed the VAT rate: my 7 stays
  // and is named in keptMine, but isn't counted among the conflicts.
  expect(
    mergeEditorDocs(
      { content, title: 'Alt', meta: { vatRate: 19 } },
      { content, title: 'Alt', meta: { vatRate: 7 } },
      { content, title: 'Neu', meta: { vatRate: 0, subject: 'Dach' } },
    ),
  ).toEqual({
    content,
    title: 'Neu',
    meta: { vatRate: 7, subject: 'Dach' },
    conflicts: 0,
    tookTheirs: 2,
    joinedPositions: false,
    keptMine: ['vatRate'],
  })
})

/**
 * Content and title are the same for each version, so only the meta can differ, unless a test lays
 * other content over it.
 */
const withMeta = (meta: EditorDocMeta) => ({ content: makeNode('doc', blocks('A')), title: 'Angebot', meta })

it.each([
  ['A', 'AC', 'AD', 'ADC'],
  ['AB', 'aB', 'Ab', 'ab'],
  ['AB', 'aB', 'xB', 'xaB'],
  ['AB', 'BA', 'Ab', 'bA'],
  ['AB', 'Ab', 'BC', 'bC'],
  ['AB', 'B', 'AbC', 'bC'],
  ['AB', 'ABC', '', 'C'],
  ['A', 'ACD', 'AC', 'ACD'],
])('of the positions %s, mine %s and theirs %s become %s', (base, mine, theirs, letters) => {
  const offer = (rows: string) =>
    withMeta({
      positions: [...rows].map((description) => ({ description, quantity: 1, unit: '', unitPrice: 5 })),
    })
  const merged = mergeEditorDocs(offer(base), offer(mine), offer(theirs))
  expect(merged.meta.positions!.map(({ description }) => description).join('')).toBe(letters)
  expect(merged).toMatchObject({ conflicts: 0, joinedPositions: true, keptMine: [] })
})

/** Of each row its text, quantity and price. */
const offerOfRows = (rows: string[]) =>
  withMeta({
    positions: rows.map((row) => {
      // The first group is greedy, so just the last two numbers are quantity and price: "Montage
      // Küche 1 65" keeps both words as its text. A row without the two numbers throws here.
      const [, description, quantity, unitPrice] = /^(.+) (\d+) (\d+)$/.exec(row)!
      return {
        description: description!,
        quantity: Number(quantity),
        unit: 'Stk',
        unitPrice: Number(unitPrice),
      }
    }),
  })

it.each([
  ['one side', { unitPrice: 0.02 }, undefined],
  ['both sides', { unitPrice: 0.018, total: 27 }, undefined],
  ['one side, which has the quantity by now', { quantity: 2000, unitPrice: 0.018, total: 36 }, 36],
])(
  'keeps no total that %s had reckoned before the other changed price or quantity',
  (_case, price, total) => {
    const offer = (change: object) =>
      withMeta({
        positions: [{ description: 'Schrauben', quantity: 1500, unit: 'Stk', unitPrice: 0.014, ...change }],
      })
    // The base has 1500 at 0.014, which makes 21, and mine has 2000, which makes 28. With their
    // price of 0.02, neither total fits the merged row, so it has none. In the last case they had
    // reckoned 36 from 2000 at 0.018, which is just what the merged row holds, and it stays.
    const merged = mergeEditorDocs(offer({ total: 21 }), offer({ quantity: 2000, total: 28 }), offer(price))
    expect(merged.meta.positions).toEqual([
      { description: 'Schrauben', quantity: 2000, unit: 'Stk', unitPrice: price.unitPrice, total },
    ])
  },
)

it.each([
  ['the price', ['Schrank 1 500'], ['Schrank 1 600'], ['Schrank geölt 1 500'], ['Schrank geölt 1 600']],
  [
    'the quantity, beside a new row',
    ['Schrank 1 500', 'Montage 3 65'],
    ['Schrank 2 500', 'Montage 3 65'],
    ['Regal 1 500', 'Montage 3 65', 'Lieferung 1 80'],
    ['Regal 2 500', 'Montage 3 65', 'Lieferung 1 80'],
  ],
  [
    'the quantity, and the price went up with the wording',
    ['Schrank 1 500'],
    ['Schrank geölt 1 600', 'Lieferung 1 80'],
    ['Schrank 2 500', 'Montage 3 65'],
    ['Schrank geölt 2 600', 'Montage 3 65', 'Lieferung 1 80'],
  ],
])('makes one position of a row that one side reworded while the other changed %s', (_case, ...versions) => {
  // The row is recognised although its text has changed: my price of 600 lands in their "Schrank
  // geölt", and my quantity of 2 even in "Regal", which shares no word with "Schrank". Of the
  // added rows, theirs stand before mine.
  const [base, mine, theirs, merged] = versions.map(offerOfRows)
  expect(mergeEditorDocs(base!, mine!, theirs!).meta).toEqual(merged!.meta)
})

it.each([
  ['the same price', ['Innenausbau 2 195'], ['Innenausbau 2 189'], true],
  ['price and quantity', ['Innenausbau 3 185'], ['Innenausbau 2 189'], false],
])('marks a position of which both stay when they changed %s', (_case, mine, theirs, isMarked) => {
  // The fields of a row are weighed one by one. A new quantity here and a new price there fit into
  // one row, but 185 can't become both 195 and 189, so both rows stay under a notice that names
  // the position.
  const [base, ...changed] = [['Innenausbau 2 185'], mine, theirs].map((rows) => ({
    ...offerOfRows(rows),
    content: makeNode('doc', [...blocks('A'), makeNode('positions')]),
  }))
  const { content, meta } = mergeEditorDocs(base!, changed[0]!, changed[1]!)
  expect(meta.positions).toHaveLength(isMarked ? 2 : 1)
  expect(hasConflictNotice(content)).toBe(isMarked)
  expect(docPlainText(content).includes('„Innenausbau“')).toBe(isMarked)
})

it('keeps both versions of a position when each of two people has deleted the other one', () => {
  // The base already has both prices, and each side has thrown out the other one. Carrying out
  // both removals would leave no "Innenausbau" at all, so both rows come back, together with the
  // notice.
  const [base, mine, theirs] = [[189, 195], [195], [189]].map((prices) => ({
    ...offerOfRows([...prices.map((price) => `Innenausbau 2 ${price}`), 'Montage 1 80']),
    content: makeNode('doc', [makeNode('positions')]),
  }))
  const { content, meta } = mergeEditorDocs(base!, mine!, theirs!)
  expect(meta.positions!.map(({ unitPrice }) => unitPrice)).toEqual([189, 195, 80])
  expect(hasConflictNotice(content)).toBe(true)
})

it('takes nobody’s text for replaced when a colleague has chosen a version, and deleted the notice', () => {
  const [base, mine, theirs] = [185, 195, 189].map((price) => ({
    ...offerOfRows([`Innenausbau 2 ${price}`]),
    content: makeNode('doc', [...blocks('A'), makeNode('positions')]),
  }))
  const merged = mergeEditorDocs(base!, mine!, theirs!)
  expect(hasConflictNotice(merged.content)).toBe(true)
  // The merged version had both prices and the notice. Now 189 stands alone again and my 195 is
  // gone, which counts as a choice between the two and not as a loss of my text.
  expect(isDisplaced(theirs!, merged, theirs!)).toBe(false)
})

it('takes a row that was added elsewhere for another one than that which was removed', () => {
  const [base, mine, theirs, merged] = [
    ['Montage Küche 1 65', 'Tisch 1 900'],
    ['Tisch 1 900', 'Montage Bad 1 65'],
    ['Montage Küche 5 65', 'Tisch 1 900'],
    ['Montage Küche 5 65', 'Tisch 1 900', 'Montage Bad 1 65'],
  ].map(offerOfRows)
  expect(mergeEditorDocs(base!, mine!, theirs!).meta).toEqual(merged!.meta)
})

it.each([
  ['added a row', 'A1 B1', 'A1 B2', 'A2 B1 C1', 'A2 B2 C1'],
  ['added one each', 'A1', 'A2 C1', 'A1 D1', 'A2 D1 C1'],
  ['moved the row', 'A1 B1 C1', 'C1 A1 B1', 'A1 B1 C2', 'C2 A1 B1'],
  ['removed a row', 'A1 B1', 'B1', 'A1 B2', 'B2'],
  ['removed a row that the other moved', 'A1 B1', 'B1', 'B1 A1', 'B1'],
  ['moved one row to two places', 'A1 B1 C1', 'B1 C1 A1', 'B1 A1 C1', 'B1 A1 C1'],
  ['moved a row to where one was removed', 'A1 B1 C1 D1', 'A1 M1 B1 C1 D2', 'A1 C1 B1', 'A1 M1 C1 B1 D2'],
  ['moved one of two equal rows', 'A1 B1 A1', 'B1 A1 A1', 'A1 A1', 'A1 A1'],
  ['have two rows of one text', 'A1 A1', 'A1 A2', 'A3 A1 C1', 'A3 A2 C1'],
])('makes one position of a row of the same text when they %s', (_case, base, mine, theirs, rows) => {
  const offer = (texts: string) =>
    withMeta({
      positions: texts
        .split(' ')
        .map((row) => ({ description: row[0]!, quantity: 1, unit: '', unitPrice: Number(row[1]) })),
    })
  const { meta } = mergeEditorDocs(offer(base), offer(mine), offer(theirs))
  expect(meta.positions!.map(({ description, unitPrice }) => `${description}${unitPrice}`).join(' ')).toBe(
    rows,
  )
})

it('keeps what either side wrote in the comments, and none that one has deleted and the other resolved', () => {
  const note = (id: string, text = id, resolved = false) => ({
    id,
    text,
    resolved,
    author: '',
    authorId: null,
    at: '',
  })
  const { meta } = mergeEditorDocs(
    withMeta({ comments: ['a', 'b', 'c', 'd', 'x', 'y'].map((id) => note(id)) }),
    withMeta({ comments: [note('a', 'a', true), note('b', 'meins'), note('e'), note('x', 'x', true)] }),
    withMeta({
      comments: [
        note('a', 'neu'),
        note('b', 'ihres'),
        note('c'),
        note('d', 'wichtig'),
        note('f'),
        note('y', 'y', true),
      ],
    }),
  )
  expect(meta.comments).toEqual([
    note('a', 'neu'), // open again: whoever ticked it off hasn't read that
    note('b', 'ihres\n\nmeins'),
    note('e'),
    note('f'),
    note('d', 'wichtig'),
  ])
})

it('compares without regard to order and emptiness', () => {
  // Null, empty lists and objects left with nothing are dropped, so c goes with its only member,
  // while 0 is a value and stays.
  expect(canonicalJson({ z: 0, b: 1, a: [], c: { d: null } })).toBe('{"b":1,"z":0}')
  // In a list the empty elements stay, since dropping them would shift the rest. Even undefined
  // gives a string.
  expect([canonicalJson([null, {}]), canonicalJson(undefined)]).toEqual(['[null,{}]', 'null'])
})

it.each([
  ['ab', 'ba', [[1, 0]]],
  [
    'aab',
    'ab',
    [
      [0, 0],
      [2, 1],
    ],
  ],
  ['', 'a', []],
])('pairs %j with %j', (a, b, pairs) => {
  // The pairs are indexes that rise on both sides. Of equally long solutions a certain one is
  // expected: "ab" and "ba" meet in b, and of the two a in "aab" the first is paired.
  expect(lcsPairs([...a], [...b])).toEqual(pairs)
})
