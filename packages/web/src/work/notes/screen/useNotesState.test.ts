/*
 * Runs the state of the notes screen without a component, with the API mocked for each test. The
 * cases cover order, work without network, late answers and deletion for good, besides the name of
 * a PDF. Where timing matters, an answer is held back and given by hand, so that the test decides
 * what happens first.
 */
import { flushPromises } from '@vue/test-utils'
import type { FullNote, Note } from '@vandrel/shared/wire/notes'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { notesApi } from '@/api/tables/notesApi'
import { ApiError } from '@/api/errors'
import { lateAnswer } from '@/testing/lateAnswer'
import { notePdfName } from '../notePages'
import { rememberPage } from '../sync/loadThroughCache'
import { localPage } from '../sync/waitingChanges'
import { idsOf } from './reorder'
import { useNotesState } from './useNotesState'

/**
 * `localPage` fills in a whole page, so a test names only the fields it is about.
 */
const page = (id: string, fields: Partial<Note> = {}): FullNote => ({
  ...localPage({ id, notebookId: 'book', sectionId: null, template: 'blank' }, null),
  ...fields,
})

function notesState() {
  // Stands in for a component: the effects created in it stop when the test is over.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const notes = scope.run(() => useNotesState(ref('miriam'), () => null))!
  notes.nbId = 'book'
  return notes
}
afterEach(() => vi.restoreAllMocks())

it('moves pages within the shown section, and keeps pinned ones first', async () => {
  const inHall = (id: string, sort: number, pinned = false) => page(id, { sectionId: 'hall', sort, pinned })
  vi.spyOn(notesApi, 'list').mockResolvedValue({
    items: [inHall('a', 0, true), inHall('b', 1), page('other', { sort: 2 }), inHall('c', 3)],
  })
  const reorder = vi.spyOn(notesApi, 'reorder').mockResolvedValue({})
  const notes = notesState()
  await notes.loadPages()
  notes.sectionId = 'hall'

  await notes.movePage('c', 'a')
  await notes.movePage('c', 'c')
  // The section shows a, b, c. Moving c to a sends c, a, b; moving c onto itself sends nothing, so
  // there is one call.
  expect(reorder.mock.calls).toEqual([[{ kind: 'notes', ids: ['c', 'a', 'b'] }]])
  // The pinned a stays first although its number is now 1 and that of c is 0.
  expect(idsOf(notes.visiblePages)).toEqual(['a', 'c', 'b'])
})

it('without network knows of no pages only where the device has the list', async () => {
  const list = vi.spyOn(notesApi, 'list').mockResolvedValueOnce({ items: [] })
  const notes = notesState()
  await notes.loadPages()
  list.mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung'))
  await notes.loadPages()
  // The first load left an empty list on the device, so offline it is still known that there are
  // no pages.
  expect([notes.offline, notes.arePagesUnknown]).toEqual([true, false])

  // For this notebook the device has no list, so the empty one on screen proves nothing.
  notes.nbId = 'never opened here'
  await notes.loadPages()
  expect([notes.pages, notes.arePagesUnknown]).toEqual([[], true])
})

it('lists a page that was just made also when the network is gone', async () => {
  const list = vi.spyOn(notesApi, 'list').mockResolvedValueOnce({ items: [page('old')] })
  // Answers with the id that the device has made, as `createPage` stores both under one page.
  vi.spyOn(notesApi, 'create').mockImplementation(async ({ id }) => page(id!, { title: 'Frau Weiß' }))
  const notes = notesState()
  await notes.loadPages()
  await notes.createPage('blank')
  list.mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung'))
  // Emptied, so that the titles below can only come from the device.
  notes.pages = []
  await notes.loadPages()
  expect(notes.pages.map(({ title }) => title)).toEqual(['Frau Weiß', page('old').title])
})

it('shows no late answer for a page or a list that has been left', async () => {
  const [latePage, lateList] = [lateAnswer<FullNote>(), lateAnswer<{ items: Note[] }>()]
  vi.spyOn(notesApi, 'get').mockReturnValueOnce(latePage.promise).mockResolvedValue(page('second'))
  vi.spyOn(notesApi, 'list')
    .mockReturnValueOnce(lateList.promise)
    .mockResolvedValue({ items: [page('binned')] })
  const notes = notesState()
  // Not awaited yet: both loads stay open until the test gives their answers.
  const left = [notes.loadNote('first'), notes.loadPages()]
  await flushPromises()

  // The new loads outdate the two above, whose answers arrive only afterwards.
  notes.trash = true
  await Promise.all([notes.loadNote('second'), notes.loadPages()])
  latePage.give(page('first'))
  lateList.give({ items: [page('first')] })
  await Promise.all(left)
  expect([notes.note?.id, idsOf(notes.pages)]).toEqual(['second', ['binned']])
})

it.each([
  ['gives way to the answer', false, 'vom Server'],
  ['stays once it is written on', true, 'vom Gerät'],
])('on a slow line the copy of a page shows first, and %s', async (_, isWrittenOn, title) => {
  const answer = lateAnswer<FullNote>()
  vi.spyOn(notesApi, 'get').mockReturnValue(answer.promise)
  // Stored for the same user as in `notesState`, or the copy would not be found.
  await rememberPage('miriam', page('slow', { title: 'vom Gerät' }))
  const notes = notesState()
  const loading = notes.loadNote('slow')
  await vi.waitFor(() => expect(notes.note?.title).toBe('vom Gerät'), 10_000)

  // This cancels the load under way, so version 2, given next, must not be shown.
  if (isWrittenOn) notes.keepShownNote()
  answer.give(page('slow', { title: 'vom Server', version: 2 }))
  await loading
  expect(notes.note?.title).toBe(title)
})

// Colon, slash, question and exclamation mark fall out; where nothing is left, a fixed name steps
// in.
it.each([
  ['Aufmaß: Küche/Bad', 'Aufmaß KücheBad.pdf'],
  [' ?! ', 'Notiz.pdf'],
])('names the PDF of "%s" %s', (title, name) => expect(notePdfName(title)).toBe(name))

const DELETED_AT = '2026-12-01T08:00:00Z'
const refusal = new ApiError(404, 'not_found', 'Diese Seite gibt es nicht mehr.')
// Each row gives the server's answer to the look, how many purges follow, and which ids stay
// listed. Without an answer nothing is deleted and the entry stays.
it.each([
  ['lies there still', () => Promise.resolve(page('a', { deletedAt: DELETED_AT })), 1, []],
  ['has been fetched back', () => Promise.resolve(page('a')), 0, []],
  ['is gone already', () => Promise.reject(refusal), 1, []],
  ['may have been fetched back', () => Promise.reject(new ApiError(0, 'network', 'Kein Netz')), 0, ['a']],
])('looks before it deletes for good: a page that %s', async (_, now, purged, left) => {
  const binned = page('a', { deletedAt: DELETED_AT })
  vi.spyOn(notesApi, 'list').mockResolvedValue({ items: [binned] })
  vi.spyOn(notesApi, 'get').mockImplementation(now)
  const purge = vi.spyOn(notesApi, 'purge').mockResolvedValue({})
  const notes = notesState()
  notes.trash = true
  await notes.loadPages()
  await notes.purge(binned)
  expect([purge.mock.calls.length, idsOf(notes.pages)]).toEqual([purged, left])
})
