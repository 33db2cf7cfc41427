import { Extension } from '@tiptap/core'
import { Fragment, Slice } from '@tiptap/pm/model'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { withoutHidden } from './withoutHidden'

/** "1." or "a)", but not "·" or "o". */
const ORDERED = /^\W?\w{1,4}[.)]/

/** A word processor puts a list on the clipboard as paragraphs that begin with their markers. */
export function listsFromWord(html: string): string {
  if (!html.includes('mso-list')) return html
  const page = new DOMParser().parseFromString(html, 'text/html')
  /** The lists that the last item stands in, the outermost first. */
  let open: HTMLElement[] = []
  for (const line of page.querySelectorAll<HTMLElement>('p[style*="mso-list"]')) {
    const marker = line.querySelector('[style*="mso-list"]')
    const tag = ORDERED.test(marker?.textContent.trim() ?? '') ? 'ol' : 'ul'
    marker?.remove()

    if (line.previousElementSibling !== open[0]) open = []
    const level = Number(/mso-list:[^;]*level(\d+)/.exec(line.getAttribute('style') ?? '')?.[1] ?? 1)
    const depth = Math.min(level, open.length + 1)
    open = open.slice(0, depth)
    if (open[depth - 1]?.localName !== tag) {
      const list = page.createElement(tag)
      const outer = open[depth - 2]?.lastElementChild
      if (outer) outer.append(list)
      else line.before(list)
      open = [...open.slice(0, depth - 1), list]
    }
    const item = page.createElement('li')
    item.append(...line.childNodes)
    open.at(-1)!.append(item)
    line.remove()
  }
  return page.body.innerHTML
}

/** Each line that is pasted into a list becomes an item. */
function itemsFromLines(slice: Slice, { state }: EditorView): Slice {
  const { $from } = state.selection
  const item = $from.depth > 1 ? $from.node(-1).type : null
  const lines = slice.content.content
  if (!item || !/^(listItem|taskItem)$/.test(item.name)) return slice
  if (lines.length < 2 || lines.some(({ type }) => type.name !== 'paragraph')) return slice
  return new Slice(Fragment.from(lines.map((line) => item.create(null, line))), 2, 2)
}

export const pastedLists = Extension.create({
  name: 'pastedLists',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        transformPastedHTML: (html) => listsFromWord(withoutHidden(html)),
        transformPasted: itemsFromLines,
      },
    }),
  ],
})
