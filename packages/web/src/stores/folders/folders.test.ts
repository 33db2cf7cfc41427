/*
 * Runs the folders store against a mocked API and checks what it does when answers are late, lost
 * or refused, or when somebody else was faster. Every test starts with a fresh Pinia and a loaded
 * sample tree; loadBau adds a table of two rows. Tests on cells, moves and payment compare three
 * views of a document: the row on screen, what the server holds now and what is sent. The upload
 * tests add the offline queue, whose items and lastUploaded feed back into the list of uploads.
 */
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { Folder, FieldValue, FolderTablePage } from '@vandrel/shared/wire/folders'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { noteChange, onOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import type { CaptureSummary } from '@/offline/captureSummary'
import { documentDetail, documentSummary } from '@/testing/documents'
import { filingZone, folderField, folderNode, sampleTree } from '@/testing/folders'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { useAuthStore } from '../auth'
import { useCasesStore } from '../cases'
import { useDocumentsStore } from '../documents'
import { allColumns, fieldColumn, isCaseColumn } from './folderColumns'
import { useOfflineStore } from '../offline'
import { DEFAULT_TABLE_QUERY, useFoldersStore } from '.'
import { userFieldValue } from './documentChanges'

/**
 * vi.mock is lifted above the other statements, so the flag its factory reads must be hoisted as
 * well.
 */
const shell = vi.hoisted(() => ({ isAppShell: false }))
vi.mock(import('@/platform/environment'), async (load) => ({
  ...(await load()),
  // A getter, so that each read sees the current flag and a test can switch it after the import.
  get isAppShell() {
    return shell.isAppShell
  },
}))

/**
 * The folder's own field, yet its sourceKey makes it count as the built-in paid column.
 */
const PAID = fieldColumn({ ...folderField('paid'), type: 'checkbox', sourceKey: '@paid' })
const refusal = (status: number, code = 'refused') => new ApiError(status, code, 'Das geht nicht.')
const folder = (id: string): Folder => ({ ...folderNode(id), description: '', smartQuery: null, fields: [] })
/**
 * places maps document ids to folder ids, and its key order is the row order. The total is 5
 * however many rows there are, so tests on totals count down from 5.
 */
const tablePage = (
  id: string,
  places: Record<string, string>,
  nextCursor: string | null = null,
): FolderTablePage => ({
  folder: folder(id),
  columns: [],
  items: Object.entries(places).map(([documentId, folderId]) => ({
    document: documentSummary(documentId),
    folderId,
    values: { note: userFieldValue('text', 'alt') },
  })),
  total: 5,
  nextCursor,
})

let folders: ReturnType<typeof useFoldersStore>
beforeEach(async () => {
  setActivePinia(createPinia())
  folders = useFoldersStore()
  // Builds a new tree for each call, because reordering swaps the nodes in place and would change
  // a shared one.
  vi.spyOn(ablageApi.folders, 'tree').mockImplementation(() =>
    Promise.resolve({ items: sampleTree(), inboxId: 'Eingang', documents: 5 }),
  )
  // By default the server knows neither the document nor where it is filed. Tests that depend on
  // either replace these answers.
  vi.spyOn(api.documents, 'get').mockRejectedValue(refusal(404))
  vi.spyOn(ablageApi.documents, 'ablage').mockRejectedValue(refusal(404))
  await folders.loadTree()
})
afterEach(() => {
  vi.restoreAllMocks()
  // restoreAllMocks resets spies, not this plain flag.
  shell.isAppShell = false
})

/** The table of Bau: `a` lies in it, `b` in its subfolder Hofer. */
function loadBau(nextCursor: string | null = null) {
  // Answers with the same two rows for any folder id and any query, under the id that was asked
  // for.
  vi.spyOn(ablageApi.folders, 'table').mockImplementation((id) =>
    Promise.resolve(tablePage(id, { a: 'Bau', b: 'Hofer' }, nextCursor)),
  )
  return folders.loadTable('Bau', DEFAULT_TABLE_QUERY)
}
const spyOnMoves = () =>
  vi
    .spyOn(ablageApi.folders, 'moveDocuments')
    .mockImplementation((id, ids) => Promise.resolve({ folder: folder(id), moved: ids.length }))

describe('the tree', () => {
  it('knows a server without folders from one that fails', async () => {
    // A 404 for the whole tree means that the server has no folders: it sets unavailable and
    // leaves treeError null.
    vi.mocked(ablageApi.folders.tree).mockRejectedValue(refusal(404))
    await folders.loadTree({ force: true })
    expect([folders.unavailable, folders.treeError, folders.treeLoading]).toEqual([true, null, false])
  })

  it('lets nothing pass the inbox, and takes a refused order back', async () => {
    const reorder = vi.spyOn(ablageApi.folders, 'reorder').mockRejectedValue(refusal(500))
    // The neighbour above Bau is the inbox, so this returns false before anything is sent. The
    // single call expected below belongs to the second attempt.
    expect(await folders.reorderFolder('Bau', -1)).toBe(false)
    await expect(folders.reorderFolder('Bau', 1)).rejects.toThrow()

    // The request carries the order after the swap, since the list changes first and is sent then.
    // The next check shows the swap undone after the refusal.
    expect(reorder.mock.calls).toEqual([
      [{ parentId: null, orderedIds: ['Eingang', 'Verträge', 'Bau', 'Offen'] }],
    ])
    expect(folders.nodes.map(({ id }) => id)).toEqual(['Eingang', 'Bau', 'Verträge', 'Offen'])
  })
})

it('knows where a moved folder lay when a colleague was faster than the tree', async () => {
  // The sample tree has Hofer in Bau, but the server says Fotos. moveFolder asks the server first
  // and returns that place, so that an undo leads back to the right folder.
  vi.spyOn(ablageApi.folders, 'get').mockResolvedValue({ ...folder('Hofer'), parentId: 'Fotos' })
  vi.spyOn(ablageApi.folders, 'patch').mockResolvedValue(folder('Hofer'))
  expect(await folders.moveFolder('Hofer', 'Verträge')).toBe('Fotos')
  // Hofer lies in Fotos, which is not the given origin but already the target, so the call passes.
  // In the next one Fotos is neither origin nor target, and it throws.
  await folders.moveFolder('Hofer', 'Fotos', 'Verträge') // taken back once more: the first answer got lost
  await expect(folders.moveFolder('Hofer', 'Bau', 'Verträge')).rejects.toThrow('inzwischen woanders')
})

describe('tables', () => {
  it('keeps the six used last', async () => {
    await loadBau()
    // Together with loadBau this makes seven queries on one folder, one more than are kept. Each q
    // gives a table of its own, and the joined letters also show their order.
    for (const q of 'uvwxyz') await folders.loadTable('Bau', { ...DEFAULT_TABLE_QUERY, q })
    expect(
      Object.values(folders.tables)
        .map(({ query }) => query.q)
        .join(''),
    ).toBe('uvwxyz')
  })

  it('starts over without a message when the cursor has run out', async () => {
    const table = await loadBau('old')
    // The first answer refuses the cursor, the second serves a fresh first page. The caller's
    // table object is checked afterwards, so it must be refilled in place and not replaced.
    vi.mocked(ablageApi.folders.table)
      .mockRejectedValueOnce(refusal(400, 'bad_cursor'))
      .mockResolvedValueOnce(tablePage('Bau', { c: 'Bau' }))
    await folders.loadMoreTable('Bau', DEFAULT_TABLE_QUERY)
    await flushPromises()
    expect(table).toMatchObject({ items: [{ document: { id: 'c' } }], moreError: null, error: null })
  })

  it('keeps its length when it is loaded anew', async () => {
    const table = await loadBau()
    // Stands for a table that was scrolled far down. Loading it anew asks for all 120 rows from
    // the start in one page, so the list doesn't shrink under the reader.
    table.items = Array.from({ length: 120 }, (_, at) => ({ ...table.items[0]!, folderId: `${at}` }))
    await folders.loadTable('Bau', DEFAULT_TABLE_QUERY, { force: true })
    expect(vi.mocked(ablageApi.folders.table).mock.lastCall?.[1]).toMatchObject({ cursor: null, limit: 120 })
  })

  it('moves no row and takes none away while somebody fills in cells, and catches up afterwards', async () => {
    const rowIds = async (table: ReturnType<typeof loadBau>) =>
      (await table).items.map(({ document }) => document.id)
    await loadBau()
    const answer = vi.mocked(ablageApi.folders.table)
    // From now on the server has c in place of a, and b has moved from Hofer to Bau.
    answer.mockImplementation((id) => Promise.resolve(tablePage(id, { c: 'Bau', b: 'Bau' })))

    folders.keepRows(true)
    folders.invalidateTables()
    expect(await rowIds(folders.loadTable('Bau'))).toEqual(['a', 'b'])
    // Keeping the rows fixes which ones there are and their order, not their contents: b already
    // shows its new folder.
    expect(folders.tableFor('Bau')!.items[1]!.folderId).toBe('Bau')

    folders.keepRows(false)
    await flushPromises()
    expect(await rowIds(folders.loadTable('Bau'))).toEqual(['c', 'b'])
    // One request by loadBau, one while the rows were kept, and one to catch up.
    expect(answer).toHaveBeenCalledTimes(3)
  })

  it('asks anew for rows that were on their way while a cell was saved', async () => {
    await loadBau()
    // The page was asked for before the change to document a was noted, so its row may be out of
    // date. It must be dropped in favour of a second answer, in which a lies in Bau.
    vi.mocked(ablageApi.folders.table).mockImplementationOnce(async (id) => {
      await new Promise((resolve) => setTimeout(resolve, 2))
      noteChange('/api/documents/a/fields')
      return tablePage(id, { a: 'former' })
    })
    const table = await folders.loadTable('Bau', DEFAULT_TABLE_QUERY, { force: true })
    expect(table.items[0]!.folderId).toBe('Bau')
  })

  it('follows what the device learns of a document elsewhere', async () => {
    const table = await loadBau()
    // The row takes over the new status at once, and loadedAt falls to 0, because a changed
    // document may no longer fit the table's query.
    useDocumentsStore().applyDetail(documentDetail('a', { status: 'needs_review' }))
    expect([table.items[0]?.document.status, table.loadedAt]).toEqual(['needs_review', 0])
  })

  it('shows a typed value at once, and the former one again when it is refused', async () => {
    const [row] = (await loadBau()).items
    vi.spyOn(ablageApi.documents, 'fields').mockRejectedValue(refusal(500))
    // Not awaited, so that the next line sees the row while the request is still under way.
    const saving = folders.saveField('a', fieldColumn(folderField('note')), 'neu')
    expect(row?.values.note?.text).toBe('neu')
    await expect(saving).rejects.toThrow()
    expect(row?.values.note?.text).toBe('alt')
  })

  it('takes a value back to what a colleague had written there, and only while it stands there', async () => {
    await loadBau()
    const stored = vi.mocked(ablageApi.documents.ablage)
    // The server already holds a newer text than the row's 'alt'. The value to go back to must
    // come from here, or an undo would wipe out the colleague's entry.
    stored.mockResolvedValueOnce({ values: { note: { value: 'von Leyla' } } } as never)
    const note = { ...userFieldValue('text', 'neu'), value: 'neu' }
    const write = vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: { note } })
    const column = fieldColumn(folderField('note'))
    const { previous, saved } = await folders.saveField('a', column, 'neu ')
    // taken is what the first save left behind. Taking back is allowed only while the server still
    // holds exactly that.
    const takeBack = () => folders.saveField('a', column, previous, { taken: saved })

    stored.mockResolvedValue({ values: { note: { value: 'von Jonas' } } } as never)
    await expect(takeBack()).rejects.toThrow('inzwischen')
    // Still one call, the first save: the refused undo sent nothing.
    expect(write).toHaveBeenCalledOnce()
    stored.mockResolvedValue({ values: { note } } as never)
    await takeBack()
    expect(write).toHaveBeenLastCalledWith('a', { note: 'von Leyla' })
    // The server holds the former value already, so the undo succeeds instead of reporting a
    // conflict.
    stored.mockResolvedValue({ values: { note: { value: 'von Leyla' } } } as never)
    await takeBack() // once more, when the answer got lost
  })

  it('gives a document back to the one of two projects with the same name that it came from', async () => {
    const [row] = (await loadBau()).items
    // Both are called Weidner, so the name alone can't tell where the document came from; previous
    // must carry the number, too.
    const projects = ['204/26', '310/26'].map((number) => ({ id: number, name: 'Weidner', number }))
    useCasesStore().$patch({ list: projects as CaseRecord[] })
    row!.document.case = { ...projects[0]!, kind: 'project' }
    vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
    const column = allColumns(null).find(isCaseColumn)!
    const { previous } = await folders.saveField('a', column, 'Weidner · 310/26')
    expect(previous).toBe('Weidner · 204/26')
  })

  it('takes a document out again that was in no project, though its paper named one', async () => {
    const [row] = (await loadBau()).items
    // The field has a value read from the paper, but the document belongs to no project. The undo
    // must go by the document, hence null and not 'Küche Lehmann'.
    const named = { value: 'Küche Lehmann', text: 'Küche Lehmann' } as FieldValue
    row!.values.project = named
    vi.mocked(ablageApi.documents.ablage).mockResolvedValue({ values: { project: named } } as never)
    vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
    const column = fieldColumn({ ...folderField('project'), type: 'link', sourceKey: '@case|project' })
    expect((await folders.saveField('a', column, 'Küche Lehmann')).previous).toBeNull()
  })

  it('shows a corrected sum also where the document itself tells of it, as on its tile', async () => {
    const [row] = (await loadBau()).items
    vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
    vi.mocked(api.documents.get).mockResolvedValue(documentDetail('a', { amountGross: 589.49 }))
    await folders.saveField('a', fieldColumn({ ...folderField('total'), type: 'money' }), 589.49)
    // Waits, because the document is fetched apart from the save and may arrive after saveField
    // has resolved.
    await vi.waitFor(() => expect(row?.document.amountGross).toBe(589.49))
  })

  it('sends a value at once when the page goes out of view, where it may be closed', async () => {
    await loadBau()
    // The question for the stored value hangs until its signal aborts. The write can follow within
    // the 500 ms below only if the change of visibility cuts that question short.
    vi.mocked(ablageApi.documents.ablage).mockImplementationOnce(
      (_id, signal) =>
        new Promise((_answer, fail) =>
          signal!.addEventListener('abort', () => fail(new ApiError(0, 'aborted', 'Abgebrochen.'))),
        ),
    )
    const write = vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
    void folders.saveField('a', fieldColumn(folderField('note')), 'neu')
    await flushPromises()
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.waitFor(() => expect(write).toHaveBeenCalledWith('a', { note: 'neu' }), 500)
  })

  it("knows a document as paid once the folder's own column says so, and counts anew", async () => {
    const [row] = (await loadBau()).items
    // mockClear drops the call made by beforeEach, so the count at the end covers only what the
    // save caused.
    const tree = vi.mocked(ablageApi.folders.tree).mockClear()
    vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
    await folders.saveField('a', PAID, true)
    expect(row?.document.tags).toEqual(['bezahlt'])
    expect(tree).toHaveBeenCalledOnce()
  })

  // seen is what the user had on screen, here unpaid. wasSeen is true only if the server still
  // held the same before the save; true on the server against false on screen gives false.
  it.each([
    ['a colleague has marked as paid meanwhile', true, false],
    ['nobody has', false, true],
  ])('tells of a bill that %s', async (_case, value, wasSeen) => {
    await loadBau()
    const values = { [PAID.key]: { value, text: '' } }
    vi.spyOn(ablageApi.documents, 'ablage').mockResolvedValue({ values } as never)
    vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
    expect(await folders.saveField('a', PAID, true, { seen: false })).toMatchObject({ wasSeen })
  })

  it('has what is on the screen looked at again when a reminder is paid, and with it its bill', async () => {
    const look = vi.fn()
    // Gives onOvertaken a scope to live in, as a component would; stopping it at the end removes
    // the listener.
    const screen = effectScope()
    screen.run(() => onOvertaken(look))
    const [row] = (await loadBau()).items
    // The document type makes the difference: a paid reminder also settles a bill, which is
    // another document that the screen may show.
    row!.document.docType = 'mahnung'
    vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
    await folders.saveField('a', PAID, true)
    await vi.waitFor(() => expect(look).toHaveBeenCalledOnce())
    screen.stop()
  })
})

