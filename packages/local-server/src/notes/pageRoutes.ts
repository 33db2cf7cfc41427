/*
 * Serves notes pages over HTTP: listing, searching, saving, trashing and printing them, along with
 * their versions and attachments. Handlers fetch a page through the session, which hides what the
 * person may not read, and those that change something first pass writablePage or
 * writableNotebook. Content sent in full goes through contentFor, so mentions are labelled for the
 * reader at hand; search and PDF go one step further and turn them into plain text. Versions and
 * files are visible only while their page is, which fixes the order in which purge removes things.
 */
import { rmSync } from 'node:fs'
import {
  formatIsoDate,
  isMentionKind,
  isRecord,
  isUuid,
  looseText,
  makeText,
  NO_ACCESS_LABEL,
  NOTE_COLORS,
  NOTE_EMOJIS,
  todayIso,
} from '@vandrel/shared'
import type { FullNote, Note, NoteSaveResult, NoteSearchHit } from '@vandrel/shared/wire/notes'
import { together, wholeFirm, type Firm, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { sendFile } from '../documents/fileRoutes'
import { checkSize, cleanFileName } from '../documents/fileTypes'
import { blocksOfText } from '../editor/letterOf'
import { runFileTool } from '../fileTools/runFileTool'
import { readInput, type Input } from '../http/input'
import { invalid, notFound } from '../http/refusal'
import { findMentioned, SOURCES } from '../mentions/mentionables'
import { AS_TEXT, markSnippet } from '../search/markSnippet'
import { foldWords, matchTerm, searchTerms } from '../search/matchDocument'
import { mayWriteIn, nameFor, notebooks, writableNotebook, type StoredNotebook } from './notebooks'
import {
  addPage,
  livePages,
  mapNodes,
  pageFiles,
  pages,
  versions,
  wordsOf,
  writablePage,
  type StoredPage,
} from './pages'
import { restoreText, savePage } from './savePage'
import { describeTodo, todos, todosOn } from './todos'
import { writeWhole } from '../storage/fileStore'

const EXCERPT_LENGTH = 200
const CONTEXT_LENGTH = 30
const HITS_MAX = 30

/**
 * The difference of the flags is -1 when only `a` is pinned, which puts it ahead; on a tie the 0
 * falls through to `sort`, ascending. addPage numbers downwards, so a notebook's first page gets
 * -1, the next -2 and stands before it.
 */
const pinnedFirst = (a: StoredPage, b: StoredPage) => Number(b.pinned) - Number(a.pinned) || a.sort - b.sort

function describe(session: Session, page: StoredPage): Note {
  // Whatever is not taken out here goes to the client, so a new server-only field of StoredPage
  // has to be named in this line too.
  const { content: _content, writtenVersion: _writtenVersion, ...shown } = page
  return {
    ...shown,
    excerpt: wordsOf(page).slice(0, EXCERPT_LENGTH),
    openTodos: todosOn(session, page).filter(({ status }) => status === 'open').length,
    canWrite: mayWriteIn(session, page.notebookId),
  }
}

/** Mentions bear today's name, and none for a reader who may not see what they name. */
const contentFor = (session: Session, { content }: Pick<StoredPage, 'content'>) =>
  mapNodes(content, (node) => {
    const { kind, id } = node.attrs ?? {}
    if (node.type !== 'mention' || !isMentionKind(kind) || !SOURCES[kind]) return node
    const found = findMentioned(session, { kind, id: looseText(id) })
    return { ...node, attrs: { ...node.attrs, label: found?.label ?? '', noAccess: !found } }
  })

/** The text as its reader sees it, with the names of what is mentioned. */
const spelledFor = (session: Session, page: Pick<StoredPage, 'content'>) =>
  mapNodes(contentFor(session, page), (node) =>
    node.type === 'mention' ? makeText(`@${looseText(node.attrs?.label) || NO_ACCESS_LABEL}`) : node,
  )

const describeFull = (session: Session, page: StoredPage): FullNote => ({
  ...describe(session, page),
  content: contentFor(session, page),
  files: pageFiles(session)
    .where('pageId', page.id)
    .map(({ id, fileName }) => ({ id, fileName })),
  todos: todosOn(session, page).map((todo) => describeTodo(session, todo)),
})

/** A section that is gone must not cost the page. */
const sectionIn = ({ sections }: StoredNotebook, input: Input) =>
  sections.find(({ id }) => id === input.values.sectionId)?.id ?? null

export function pageRoutes(api: Api) {
  api.get('/notes', (c) => {
    const { session } = c.var
    const { notebookId, trash, pinned } = c.req.query()
    // The trash view is limited to notebooks the person may write in, while the normal view holds
    // live pages from every readable one. The filters add up, and a `pinned` other than '1'
    // filters nothing.
    const isListed = (page: StoredPage) =>
      (trash === '1' ? !!page.deletedAt && mayWriteIn(session, page.notebookId) : !page.deletedAt) &&
      (!notebookId || page.notebookId === notebookId) &&
      (pinned !== '1' || page.pinned)
    return c.json({
      items: pages(session)
        .list(isListed)
        .sort(pinnedFirst)
        .map((page) => describe(session, page)),
    })
  })

  api.post('/notes', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const id = input.text('id')
    const notebook = writableNotebook(session, input.text('notebookId'))
    if (!isUuid(id)) throw invalid('id', 'Die Kennung der Seite ist ungültig.')
    // Makes a repeated create harmless: the existing page comes back with 200 instead of 201. The
    // lookup spans the whole firm so that an id in use in a hidden notebook is noticed as well,
    // while the answer is read through the session and so stays within what the person may see.
    if (pages(wholeFirm(session)).get(id)) return c.json(describeFull(session, pages(session).require(id)))

    const template = input.optionalText('template')
    // Written offline for a notebook that was deleted meanwhile: it lies in the trash with the others.
    const deletedAt = notebook.isDeleted ? new Date().toISOString() : null
    // Title and content come from the template, since none are passed. addPage lays these values
    // over its defaults, except `template`, where it stores the id of the template it actually
    // found.
    const page = addPage(session, {
      id,
      notebookId: notebook.id,
      sectionId: sectionIn(notebook, input),
      template,
      deletedAt,
    })
    return c.json(describeFull(session, page), 201)
  })

  // Has to be registered before '/notes/:id', which would otherwise take "search" for a page id.
  api.get('/notes/search', (c) =>
    c.json({ items: search(c.var.session, searchTerms(c.req.query('q') ?? '')) }),
  )

  api.get('/notes/:id', (c) =>
    c.json(describeFull(c.var.session, pages(c.var.session).require(c.req.param('id')))),
  )

  api.put('/notes/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    // Fetched only after the body has been read. Nothing is awaited from here to savePage, so no
    // other request can change the page between the comparison of versions and the write.
    const before = writablePage(session, c.req.param('id'))
    const { content, baseVersion } = input.values
    if (!isRecord(content) || content.type !== 'doc') throw invalid('content', 'Der Text ist nicht lesbar.')
    const text = {
      title: input.optionalText('title', { label: 'Der Titel', max: 200 }) ?? '',
      content: { ...content, type: 'doc' },
    }
    // A missing base version counts as 0, which is below any writtenVersion, so a differing text
    // is saved as a conflict and the old state is kept. Example: with version 7 and writtenVersion
    // 5, a base of 5 is no conflict, though syncTodos is told that it is stale; a base of 4 is a
    // conflict. The saved page then has 8 for both.
    const { page, conflict } = savePage(
      session,
      before,
      text,
      typeof baseVersion === 'number' ? baseVersion : 0,
    )
    return c.json({ note: describeFull(session, page), conflict } satisfies NoteSaveResult)
  })

  api.patch('/notes/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { id, notebookId } = writablePage(session, c.req.param('id'))
    // An explicit null clears the value; anything else must be one of the listed words.
    const oneOrNone = <Word extends string>(name: string, words: readonly Word[]) =>
      input.values[name] === null ? null : input.oneOf(name, words)
    // Only fields present in the input are touched, as spreading `false` adds nothing. The version
    // is not raised here, so a new colour does not turn somebody's unsaved text into a conflict.
    const changed = pages(session).patch(id, {
      ...(input.has('pinned') && { pinned: input.flag('pinned') }),
      ...(input.has('icon') && { icon: oneOrNone('icon', NOTE_EMOJIS) }),
      ...(input.has('cover') && { cover: oneOrNone('cover', NOTE_COLORS) }),
      ...(input.has('color') && { color: oneOrNone('color', NOTE_COLORS) }),
      ...(input.has('sectionId') && { sectionId: sectionIn(notebooks(session).require(notebookId), input) }),
    })
    return c.json(describe(session, changed))
  })

  api.delete('/notes/:id', (c) => {
    const { session } = c.var
    const page = writablePage(session, c.req.param('id'))
    // With `final=1` the page is removed for good, whether or not it was in the trash. Otherwise
    // it is only marked, and a second delete keeps the first time.
    if (c.req.query('final') === '1') purge(session, page)
    else pages(session).patch(page.id, { deletedAt: page.deletedAt ?? new Date().toISOString() })
    return c.body(null, 204)
  })

  api.post('/notes/:id/restore', (c) => {
    const { session } = c.var
    const { id, notebookId } = writablePage(session, c.req.param('id'))
    // The notebook is brought back too, or the page would be live inside a deleted one. Only this
    // page's `deletedAt` is cleared.
    together(session, () => {
      notebooks(session).patch(notebookId, { isDeleted: false })
      pages(session).patch(id, { deletedAt: null })
    })
    return c.body(null, 204)
  })

  api.get('/notes/:id/pdf', async (c) => {
    const { session } = c.var
    const { bytes } = await pdfOf(session, pages(session).require(c.req.param('id')))
    return c.body(new Uint8Array(bytes), 200, { 'Content-Type': 'application/pdf' })
  })

  versionRoutes(api)
  fileRoutes(api)
}

