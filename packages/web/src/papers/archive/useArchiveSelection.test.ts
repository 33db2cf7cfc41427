/*
 * Drives the selection and its bulk actions on a mounted archive route, with plain refs in place
 * of the list and spies in place of the calls that would change documents. Each test selects,
 * acts, and then looks at what stays selected, what was sent and what the last toast says. The
 * limit of 200 documents per action, partly failed answers and undo make up most of the cases.
 */
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { flushPromises } from '@vue/test-utils'
import { describe, expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { acceptConfirm, confirmState } from '@/stores/confirm'
import { useFoldersStore } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import { documentDetail, documentSummary as invoice } from '@/testing/documents'
import { mountAt } from '@/testing/mountAt'
import { useArchiveSelection } from './useArchiveSelection'

const lastToast = () => useToast().toasts.at(-1)

/**
 * The refs handed to the selection are returned as well, so a test can swap the list, open a panel
 * or change the folder and see the selection react.
 */
async function open(docs = ['a', 'b', 'c', 'd'].map((id) => invoice(id))) {
  const sources = {
    items: ref(docs),
    folderId: ref<string | null>(null),
    selectedId: ref<string | null>(null),
    busy: ref(false),
    hasMore: ref(false),
    loadContent: vi.fn(() => Promise.resolve()),
  }
  const { state } = await mountAt('ablage', '', () => useArchiveSelection(sources))
  return { ...state, ...sources, folders: useFoldersStore() }
}

describe('selecting', () => {
  // From anchor d to b the range is b, c, d; joined to the selection without duplicates it gives
  // d, b, c. In the new list d has no place, so there is no range and y is toggled like a plain
  // click, becoming the new anchor.
  it('adds the range from the anchor, and takes one document alone once the anchor is out of sight', async () => {
    const { toggleSelect, selected, items } = await open()
    toggleSelect('d')
    toggleSelect('b', true)
    expect(selected.value).toEqual(['d', 'b', 'c'])

    items.value = ['x', 'y'].map((id) => invoice(id))
    toggleSelect('y', true)
    expect(selected.value).toEqual(['d', 'b', 'c', 'y'])
  })

  it('tells that the list goes on when "all" are only those that are loaded', async () => {
    const { selectAll, hasMore } = await open()
    selectAll()
    expect(lastToast()).toBeUndefined()
    hasMore.value = true
    selectAll()
    expect(lastToast()?.text).toContain('nur die ersten 4.')
  })

  it('ends with the folder', async () => {
    const { selectAll, selected, folderId } = await open()
    selectAll()
    folderId.value = 'another'
    await nextTick()
    expect(selected.value).toEqual([])
  })

  // One key press does one thing only: the panel is left open while there was a selection to
  // clear.
  it('gives Escape first to the selection, then to the panel', async () => {
    const { toggleSelect, selected, selectedId } = await open()
    const escape = () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
    selectedId.value = 'a'
    toggleSelect('b')

    escape()
    expect([selected.value, selectedId.value]).toEqual([[], 'a'])
    escape()
    expect(selectedId.value).toBeNull()
  })
})

describe('moving', () => {
  // An empty record of former places means there is nothing to put back, so the toast must come
  // without an action.
  it('offers no undo where the former places are unknown', async () => {
    const { folders, moveTo } = await open()
    const moved = { response: { moved: 1, folder: { name: 'Verträge' } }, previous: {} }
    vi.spyOn(folders, 'moveDocuments').mockResolvedValue(moved as never)
    await moveTo('contracts', ['a'])

    expect(lastToast()).toMatchObject({
      text: 'In „Verträge“ verschoben. Ich merke mir das.',
      action: undefined,
    })
  })

  // The documents have the ids 0 to 201. After the move the selection is rebuilt from what lies
  // beyond the first 200, ready for a second go.
  it('leaves those selected that are too many for one go', async () => {
    const { folders, moveTo, selectAll, selected } = await open(
      Array.from({ length: 202 }, (_, at) => invoice(`${at}`)),
    )
    const moved = { response: { moved: 200, folder: { name: 'Verträge' } }, previous: {} }
    vi.spyOn(folders, 'moveDocuments').mockResolvedValue(moved as never)
    selectAll()
    await moveTo('contracts', selected.value)
    expect(selected.value).toEqual(['200', '201'])
  })

  // The refusal comes before the step that clears the selection, so all four stay. It ends as a
  // toast rather than a rejection, and busy must be released all the same.
  it('keeps the selection when the server refuses', async () => {
    const { folders, moveTo, selectAll, selected, busy } = await open()
    vi.spyOn(folders, 'moveDocuments').mockRejectedValue(
      new ApiError(403, 'forbidden', 'Das darfst Du nicht.'),
    )
    selectAll()
    await moveTo('contracts', selected.value)

    expect(lastToast()).toMatchObject({ tone: 'error', text: 'Das darfst Du nicht.' })
    expect([selected.value.length, busy.value]).toEqual([4, false])
  })
})

describe('paying', () => {
  const paid = { tags: ['Bezahlt'] }

  // The first document is always a paid invoice and the second decides: one open bill is enough
  // for paying, two paid ones can only be reopened, and a document that can't be paid takes the
  // action away from both.
  it.each<[string, Partial<DocumentSummary>, string | null]>([
    ['an open one', {}, 'pay'],
    ['a paid dunning letter', { ...paid, docType: 'mahnung' }, 'reopen'],
    ['an offer', { docType: 'angebot' }, null],
    ['one that is being read', { status: 'processing' }, null],
    ['a voided one', { status: 'voided' }, null],
  ])('a paid invoice with %s', async (_case, other, action) => {
    const { selectAll, paidAction } = await open([invoice('a', paid), invoice('b', other)])
    selectAll()
    expect(paidAction.value).toBe(action)
  })

  // The document a stays in the selection with its data as last shown. The server's answer counts
  // two as paid but names no former state for either, so both are told as already marked.
  it('marks also those that a search has hidden since they were selected', async () => {
    const { folders, items, toggleSelect, unseen, paidAction, bulkPaid } = await open()
    const setPaidMany = vi
      .spyOn(folders, 'setPaidMany')
      .mockResolvedValue({ changed: 2, skipped: [], previous: {} })
    toggleSelect('a')
    // This read has a use beyond the check: the kept documents are computed lazily, so they have
    // to be worked out once while a is still in the list.
    expect(paidAction.value).toBe('pay')
    items.value = [invoice('x')]
    toggleSelect('x')
    expect(unseen.value).toBe(1)
    await bulkPaid()
    expect(setPaidMany).toHaveBeenCalledWith(['a', 'x'].map((id) => ({ id, paid: true, was: false })))
    expect(lastToast()?.text).toContain('2 davon waren es inzwischen schon.') // a colleague had marked them
  })

  // Only a and b have a former state, so the undo covers these two and leaves out c, which was
  // skipped, and d. The second answer carries an unreached error, which is thrown inside the undo
  // and makes its click resolve to false.
  it('tells what failed beside what worked, and does not call a failed undo done', async () => {
    const { folders, selectAll, bulkPaid } = await open()
    const setPaidMany = vi
      .spyOn(folders, 'setPaidMany')
      .mockResolvedValueOnce({
        changed: 2,
        skipped: [{ id: 'c', reason: 'Gesperrt.' }],
        previous: { a: false, b: false },
      })
      .mockResolvedValueOnce({
        changed: 1,
        skipped: [{ id: 'b', reason: 'Kein Netz.' }],
        previous: { a: true },
        unreached: new ApiError(0, 'network', 'Kein Netz.'),
      })
    selectAll()
    await bulkPaid()
    expect(lastToast()?.text).toBe(
      '2 Rechnungen als bezahlt markiert. 1 Dokument blieb liegen: „c“ – Gesperrt.',
    )

    expect(await lastToast()?.action?.onClick()).toBe(false) // it stays on offer
    expect(setPaidMany).toHaveBeenLastCalledWith(['a', 'b'].map((id) => ({ id, paid: false, was: true })))
    expect(lastToast()).toMatchObject({ tone: 'error', text: 'Kein Netz.' })
  })
})

// Of d0 to d220 the first 200 are tagged, and the 21 from d200 on remain selected for the next go.
it('tags 200 at most, says how many are left out, and keeps those selected', async () => {
  const many = Array.from({ length: 221 }, (_, number) => invoice(`d${number}`))
  const { folders, selectAll, applyTags, selected } = await open(many)
  vi.spyOn(folders, 'changeTags').mockResolvedValue({ changed: 200, skipped: [] })
  selectAll()
  await applyTags(['steuer 2026'], [])

  expect(lastToast()?.text).toBe(
    'Schlagworte bei 200 Dokumenten geändert. 21 Dokumente fehlen noch: Auf einmal gehen höchstens 200.',
  )
  expect([selected.value.length, selected.value[0]]).toEqual([21, 'd200'])
})

// Each document needs its own way back. Garantie was already on a, whatever its case, so only b
// loses the new word. The tag bezahlt returns only to a: the fresh read shows that b had lost it
// before, while for a the read fails and the listed tags count. The locked one was never changed
// and is left out.
it('takes a word back from those that got it alone, and gives back one that was taken off', async () => {
  const { folders, selectAll, applyTags } = await open([
    invoice('a', { tags: ['Garantie', 'bezahlt'] }),
    invoice('b', { tags: ['Holz', 'bezahlt'] }),
    invoice('locked'),
  ])
  // A colleague has marked one of them as open since the list was loaded.
  vi.spyOn(api.documents, 'get').mockImplementation((id) =>
    id === 'b'
      ? Promise.resolve(documentDetail('b', { tags: ['Holz'] }))
      : Promise.reject(new ApiError(0, 'network', 'Keine Verbindung')),
  )
  // The answer given once is used first, for the tagging itself; the lasting one serves the two
  // calls of the undo.
  const changeTags = vi
    .spyOn(folders, 'changeTags')
    .mockResolvedValue({ changed: 1, skipped: [] })
    .mockResolvedValueOnce({ changed: 2, skipped: [{ id: 'locked', reason: 'Gesperrt.' }] })
  selectAll()
  await applyTags(['garantie'], ['bezahlt'])
  lastToast()?.action?.onClick()
  // The click is not awaited, and the undo sends its calls one after another, so pending promises
  // must run before the calls are compared.
  await flushPromises()

  expect(changeTags.mock.calls.slice(1)).toEqual([
    [['b'], [], ['garantie']],
    [['a'], ['bezahlt'], []],
  ])
  expect(lastToast()?.text).toBe('Zurückgenommen.')
})

// Only d0 is reported as trashed, and it is the open one, so the panel closes along with the
// selection.
it('trashes 200 at most, says so before, and tells why some stayed', async () => {
  const many = Array.from({ length: 250 }, (_, number) => invoice(`d${number}`))
  const { folders, selectAll, askTrash, selected, selectedId } = await open(many)
  vi.spyOn(folders, 'reloadAll').mockResolvedValue(null)
  const trashMany = vi
    .spyOn(docRecordApi, 'trashMany')
    .mockResolvedValue({ trashed: ['d0'], skipped: [{ reason: 'Gesperrt.' }] })
  selectedId.value = 'd0'
  selectAll()

  // Not awaited, because the question stays open until it is answered; waiting here would never
  // reach the confirmation below.
  void askTrash()
  expect(confirmState.current?.request.text).toContain('Auf einmal gehen höchstens 200.')
  await acceptConfirm()

  expect(trashMany.mock.lastCall?.[0]).toHaveLength(200)
  expect(lastToast()).toMatchObject({
    tone: 'error',
    text: '1 Dokument liegt im Papierkorb. 1 Dokument blieb liegen: Gesperrt.',
  })
  expect([selected.value, selectedId.value]).toEqual([[], null])
})

// All four stay selected while the list shrinks to c, which leaves three that the question has to
// mention.
it('says before trashing how many of the selected a search hides', async () => {
  const { selectAll, askTrash, items } = await open()
  selectAll()
  items.value = [invoice('c')]
  void askTrash()
  expect(confirmState.current?.request.details).toEqual(['3 davon zeigt die Liste gerade nicht.'])
})

// Documents in the trash can be fetched back only when all that are selected lie there, so the
// filed one is toggled off first. Then a fails once while b succeeds: the failure doesn't stop b,
// only a stays selected, and the second go asks for a alone.
it('fetches a selection back that lies in the trash, and keeps what is still to be fetched', async () => {
  const trashed = ['a', 'b'].map((id) => ({
    ...invoice(id),
    chips: [{ label: 'Im Papierkorb', tone: 'rose' as const }],
  }))
  const { folders, toggleSelect, selectAll, areTrashed, bulkFetchBack, selected } = await open([
    invoice('filed'),
    ...trashed,
  ])
  vi.spyOn(folders, 'reloadAll').mockResolvedValue(null)
  const restore = vi.spyOn(docRecordApi, 'restoreDocument').mockResolvedValue(undefined as never)
  restore.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung'))
  selectAll()
  expect(areTrashed.value).toBe(false)
  toggleSelect('filed')
  expect(areTrashed.value).toBe(true)
  await bulkFetchBack()
  expect(selected.value).toEqual(['a'])
  await bulkFetchBack()
  expect(restore.mock.calls.map(([id]) => id)).toEqual(['a', 'b', 'a'])
  expect(selected.value).toEqual([])
})
