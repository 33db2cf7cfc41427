import { Extension, type Editor } from '@tiptap/core'
import { TaskItem } from '@tiptap/extension-list'
import type { Node } from '@tiptap/pm/model'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import { newClientId } from '@/offline/clientId'

/** Which to-dos are ticked, by their ids. */
export type TodoStates = Map<string, boolean>

/** An item of a check list, with the id of the to-do behind it. */
export const noteTaskItem = TaskItem.extend({
  addAttributes() {
    return {
      ...this.parent?.(),
      todoId: {
        default: null,
        keepOnSplit: false,
        parseHTML: (element) => element.getAttribute('data-todo-id'),
        renderHTML: ({ todoId }) => (todoId ? { 'data-todo-id': todoId } : {}),
      },
    }
  },
}).configure({
  nested: true,
  a11y: { checkboxLabel: (item) => `Erledigt: ${item.firstChild?.textContent || 'To-do'}` },
})

function taskItemsIn(doc: Node) {
  const found: { item: Node; pos: number }[] = []
  doc.descendants((item, pos) => {
    if (item.type.name === 'taskItem') found.push({ item, pos })
    return !item.isTextblock
  })
  return found
}

const lineOf = (item: Node) => item.firstChild?.textContent ?? ''

/** Gives new, split and copied items an id of their own: two items never share a to-do. */
export const noteTodoIds = Extension.create({
  name: 'noteTodoIds',
  addProseMirrorPlugins() {
    /** By their text. A line that was no item for a moment would come back without its day and person. */
    const formerIds = new Map<string, unknown>()
    return [
      new Plugin({
        key: new PluginKey('noteTodoIds'),
        appendTransaction(transactions, before, { doc, tr }) {
          if (!transactions.some(({ docChanged }) => docChanged)) return null
          const items = taskItemsIn(doc)
          const ids = new Set<unknown>(items.map(({ item }) => item.attrs.todoId))
          for (const { item } of taskItemsIn(before.doc))
            if (lineOf(item) && !ids.has(item.attrs.todoId)) formerIds.set(lineOf(item), item.attrs.todoId)

          const seen = new Set<unknown>()
          for (const { item, pos } of items) {
            let { todoId } = item.attrs
            if (!todoId || seen.has(todoId)) {
              const former = formerIds.get(lineOf(item))
              todoId = former && !ids.has(former) && !seen.has(former) ? former : newClientId()
              tr.setNodeAttribute(pos, 'todoId', todoId)
            }
            seen.add(todoId)
          }
          return tr.docChanged ? tr.setMeta('addToHistory', false) : null
        },
      }),
    ]
  },
})

export function todoStates(doc: Node): TodoStates {
  const states: TodoStates = new Map()
  for (const { item } of taskItemsIn(doc)) {
    const { todoId, checked } = item.attrs
    if (typeof todoId === 'string') states.set(todoId, checked === true)
  }
  return states
}

export function changedTodoStates(before: TodoStates, after: TodoStates): [id: string, checked: boolean][] {
  return [...after].filter(([id, checked]) => before.get(id) === !checked)
}

/** Writes a change that was made elsewhere into the item of a to-do. It is no step to undo. */
export function writeTaskItem(editor: Editor, todoId: string, change: { checked: boolean; text?: string }) {
  const { doc, tr } = editor.state
  const found = taskItemsIn(doc).find(({ item }) => item.attrs.todoId === todoId)
  if (!found) return
  const { item, pos } = found
  if (item.attrs.checked !== change.checked) tr.setNodeAttribute(pos, 'checked', change.checked)
  if (change.text && item.firstChild) tr.insertText(change.text, pos + 2, pos + item.firstChild.nodeSize)
  if (tr.docChanged) editor.view.dispatch(tr.setMeta('addToHistory', false))
}