/** The words of one state from shortly before the place where the next one differs. */
function differingWords(words: string, next: string): string {
  const at = [...words].findIndex((letter, index) => letter !== next[index])
  // Goes back 30 characters from the difference and on to the previous space, so the excerpt
  // starts at a whole word. With a difference at 50 and the last space up to 20 at 17, it starts
  // at 18. Near the beginning no space is found, and -1 + 1 gives 0. Where no letter differs, as
  // when text was only added at the end, the tail is shown.
  const from = words.lastIndexOf(' ', (at < 0 ? words.length : at) - CONTEXT_LENGTH) + 1
  return (from > 0 ? '… ' : '') + words.slice(from, from + EXCERPT_LENGTH)
}

function versionRoutes(api: Api) {
  api.get('/notes/:id/versions', (c) => {
    const { session } = c.var
    const page = pages(session).require(c.req.param('id'))
    const kept = versions(session).where('pageId', page.id)
    // What was taken out is not for those who only read: often it was taken out because of them.
    const mayRead = mayWriteIn(session, page.notebookId)
    // The current page is appended so that the last kept version also has a successor to compare
    // with; this is why `words[at + 1]` exists for every version. Both sides carry today's mention
    // names, so a renamed person does not show up as a difference. The list is reversed only after
    // this pairing.
    const words = [...kept, page].map((state) => wordsOf({ content: contentFor(session, state) }))
    return c.json(
      kept
        .map(({ pageId: _pageId, content: _content, ...version }, at) => ({
          ...version,
          ...(mayRead ? { excerpt: differingWords(words[at]!, words[at + 1]!) } : { title: page.title }),
        }))
        .reverse(),
    )
  })

  function versionOf(session: Session, page: StoredPage, id: string) {
    const version = versions(session).get(id)
    // Write access was checked for the page in the path, so a version of another page must not
    // pass under it. An unknown id gives undefined and ends in the same refusal.
    if (version?.pageId !== page.id) throw notFound('Diese Fassung gibt es nicht mehr.')
    return version
  }

  api.get('/notes/:id/versions/:versionId', (c) => {
    const { session } = c.var
    const page = writablePage(session, c.req.param('id'))
    const { pageId: _pageId, ...version } = versionOf(session, page, c.req.param('versionId'))
    return c.json({ ...version, content: contentFor(session, version) })
  })

  api.post('/notes/:id/versions/:versionId/restore', (c) => {
    const { session } = c.var
    const page = writablePage(session, c.req.param('id'))
    const earlier = versionOf(session, page, c.req.param('versionId'))
    // The text being replaced is itself kept as a version, so a restore can be undone. It also
    // raises writtenVersion, so an editor still open on the older state saves as a conflict.
    return c.json(describeFull(session, restoreText(session, page, earlier)))
  })
}

