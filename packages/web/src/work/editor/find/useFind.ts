/*
 * Finds a query in the editor's text, highlights the matches, steps through them and replaces one
 * or all. Three pieces of state belong together: the matches, the index of the current one, and
 * the document they were found in. `search` renews the matches, `show` brings the index into range
 * and draws them, and `goTo` also scrolls. Stepping and replacing first call `catchUp`, since
 * positions from an older document would hit the wrong text.
 */
import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { computed, onMounted, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { preferredScrollBehavior } from '@/stores/device/appearance'
import { isLockedAt } from '../schema/blockLock'
import { findDecorationKey, setDecorationRanges } from '../schema/decorations'
import { afterTyping } from '../tools/editorEvents'
import { warnIfHeld } from '../tools/heldPlaces'
import { findMatches, replaceAllMatches, replaceMatch, type Match } from './findMatches'

const MAX_FIRST_QUERY_LENGTH = 80

/**
 * Selected text becomes the first query. Blocks are joined by a blank, so a selection across two
 * paragraphs usually finds nothing, as matches stay within one block.
 */
function selectedText({ state: { doc, selection } }: Editor) {
  return doc.textBetween(selection.from, selection.to, ' ').trim().slice(0, MAX_FIRST_QUERY_LENGTH)
}

/** Searches the text and shows the matches in it, for as long as the scope lives. */
export function useFind(editor: Editor) {
  const query = ref(selectedText(editor))
  const caseSensitive = ref(false)
  const matches = shallowRef<Match[]>([])
  const index = ref(0)
  /** The text that the matches are places in. */
  let searched: Node | null = null

  const counter = computed(() => {
    if (matches.value.length > 0) return `${index.value + 1} von ${matches.value.length}`
    return query.value ? 'Keine Treffer im Text' : '' // subject, address and positions aren't searched
  })

  function search() {
    // Documents of the editor are immutable, so comparing this reference later is enough to tell
    // whether the text has changed.
    searched = editor.state.doc
    matches.value = findMatches(searched, query.value, caseSensitive.value)
  }

  function show(wanted: number) {
    // Without matches the upper bound is -1, and the outer `Math.max` keeps the index at 0.
    index.value = Math.max(0, Math.min(wanted, matches.value.length - 1))
    const ranges = matches.value.map((match, place) => ({
      ...match,
      className: place === index.value ? 'ed-find ed-find--current' : 'ed-find',
    }))
    setDecorationRanges(editor, findDecorationKey, ranges)
  }

  function goTo(wanted: number) {
    show(wanted)
    editor.view.dom
      .querySelector('.ed-find--current')
      ?.scrollIntoView({ block: 'center', behavior: preferredScrollBehavior() })
  }

  /** The search waits for a pause in typing; whatever uses its places can't. */
  function catchUp() {
    if (editor.isDestroyed || searched === editor.state.doc) return
    search()
    // The index is kept, not the match: after an edit further up, the same number may stand for
    // another place. No scrolling here, which would pull the page away from whoever is typing.
    show(index.value)
  }

  function startOver() {
    search()
    goTo(0)
  }

  function step(direction: 1 | -1) {
    catchUp()
    const { length } = matches.value
    // Adding `length` keeps the remainder from going negative when stepping back from the first
    // match.
    if (length > 0) goTo((index.value + direction + length) % length)
  }

  function replaceCurrent(text: string) {
    catchUp()
    const match = matches.value[index.value]
    if (!match) return
    // A place held by a colleague is left as it is, and the next match becomes the current one.
    if (warnIfHeld(editor, [match])) return step(1)
    editor.view.dispatch(replaceMatch(editor.state, match, text))
    search()
    // The new text may hold the query itself ("Kern" to "Kern GmbH"): go on behind it.
    const next = matches.value.findIndex(({ from }) => from >= match.from + text.length)
    // With nothing behind the replacement the index stays and `show` limits it: after the last of
    // three is replaced by other text, index 2 becomes 1, "2 von 2".
    goTo(next >= 0 ? next : index.value)
  }

  function replaceAll(text: string) {
    catchUp()
    // The answer is not used: this call only tells the user about held places, and the free ones
    // are still replaced.
    warnIfHeld(editor, matches.value)
    // A match lies within one text block, so looking at its start is enough.
    const free = matches.value.filter(({ from }) => !isLockedAt(editor.state, from))
    if (free.length === 0) return
    editor.view.dispatch(replaceAllMatches(editor.state, free, text))
    // The new text may hold the query, so the matches are searched for anew and not simply
    // emptied.
    search()
    show(0)
  }

  onMounted(startOver)
  watch([query, caseSensitive], startOver)
  afterTyping(() => editor, catchUp)
  // The highlights live in the editor, which may outlast this scope, so they have to be taken away
  // explicitly.
  onScopeDispose(() => setDecorationRanges(editor, findDecorationKey, []))

  return { query, caseSensitive, matches, counter, step, replaceCurrent, replaceAll }
}
