/*
 * Checks that a template is found by its id, with the blank page for any other, and that the built
 * content has the expected tree.
 */
import { expect, it } from 'vitest'
import { noteTemplateById } from './noteTemplates'

// Ids must match exactly: "Checklist" with a capital misses `checklist` and gets the blank page.
it.each([
  ['phone', 'Telefonnotiz'],
  ['', 'Leere Seite'],
  ['Checklist', 'Leere Seite'],
  ['constructor', 'Leere Seite'],
])('begins a page from "%s" with %s', (id, label) => {
  expect(noteTemplateById(id).label).toBe(label)
})

it('lays a page out in headings, lists and to-dos', () => {
  const text = (words: string) => ({ type: 'text', text: words })
  const heading = (words: string) => ({ type: 'heading', attrs: { level: 2 }, content: [text(words)] })
  const todo = { type: 'paragraph', content: [text('Zurückrufen')] }

  expect(noteTemplateById('phone').content).toEqual({
    type: 'doc',
    content: [
      heading('Wer hat angerufen?'),
      { type: 'paragraph' },
      heading('Worum ging es?'),
      { type: 'paragraph' },
      heading('Rückruf / To-dos'),
      { type: 'taskList', content: [{ type: 'taskItem', attrs: { checked: false }, content: [todo] }] },
    ],
  })
  // Index 1 is the list behind the first heading. It holds one item with an empty paragraph, not
  // an empty list.
  expect(noteTemplateById('meeting').content.content?.[1]).toEqual({
    type: 'bulletList',
    content: [{ type: 'listItem', content: [{ type: 'paragraph' }] }],
  })
})