function fileRoutes(api: Api) {
  function fileOn(session: Session, page: StoredPage, id: string) {
    const file = pageFiles(session).get(id)
    // Ties the attachment to the page whose access was checked, as versionOf does for versions.
    if (file?.pageId !== page.id) throw notFound('Diesen Anhang gibt es nicht mehr.')
    return file
  }

  api.post('/notes/:id/files', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { id: pageId } = writablePage(session, c.req.param('id'))
    const fileName = cleanFileName(input.text('fileName', { label: 'Der Dateiname' }))
    const bytes = Buffer.from(
      input.text('dataBase64', { label: 'Der Inhalt der Datei', max: Infinity }),
      'base64',
    )
    // The limit applies to the decoded bytes, since base64 takes four characters for three bytes;
    // that is why the text itself is read without a maximum.
    checkSize(bytes.length)
    return together(session, () => {
      // Handed back as bytes to save, whatever they claim to be: nothing of it may run in our origin.
      const { id } = pageFiles(session).add({ pageId, fileName, mime: 'application/octet-stream' })
      // The row has to be added first, because its id names the place of the bytes.
      writeWhole(session.server.files.original(id), bytes)
      return c.json({ id, fileName }, 201)
    })
  })

  api.get('/notes/:id/files/:fileId', (c) => {
    const { session } = c.var
    return sendFile(
      session.server,
      c,
      fileOn(session, pages(session).require(c.req.param('id')), c.req.param('fileId')),
    )
  })

  api.delete('/notes/:id/files/:fileId', (c) => {
    const { session } = c.var
    removeFile(session, fileOn(session, writablePage(session, c.req.param('id')), c.req.param('fileId')).id)
    return c.body(null, 204)
  })
}

