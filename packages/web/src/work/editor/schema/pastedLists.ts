import { Extension } from '@tiptap/core'
import { Fragment, Slice } from '@tiptap/pm/model'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { withoutHidden } from './withoutHidden'

/**
 * A word processor puts a list on the clipboard as paragraphs that begin with their markers. Those that a list here
 * wouldn't show, such as "II.", "b)", "§ 3" or "1", stay as text, since other lines refer to them.
 */
export function listsFromWord(html: string): string {
  if (!html.includes('mso-list')) return html
  const page = new DOMParser().parseFromString(html, 'text/html')
  /** The lists that the last item stands in, the outermost first. */
  let open: { list: HTMLElement; level: number }[] = []
  for (const line of page.querySelectorAll<HTMLElement>('p[style*="mso-list"]')) {
    const marker = line.querySelector('[style*="mso-list"]')
    const sign = marker?.textContent.trim() ?? ''
    const number = Number(/^(\d+)[.)]$/.exec(sign)?.[1] ?? 0)
    if (marker && !number && !/^\D?$/.test(sign)) {
      marker.textContent = `${sign} `
      continue
    }
    const tag = number ? 'ol' : 'ul'
    marker?.remove()

    if (line.previousElementSibling !== open[0]?.list) open = []
    const level = Number(/mso-list:[^;]*level(\d+)/.exec(line.getAttribute('style') ?? '')?.[1] ?? 1)
    open = open.filter((one) => one.level < level || (one.level === level && one.list.localName === tag))
    if (open.at(-1)?.level !== level) {
      const list = page.createElement(tag)
      if (number > 1) list.setAttribute('start', String(number))
      const outer = open.at(-1)?.list.lastElementChild
      if (outer) outer.append(list)
      else line.before(list)
      open.push({ list, level })
    }
    const item = page.createElement('li')
    item.append(...line.childNodes)
    open.at(-1)!.list.append(item)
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
