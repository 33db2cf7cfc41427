/*
 * Mounts the comments panel on an editor with the full schema and checks that the list of comments
 * and the marks in the text stay in step. Most tests begin with `startComment`, which leaves one
 * stored comment and a new one whose box is still open, then type, click or unmount and read the
 * list and the marked ranges. Another version of the document is played by splicing the reactive
 * list in place, as the panel holds that same array. The last test calls `sanitizeComments` alone.
 */
import type { EditorComment } from '@vandrel/shared/wire/editor'
import { mount } from '@vue/test-utils'
import { expect, it, onTestFinished } from 'vitest'
import { nextTick, reactive } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { editorWith } from '@/testing/richText'
import { blockLock, setBlockLocks } from '../schema/blockLock'
import { editorExtensions } from '../schema/extensions'
import { commentRanges, sanitizeComments } from './commentMarks'
import CommentsPanel from './CommentsPanel.vue'

/** One comment stands on "Eiche"; a new one has been started from inside it to the next paragraph. */
async function startComment() {
  const html = '<p><span data-comment-id="k1">Eiche</span> <b>massiv</b></p><p>geölt</p>'
  const editor = editorWith([...editorExtensions(), blockLock], html)
  // The list must be reactive, since the panel is expected to follow changes made to this very
  // array; `sanitizeComments` fills the fields that the short literal leaves out.
  const comments = reactive<EditorComment[]>(sanitizeComments([{ id: 'k1', text: 'Welche?' }]))
  let changes = 0
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
  const panel = mount(CommentsPanel, {
    global: { plugins: [router] },
    props: { editor, comments, author: { name: 'Miriam', id: 'u1' }, onChange: () => changes++ },
  })
  // Several tests unmount the panel themselves, so it is only unmounted here if it still exists.
  onTestFinished(() => void (panel.exists() && panel.unmount()))
  // "Eiche" takes 1 to 6, the blank 6 to 7, "massiv" 7 to 13; the second paragraph's text begins
  // at 15 and ends at 20. From 3 to 20 is therefore "che massiv" and "geölt".
  editor.commands.setTextSelection({ from: 3, to: 20 })
  panel.vm.add()
  await nextTick()

  // Enter saves what was typed and Escape gives it up, so one helper serves both ends.
  async function write(text: string, key = 'Enter') {
    await panel.get('textarea').setValue(text)
    await panel.get('textarea').trigger('keydown', { key })
  }
  // `add` pushes to the end, so the new comment is at index 1. Its id is read now because some
  // tests drop the comment and still look for its mark. `changes` is a function, as a plain number
  // would stay at the count of this moment.
  return { editor, comments, panel, write, id: comments[1]!.id, changes: () => changes }
}

// The bold word is a text node of its own but touches "che ", so both merge into one stretch. The
// paragraph boundary leaves a gap from 13 to 15, which the quote shows as "…".
it('quotes every stretch and keeps 2000 characters', async () => {
  const { comments, panel, write } = await startComment()
  await write('x'.repeat(2500))
  expect(panel.text()).toContain('„che massiv … geölt“')
  expect(comments[1]).toMatchObject({ text: 'x'.repeat(2000), author: 'Miriam', authorId: 'u1' })
})

it.each(['Escape', 'closing the panel'])('drops an unwritten comment with its mark on %s', async (end) => {
  const { editor, comments, panel, write, id, changes } = await startComment()
  // "halb" is in the box but was never saved: the comment's own text is still empty, and that is
  // what makes `cancel` drop it.
  if (end === 'Escape') await write('halb', 'Escape')
  else panel.unmount()
  // Unmounting runs `save`, which finds a blank draft and turns to `cancel`, so both ways end in
  // the same state.
  expect(comments.map(({ id }) => id)).toEqual(['k1'])
  expect(commentRanges(editor, id)).toEqual([])
  expect(commentRanges(editor, 'k1')).toEqual([{ from: 1, to: 6, text: 'Eiche' }])
  // One change for adding the comment, one for dropping it.
  expect(changes()).toBe(2)
})

it('keeps what was being written when another comment is opened or the panel closes, asks before the tab does, and keeps its text against blanks', async () => {
  const { comments, panel, write } = await startComment()
  await panel.get('textarea').setValue('Wirklich?')
  // `dispatchEvent` returns false when a listener prevented the default, which is how a page asks
  // before the tab closes.
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false)
  // `get` takes the first such button, that of "k1". Opening it first saves the text in the other
  // box.
  await panel.get('[aria-label="Kommentar bearbeiten"]').trigger('click')
  // A blank draft counts as giving up: "k1" already has a text, so it stays as it was.
  await write('   ')
  expect(comments.map(({ text }) => text)).toEqual(['Welche?', 'Wirklich?'])
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true)

  await panel.get('[aria-label="Kommentar bearbeiten"]').trigger('click')
  await panel.get('textarea').setValue('Welche genau?')
  panel.unmount()
  expect(comments.map(({ text }) => text)).toEqual(['Welche genau?', 'Wirklich?'])
})

