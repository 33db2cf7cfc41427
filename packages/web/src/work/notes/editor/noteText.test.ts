/*
 * Tests the text of a note from the typed query to the saved page. The first part works on bare
 * editors and the schema; the second opens a page through useNoteText with spied API calls and
 * follows saving, reloading, ticks and changes by colleagues. There the mocks play the server:
 * notesApi.get says what is stored, save and patch record what is sent. Tests that wait for a save
 * or a regular reload fake the timeouts and move them on by hand.
 */
import { getSchema } from '@tiptap/core'
import { flushPromises, mount } from '@vue/test-utils'
import { docPlainText, makeNode, makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import type { FullNote, Todo } from '@vandrel/shared/wire/notes'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { shallowRef } from 'vue'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { notesApi } from '@/api/tables/notesApi'
import { todosApi } from '@/api/tables/todosApi'
import { useToast } from '@/stores/toasts'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { editorWith } from '@/testing/richText'
import { flushNoteQueue } from '../sync/noteSync'
import { localPage } from '../sync/waitingChanges'
import { noteExtensions } from './noteExtensions'
import { readableContent } from './readableContent'
import { todoStates, writeTaskItem } from './taskItems'
import { filterNoteSlashItems, noteMentionQuery, noteSlashQuery } from './typedQueries'
import { useNoteText } from './useNoteText'

const doc = (...blocks: RichTextNode[]) => makeNode('doc', blocks)
const checkList = (todoId: string, checked = false, line = paragraph(makeText('Leim'))) =>
  makeNode('taskList', [makeNode('taskItem', [line], { todoId, checked })])

// 0 and null differ: '/x' is a query that finds nothing, while in 'und/oder' or after an amount of
// money the slash opens no query at all.
it.each([
  ['/', 7],
  ['Text /ta', 1],
  ['/x', 0],
  ['und/oder', null],
  ['Leiste 12 € /m', null],
  ['Leiste 12 Euro /m', null],
])('offers for "%s" %s building blocks', (text, count) => {
  const query = noteSlashQuery(text)
  expect(query === null ? null : filterNoteSlashItems(query).length).toBe(count)
})

// A name may hold a dot and a blank. An @ inside a word belongs to a mail address, and 31 letters
// are too many for a query.
it.each([
  ['mit @Dr. Lindner', 'Dr. Lindner'],
  ['jonas@firma', null],
  [`@${'a'.repeat(31)}`, null],
])('searches after "%s" for %s', (text, query) => expect(noteMentionQuery(text)).toBe(query))

it('gives a copied item a to-do of its own, which is no step to undo', () => {
  const editor = editorWith(noteExtensions(), doc(checkList('glue'), paragraph()))
  // The copy arrives with the id of the original. Two items with one id would share a to-do, so
  // the second gets a new UUID.
  editor.commands.insertContentAt(editor.state.doc.content.size, checkList('glue'))
  expect([...todoStates(editor.state.doc).keys()]).toEqual(['glue', expect.stringMatching(/^[\da-f-]{36}$/)])
  // A single undo removes the copy altogether. If the new id were a step of its own, this undo
  // would only take the id back.
  editor.commands.undo()
  expect([...todoStates(editor.state.doc).keys()]).toEqual(['glue'])
})

it('gives a line that was no item for a moment its former to-do, with day and person', () => {
  const editor = editorWith(noteExtensions(), doc(checkList('glue')))
  // Position 4 lies behind the first letter: list, item and paragraph each open with one position,
  // so the text starts at 3.
  editor.commands.setTextSelection(4)
  editor.commands.toggleTaskList()
  expect(todoStates(editor.state.doc).size).toBe(0)
  // The id has left the document by now and must have been remembered elsewhere. A new id would
  // mean a new to-do without the day and person of the old one.
  editor.commands.toggleTaskList()
  expect([...todoStates(editor.state.doc).keys()]).toEqual(['glue'])
})

describe('a stored text', () => {
  const schema = getSchema(noteExtensions())

  // '//evil.example' looks like a path but leads to another host, unlike '/heute', which stays in
  // the app.
  it.each([
    ['javascript:alert(1)', false],
    ['//evil.example', false],
    ['/heute', true],
    ['tel:0891234', true],
  ])('keeps a link to %s: %s', (href, isKept) => {
    const linked = { ...makeText('hier'), marks: [{ type: 'link', attrs: { href } }] }
    const { content } = readableContent(doc(paragraph(linked)), schema)
    // Looked up in the finished editor's HTML, so it doesn't matter which of the two steps drops
    // the link.
    expect(editorWith(noteExtensions(), content).getHTML().includes('<a')).toBe(isKept)
  })

  it('with an unknown block gives its words, and is not whole', () => {
    // The schema has no 'callout', so its paragraph takes its place. isWhole tells the caller that
    // something of the stored page is lost.
    const stored = doc(makeNode('callout', [paragraph(makeText('Achtung'))]))
    expect(readableContent(stored, schema)).toEqual({
      content: doc(paragraph(makeText('Achtung'))),
      isWhole: false,
    })
  })
})

describe('an open page', () => {
  const GLUE = { id: 'glue', title: 'Leim', status: 'open', recurrence: null } as Todo

  function open(todo = GLUE, line?: RichTextNode) {
    // A new user for each page, so that nothing kept per user reaches the next test.
    const userId = crypto.randomUUID()
    setSessionOwner({ userId, tenantId: 'firm' })
    const note: FullNote = {
      ...localPage({ id: 'page', notebookId: 'book', sectionId: null, template: 'blank' }, null),
      content: doc(paragraph(), checkList('glue', false, line)),
      todos: [todo],
    }
    // A test that needs another first answer mocks get before it calls open(), and that mock
    // stays.
    if (!vi.isMockFunction(notesApi.get)) vi.spyOn(notesApi, 'get').mockResolvedValue(note)
    // Plays a server that accepts each save and raises the version by one.
    const save = vi.spyOn(notesApi, 'save').mockImplementation(async (_, { baseVersion }) => ({
      note: { ...note, version: baseVersion + 1 },
      conflict: false,
    }))
    const patch = vi.spyOn(todosApi, 'patch').mockResolvedValue(todo)
    // What the page counts as its note. onNewer replaces it, as the surrounding view would.
    const shown = shallowRef(note)
    const onNewer = vi.fn((page: FullNote) => void (shown.value = page))
    const onGone = vi.fn()
    let text!: ReturnType<typeof useNoteText>
    // useNoteText runs inside a component, so that unmounting the component stands for leaving the
    // page.
    const screen = mount({
      setup() {
        text = useNoteText({
          userId,
          note: () => shown.value,
          onChanged() {},
          onEdited() {},
          onNewer,
          onGone,
          handleKeyDown: () => false,
        })
        return () => null
      },
    })
    // Runs after the afterEach hooks, when the mocks are already restored. The session's owner is
    // therefore taken away before the page is left.
    onTestFinished(() => {
      setSessionOwner(null)
      screen.unmount()
    })
    // Inserts at the start of the first paragraph, so words typed one after the other stand in
    // reverse order.
    const type = (words: string) => text.editor.commands.insertContentAt(1, words)
    // Gives undefined once the item is no longer in the document.
    const isTicked = () => todoStates(text.editor.state.doc).get('glue')
    return { ...text, note, save, patch, screen, type, isTicked, onNewer, onGone }
  }
  afterEach(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })

  it('makes way once it is no longer shared, but not for a bad line', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    // Mocked before open(), so the first look at the server already fails.
    const get = vi.spyOn(notesApi, 'get').mockRejectedValue(new ApiError(0, 'network', ''))
    const { onGone } = open()
    await vi.advanceTimersByTimeAsync(10_000)
    // The page was looked up once and remains open: a lost connection says nothing about access.
    expect([get.mock.calls.length, onGone.mock.calls.length]).toEqual([1, 0])
    get.mockRejectedValue(new ApiError(404, 'not_found', ''))
    await vi.advanceTimersByTimeAsync(10_000)
    expect(onGone).toHaveBeenCalledOnce()
  })

  it('is saved once the typing rests, and when it is left, each time on the last version', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const { save, type, screen } = open()
    // Each letter comes 800 ms after the last, within the rest of 900 ms, so the saving is put off
    // again each time.
    for (const letter of 'abcd') {
      type(letter)
      await vi.advanceTimersByTimeAsync(800)
    }
    expect(save).not.toHaveBeenCalled()
    // Completes the 900 ms since the letter d.
    await vi.advanceTimersByTimeAsync(100)
    await flushPromises()
    type('e')
    // Leaving doesn't wait for the rest: e is saved at once.
    screen.unmount()
    await flushPromises()
    // The first save returned version 2, and the second must build on it. With 1 again it would
    // look like a conflict.
    expect(save.mock.calls.map(([, body]) => body.baseVersion)).toEqual([1, 2])
    // Reversed, as each letter goes in at the start.
    expect(JSON.stringify(save.mock.lastCall)).toContain('edcba')
  })

  it.each([
    [null, true],
    ['weekly', false],
  ] as const)(
    'sends one tick for a to-do that recurs %s, whose item stays ticked: %s',
    async (recurrence, staysTicked) => {
      const todo = { ...GLUE, recurrence }
      vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [todo] })
      const { editor, patch, isTicked } = open(todo)
      writeTaskItem(editor, 'glue', { checked: true })
      await flushPromises()
      // Exactly one patch: when the page unticks the item of a weekly to-do for its next turn,
      // that must not be sent as a change.
      expect(patch.mock.calls.map(([, body]) => body)).toEqual([{ status: 'done' }])
      expect(isTicked()).toBe(staysTicked)
    },
  )

  it.each(['has arrived', 'still waits'])('takes back a turn whose tick %s', async (tick) => {
    const turn = { dueDate: '2027-01-04', remindAt: '2027-01-04T07:00:00.000Z' }
    const todo: Todo = { ...GLUE, ...turn, recurrence: 'weekly' }
    vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [todo] })
    const { editor, patch } = open(todo)
    // The first attempt fails for want of a network, so the tick is left waiting in the queue.
    if (tick === 'still waits') patch.mockRejectedValueOnce(noNetwork())
    writeTaskItem(editor, 'glue', { checked: true })
    await flushPromises()
    // The newest toast offers to take the tick back.
    await useToast().toasts.at(-1)?.action?.onClick()
    await flushNoteQueue()
    const sent = patch.mock.calls.map(([, body]) => body)
    // The day and reminder of the former turn go along with 'open'. The mock records the failed
    // attempt as well, so two calls also mean that a waiting tick is not sent again after it was
    // taken back.
    expect(sent).toEqual([{ status: 'done' }, { status: 'open', ...turn }])
  })

  // If the page knows the to-do, the tick goes out by itself. If it only knows another one, the
  // item is a new line and travels with the saved page, also when its paragraph is empty.
  it.each([
    ['a known to-do alone: its text may be older than a colleague’s', 'glue', 0],
    ['a new line with its text', 'another', 1],
    ['a line that holds only a photo', 'another', 1, paragraph()],
  ])('sends the tick of %s', async (_case, knownId, saves, line?) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const { editor, note, save, patch } = open({ ...GLUE, id: knownId }, line)
    vi.spyOn(notesApi, 'get').mockResolvedValue(note)
    writeTaskItem(editor, 'glue', { checked: true })
    await vi.advanceTimersByTimeAsync(900)
    // Just one of the two ways is used: 1 save and 0 patches, or the other way round.
    expect([save.mock.calls.length, patch.mock.calls.length]).toEqual([saves, 1 - saves])
  })

  it('shows exactly what was saved elsewhere, also when a table and the text after it have changed', async () => {
    const { editor, note, takeTodo } = open()
    const table = (word: string) =>
      makeNode('table', [makeNode('tableRow', [makeNode('tableCell', [paragraph(makeText(word))])])])
    const reload = vi.spyOn(notesApi, 'get')
    // The second text differs in two places at once, in the table's cell and in the block after
    // it.
    const texts = [doc(table('alt'), paragraph(makeText('Rest'))), doc(table('neu'), checkList('glue'))]
    for (const content of texts) {
      reload.mockResolvedValueOnce({ ...note, content })
      // Taking a changed to-do makes the page read itself again, which uses up the answer queued
      // above.
      await takeTodo({ ...GLUE, status: 'done' }, GLUE)
      // Sent through the schema first, so that default attributes are filled in on both sides.
      expect(editor.getJSON()).toEqual(editor.schema.nodeFromJSON(content).toJSON())
    }
  })

  it('keeps what is typed while it is reloaded for a to-do, and takes the tick all the same', async () => {
    const { editor, note, takeTodo, type, patch, isTicked } = open()
    // Holds the reload back until give() is called, which leaves time to type in between.
    const reloaded = lateAnswer<FullNote>()
    vi.spyOn(notesApi, 'get').mockReturnValue(reloaded.promise)
    const taking = takeTodo({ ...GLUE, status: 'done' }, GLUE)
    await flushPromises()
    type('eben getippt')
    // The stored page has the tick but not the words typed meanwhile. Taking it over as it is
    // would lose them.
    reloaded.give({ ...note, content: doc(checkList('glue', true)) })
    await taking
    await flushPromises()
    expect(editor.getText()).toContain('eben getippt')
    expect(isTicked()).toBe(true)
    // The tick came from the server and must not be sent back as the user's own.
    expect(patch).not.toHaveBeenCalled()
  })

  it.each([
    ['ticked', 'false', 'true'],
    ['reworded', 'Leim"', 'Holzleim"'],
    ['made to recur', '"recurrence":null', '"recurrence":"weekly"'],
  ])(
    'shows a to-do that a colleague had %s before our save, and reads nothing anew without',
    async (_, old, by) => {
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
      const { note, type, save, onNewer } = open()
      type('Leim holen')
      await vi.advanceTimersByTimeAsync(900)
      const { title, content } = save.mock.lastCall![1]
      // The server's page as it is after our own save, with nothing else in it.
      const page = { ...note, title, content, version: 2 }
      const get = vi.spyOn(notesApi, 'get').mockClear().mockResolvedValue(page)
      await vi.advanceTimersByTimeAsync(10_000)
      // It was read once and held nothing new, so the page isn't replaced.
      expect([get.mock.calls.length, onNewer.mock.calls.length]).toEqual([1, 0])

      const { todos } = page
      // The version stays at 2, so the change can only be found by comparing content and to-dos.
      const changed = { ...page, ...JSON.parse(JSON.stringify({ content, todos }).replace(old, by)) }
      get.mockResolvedValue(changed)
      await vi.advanceTimersByTimeAsync(20_000)
      // Told once, although the clock runs on for 20 seconds.
      expect(onNewer).toHaveBeenCalledExactlyOnceWith(changed)
    },
  )

  it('takes a line as a colleague has corrected it while more is written here', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const { editor, note, type, save } = open()
    type('Schrauben 4x40')
    await vi.advanceTimersByTimeAsync(900)
    const { title, content } = save.mock.lastCall![1]
    // First the server holds our own text as version 2, which gives both sides a common state to
    // compare with.
    const get = vi.spyOn(notesApi, 'get').mockResolvedValue({ ...note, title, content, version: 2 })
    await vi.advanceTimersByTimeAsync(10_000)

    // The colleague's correction becomes version 3 before the line 'Lack' written here is saved.
    const corrected = JSON.parse(JSON.stringify(content).replace('4x40', '4x50'))
    get.mockResolvedValue({ ...note, title, content: corrected, version: 3 })
    editor.commands.insertContentAt(editor.state.doc.content.size, paragraph(makeText('Lack')))
    await vi.advanceTimersByTimeAsync(900)
    await vi.waitFor(() => expect(save).toHaveBeenCalledTimes(2))
    // The mocked save reports no conflict, so the correction must have been read with get and
    // joined in before sending. Saving the local text alone would bring back 4x40.
    const { content: joined } = save.mock.lastCall![1]
    expect(docPlainText(joined).split('\n').filter(Boolean)).toEqual(['Schrauben 4x50', 'Leim', 'Lack'])
  })

  // The user is told only if words of their own were displaced by a conflict. A colleague's
  // ordinary edit or a page that was merely read gives no reason to.
  it.each([
    ['a colleague has saved over', 'Leim holen', 'conflict', true],
    ['a colleague has written on in', 'Leim holen', 'edit', false],
    ['was only read here', '', 'conflict', false],
  ] as const)('tells where the text lies that %s', async (_case, words, reason, isTold) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const { editor, note, type } = open()
    if (words) type(words)
    await vi.advanceTimersByTimeAsync(900)
    const get = vi.spyOn(notesApi, 'get')
    const versions = vi.spyOn(notesApi, 'versions').mockResolvedValue([])
    const tell = vi.spyOn(useToast(), 'info')

    // Version 3 holds the lines from here plus one from somebody else, and the page takes it over.
    const { content: lines = [] } = editor.getJSON() as RichTextNode
    const content = doc(...lines, paragraph(makeText('Schrauben'))) // somebody else's, written below
    get.mockResolvedValue({ ...note, content, version: 3 })
    await vi.advanceTimersByTimeAsync(10_000)
    expect(editor.getText()).toContain('Schrauben')

    const createdAt = '9999'
    const earlier = { id: 'mine', createdAt, reason, title: note.title, createdByName: null, excerpt: '' }
    // Version 4 is back at the page's first content, so the words typed here are gone from it.
    get.mockResolvedValue({ ...note, version: 4 })
    const third = { ...earlier, id: 'third' } // whose text was displaced after it
    // The entry with the lost words is second in the list, behind one with an empty text, so
    // looking at the first alone would miss it.
    versions.mockResolvedValue([third, earlier])
    vi.spyOn(notesApi, 'version').mockImplementation(async (_, id) =>
      id === 'mine' ? { ...earlier, content } : { ...third, content: doc() },
    )
    await vi.advanceTimersByTimeAsync(10_000)
    expect(tell.mock.calls.flat().join().includes('Dein Stand liegt im Verlauf')).toBe(isTold)
  })
})