function removeFile(firm: Firm, id: string) {
  pageFiles(firm).remove(id)
  // `force` lets a file that is already missing pass, so its row can still be removed.
  rmSync(firm.server.files.original(id), { force: true })
}

function purge(session: Session, page: StoredPage) {
  together(session, () => {
    const all = todos(wholeFirm(session))
    for (const { id } of all.where('noteId', page.id)) all.remove(id)
    // Must run before the page is removed: the session shows versions only while it can find their
    // page, and afterwards this loop would find none.
    for (const { id } of versions(session).where('pageId', page.id)) versions(session).remove(id)
    pages(session).remove(page.id)
  })
  const files = pageFiles(wholeFirm(session)) // they are hidden with the page that is gone
  for (const { id } of files.where('pageId', page.id)) removeFile(wholeFirm(session), id)
}

function placeOf(session: Session, { notebookId, sectionId }: StoredPage) {
  const notebook = notebooks(session).require(notebookId)
  const section = notebook.sections.find(({ id }) => id === sectionId)
  return { notebookName: nameFor(session, notebook), sectionName: section?.name ?? '' }
}

function search(session: Session, terms: string[]): NoteSearchHit[] {
  const spelled = (page: StoredPage) => wordsOf({ content: spelledFor(session, page) })
  const holdsAll = (page: StoredPage) => {
    const words = foldWords(`${page.title} ${spelled(page)}`)
    // `every` is true for an empty list, so without the length check an empty query would match
    // every page.
    return terms.length > 0 && terms.every((term) => matchTerm(words, term) > 0)
  }
  return livePages(session)
    .filter(holdsAll)
    .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt))
    .slice(0, HITS_MAX)
    .map((page) => {
      const words = spelled(page)
      // The title is searched as well but is not part of `words`, so a hit may have no snippet in
      // the text; the opening words then stand in.
      const snippet = markSnippet(words, terms, AS_TEXT) ?? words.slice(0, EXCERPT_LENGTH)
      return { id: page.id, title: page.title, ...placeOf(session, page), snippet }
    })
}

function pdfOf(session: Session, page: StoredPage) {
  const { notebookName, sectionName } = placeOf(session, page)
  const title = page.title || 'Ohne Titel'
  // Reuses the letter writer, so the notebook and section names go into the sender's name and
  // address fields. Mentions are spelled out beforehand, with the names this reader may see.
  return runFileTool(session.server, 'writeLetters', [
    {
      title,
      firm: { name: notebookName, address: sectionName, contact: '' },
      window: null,
      dateLine: formatIsoDate(todayIso(new Date(page.updatedAt))),
      subject: title,
      blocks: blocksOfText(spelledFor(session, page)),
      footer: session.tenant.name,
      watermark: null,
    },
  ])
}
