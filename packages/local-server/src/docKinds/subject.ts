/*
 * Keeps the firm's kinds of documents and tells which kind a paper belongs to. A stored kind holds
 * just its name, its keywords and the id of a folder; its fields are read from that folder's
 * columns whenever a kind is described. Creating one therefore writes to two tables, the folders
 * and the kinds. Recognition stores nothing: it compares the keywords with the paper's title and
 * text on each request. Everybody may read, but changes need an admin.
 */
import { isRecord, normalizeSearchText } from '@vandrel/shared'
import type { DocKind, DocKindField, DocKindInput, DocKindMatch } from '@vandrel/shared/wire/office'
import { everybody, firmTable, together, type Session } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { findDocument, textOf, type StoredDocument } from '../documents/documents'
import { withColumns } from '../folders/fieldRoutes'
import { addFolder, folders } from '../folders/folders'
import { Input, readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'

/** Its fields are the columns of its folder, where they may be changed later. */
interface StoredKind {
  id: string
  name: string
  keywords: string[]
  folderId: string
}

const docKinds = firmTable<StoredKind>('docKinds', {
  missing: 'Diese Dokumentart gibt es nicht mehr.',
  visibleTo: everybody,
})

const FIELD_TYPES = ['date', 'money', 'number', 'text'] as const

const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/**
 * When the session finds no folder under the id, the kind is still described, with no fields and a
 * null folder name. A column of a type outside FIELD_TYPES is shown as text.
 */
function describeKind(session: Session, { id, name, keywords, folderId }: StoredKind): DocKind {
  const folder = folders(session).get(folderId)
  const fields = (folder?.fields ?? []).map(({ label, type }) => ({
    label,
    type: FIELD_TYPES.find((known) => known === type) ?? 'text',
  }))
  return { id, name, keywords, fields, folderName: folder?.name ?? null }
}

/**
 * Trimming comes before the length check, so spaces around a word don't count. Entries left blank
 * are dropped silently.
 */
function readKeywords(input: Input): string[] {
  const keywords = input.texts('keywords', 50).map((word) => word.trim())
  if (keywords.some((word) => word.length > 80)) {
    throw invalid('keywords', 'Ein Erkennungswort ist zu lang (höchstens 80 Zeichen).')
  }
  return keywords.filter(Boolean)
}

/**
 * Fields left out count as an empty list, whereas null or more than 20 entries are refused.
 */
function readFields({ values: { fields = [] } }: Input): DocKindField[] {
  if (!Array.isArray(fields) || fields.length > 20 || !fields.every(isRecord)) {
    throw invalid('fields', 'Die Liste der Felder ist ungültig.')
  }
  // Wrapping each record in an Input lets a field be checked by the same helpers as the request
  // itself.
  return fields
    .map((field) => new Input(field))
    .map((field) => ({
      label: field.text('label', { label: 'Der Name eines Feldes', max: 80 }),
      type: field.oneOf('type', FIELD_TYPES),
    }))
}

/** A folder of that name which is there already is taken, and only gains the columns that it lacks. */
function addKind(session: Session, { name, keywords, fields }: DocKindInput): StoredKind {
  // Checked before anything is written, so a refusal leaves no folder behind.
  if (docKinds(session).find((kind) => isSameName(kind.name, name))) {
    throw new Refusal(409, 'name_taken', `Die Dokumentart „${name}“ gibt es schon.`)
  }
  // Folder, columns and kind belong together: a kind without its folder would have no fields. Only
  // a top-level folder that isn't the inbox is taken; a subfolder of the same name is passed over
  // and a new folder made.
  return together(session, () => {
    const folder =
      folders(session).find(
        (one) => one.kind === 'folder' && !one.isInbox && !one.parentId && isSameName(one.name, name),
      ) ?? addFolder(session, { name, createdBy: session.account.id })
    folders(session).patch(folder.id, { fields: withColumns(folder.fields, fields) })
    return docKinds(session).add({ name, keywords, folderId: folder.id })
  })
}

/** The kind of which most keywords stand in the title or text. */
function recognise(session: Session, document: StoredDocument): DocKindMatch {
  const text = normalizeSearchText(`${document.title}\n${textOf(session, document)}`)
  // Every text includes the empty string, so a keyword that normalizes to nothing would otherwise
  // match each paper.
  const isInText = (word: string) => word !== '' && text.includes(word)
  // Counts matched keywords, not their occurrences: two different words beat one that stands there
  // ten times. The sort is stable, so on a tie the kind listed first wins.
  const [best] = docKinds(session)
    .list()
    .map((kind) => ({ kind, matched: kind.keywords.filter((word) => isInText(normalizeSearchText(word))) }))
    .sort((a, b) => b.matched.length - a.matched.length)
  // Covers both a firm without kinds and a best kind with no match at all.
  if (!best?.matched.length) return { kind: null, inFolder: false, matched: [] }

  const folder = folders(session).get(best.kind.folderId)
  return {
    kind: { name: best.kind.name, folderId: folder?.id ?? null, folderName: folder?.name ?? null },
    inFolder: document.folderId === best.kind.folderId,
    matched: best.matched,
  }
}

export default {
  routes(api) {
    api.get('/doc-kinds', (c) => {
      const kinds = docKinds(c.var.session).list()
      return c.json({ items: kinds.map((kind) => describeKind(c.var.session, kind)) })
    })

    api.post('/doc-kinds', requireAdmin, async (c) => {
      const input = await readInput(c)
      const name = input.text('name', { label: 'Der Name', max: 80 })
      const kind = addKind(c.var.session, { name, keywords: readKeywords(input), fields: readFields(input) })
      return c.json(describeKind(c.var.session, kind), 201)
    })

    api.patch('/doc-kinds/:id', requireAdmin, async (c) => {
      const kinds = docKinds(c.var.session)
      const { id } = kinds.require(c.req.param('id'))
      // Just the keywords are taken from the request; name and folder stay as they are.
      const keywords = readKeywords(await readInput(c))
      return c.json(describeKind(c.var.session, kinds.patch(id, { keywords })))
    })

    api.delete('/doc-kinds/:id', requireAdmin, (c) => {
      const kinds = docKinds(c.var.session)
      // Removes the kind alone. Its folder stays with columns and papers, and a later kind of that
      // name takes it again.
      kinds.remove(kinds.require(c.req.param('id')).id)
      return c.body(null, 204)
    })

    api.get('/documents/:id/doc-kind', (c) =>
      c.json(recognise(c.var.session, findDocument(c.var.session, c.req.param('id')))),
    )
  },

  demoAfter: ['folders'],
  // Goes through addKind like a request, so it may take or create a folder; that is why the demo
  // folders come first.
  addDemo({ owner }) {
    addKind(owner, {
      name: 'Prüfberichte',
      keywords: ['Prüfbericht', 'Prüfprotokoll', 'DGUV'],
      fields: [
        { label: 'Maschine', type: 'text' },
        { label: 'Gültig bis', type: 'date' },
      ],
    })
  },
} satisfies Subject
