/*
 * Runs live tables through an editor: one is inserted from a folder, those in a document are
 * refreshed, and the questions and messages that come with it are checked. Most tests pass a fetch
 * function straight to the functions of `liveTable`, while those that go through `useLiveTables`
 * replace the call of `chatApi`. Each table given as HTML starts with the text "alt", so a block
 * that still reads so was not replaced.
 */
import type { FolderRights, FolderTablePage } from '@vandrel/shared/wire/folders'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { useConfirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { blockTexts, editorWith } from '@/testing/richText'
import { useLiveTables } from '../useLiveTables'
import { editorExtensions } from './extensions'
import { insertLiveFolderTable, refreshLiveFolderTables } from './liveTable'

const open = (html: string) => editorWith(editorExtensions(), html)
const liveTable = (folderId: string) => `<table data-live-folder="${folderId}"><tr><td>alt</td></tr></table>`
const colleaguesTable = liveTable('eins').replace('<table', '<table data-live-by="leyla"')

/**
 * `documents` sets both the total and the number of items. Titles are empty, so the day of
 * creation stands in for them, and only column "a" has a value.
 */
function folderOf(documents: number, columnKeys: string[] = []) {
  return {
    folder: { id: 'bau' },
    total: documents,
    columns: columnKeys.map((key) => ({ key, label: key.toUpperCase() })),
    items: Array.from({ length: documents }, () => ({
      document: { title: '', createdAt: '2026-01-09T12:00:00Z' },
      values: { a: { text: 'Eiche' } },
    })),
  } as unknown as FolderTablePage
}

/**
 * "weg" counts as a folder that is gone. "fern" fails with status 0, which is neither 403 nor 404
 * and so is passed on as `trouble`. Any other id gives an empty folder.
 */
async function fetchUnlessGone(folderId: string) {
  if (folderId === 'weg') throw new ApiError(404, 'not_found', 'Den Ordner gibt es nicht.')
  if (folderId === 'fern') throw new ApiError(0, 'network', 'Keine Verbindung.')
  return folderOf(0)
}

/**
 * The header cell and the only row of an empty folder, whose texts run together without a blank.
 */
const REFRESHED = 'DokumentNoch keine Dokumente in diesem Ordner.'

// The 52 rows are the header, 50 documents and the closing line, which counts 80 - 50 = 30 more.
// "title" is dropped from the columns before the first six are taken, so "a" to "f" remain.
it('lists at most 50 documents with six columns besides the title, and says how many more there are', async () => {
  const editor = open('')
  await insertLiveFolderTable(editor, 'bau', async () => folderOf(80, ['title', ...'abcdefgh']))
  const table = editor.state.doc.firstChild!
  const rows = table.children.map((row) => row.children.map((cell) => cell.textContent))
  expect([table.attrs.liveFolder, rows.length]).toEqual(['bau', 52])
  expect(rows.slice(0, 2)).toEqual([
    ['Dokument', ...'ABCDEF'],
    ['09.01.2026', 'Eiche', '', '', '', '', ''],
  ])
  expect(rows.at(-1)![0]).toBe('… und 30 weitere Dokumente')
})

it('goes on below the table, also where a heading follows: what stands in it goes with the next refresh', async () => {
  const editor = open('<p></p><h2>Nächste Schritte</h2>')
  editor.commands.setTextSelection(1)
  await insertLiveFolderTable(editor, 'bau', async () => folderOf(0))
  editor.commands.insertContent('Alles angemahnt')
  expect(blockTexts(editor)).toEqual([REFRESHED, 'Alles angemahnt', 'Nächste Schritte'])
})

// Both replacements travel in one transaction, so a single undo brings both old tables back.
it('refreshes what it can in one step', async () => {
  const editor = open(['eins', 'weg', 'zwei'].map(liveTable).join(''))
  expect(await refreshLiveFolderTables(editor, fetchUnlessGone)).toEqual({ updated: 2, failed: 1 })
  expect(blockTexts(editor)).toEqual([REFRESHED, 'alt', REFRESHED])
  editor.commands.undo()
  expect(blockTexts(editor)).toEqual(['alt', 'alt', 'alt'])
})

// The second run builds a table that differs at most in `liveAt`, which the comparison leaves out;
// otherwise every opening would change the document.
it('changes nothing by itself while the folder holds the same', async () => {
  const editor = open(liveTable('eins'))
  const refresh = async () => (await refreshLiveFolderTables(editor, fetchUnlessGone, false)).updated
  expect([await refresh(), await refresh()]).toEqual([1, 0])
})

// A table without `liveBy` is refreshed even unasked. When asked, the colleague's table is
// refilled too, but keeps its `liveBy`.
it('leaves a colleague’s table alone until it is asked to refresh it', async () => {
  const editor = open(colleaguesTable + liveTable('zwei'))
  expect(await refreshLiveFolderTables(editor, fetchUnlessGone, false)).toEqual({ updated: 1, failed: 0 })
  expect(blockTexts(editor)).toEqual(['alt', REFRESHED])
  expect((await refreshLiveFolderTables(editor, fetchUnlessGone)).updated).toBe(2)
  expect(editor.state.doc.firstChild!.attrs.liveBy).toBe('leyla')
})

// `asked` counts the questions per editor. Two editors are used, one for inserting and one for
// refreshing, hence twice that number is expected.
it.each([
  ['company', true, 0],
  ['admins', true, 1],
  ['admins', false, 1],
] as const)(
  'asks before it shows everybody papers that %s may see: %s',
  async (effective, isWanted, asked) => {
    setActivePinia(createPinia())
    const table = folderOf(1)
    // The paper lies in another folder than the one listed. "bau" itself is always open to the
    // company, so only the rule of "personal" differs between the cases.
    table.items[0]!.folderId = 'personal'
    vi.spyOn(chatApi, 'folderTable').mockResolvedValue(table)
    vi.spyOn(folderRightsApi, 'folder').mockImplementation(async (folderId) => {
      const rule = folderId === 'personal' ? effective : 'company'
      return { effective: rule, from: { folderId, name: 'Personal' } } as FolderRights
    })
    const ask = vi.spyOn(useConfirm(), 'confirm').mockClear().mockResolvedValue(isWanted)
    const [empty, colleagues] = [open(''), open(colleaguesTable)]
    await useLiveTables(empty, true).pickFolder('bau')
    await useLiveTables(colleagues, true).refresh(false) // who refreshes it may see more than who put it there
    expect(ask).toHaveBeenCalledTimes(2 * asked)
    for (const editor of [empty, colleagues]) expect(editor.getText().includes('09.01.2026')).toBe(isWanted)
  },
)

// The first table names nobody, so it counts as someone else's and falls under the refusal of
// `mayBeShown`; the one of "ich" does not.
it('refreshes the user’s own tables also beside an older one whose papers not all may see', async () => {
  const editor = open(liveTable('eins') + liveTable('zwei').replace('<table', '<table data-live-by="ich"'))
  setSessionOwner({ userId: 'ich', tenantId: null })
  expect(await refreshLiveFolderTables(editor, fetchUnlessGone, false, async () => false)).toMatchObject({
    updated: 1,
  })
  expect(blockTexts(editor)).toEqual(['alt', REFRESHED])
})

it('replaces nothing where a table was deleted meanwhile', async () => {
  const editor = open(liveTable('eins') + liveTable('zwei'))
  // Not awaited yet: the positions are already collected when the content is swapped. Afterwards a
  // paragraph stands at the first position and the second lies past the end, so both are skipped,
  // and neither counts as failed.
  const refreshed = refreshLiveFolderTables(editor, fetchUnlessGone)
  editor.commands.setContent('<p>a</p>')
  expect(await refreshed).toEqual({ updated: 0, failed: 0 })
  expect(blockTexts(editor)).toEqual(['a'])
})

// A folder that is gone is only counted in the message, while a network error is reported in place
// of the success, although the other table was fetched.
it.each([
  [['eins', 'weg'], true, ['Live-Tabelle aktualisiert. 1 Ordner gibt es nicht mehr.']],
  [['eins', 'zwei'], true, ['2 Live-Tabellen aktualisiert.']],
  [['eins', 'fern'], true, ['Keine Verbindung.']],
  [[], true, ['In diesem Dokument gibt es keine Live-Tabelle.']],
  [['eins'], false, []],
])('reports a refresh of %j, editable: %s', async (folderIds, editable, texts) => {
  setActivePinia(createPinia())
  vi.spyOn(chatApi, 'folderTable').mockImplementation(fetchUnlessGone)
  const said: unknown[] = []
  // All tones write to one list, so a second message of any tone would fail the test.
  for (const tone of ['info', 'success', 'error'] as const) {
    vi.spyOn(useToast(), tone).mockImplementation((text) => said.push(text))
  }
  await useLiveTables(open(folderIds.map(liveTable).join('')), editable).refresh(false)
  expect(said).toEqual(texts)
})
