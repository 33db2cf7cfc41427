/*
 * Turns one document into another by the computed steps and checks both the result and the place
 * of the caret. `change` does this for a pair of documents, with the small builders above it
 * writing them in shorthand. Three chosen pairs follow the caret, and a run of generated pairs
 * checks that the steps lead to the wanted document.
 */
import { makeNode, makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { editorWith } from '@/testing/richText'
import { noteExtensions } from '@/work/notes/editor/noteExtensions'
import { stepsBetween } from './stepsBetween'

/**
 * ProseMirror allows no empty text node, so an empty line is a paragraph without content.
 */
const lineOf = (text: string) => paragraph(...(text ? [makeText(text)] : []))
const doc = (...blocks: RichTextNode[]) => makeNode('doc', blocks)
/** "glue:Leim" is a to-do with its id, ticked with a "!" in front. */
const todos = (...items: string[]) =>
  makeNode(
    'taskList',
    items.map((item) => {
      // "!c:Traverse" gives the id "c" and the text "Traverse". A second colon would cut the text
      // off.
      const [todoId, text] = item.replace('!', '').split(':')
      return makeNode('taskItem', [lineOf(text!)], { todoId, checked: item.startsWith('!') })
    }),
  )
const table = (...rows: string[]) =>
  makeNode(
    'table',
    rows.map((row) =>
      makeNode(
        'tableRow',
        row.split('|').map((cell) => makeNode('tableCell', [lineOf(cell)])),
      ),
    ),
  )

function change(before: RichTextNode, next: RichTextNode, caretBehind = '') {
  const editor = editorWith(noteExtensions(), before)
  editor.state.doc.descendants((node, pos) => {
    // Puts the caret at the end of the matching text. With the default, no text matches and the
    // selection stays as it was.
    if (node.isText && node.text === caretBehind) editor.commands.setTextSelection(pos + node.nodeSize)
  })
  // Read only now, because setting the selection has given the editor a new state.
  const { tr, schema } = editor.state
  const wanted = schema.nodeFromJSON(next)
  // Positions count in the old document. Applied from the end, a step doesn't shift the places of
  // those still to come.
  for (const step of stepsBetween(editor.state.doc, wanted).reverse()) tr.step(step)
  expect(tr.doc.toJSON()).toEqual(wanted.toJSON())
  return tr.selection.$from.parent.textContent
}

it.each([
  [
    'a list whose first line is reworded, ticked or gone, and that has grown',
    doc(todos('a:16 Lampen', 'b:Pult', 'c:Traverse', 'd:Schäkel')),
    doc(todos('a:24 Lampen', '!c:Traverse', 'd:Schäkel', 'e:Stativ')),
    'Traverse',
  ],
  [
    'a table with new rows, and another cell of its own row filled in',
    doc(table('Tag|Crew', 'Sa|Ole', 'So|Kerim')),
    doc(table('Tag|Crew', 'Fr|Ole', 'Sa|Ole', 'So, 9 Uhr|Kerim', 'Mo|')),
    'Kerim',
  ],
  [
    'paragraphs between others',
    doc(lineOf('Aufbau'), lineOf('Einlass'), lineOf('Abbau')),
    doc(lineOf('Aufbau 9 Uhr'), lineOf('Einlass'), lineOf('Pause'), lineOf('Abbau 22 Uhr')),
    'Einlass',
  ],
])('leaves the caret in its line in %s', (_, before, next, line) => {
  // Replacing the whole row or item around the caret would push it out of its line, even if the
  // resulting document were right.
  expect(change(before, next, line)).toBe(line)
})

it('makes any text of any other', () => {
  let state = 7
  // A fixed start makes each run produce the same documents. The first call stores 7 * 16807 + 11
  // = 117660, and `pick(4)` returns 0, so the first document has one block.
  const pick = (count: number) => (state = (state * 16807 + 11) % 2147483647) % count
  const some = <Item>(make: () => Item) => Array.from({ length: 1 + pick(4) }, make)
  const word = () => ['', 'Ole', 'Kerim', 'Ole Kerim', 'Ole, Ole'][pick(5)]!
  // List items may hold further blocks. To-dos pass through a map by id, so that no id comes twice
  // in one list.
  const block = (): RichTextNode =>
    [
      () => lineOf(word()),
      () =>
        todos(
          ...new Map(some(() => pick(6)).map((id) => [id, `${pick(2) ? '!' : ''}${id}:${word()}`])).values(),
        ),
      () => table(...some(() => `${word()}|${word()}`)),
      () =>
        makeNode(
          'bulletList',
          some(() => makeNode('listItem', [lineOf(word()), ...(pick(3) ? [] : [block()])])),
        ),
      () => makeNode('heading', [makeText('Plan')], { level: 2 + pick(2) }),
      () => makeNode('horizontalRule'),
    ][pick(6)]!()
  for (let round = 0; round < 60; round++) change(doc(...some(block)), doc(...some(block)))
})
