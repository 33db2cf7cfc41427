/*
 * Tests the search in two layers: `findMatches` on a bare document, and `useFind` with an editor,
 * its counter and its replacements. `searching` mounts a small component around `useFind` and sets
 * the query; the tests then step, edit or replace and read the counter, the text or the toasts.
 */
import { mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { useToast } from '@/stores/toasts'
import { blockTexts, editorWith } from '@/testing/richText'
import { blockLock, setBlockLocks } from '../schema/blockLock'
import { editorExtensions } from '../schema/extensions'
import { findMatches } from './findMatches'
import { useFind } from './useFind'

async function searching(html: string, query: string) {
  const editor = editorWith([...editorExtensions(), blockLock], html)
  let find!: ReturnType<typeof useFind>
  // `useFind` starts its search in `onMounted`, so it needs a component; this one renders nothing
  // and only hands the result out.
  const bar = mount({ setup: () => ((find = useFind(editor)), () => null) })
  onTestFinished(() => bar.unmount())
  find.query.value = query
  // The watcher on the query runs with the next tick; before that there are no matches for it.
  await nextTick()
  return { editor, find }
}

// Starts are document positions: the first letter of a first paragraph is at 1. In "Rechnung
// rechnung" the second word has index 9 in the text, hence 10. In the list, the opening of list,
// item and paragraph each take one place, hence 8.
it.each([
  ['across marks, in any case', '<p>Rech<b>nung</b></p>', 'rechnung', false, [1]],
  ['only the same case when asked', '<p>Rechnung rechnung</p>', 'rechnung', true, [10]],
  ['without overlap', '<p>aaaa</p>', 'aa', false, [1, 3]],
  ['behind a line break, but not across it', '<p>a<br>b ab</p>', 'ab', false, [5]],
  ['inside lists, but not across blocks', '<p>a</p><ul><li><p>b ab</p></li></ul>', 'ab', false, [8]],
  ['nothing where lower case would shift the places', '<p>İzmir ab</p>', 'ab', false, []],
])('finds %s', (_case, html, query, caseSensitive, starts) => {
  const { doc } = editorWith(editorExtensions(), html).state
  expect(findMatches(doc, query, caseSensitive)).toEqual(
    starts.map((from) => ({ from, to: from + query.length })),
  )
})

it('goes round at both ends and follows edits', async () => {
  const { editor, find } = await searching('<p>alt alt</p>', 'alt')
  // From the first of two matches, (0 - 1 + 2) % 2 is 1, the last one.
  find.step(-1)
  expect(find.counter.value).toBe('2 von 2')
  find.step(1)
  expect(find.counter.value).toBe('1 von 2')
  // "kalt" holds "alt" as well, so there are three matches. The search follows only after a pause
  // in typing, hence the waiting.
  editor.commands.insertContentAt(1, 'kalt ')
  await vi.waitFor(() => expect(find.counter.value).toBe('1 von 3'))
})

it('replaces at the places of the text as it is now, in one step of undo', async () => {
  const { editor, find } = await searching('<p>alt alt</p>', 'alt')
  editor.commands.insertContentAt(1, 'ganz ')
  // No pause since the insertion: the stored places are five too low, and `replaceAll` has to
  // search again before it uses them.
  find.replaceAll('neuer')
  expect(blockTexts(editor)).toEqual(['ganz neuer neuer'])
  editor.commands.undo()
  // The insertion stays, because the replacement opens a step of undo of its own.
  expect(blockTexts(editor)).toEqual(['ganz alt alt'])
})

it('replaces all but what a colleague is writing in, and says so', async () => {
  const { editor, find } = await searching('<p>alt</p><p>alt</p><p>alt</p>', 'alt')
  setBlockLocks(editor, [{ block: 'p1', userId: 'u2', name: 'Henrik' }], 'u1')
  find.replaceAll('neu')
  expect(blockTexts(editor)).toEqual(['neu', 'alt', 'neu'])
  expect(useToast().toasts.at(-1)?.text).toContain('Henrik')
})

it('goes on behind a replacement that holds the query', async () => {
  const { editor, find } = await searching('<p>Kern und Kern</p>', 'Kern')
  find.replaceCurrent('Kern GmbH')
  // After the first replacement the matches are at 1 and 15. The search goes on from 1 + 9 = 10,
  // so this call takes the second word and not the "Kern" just written.
  find.replaceCurrent('Kern GmbH')
  expect(blockTexts(editor)).toEqual(['Kern GmbH und Kern GmbH'])
})

it('keeps a comment on the replaced word, and deletes for an empty replacement', async () => {
  const { editor, find } = await searching('<p>in <span data-comment-id="k1">alt</span> alt</p>', 'alt')
  find.replaceCurrent('neu')
  // The marked word is done, so this deletes the second "alt"; the blank before it remains.
  find.replaceCurrent('')
  expect(editor.getHTML()).toMatch(/^<p>in <span data-comment-id="k1"[^>]*>neu<\/span> <\/p>$/)
})