describe('many documents at once', () => {
  // Bau's table includes its subfolders. Fotos lies below Hofer in Bau, so both rows stay and the
  // total remains 5; Verträge lies outside, so both leave and 5 becomes 3.
  it.each([
    ['Fotos', 2, 5],
    ['Verträge', 0, 3],
  ])('moved to %s, they leave %i rows in the table of Bau', async (target, rows, total) => {
    const table = await loadBau()
    spyOnMoves()
    await folders.moveDocuments(target, ['a', 'b'])
    expect([table.items.length, table.total]).toEqual([rows, total])
  })

  it.each([
    ['moved', () => folders.moveDocuments('Hofer', ['a'])],
    ['filed anew', () => folders.organize('a')],
  ])('shows the project that a document belongs to once it is %s', async (_way, place) => {
    const project = { id: 'hofer', name: 'Hofer', number: null, kind: 'project' as const }
    const documents = useDocumentsStore()
    // The store first knows the document without a project. Only a new request after the move can
    // bring the one from the mocked answer below.
    documents.applyDetail(documentDetail('a'))
    vi.mocked(api.documents.get).mockResolvedValue(documentDetail('a', { case: project }))
    vi.spyOn(ablageApi.documents, 'organize').mockResolvedValue({ folder: null } as never)
    spyOnMoves()
    await place()
    await flushPromises()
    expect(documents.details.a?.case).toEqual(project)
  })

  it('sends each back to where it came from, also where a colleague had just put it, or none of them', async () => {
    await loadBau()
    const move = spyOnMoves()
    const ask = vi.mocked(ablageApi.documents.ablage)
    // Each question where a document lies fails with 404 here, so there is no place to go back to
    // and previous stays empty.
    expect((await folders.moveDocuments('Verträge', ['a', 'listed'])).previous).toEqual({})

    await loadBau()
    // For b the question times out, and its former folder has to come from the row in Bau's table,
    // which says Hofer. The others lie in Fotos, also a, whose row still says Bau.
    ask.mockImplementation((id) =>
      id === 'b'
        ? Promise.reject(refusal(0, 'timeout'))
        : Promise.resolve({ folder: folder('Fotos') } as never),
    )
    // 'listed' is in no loaded table, and a is named twice but sent once.
    const { previous, overtaken } = await folders.moveDocuments('Verträge', ['a', 'b', 'listed', 'a'])
    expect(overtaken).toEqual(['Fotos'])
    ask.mockImplementation((id) =>
      // The answer to a first try to take b back got lost.
      Promise.resolve({
        folder: folder(id === 'taken on' ? 'Fotos' : id === 'b' ? 'Hofer' : 'Verträge'),
      } as never),
    )
    // 'taken on' lies in Fotos, neither where the move had put it nor where it came from, so it
    // stays and is reported. b is already back in Hofer and counts as taken back. A null origin
    // stands for the inbox.
    const stayed = await folders.undoMove({ ...previous, 'taken on': 'Bau', unfiled: null }, 'Verträge')

    expect(stayed).toMatchObject([{ id: 'taken on' }])
    // The first call was the move to Verträge before the second loadBau. Documents with the same
    // origin go back in one request, so a and 'listed' share theirs.
    expect(move.mock.calls.slice(1)).toEqual([
      ['Verträge', ['a', 'b', 'listed']],
      ['Fotos', ['a', 'listed']],
      ['Hofer', ['b']],
      ['Eingang', ['unfiled']],
    ])
  })

  it('offers no way back to those that had moved when the first answer got lost', async () => {
    await loadBau()
    spyOnMoves()
    // a already lies in the target, so its former place can't be known any more and it is left out
    // of previous. b still lies in Fotos and can go back there.
    vi.mocked(ablageApi.documents.ablage).mockImplementation((id) =>
      Promise.resolve({ folder: folder(id === 'a' ? 'Verträge' : 'Fotos') } as never),
    )
    expect((await folders.moveDocuments('Verträge', ['a', 'b'])).previous).toEqual({ b: 'Fotos' })
  })

  it('counts those that had all moved when the first answer got lost', async () => {
    // The server reports 0 moved because the first try had done the work. The count comes from the
    // ids instead: 3 asked for less 1 skipped makes 2.
    const answer = { folder: folder('Verträge'), moved: 0, skipped: [{ id: 'c', reason: 'Gesperrt.' }] }
    vi.spyOn(ablageApi.folders, 'moveDocuments').mockResolvedValue(answer)
    expect((await folders.moveDocuments('Verträge', ['a', 'b', 'c'])).response.moved).toBe(2)
  })

  it('marks as paid what the server takes, a lost answer or not, and counts the rest', async () => {
    const table = await loadBau()
    // The rejection set for one call is used first, although it is chained last. So the first
    // write for a breaks off and is tried again, while the 409 for b is a real refusal and ends
    // among the skipped.
    vi.spyOn(ablageApi.documents, 'fields')
      .mockImplementation((id) =>
        id === 'a' ? Promise.resolve({ values: {} }) : Promise.reject(refusal(409)),
      )
      .mockRejectedValueOnce(refusal(0, 'network'))
    const result = await folders.setPaidMany(['a', 'b'].map((id) => ({ id, paid: true, was: false })))

    expect(result).toEqual({
      changed: 1,
      skipped: [{ id: 'b', reason: 'Das geht nicht.' }],
      previous: { a: false },
    })
    expect(table.items.map(({ document }) => document.tags)).toEqual([['bezahlt'], []])
  })
})

