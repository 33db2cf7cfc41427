/*
 * Joins a page's text with what others have saved on it meanwhile, and compares the result. Small
 * builders turn strings into documents, and `linesOf` and `rowsOf` turn joined ones back into
 * strings. A join takes the base, the own text and theirs, in that order. Later tests add earlier
 * states to the base, or let `sharedState` pick it first, because these decide whether a
 * difference is news, a cut or something not yet seen.
 */
import { docPlainText, makeNode, makeText, paragraph, taskItem, type RichTextNode } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { CONFLICT_NOTICE, hasConflictNotice } from '@/work/editor/model/merge'
import { joinTexts, sharedState } from './joinTexts'

/** "- Leim" is an item of a check list. */
const page = (...lines: string[]) => {
  const blocks = lines.map((line) =>
    line.startsWith('- ')
      ? makeNode('taskList', [taskItem(false, makeText(line.slice(2)))])
      : paragraph(makeText(line)),
  )
  return { title: 'Einkauf', content: makeNode('doc', blocks) }
}
const linesOf = ({ content }: { content: unknown }) => docPlainText(content).split('\n').filter(Boolean)

// What both have added at one place is ordered by its wording, not by whose it is: Bohrer comes
// before Dübel on either device. Where both have replaced Leim, theirs stands first, below the
// notice.
it.each([
  [
    'a line added by each',
    ['Zum Hof', '- Leim', '- Bohrer'],
    ['Zum Hof', '- Leim', '- Dübel'],
    ['Zum Hof', 'Leim', 'Bohrer', 'Dübel'],
  ],
  ['a line taken out, another added', ['Zum Hof'], ['Zum Hof', '- Leim', '- Dübel'], ['Zum Hof', 'Dübel']],
  [
    'a line reworded, another added below it',
    ['Zum Hof', '- Leim', '- Bohrer'],
    ['Zum Hof', '- Weißleim'],
    ['Zum Hof', 'Weißleim', 'Bohrer'],
  ],
  [
    'a line reworded by both',
    ['Zum Hof', '- Holzleim'],
    ['Zum Hof', '- Leim D4'],
    ['Zum Hof', CONFLICT_NOTICE, 'Leim D4', 'Holzleim'],
  ],
  [
    'an own save that had arrived',
    ['Zum Hof', '- Leim', '- Bohrer'],
    ['Zum Hof', '- Leim', '- Bohrer', '- Dübel'],
    ['Zum Hof', 'Leim', 'Bohrer', 'Dübel'],
  ],
])('joins %s', (_, mine, theirs, joined) => {
  const { content } = joinTexts(page('Zum Hof', '- Leim'), page(...mine), page(...theirs))
  expect(linesOf({ content })).toEqual(joined)
  // Items are joined as lists of one item each. Neighbours must come back as one list, in the
  // contested case as well.
  expect(content.content!.filter(({ type }) => type === 'taskList')).toHaveLength(1)
})

it('joins what both have filled into the empty lines of a template', () => {
  const template = makeNode('doc', [
    paragraph(makeText('Themen')),
    paragraph(),
    makeNode('taskList', [taskItem(false)]),
  ])
  const joined = joinTexts(
    { title: 'Einkauf', content: template },
    page('Themen', 'Dach', '- Leim'),
    page('Themen', 'Fest', '- Zelt'),
  )
  // Only a line with text can be contested, so filling empty ones brings no notice. Each person's
  // lines stay together: Dach and Leim, then Fest and Zelt.
  expect(linesOf(joined)).toEqual(['Themen', 'Dach', 'Leim', 'Fest', 'Zelt'])
})

/** "Krautter|Vollmacht" is a row of two cells. */
const table = (rows: readonly string[]) => {
  const cellOf = (text: string) => makeNode('tableCell', [paragraph(...(text ? [makeText(text)] : []))])
  return makeNode(
    'table',
    rows.map((row) => makeNode('tableRow', row.split('|').map(cellOf))),
  )
}
const pageWith = (...rows: string[]) => ({
  title: 'Unterlagen',
  content: makeNode('doc', [table(rows), paragraph(makeText('Kosten')), table(['Porto|5 €'])]),
})
const rowsOf = ({ content }: RichTextNode) =>
  content!.map((row) => row.content!.map((cell) => docPlainText(cell).trim()).join('|'))