it('keeps what is being written while another version comes in without that comment, but no comment that was only opened', async () => {
  const { comments, panel, write } = await startComment()
  await panel.get('textarea').setValue('Wirklich')
  // The new version holds only "k1". As the draft "Wirklich" differs from the empty text the box
  // opened with, the missing comment is put back into the list.
  comments.splice(0, 2, ...sanitizeComments([{ id: 'k1', text: 'Welche?' }]))
  await nextTick()
  expect(panel.get('textarea').element.value).toBe('Wirklich')
  await write('Wirklich?')
  expect(comments.map(({ text }) => text)).toEqual(['Welche?', 'Wirklich?'])

  await panel.get('[aria-label="Kommentar bearbeiten"]').trigger('click')
  // Here the draft still equals the text it was opened with, so the comment taken out by the other
  // version stays out.
  comments.splice(0, 1)
  await nextTick()
  panel.unmount()
  expect(comments.map(({ text }) => text)).toEqual(['Wirklich?'])
})

it('opens a comment again to which something is being added while a colleague ticks it off', async () => {
  const { comments, panel, write } = await startComment()
  // Opening "k1" drops the new comment, which was never written, so the list holds one entry from
  // here on.
  await panel.get('[aria-label="Kommentar bearbeiten"]').trigger('click')
  await panel.get('textarea').setValue('Welche genau?')
  comments.splice(0, 2, ...sanitizeComments([{ id: 'k1', text: 'Welche?', resolved: true }]))
  await nextTick()
  // The merged text differs from the colleague's "Welche?", and that difference is what sets
  // `resolved` back to false.
  await write('Welche genau?')
  expect(comments).toMatchObject([{ text: 'Welche genau?', resolved: false }])
})

// The box opened with "Welche?". If both sides added to it, both texts are kept, one's own first;
// if the draft is unchanged, the colleague's text stands alone.
it.each([
  ['Welche? Buche!', 'Welche? Buche!\nWelche? Eiche!'],
  ['Welche?', 'Welche? Eiche!'],
])('keeps what a colleague adds to a comment while its box is open with "%s"', async (mine, both) => {
  const { comments, panel } = await startComment()
  await panel.get('[aria-label="Kommentar bearbeiten"]').trigger('click')
  await panel.get('textarea').setValue(mine)
  comments.splice(0, 2, ...sanitizeComments([{ id: 'k1', text: 'Welche? Eiche!' }]))
  await nextTick()
  panel.unmount()
  expect(comments.map(({ text }) => text)).toEqual([both])
})

it('takes the mark of a resolved comment for good', async () => {
  const { editor, panel, id } = await startComment()
  await panel
    .findAll('button')
    .find((button) => button.text() === 'Erledigt')!
    .trigger('click')
  // Taking the mark away is kept out of the undo history; otherwise this step would bring back a
  // mark whose comment is already ticked off.
  editor.commands.undo()
  expect(panel.text()).toContain('1 erledigt')
  expect(commentRanges(editor, 'k1')).toEqual([])
  expect(commentRanges(editor, id)).toHaveLength(2)
})

it('leaves a comment as it is while a colleague holds its text', async () => {
  const { editor, comments, panel, write } = await startComment()
  await write('Wirklich?')
  // Both comments have a mark in the first paragraph, so one lock there holds them both.
  setBlockLocks(editor, [{ block: 'p0', userId: 'u2', name: 'Henrik' }], 'u1')
  for (const button of panel.findAll('.comments__tools button')) await button.trigger('click')
  panel.vm.add()
  // Two entries, both open, show at once that nothing was resolved, removed or added.
  expect(comments.map(({ resolved }) => resolved)).toEqual([false, false])
})

// What is no array gives an empty list. Entries without a text for both `id` and `text` are left
// out, and other missing fields get their defaults.
it('reads only comments from what is stored', () => {
  expect(sanitizeComments({ id: 'k1', text: 'a' })).toEqual([])
  expect(sanitizeComments([null, { id: 1, text: 'a' }, { id: 'k1' }, { id: 'k2', text: 'b' }])).toEqual([
    { id: 'k2', text: 'b', author: '', authorId: null, at: '', resolved: false },
  ])
})