it('takes back only what it changed itself, where a colleague was faster than the list', async () => {
  await loadBau()
  vi.spyOn(ablageApi.documents, 'fields').mockResolvedValue({ values: {} })
  // a is paid on the server already, though the list said was: false. Both count as changed, but
  // only b goes into previous, since an undo for a would reverse somebody else's work.
  vi.spyOn(api.documents, 'get').mockImplementation((id) =>
    Promise.resolve(documentDetail(id, { tags: id === 'a' ? ['bezahlt'] : [] })),
  )
  const { changed, previous } = await folders.setPaidMany(
    ['a', 'b'].map((id) => ({ id, paid: true, was: false })),
  )
  expect([changed, previous]).toEqual([2, { b: false }])
})

it('calls a paper paid whose answers all got lost, once it says so itself', async () => {
  await loadBau()
  vi.spyOn(ablageApi.documents, 'fields').mockRejectedValue(refusal(0, 'network'))
  // The first reading says unpaid, later ones say paid. As every write lost its answer, only the
  // document itself can show that one of them arrived.
  vi.spyOn(api.documents, 'get')
    .mockResolvedValue(documentDetail('a', { tags: ['bezahlt'] }))
    .mockResolvedValueOnce(documentDetail('a', { tags: [] }))
  const result = await folders.setPaidMany([{ id: 'a', paid: true, was: false }])
  expect(result).toEqual({ changed: 1, skipped: [], previous: { a: false } })
})