// Rows match by their cells. Of Seid|Kündigung and Seidel| neither has grown from the other: one
// has the shorter name, the other lacks the second cell, so both stay. Quittung 2025 und 2026 does
// continue Quittung 2025, so the longer cell wins beside their GmbH.
it.each([
  [
    'a row added beside one that is completed',
    ['Wer|Was', 'Krautter|Quittung', 'Seidel|Kündigung', '|'],
    ['Wer|Was', 'Krautter|Quittung 2025', '|'],
    ['Wer|Was', 'Krautter|Quittung 2025', 'Seidel|Kündigung', '|'],
  ],
  [
    'other cells of one row',
    ['Wer|Was', 'Krautter GmbH|Quittung', '|'],
    ['Wer|Was', 'Krautter|Bescheid', '|'],
    ['Wer|Was', 'Krautter GmbH|Bescheid', '|'],
  ],
  [
    'a cell that is typed on, whose beginning came back beside another one',
    ['Wer|Was', 'Krautter|Quittung 2025 und 2026', '|'],
    ['Wer|Was', 'Krautter GmbH|Quittung 2025', '|'],
    ['Wer|Was', 'Krautter GmbH|Quittung 2025 und 2026', '|'],
  ],
  [
    'a second row begun for somebody whose first is completed',
    ['Wer|Was', 'Krautter|', 'Krautter|Quittung', '|'],
    ['Wer|Was', 'Krautter|Quittung 2025', '|'],
    ['Wer|Was', 'Krautter|', 'Krautter|Quittung 2025', '|'],
  ],
  [
    'other cells of one row, and a new one of each below it',
    ['Wer|Was', 'Krautter GmbH|Quittung', 'Seidel|'],
    ['Wer|Was', 'Krautter|Bescheid', 'Pohl|'],
    ['Wer|Was', 'Krautter GmbH|Bescheid', 'Pohl|', 'Seidel|'],
  ],
  [
    'a row added above one that is completed, with a word in common',
    ['Wer|Was', 'Seidel|Quittung', 'Krautter|Quittung', '|'],
    ['Wer|Was', 'Krautter|Bescheid', '|'],
    ['Wer|Was', 'Seidel|Quittung', 'Krautter|Bescheid', '|'],
  ],
  [
    'the same empty row filled in by both',
    ['Wer|Was', 'Krautter|Quittung', 'Seidel|Kündigung'],
    ['Wer|Was', 'Krautter|Quittung', 'Pohl|Vollmacht'],
    ['Wer|Was', 'Krautter|Quittung', 'Pohl|Vollmacht', 'Seidel|Kündigung'],
  ],
  [
    'a row of each, begun in the same empty one with the same letters',
    ['Wer|Was', 'Krautter|Quittung', 'Seid|Kündigung'],
    ['Wer|Was', 'Krautter|Quittung', 'Seidel|'],
    ['Wer|Was', 'Krautter|Quittung', 'Seid|Kündigung', 'Seidel|'],
  ],
])('keeps one table with %s', (_, mine, theirs, joined) => {
  const { content } = joinTexts(
    pageWith('Wer|Was', 'Krautter|Quittung', '|'),
    pageWith(...mine),
    pageWith(...theirs),
  )
  // Rows are joined one by one and put together again: the table further down must stay one of its
  // own.
  expect(content.content!.map(({ type }) => type)).toEqual(['table', 'paragraph', 'table'])
  expect(rowsOf(content.content![0]!)).toEqual(joined)
})

it('keeps one table that its writer goes on filling since the page was made', () => {
  const base = { ...pageWith('Tag|Crew', 'Sa|', 'So|'), since: makeNode('doc', [paragraph()]) }
  const { content } = joinTexts(
    base,
    pageWith('Tag|Crew', 'Sa|', 'So|', 'Mo|Ole'),
    pageWith('Tag|Crew', 'Sa|Kerim', 'So|'),
  )
  expect(content).toEqual(pageWith('Tag|Crew', 'Sa|Kerim', 'So|', 'Mo|Ole').content)
})

const stock = (...rows: string[]) => ({
  title: 'Inventur',
  content: makeNode('doc', [table(['Sorte|Laden|Summe', ...rows]), paragraph()]),
})

it('keeps a number that was cut while a colleague filled in the rest of its row', () => {
  const [filled, theirs] = [stock('Pils|48|'), stock('Pils|48|460')]
  const shown = [stock('Pils||').content, filled.content]
  // Neither state has the row Pils|48|460, so both differ equally from theirs and the first, with
  // Pils||, becomes the base.
  const content = sharedState(shown, theirs)
  // Their 48 begins with the own 4 and could pass for the same number typed on. As 48 stood in
  // `shown` before, it is no news and the cut 4 wins; the own empty cell takes their 460.
  const joined = joinTexts({ title: 'Inventur', content, shown }, stock('Pils|4|'), theirs)
  expect(joined).toEqual(stock('Pils|4|460'))
})

