import { Extension, type Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { formatIsoDate, localDayOf, makeNode, makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import type { FolderTablePage } from '@vandrel/shared/wire/folders'
import { isApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { reportUnless } from '@/platform/failures'
import { counted } from '@/platform/format'
import { moveBehindTable } from '../tools/commandSteps'
import { isLockedAt } from './blockLock'
import { makeRoom } from './wholeBlocks'

const MOST_DOCUMENTS = 50
const MOST_COLUMNS = 6

type FetchTable = (folderId: string) => Promise<FolderTablePage>

const dataAttribute = (name: string, htmlName: string) => ({
  default: null,
  parseHTML: (element: HTMLElement) => element.getAttribute(htmlName),
  renderHTML: (attrs: Record<string, unknown>) => (attrs[name] ? { [htmlName]: attrs[name] } : null),
})

/** A live table is an ordinary one that remembers which folder of the archive filled it, when, and who put it there. */
export const liveTableAttrs = Extension.create({
  name: 'liveTableAttrs',
  addGlobalAttributes: () => [
    {
      types: ['table'],
      attributes: {
        liveFolder: dataAttribute('liveFolder', 'data-live-folder'),
        liveAt: dataAttribute('liveAt', 'data-live-at'),
        liveBy: dataAttribute('liveBy', 'data-live-by'),
      },
    },
  ],
})

export const fetchFolderTable: FetchTable = (folderId) => chatApi.folderTable(folderId, MOST_DOCUMENTS)

function rowOf(cellType: 'tableHeader' | 'tableCell', texts: string[]): RichTextNode {
  return makeNode(
    'tableRow',
    texts.map((text) => makeNode(cellType, [text ? paragraph(makeText(text)) : paragraph()])),
  )
}

const dayOf = (time: string | undefined) => (time ? formatIsoDate(localDayOf(time)) : '')

function liveTableOf(folderId: string, table: FolderTablePage, liveBy: string | null): RichTextNode {
  const columns = table.columns.filter(({ key }) => key !== 'title').slice(0, MOST_COLUMNS)
  const rows = table.items
    .slice(0, MOST_DOCUMENTS)
    .map(({ document, values }) => [
      document.title || dayOf(document.createdAt),
      ...columns.map(({ key }) => values[key]?.text ?? ''),
    ])
  const more = table.total - rows.length
  const say = (text: string) => rows.push([text, ...columns.map(() => '')])
  if (rows.length === 0) say('Noch keine Dokumente in diesem Ordner.')
  // Whoever reads the printed list must not take it for the whole folder.
  else if (more > 0)
    say(
      `… und ${table.totalCapped ? 'mindestens ' : ''}${counted(more, 'weiteres Dokument', 'weitere Dokumente')}`,
    )

  return makeNode(
    'table',
    [
      rowOf('tableHeader', ['Dokument', ...columns.map(({ label }) => label)]),
      ...rows.map((texts) => rowOf('tableCell', texts)),
    ],
    { liveFolder: folderId, liveAt: new Date().toISOString(), liveBy },
  )
}

function folderOf(node: Node | null): string | null {
  const folderId: unknown = node?.type.name === 'table' && node.attrs.liveFolder
  return typeof folderId === 'string' && folderId ? folderId : null
}

function findLiveTables(doc: Node) {
  const found: { pos: number; folderId: string; liveBy: string | null }[] = []
  doc.descendants((node, pos) => {
    const folderId = folderOf(node)
    if (folderId) found.push({ pos, folderId, liveBy: node.attrs.liveBy })
    return !folderId && !node.isTextblock
  })
  return found
}

export const hasLiveFolderTables = (editor: Editor | null | undefined) =>
  !!editor && findLiveTables(editor.state.doc).length > 0

const userId = () => sessionOwner()?.userId ?? null

/** While the tables were fetched, the editor may have been closed or the document made final. */
const takesChanges = (editor: Editor) => !editor.isDestroyed && editor.isEditable

export async function insertLiveFolderTable(editor: Editor, folderId: string, fetch = fetchFolderTable) {
  const table = liveTableOf(folderId, await fetch(folderId), userId())
  // What is written into it would be gone with the next opening.
  if (takesChanges(editor))
    editor.chain().focus().command(makeRoom).insertContent(table).command(moveBehindTable).run()
}

export interface LiveRefresh {
  updated: number
  /** Tables whose folder couldn't be fetched; they stay as they are. */
  failed: number
  /** Why, when it wasn't that the folder is gone. */
  trouble?: unknown
}

const isGone = (error: unknown) => isApiError(error) && [403, 404].includes(error.status)

/**
 * Fills every live table anew, in one step that can be undone. Those of a colleague only when asked to: the user may see
 * fewer of the papers, and would take the others out of the letter. Where the user may see more of them, `mayBeShown`
 * decides.
 */
export async function refreshLiveFolderTables(
  editor: Editor,
  fetch = fetchFolderTable,
  isAsked = true,
  mayBeShown: (tables: FolderTablePage[]) => Promise<boolean> = async () => true,
): Promise<LiveRefresh> {
  let trouble: unknown
  function noteFailure(error: unknown) {
    reportUnless(error, isApiError)
    if (!isGone(error)) trouble = error
  }
  const found = findLiveTables(editor.state.doc)
  const tables = await Promise.all(
    found
      .filter(({ liveBy }) => isAsked || !liveBy || liveBy === userId())
      .map(async (found) => ({
        ...found,
        answer: await fetch(found.folderId).catch(noteFailure),
      })),
  )
  const theirs = tables.flatMap(({ liveBy, answer }) => (answer && liveBy !== userId() ? answer : []))
  const areTheirsShown = theirs.length === 0 || (await mayBeShown(theirs).catch(noteFailure))
  if (!takesChanges(editor)) return { updated: 0, failed: 0, trouble }

  const { state } = editor.view
  const { tr } = state
  let updated = 0
  // From the last to the first, so that the positions still to come stay right.
  for (const { pos, folderId, liveBy, answer } of [...tables].reverse()) {
    const node = pos < tr.doc.content.size ? tr.doc.nodeAt(pos) : null
    if (!answer || (!areTheirsShown && theirs.includes(answer))) continue
    if (!node || folderOf(node) !== folderId || isLockedAt(state, pos)) continue
    const fresh = state.schema.nodeFromJSON(liveTableOf(folderId, answer, liveBy))
    // Who only looks must not change what a colleague is writing.
    if (!isAsked && fresh.type.create({ ...fresh.attrs, liveAt: node.attrs.liveAt }, fresh.content).eq(node))
      continue
    tr.replaceWith(pos, pos + node.nodeSize, fresh)
    updated++
  }
  if (updated > 0) editor.view.dispatch(tr)
  return { updated, failed: tables.filter(({ answer }) => !answer).length, trouble }
}
