import { docPlainText, looseText, makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import type { Todo } from '@vandrel/shared/wire/notes'
import { childrenOf } from '../editor/letterOf'
import { mapNodes } from './pages'

export const TITLE_MAX = 300

/** A line of a page's check list that has words. */
export interface Item {
  id: string
  title: string
  checked: boolean
}

/** Only people are named: a to-do has readers who may not see the paper or project that its line mentions. */
const spellPerson = (node: RichTextNode) =>
  node.type === 'mention' && node.attrs?.kind === 'person' ? makeText(looseText(node.attrs.label)) : node

export const spelledText = (node: RichTextNode) => docPlainText(mapNodes(node, spellPerson))

const lineText = (line: RichTextNode) => spelledText(line).replace(/\s+/g, ' ').trim()

function itemOf(node: RichTextNode): Item | null {
  const id = node.type === 'taskItem' && node.attrs?.todoId
  const [line] = childrenOf(node)
  if (typeof id !== 'string' || !line) return null
  const title = lineText(line).slice(0, TITLE_MAX).trim()
  return title ? { id, title, checked: node.attrs?.checked === true } : null
}

export const itemsIn = (node: RichTextNode): Item[] =>
  [itemOf(node) ?? [], ...childrenOf(node).map(itemsIn)].flat()

/** The text with the ids, ticks and titles of these to-dos, which are given by the id that their line bears. */
export const withTodos = (
  content: RichTextNode,
  byLine: ReadonlyMap<string, Pick<Todo, 'id' | 'title' | 'status'>>,
) =>
  mapNodes(content, (node) => {
    const item = itemOf(node)
    const todo = item && byLine.get(item.id)
    if (!todo) return node
    const [line, ...below] = childrenOf(node)
    const beyondTitle = lineText(line!).slice(item.title.length)
    return {
      ...node,
      attrs: { ...node.attrs, todoId: todo.id, checked: todo.status === 'done' },
      content: [item.title === todo.title ? line! : paragraph(makeText(todo.title + beyondTitle)), ...below],
    }
  })