it('keeps the end of a word that stood in another row of the same day', () => {
  const [ole, kim] = ['3.1.|Ole|früh', '3.1.|Kim|früh'] as const
  const { title, content } = stock(ole)
  // Two rows begin with 3.1., so only that first cell of them counts in `shown`. Otherwise the
  // früh in Ole's row would pass for one shown in Kim's, and the shorter frü for a later cut.
  const joined = joinTexts({ title, content, shown: [content] }, stock(ole, kim), stock(ole, '3.1.|Kim|frü'))
  expect(joined).toEqual(stock(ole, kim))
})

it.each([
  ['in another place', ['||', '||'], ['3.1.|Ole|früh', '||'], ['||', '3.1.||']],
  ['with the same word', ['3.1.||', '||'], ['3.1.|Ole|früh', '||'], ['3.1.||', '3.1.||']],
])('keeps a row once while a colleague begins one for the same day %s', (_, before, mine, theirs) => {
  const { title, content } = stock(...before)
  // In the first case no row 3.1.|| stood in `states`, so theirs is not taken for the beginning of
  // Ole's. In the second it did, and only one of their two equal rows is filled in.
  const base = { title, content, shown: [content], states: [content] }
  const joined = joinTexts(base, stock(...mine), stock(...theirs))
  const rows = rowsOf(joined.content.content![0]!).filter((row) => row.startsWith('3.1.'))
  expect(rows.sort()).toEqual(['3.1.|Ole|früh', '3.1.||'])
})

it('keeps a row once that two people fill in side by side since the page was opened', () => {
  const { title, content } = stock('Pils|4|7')
  // The base row Pils|4|7 stands word for word neither in `since` nor in theirs. It still counts
  // as seen, because each of the three has exactly one row called Pils.
  const joined = joinTexts(
    { title, content, since: stock('Pils||').content },
    stock('Pils|4 Kisten|7'),
    stock('Pils|4|7 Kisten'),
  )
  expect(joined).toEqual(stock('Pils|4 Kisten|7 Kisten'))
})

it('keeps one table that its maker goes on filling while a colleague fills in each of its rows', () => {
  const theirs = stock('Pils|48|', 'Wasser|13|', 'Saft|15|')
  // Rows and first cells are counted: the empty page differs from theirs by 8, the table with
  // empty cells by 6, so the table is the base. Whole rows alone would give 4 against 6 and choose
  // the empty page.
  const content = sharedState(
    [makeNode('doc', [paragraph()]), stock('Pils||', 'Wasser||', 'Saft||').content],
    theirs,
  )
  const joined = joinTexts(
    { title: 'Inventur', content },
    stock('Pils||460', 'Wasser||', 'Saft||', 'Cola|5|82'),
    theirs,
  )
  expect(joined).toEqual(stock('Pils|48|460', 'Wasser|13|', 'Saft|15|', 'Cola|5|82'))
})

it('keeps a saved row that a colleague had not seen who added one much like it', () => {
  const [heading, own, other] = ['Tag|Wer|Ort|Schicht', '3.1.|Ole|Hof|früh', '3.1.|Kim|Hof|früh'] as const
  const [saved, theirs] = [pageWith(heading, own), pageWith(heading, other)]
  // Both states differ from theirs by 2: the bare heading lacks Kim's row and its 3.1., the saved
  // page has Ole's row instead of Kim's. The first wins a tie, so Ole's row counts as added, not
  // as taken out by the colleague.
  const content = sharedState([pageWith(heading).content, saved.content], theirs)
  const joined = joinTexts({ title: 'Unterlagen', content }, saved, theirs)
  expect(rowsOf(joined.content.content![0]!)).toEqual([heading, other, own])
})

it('leaves both versions of a row to the writers where another was added above it', () => {
  const { content } = joinTexts(
    pageWith('Wer|Was', 'Krautter|Quittung'),
    pageWith('Wer|Was', 'Seidel|Quittung', 'Krautter|Vollmacht'),
    pageWith('Wer|Was', 'Krautter|Bescheid'),
  )
  // Seidel|Quittung shares one cell with the former row, worth 1, but Krautter|Vollmacht below it
  // shares the first, worth 1.5. The former row is thus no longer in its place, and rows are not
  // paired by place.
  expect(content.content!.some(hasConflictNotice)).toBe(true)
  const rows = content.content!.filter(({ type }) => type === 'table').flatMap(rowsOf)
  expect(rows).toEqual(expect.arrayContaining(['Seidel|Quittung', 'Krautter|Vollmacht', 'Krautter|Bescheid']))
})

