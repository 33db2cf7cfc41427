import type { EditorState } from '@tiptap/pm/state'
import { computed, shallowRef, toValue, type MaybeRefOrGetter } from 'vue'
import { filterSlashItems, type SlashItem } from '../model/slashItems'
import { runFocused, type MaybeEditor } from '../tools/runCommand'

export interface SlashState {
  /** What is typed after the slash. */
  query: string
  from: number
  to: number
  /** The highlighted item. */
  index: number
}

const MAX_QUERY_LENGTH = 20
const MAX_KEPT_INDEX = 12
const SLASH_TEXT = /^\/[\p{L}\p{N} \u00a0]*$/u

/** The slash and its query, when they are all of a paragraph and the caret stands behind them. */
function slashTextAt({ selection: { empty, $from } }: EditorState): Omit<SlashState, 'index'> | null {
  const { parent, parentOffset } = $from
  const isAtEnd = empty && parent.type.name === 'paragraph' && parentOffset === parent.content.size
  if (!isAtEnd || parentOffset > MAX_QUERY_LENGTH + 1) return null
  const text = parent.textBetween(0, parentOffset, undefined, '\n')
  return SLASH_TEXT.test(text) ? { query: text.slice(1), from: $from.start(), to: $from.pos } : null
}

/** `editor` is none while the text may not be changed. */
export function useSlashMenu(editor: MaybeRefOrGetter<MaybeEditor>, run: (id: SlashItem['id']) => unknown) {
  const slash = shallowRef<SlashState | null>(null)
  const slashItems = computed(() => (slash.value ? filterSlashItems(slash.value.query) : []))
  /** The first item, when the list has become too short for the highlighted one. */
  const slashIndex = computed(() => {
    const index = slash.value?.index ?? 0
    return index < slashItems.value.length ? index : 0
  })

  function checkSlash() {
    const current = toValue(editor)
    const typed = current ? slashTextAt(current.state) : null
    slash.value = typed && { ...typed, index: Math.min(slash.value?.index ?? 0, MAX_KEPT_INDEX) }
  }

  function hoverSlash(index: number) {
    if (slash.value && slash.value.index !== index) slash.value = { ...slash.value, index }
  }

  function pickSlash(id: SlashItem['id']) {
    const range = slash.value
    if (!range) return
    slash.value = null
    runFocused(toValue(editor), (chain) => chain.deleteRange(range))
    run(id)
  }

  function moveBy(step: 1 | -1) {
    const count = Math.max(1, slashItems.value.length)
    hoverSlash((slashIndex.value + step + count) % count)
  }

  /** True when the key was the menu's. */
  function slashKey(event: KeyboardEvent): boolean {
    if (!slash.value) return false
    const item = slashItems.value[slashIndex.value]
    if (event.key === 'ArrowDown') moveBy(1)
    else if (event.key === 'ArrowUp') moveBy(-1)
    else if (event.key === 'Escape') slash.value = null
    else if (event.key === 'Enter' && item) pickSlash(item.id)
    else return false
    event.preventDefault()
    return true
  }

  return { slash, slashItems, slashIndex, checkSlash, hoverSlash, pickSlash, slashKey }
}