describe('uploads', () => {
  const files = (count: number) =>
    Array.from({ length: count }, (_, number) => new File(['x'], `${number}.pdf`))
  const taken = { document: { id: 'new', docType: 'sonstiges', mime: 'application/pdf' } }
  // void makes the hook return nothing. Vitest runs a function returned from beforeEach as its
  // clean-up, and a spy is a function.
  beforeEach(() => void vi.spyOn(ablageApi.folders, 'get').mockImplementation(async (id) => folder(id)))

  it('sends all files into the folder, and shows a refused one also where the list has no room', async () => {
    // Only the first file is refused, so 34 of the 35 are moved into the folder. uploadedTick
    // rises once for the whole batch, not for each file.
    vi.spyOn(api.documents, 'upload').mockRejectedValueOnce(refusal(413)).mockResolvedValue(taken)
    const move = spyOnMoves()
    await folders.upload(files(35), { folder: folders.node('Bau') })

    expect([move.mock.calls.length, folders.uploadedTick]).toEqual([34, 1])
    // The entries 1.pdf to 4.pdf have made room for newer ones. The refused 0.pdf is older than
    // they are but stays, because the user still has to see it.
    expect(folders.uploads.slice(0, 2)).toMatchObject([
      { fileName: '0.pdf', status: 'error', error: 'Das geht nicht.' },
      { fileName: '5.pdf', status: 'done' },
    ])
  })

  it.each([
    ['photos just taken', 'camera', false],
    ['files in an app whose window closes without asking', 'upload', true],
  ] as const)('has %s on the device before the first is sent', async (_which, source, isAppShell) => {
    shell.isAppShell = isAppShell
    const offline = useOfflineStore()
    const enqueue = vi.spyOn(offline, 'enqueue').mockResolvedValueOnce('a').mockResolvedValueOnce('b')
    // A promise that never settles stops the upload at the first send, so the test can look at
    // what has happened up to then. For the same reason upload isn't awaited.
    const { promise: noAnswer } = lateAnswer<never>()
    const send = vi.spyOn(offline, 'uploadQueued').mockReturnValue(noAnswer)
    const straight = vi.spyOn(api.documents, 'upload').mockReturnValue(noAnswer)
    void folders.upload(files(2), { folder: folders.node('Bau'), source })
    await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
    const fields = { folderId: 'Bau', source }
    // Both files are queued although only one send has begun: a closed window must not lose the
    // second while the first is on its way.
    expect(enqueue.mock.calls).toMatchObject([[{ fields }], [{ fields }]])
    expect(straight).not.toHaveBeenCalled()
  })

  it('shows each photo as it is, also when many others were sent since', async () => {
    const offline = useOfflineStore()
    // Uses the file name as the id in the queue, so that the sending mock below can tell the two
    // photos apart.
    vi.spyOn(offline, 'enqueue').mockImplementation(async ({ fileName }) => fileName!)
    vi.spyOn(offline, 'uploadQueued').mockImplementation(async (clientId, options) => {
      options!.onProgress!(0.5)
      // While the second photo is half sent, the first must already be done. Its response is about
      // to drop out of lastUploaded, so the list can't rely on finding it there later.
      if (clientId === '1.pdf') expect(folders.uploads).toMatchObject([{ status: 'done' }, { progress: 0.5 }])
      const response = { ...taken, clientId }
      offline.lastUploaded = [response] // the queue remembers only the last ones
      await nextTick()
      return { kind: 'uploaded', clientId, response }
    })
    await folders.upload(files(2), { folder: folders.node('Bau'), source: 'camera' })
    expect(folders.uploads).toMatchObject([{ status: 'done' }, { status: 'done' }])
  })

  it('keeps a file on the device when its connection breaks, under the id that it was sent with', async () => {
    const upload = vi
      .spyOn(api.documents, 'upload')
      .mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
    const enqueue = vi.spyOn(useOfflineStore(), 'enqueue').mockResolvedValue('kept')
    const [item] = await folders.upload(files(1), { folder: folders.node('Bau') })

    expect(item).toMatchObject({ status: 'queued', error: null })
    // The queued copy must carry the clientId of the broken request, or the two attempts would
    // count as different files.
    expect(enqueue.mock.lastCall?.[0]).toMatchObject({
      clientId: upload.mock.lastCall?.[1]?.clientId,
      fields: { folderId: 'Bau' },
    })
  })

  it('keeps a file whose folder a colleague has deleted, and says where it lies after the user’s word', async () => {
    const offline = useOfflineStore()
    vi.spyOn(ablageApi.folders, 'get').mockRejectedValue(refusal(404))
    const upload = vi.spyOn(api.documents, 'upload')
    const enqueue = vi.spyOn(offline, 'enqueue').mockResolvedValue('kept')
    const [item] = await folders.upload(files(1), { folder: folders.node('Bau') })
    // The folder is looked up before sending, and its 404 keeps the file from going out at all.
    expect([upload.mock.calls, item!.status]).toEqual([[], 'queued'])

    const { clientId } = enqueue.mock.lastCall![0]
    // isPlaceGone turns the waiting entry into an error that the user has to answer. Until then
    // the target remains Bau.
    const waiting = { clientId, isPlaceGone: true, lastError: 'Den Ordner gibt es nicht mehr.' }
    offline.items = [waiting as CaptureSummary]
    await nextTick()
    expect(item).toMatchObject({ status: 'error', error: waiting.lastError, target: 'Bau' })
    // After the user's word the file arrives without its folder, so the target changes to the
    // inbox.
    offline.lastUploaded = [{ ...taken, clientId }]
    await nextTick()
    expect(item).toMatchObject({ status: 'done', target: 'Eingang' })
  })

  it('leaves a refused photo in its folder when it is sent again', async () => {
    const offline = useOfflineStore()
    vi.spyOn(offline, 'enqueue').mockResolvedValue('photo')
    vi.spyOn(offline, 'uploadQueued').mockRejectedValue(refusal(413))
    const [item] = await folders.upload(files(1), { folder: folders.node('Bau'), source: 'camera' })
    expect(item).toMatchObject({ status: 'error', target: 'Bau' })
    // This photo failed for its size, not for its folder: no queue entry says isPlaceGone. When it
    // arrives later, Bau is still the right target.
    offline.lastUploaded = [{ ...taken, clientId: 'photo' }]
    await nextTick()
    expect(item).toMatchObject({ status: 'done', target: 'Bau' })
  })

  it('says where a file lies whose folder is deleted while it is sent', async () => {
    vi.spyOn(api.documents, 'upload').mockResolvedValue(taken)
    vi.spyOn(ablageApi.folders, 'moveDocuments').mockRejectedValue(refusal(404))
    const [item] = await folders.upload(files(1), { folder: folders.node('Bau') })
    // The upload worked and only the move failed, so the message first says where the file lies
    // now and then why.
    expect(item).toMatchObject({ status: 'error', error: 'Liegt im Eingang. Das geht nicht.' })
  })

  // A duplicate is left where it lies. The target names its project if it has one, and otherwise
  // only says that nothing was moved.
  it.each([
    ['liegt in „Küche Hofer“', { id: 'hofer', name: 'Küche Hofer', number: null, kind: 'project' as const }],
    ['nicht verschoben', null],
  ])('says of a file that the firm had: %s', async (target, project) => {
    const document = { ...taken.document, case: project }
    vi.spyOn(api.documents, 'upload').mockResolvedValue({ document, duplicate: true })
    const move = spyOnMoves()
    const [item] = await folders.upload(files(1), { folder: folders.node('Bau') })
    expect(item).toMatchObject({ status: 'duplicate', target })
    expect(move).not.toHaveBeenCalled()
  })

  it('knows without network the zones that it had when the app was last open', async () => {
    // Zones are remembered for a signed-in user, so a session must exist before the first load.
    await useAuthStore().setSession(sessionOf('anna'))
    const list = vi.spyOn(ablageApi.dropzones, 'list').mockResolvedValue([filingZone('Bau', { today: 3 })])
    await folders.loadZones()
    await flushPromises()
    folders.reset()
    list.mockRejectedValue(refusal(0, 'network'))
    await folders.loadZones()
    await flushPromises()
    // The zones come back from the device after reset, but today is 0 and not 3: a remembered
    // count may belong to another day.
    expect(folders.zones).toMatchObject([{ id: 'Bau', today: 0 }])
  })

  it("goes through the folder's zone, where it has one", async () => {
    folders.zones = [filingZone('Baustelle', { folderId: 'Bau' })]
    const throughZone = vi.spyOn(ablageApi.dropzones, 'upload').mockResolvedValue(taken)
    await folders.upload(files(1), { folder: folders.node('Bau') })
    expect(throughZone.mock.lastCall?.[0]).toBe('Baustelle')
  })

  it("leaves out a zone that gives its papers more than the folder's name says", () => {
    // The preset would give every paper the cost kind 'Labor', which nobody who drops a file on
    // Bau has asked for. A second zone without presets is taken instead.
    const laboratory = filingZone('Laborrechnungen', { folderId: 'Bau', presets: { cost_kind: 'Labor' } })
    folders.zones = [laboratory]
    expect(folders.zoneForFolder('Bau')).toBeNull()
    folders.zones = [laboratory, filingZone('Rechnungen', { folderId: 'Bau' })]
    expect(folders.zoneForFolder('Bau')?.id).toBe('Rechnungen')
  })

  it("takes a project's zone for folders of that project alone", () => {
    // Fotos lies below Hofer and so within the project, while Bau lies above it. Both zones name
    // the project, but only the one for Fotos may be used.
    folders.node('Hofer')!.caseId = 'hofer'
    folders.zones = ['Bau', 'Fotos'].map((folderId) => filingZone(folderId, { folderId, caseId: 'hofer' }))
    expect([folders.zoneForFolder('Bau'), folders.zoneForFolder('Fotos')?.id]).toEqual([null, 'Fotos'])
  })

  it('tells which files the device keeps, and when they have arrived after all', async () => {
    const offline = useOfflineStore()
    offline.online = false
    // The first file can't be stored and shows its error; that must not stop the second, which
    // waits on the device.
    vi.spyOn(offline, 'enqueue')
      .mockRejectedValueOnce(new Error('Die Datei ist zu groß.'))
      .mockResolvedValueOnce('kept')
    vi.spyOn(offline, 'uploadQueued').mockResolvedValue({
      kind: 'queued',
      clientId: 'kept',
      reason: 'offline',
    })
    await folders.upload(files(2), { folder: folders.node('Bau') })

    expect(folders.uploads).toMatchObject([
      { status: 'error', error: 'Die Datei ist zu groß.' },
      { status: 'queued' },
    ])

    // The entry is found by its clientId, and only the waiting one changes; the failed file keeps
    // its error.
    offline.lastUploaded = [{ ...taken, clientId: 'kept' }]
    await flushPromises()
    expect(folders.uploads).toMatchObject([
      { status: 'error' },
      { status: 'done', documentId: taken.document.id },
    ])
  })

  it("sends nothing more in the next user's name, and keeps what it had not sent for its owner", async () => {
    const owner = { userId: 'miriam', tenantId: 'kessler' }
    setSessionOwner(owner)
    const enqueue = vi.spyOn(useOfflineStore(), 'enqueue').mockResolvedValue('kept')
    const late = lateAnswer<typeof taken>()
    const upload = vi.spyOn(api.documents, 'upload').mockReturnValue(late.promise)
    const move = spyOnMoves()
    const uploading = folders.upload(files(3), { folder: folders.node('Bau') })
    await flushPromises()
    // The session changes while 0.pdf is on its way and the other two are still waiting.
    beginNextSession()
    late.give(taken)
    await uploading

    expect([upload.mock.calls.length, move.mock.calls.length, folders.uploads, folders.tree]).toEqual([
      1,
      0,
      [],
      null,
    ])
    // 0.pdf is missing because it had been sent. The rest is queued under the owner from the start
    // of the upload, not under whoever signs in next.
    expect(enqueue.mock.calls.map(([kept]) => [kept.fileName, kept.owner])).toEqual([
      ['1.pdf', owner],
      ['2.pdf', owner],
    ])
  })
})