it('keeps the photo that one puts into a row in which the other writes', () => {
  const photo = makeNode('image', undefined, { src: 'photo' })
  const row = (was: string, ...shown: RichTextNode[]) => {
    const cells = ['Dach', was].map((text) => makeNode('tableCell', [paragraph(makeText(text))]))
    const content = makeNode('table', [makeNode('tableRow', [...cells, makeNode('tableCell', shown)])])
    return { title: 'Mängel', content: makeNode('doc', [content]) }
  }
  const [before, mine, theirs] = [
    row('offen', paragraph()),
    row('offen', photo),
    row('offen, nass', paragraph()),
  ]
  const joined = row('offen, nass', photo)
  expect(joinTexts(before, mine, theirs)).toEqual(joined)
  expect(joinTexts(before, theirs, mine)).toEqual(joined)
})

it.each([
  [
    'above the table of a cell that both have reworded',
    ['Wer|Was', 'Krautter|Mahnung'],
    ['Wer|Was', 'Krautter|Bescheid', 'Krautter|Mahnung'],
  ],
  [
    'above both tables of a column that was added',
    ['Wer|Was|Bis', 'Krautter|Quittung|heute'],
    ['Wer|Was', 'Krautter|Bescheid'],
  ],
])('tells %s', (_, mine, rows) => {
  const joined = joinTexts(
    pageWith('Wer|Was', 'Krautter|Quittung'),
    pageWith(...mine),
    pageWith('Wer|Was', 'Krautter|Bescheid'),
  )
  // With another column the tables cannot be joined by rows, so theirs stands whole below the
  // notice. With equal columns, both versions of the row stand in one table.
  const [notice, first] = joined.content.content!
  expect(docPlainText(notice)).toContain(CONFLICT_NOTICE)
  expect(rowsOf(first!)).toEqual(rows)
})

it('keeps a to-do once that one has reworded, and the other ticked and moved', () => {
  const todo = (todoId: string, text: string, checked = false) =>
    makeNode('taskItem', [paragraph(makeText(text))], { todoId, checked })
  const list = (...items: ReturnType<typeof todo>[]) => ({
    title: '',
    content: makeNode('doc', [makeNode('taskList', items)]),
  })
  const [glue, drill, dowel] = [todo('1', 'Leim'), todo('2', 'Bohrer'), todo('3', 'Dübel')]
  // The id ties the three versions together, and each field is joined by itself: the words come
  // from the own text, the tick and the place from theirs.
  const joined = joinTexts(
    list(glue, drill, dowel),
    list(todo('1', 'Holzleim'), drill, dowel),
    list(drill, dowel, todo('1', 'Leim', true)),
  )
  expect(joined).toEqual(list(drill, dowel, todo('1', 'Holzleim', true)))
})

it('makes two to-dos of a line that both have filled in: each has room for one text', () => {
  const list = (...items: [id: string, text: string][]) => ({
    title: '',
    content: makeNode('doc', [
      makeNode(
        'taskList',
        items.map(([todoId, text]) =>
          makeNode('taskItem', [paragraph(...(text ? [makeText(text)] : []))], { todoId, checked: false }),
        ),
      ),
    ]),
  })
  const todosOf = ({ content }: { content: RichTextNode }) =>
    content.content![0]!.content!.map((item) => [item.attrs!.todoId, docPlainText(item).trim()])

  const first = joinTexts(list(['1', '']), list(['1', 'Zelt']), list(['1', 'Leim']))
  const ownId = String(todosOf(first)[1]?.[0])
  expect(todosOf(first)).toEqual([
    ['1', 'Leim'],
    [expect.stringMatching(/^[\da-f-]{36}$/), 'Zelt'],
  ])
  // What is typed on builds on the text as it was before it was joined.
  const next = joinTexts(list(['1', 'Zelt']), list(['1', 'Zelt holen']), first)
  expect(linesOf(next)).toEqual(['Leim', 'Zelt holen'])
  // Joining once more from the same base must add no third line, and Zelt must keep the id it was
  // given.
  expect(joinTexts(list(['1', '']), list(['1', 'Zelt']), first)).toEqual(list(['1', 'Leim'], [ownId, 'Zelt']))
})

it('joins the lines that both have added below one item', () => {
  const item = (text: string, ...below: string[]): RichTextNode =>
    makeNode('listItem', [
      paragraph(makeText(text)),
      ...(below.length > 0
        ? [
            makeNode(
              'bulletList',
              below.map((line) => item(line)),
            ),
          ]
        : []),
    ])
  const list = (...below: string[]) => ({
    title: '',
    content: makeNode('doc', [makeNode('bulletList', [item('Hofer', ...below), item('Brandt')])]),
  })
  // Hofer's own line is the same in all three, so only the list below it is joined: Lack comes in
  // above Griffe, Dübel and Leim below it, ordered by their words.
  const joined = joinTexts(list('Griffe'), list('Griffe', 'Leim'), list('Lack', 'Griffe', 'Dübel'))
  expect(joined).toEqual(list('Lack', 'Griffe', 'Dübel', 'Leim'))
})
