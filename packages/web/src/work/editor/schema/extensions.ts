import { type AnyExtension, type Extensions, type InputRule, type PasteRule } from '@tiptap/core'
import { TaskItem, TaskList } from '@tiptap/extension-list'
import { TableKit } from '@tiptap/extension-table'
import { Placeholder } from '@tiptap/extensions'
import { StarterKit } from '@tiptap/starter-kit'
import type { PositionsStore } from '../model/positions'
import { allSelected } from './allSelected'
import { blockFormat } from './blockFormat'
import { copiedText } from './copiedText'
import { edDecorations } from './decorations'
import { image } from './image'
import { LINK_OPTIONS } from './linkOptions'
import { liveTableAttrs } from './liveTable'
import { comment, highlight, subscript, superscript, textStyle } from './marks'
import { positionsNode } from './positionsNode'
import './prose.css'
import { edShortcuts } from './shortcuts'
import { pastedLists } from './pastedLists'
import { typedDays } from './typedDays'
import { wholeBlocks } from './wholeBlocks'

export interface EditorExtensionOptions {
  positions?: PositionsStore | null
  placeholder?: string
}

/**
 * "*so*" is set in italics, "- " and "1. " begin a list. But "40 * 50 * 20", "+ 19 % MwSt." and "> 10 Stück" would lose
 * their signs, and "3. OG links" or "12. März" its number.
 */
function exceptForSigns<Rule extends InputRule | PasteRule>(rule: Rule): Rule {
  const format = rule.handler as (found: { match: string[] }) => unknown
  const handler = (found: { match: string[] }) =>
    /^\s|\s$|^\+$/.test(found.match.at(-1) ?? '') || /^(?!1\.)\d+\.\s/.test(found.match[0] ?? '')
      ? null
      : format(found)
  return Object.assign(rule, { handler })
}

function adjusted(extension: AnyExtension): AnyExtension {
  // By itself, code bears no other mark: a comment couldn't cover it, and bold code would make a document invalid.
  if (extension.name === 'code') return extension.extend({ excludes: 'code' })
  // A pasted link brings its address along, but not its class, target or rel.
  if (extension.name === 'link') {
    return extension.extend({
      addAttributes: () => ({
        href: { default: null, parseHTML: (element: HTMLElement) => element.getAttribute('href') },
      }),
    })
  }
  return extension.extend({
    addInputRules() {
      return (this.parent?.() ?? []).map(exceptForSigns)
    },
    addPasteRules() {
      return (this.parent?.() ?? []).map(exceptForSigns)
    },
  })
}

export const basics = StarterKit.extend({
  addExtensions() {
    const own = [allSelected, wholeBlocks, pastedLists, typedDays, copiedText]
    return [...(this.parent?.() ?? []).map(adjusted), ...own]
  },
})

/** Everything that a document of the editor is made of. The editor's element needs the class `ed-prose`. */
export function editorExtensions({
  positions = null,
  placeholder = 'Schreib los … oder tippe „/“ für Befehle',
}: EditorExtensionOptions = {}): Extensions {
  return [
    basics.configure({
      heading: { levels: [1, 2, 3] },
      undoRedo: { depth: 200 },
      link: LINK_OPTIONS,
      // It would add a paragraph to documents that nobody has touched.
      trailingNode: false,
    }),
    TableKit.configure({ table: { resizable: false } }),
    liveTableAttrs,
    TaskList,
    TaskItem.configure({
      nested: true,
      a11y: { checkboxLabel: (item) => `Erledigt: ${item.firstChild?.textContent || 'Aufgabe'}` },
    }),
    blockFormat,
    highlight,
    textStyle,
    subscript,
    superscript,
    comment,
    image,
    positionsNode.configure({ store: positions }),
    edDecorations,
    Placeholder.configure({ placeholder, showOnlyWhenEditable: true }),
    edShortcuts,
  ]
}
