/*
 * Manages a tenant's folders: the tree, creating, changing, ordering and deleting them, the table
 * of documents inside, and the columns each folder defines. Ordinary folders hold documents
 * through folderId, while smart ones hold none and are filled by matching their saved search on
 * each request. Routes addressing one folder first load it through a shared lookup that checks the
 * tenant. Folder answers are built by one describe function, which counts over a document list the
 * caller passes in. Columns live inside the folder record, so changing one rewrites the whole
 * fields array.
 */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import type { SignedIn } from '../accounts/session'
import { describeSummary } from '../documents/describeDocument'
import { documentsOf, findDocument } from '../documents/findDocuments'
import type { Folder, FolderField, StoredDocument } from '../documents/document'
import { historyEntry } from '../documents/history'
import { readInput, type Input } from '../http/input'
import { readPage } from '../http/page'
import { invalid, notFound, Refusal } from '../http/refusal'
import { ownCaseId } from '../office/ownCaseId'
import type { Server } from '../server'
import { folderIdsBelow, folderPath, foldersOf } from './folders'
import { tableRows } from './folderTable'
import { readSavedSearch } from './readConditions'
import { matchesSearch } from './savedSearch'

const COLORS = ['yellow', 'blue', 'teal', 'violet', 'rose', 'gray'] as const
const FIELD_TYPES = ['text', 'number', 'money', 'date', 'checkbox', 'select', 'person', 'link'] as const

export function folderRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  // A missing folder gives undefined, which differs from the tenant id too, so it gets the same
  // answer as a folder of another tenant and the reply doesn't reveal which it was.
  const find = (c: Context<SignedIn>) => {
    const folder = records.get('folders', c.req.param('id') ?? '')
    if (folder?.tenantId !== c.var.session.tenant.id) throw notFound('Diesen Ordner gibt es nicht mehr.')
    return folder
  }

  // Callers pass in the tenant's documents so that listing many folders loads them once. tenantId
  // and docTypes are taken out of the answer, and smartQuery appears only when set.
  function describe(folder: Folder, documents: readonly StoredDocument[]) {
    const { tenantId: _tenant, docTypes: _types, smartQuery, ...rest } = folder
    // The result goes to count for a smart folder and to total for an ordinary one, the other
    // being 0. An ordinary folder with three documents, one of them voided, reports total 2 and
    // count 0. Subfolders are not included.
    const inside = smartQuery
      ? documents.filter((document) => matchesSearch(server, smartQuery, document))
      : documents.filter((one) => one.folderId === folder.id && one.status !== 'voided')
    return {
      ...rest,
      ...(smartQuery ? { smartQuery } : {}),
      path: folderPath(server, folder),
      total: smartQuery ? 0 : inside.length,
      count: smartQuery ? inside.length : 0,
      needsYou: inside.filter(({ status }) => status === 'needs_review').length,
    }
  }

  routes.get('/tree', (c) => {
    const { id: tenantId } = c.var.session.tenant
    const folders = foldersOf(server, tenantId)
    const documents = documentsOf(server, tenantId)
    // Builds the tree from the top level down, so a folder appears only if its chain of parents
    // ends at null.
    const below = (parentId: string | null): object[] =>
      folders
        .filter((folder) => folder.parentId === parentId)
        .map((folder) => ({ ...describe(folder, documents), children: below(folder.id) }))
    return c.json({
      items: below(null),
      inboxId: folders.find(({ isInbox }) => isInbox)?.id ?? null,
      documents: documents.filter(({ status }) => status !== 'voided').length,
    })
  })

  routes.get('/', (c) => {
    const documents = documentsOf(server, c.var.session.tenant.id)
    return c.json(foldersOf(server, c.var.session.tenant.id).map((folder) => describe(folder, documents)))
  })

  routes.post('/', async (c) => {
    const input = await readInput(c)
    const { id: tenantId } = c.var.session.tenant
    const kind = input.oneOf('kind', ['folder', 'project', 'smart'], 'folder')
    const parentId = readParent(input, tenantId)
    // The new order is one above the highest in the whole tenant, not just among its siblings:
    // with 0, 1 and 4 in use it becomes 5, and the first folder gets 1.
    const folder = records.put('folders', {
      id: randomUUID(),
      tenantId,
      parentId,
      caseId: ownCaseId(server, tenantId, input.optionalText('caseId')),
      name: input.text('name', { label: 'Der Name', max: 80 }),
      icon: input.optionalText('icon'),
      color: input.oneOf('color', COLORS, 'yellow'),
      kind,
      isInbox: false,
      order: 1 + Math.max(0, ...foldersOf(server, tenantId).map(({ order }) => order)),
      description: input.optionalText('description') ?? '',
      smartQuery: kind === 'smart' ? readSavedSearch(input.values.smartQuery) : null,
      fields: [],
      docTypes: [],
    })
    return c.json(describe(folder, documentsOf(server, tenantId)), 201)
  })

  routes.post('/reorder', async (c) => {
    const input = await readInput(c)
    const parentId = input.optionalText('parentId')
    const siblings = foldersOf(server, c.var.session.tenant.id).filter(
      (folder) => folder.parentId === parentId,
    )
    // Ids that are not children of the given parent are dropped, and siblings the request doesn't
    // name follow in their present sequence. With siblings a, b, c and the wanted ids c, x, the
    // result is c, a, b, stored as 0, 1, 2.
    const wanted = input.texts('orderedIds', 1000).filter((id) => siblings.some((folder) => folder.id === id))
    const rest = siblings.map(({ id }) => id).filter((id) => !wanted.includes(id))
    records.together(() =>
      [...wanted, ...rest].forEach((id, order) => records.patch('folders', id, { order })),
    )
    return c.json({ ok: true })
  })

  routes.get('/:id', (c) => c.json(describe(find(c), documentsOf(server, c.var.session.tenant.id))))

  routes.patch('/:id', async (c) => {
    const folder = find(c)
    const input = await readInput(c)
    // Only keys present in the request are changed. The kind stays fixed after creation, and a
    // smartQuery sent for a folder that isn't smart is ignored.
    const changes: Partial<Folder> = {}
    if (input.has('name')) changes.name = input.text('name', { label: 'Der Name', max: 80 })
    if (input.has('icon')) changes.icon = input.optionalText('icon')
    if (input.has('color')) changes.color = input.oneOf('color', COLORS)
    if (input.has('description')) changes.description = input.optionalText('description') ?? ''
    if (input.has('smartQuery') && folder.kind === 'smart')
      changes.smartQuery = readSavedSearch(input.values.smartQuery)
    if (input.has('parentId')) {
      const parentId = readParent(input, folder.tenantId)
      // A folder moved beneath its own descendant would form a ring with no link to the top level,
      // and the tree route would no longer show it or anything in it. Moving to the top level
      // needs no such check.
      if (parentId && folderIdsBelow(foldersOf(server, folder.tenantId), folder.id).has(parentId)) {
        throw invalid('parentId', 'Ein Ordner kann nicht in sich selbst liegen.')
      }
      changes.parentId = parentId
    }
    return c.json(
      describe(records.patch('folders', folder.id, changes)!, documentsOf(server, folder.tenantId)),
    )
  })

  /** Documents and subfolders move up; nothing is lost with a folder. */
  routes.delete('/:id', (c) => {
    const folder = find(c)
    // The inbox has to remain because documents of deleted top-level folders fall back to it.
    if (folder.isInbox) throw new Refusal(409, 'inbox', 'Der Eingang kann nicht gelöscht werden.')
    const folders = foldersOf(server, folder.tenantId)
    // Documents go to the parent, or to the inbox if there is none. Subfolders instead take over
    // the parentId as it is, so those of a top-level folder become top-level themselves.
    const target = folders.find(({ id }) => id === folder.parentId) ?? folders.find(({ isInbox }) => isInbox)
    // Voided documents are moved as well, so movedDocuments can exceed the total shown for the
    // folder.
    const documents = documentsOf(server, folder.tenantId).filter(({ folderId }) => folderId === folder.id)
    const children = folders.filter(({ parentId }) => parentId === folder.id)
    // Documents, subfolders and zones are repointed before the folder is removed, so none of them
    // keeps its id.
    records.together(() => {
      for (const { id } of documents) records.patch('documents', id, { folderId: target?.id ?? null })
      for (const { id } of children) records.patch('folders', id, { parentId: folder.parentId })
      for (const zone of records.list('zones', ({ folderId }) => folderId === folder.id)) {
        records.patch('zones', zone.id, { folderId: null })
      }
      records.remove('folders', folder.id)
    })
    return c.json({
      movedDocuments: documents.length,
      movedFolders: children.length,
      movedTo: target ? { id: target.id, name: target.name } : null,
    })
  })

  routes.get('/:id/table', (c) => {
    const folder = find(c)
    const all = documentsOf(server, folder.tenantId)
    // Subfolders are included unless the query says exactly false. This choice has no effect on a
    // smart folder, whose search runs over all documents of the tenant.
    const places =
      c.req.query('subfolders') === 'false'
        ? new Set([folder.id])
        : folderIdsBelow(foldersOf(server, folder.tenantId), folder.id)
    const { smartQuery } = folder
    const documents = smartQuery
      ? all.filter((document) => matchesSearch(server, smartQuery, document))
      : all.filter(({ folderId, status }) => status !== 'voided' && folderId !== null && places.has(folderId))
    // The columns are those of the opened folder, even for documents lying in a subfolder. Paging
    // comes afterwards, so total counts all rows and not just the current page.
    const rows = tableRows(server, documents, folder.fields, c.req.query())
    const { items, nextCursor } = readPage(c, rows, 50)
    return c.json({
      folder: describe(folder, all),
      columns: folder.fields,
      items: items.map(({ document, values }) => ({
        document: describeSummary(server, document),
        folderId: document.folderId,
        values,
      })),
      total: rows.length,
      totalCapped: false,
      nextCursor,
    })
  })

  routes.post('/:id/documents', async (c) => {
    const folder = find(c)
    // A smart folder's contents come from its search, so a folderId pointing at it would not make
    // a document show up there.
    if (folder.kind === 'smart') {
      throw new Refusal(409, 'smart_folder', 'In einen intelligenten Ordner kann man nichts ablegen.')
    }
    const ids = (await readInput(c)).texts('documentIds')
    const documents = ids.map((id) => findDocument(server, c.var.session, id))
    records.together(() => {
      for (const { id, history, caseId } of documents) {
        const entry = historyEntry(
          'document.moved',
          `Nach „${folder.name}“ verschoben`,
          c.var.session.account,
        )
        // The folder's project replaces the document's own; a folder without one leaves the
        // document's project as it was.
        records.patch('documents', id, {
          folderId: folder.id,
          caseId: folder.caseId ?? caseId,
          history: [...history, entry],
        })
      }
    })
    return c.json({ folder: describe(folder, documentsOf(server, folder.tenantId)), moved: documents.length })
  })

  routes.get('/:id/fields', (c) => c.json(find(c).fields))

  routes.post('/:id/fields', async (c) => {
    const folder = find(c)
    const input = await readInput(c)
    const label = input.text('label', { label: 'Der Name', max: 80 })
    // The key is derived from the label when none is sent, and made unique among this folder's
    // columns. New columns go last and are never read-only, so their values can be edited on
    // documents.
    const field: FolderField = {
      id: randomUUID(),
      key: freeKey(input.optionalText('key') ?? label, folder.fields),
      label,
      type: input.oneOf('type', FIELD_TYPES, 'text'),
      sourceKey: input.optionalText('sourceKey'),
      required: input.values.required === true,
      options: input.has('options') ? input.texts('options') : [],
      order: folder.fields.length,
      readOnly: false,
    }
    records.patch('folders', folder.id, { fields: [...folder.fields, field] })
    return c.json(field, 201)
  })

  routes.post('/:id/fields/reorder', async (c) => {
    const folder = find(c)
    const wanted = (await readInput(c)).texts('orderedIds')
    // Columns the request doesn't name all share the place after the last named one, and the
    // stable sort keeps their sequence. With a, b, c and only c named, the places are 1, 1, 0 and
    // the result is c, a, b, renumbered from 0.
    const place = (id: string) => (wanted.includes(id) ? wanted.indexOf(id) : wanted.length)
    const fields = [...folder.fields]
      .sort((a, b) => place(a.id) - place(b.id))
      .map((field, order) => ({ ...field, order }))
    records.patch('folders', folder.id, { fields })
    return c.json(fields)
  })

  routes.patch('/:id/fields/:field', async (c) => {
    const folder = find(c)
    const before = findField(folder, c.req.param('field'))
    const input = await readInput(c)
    // Id and key can't be changed here: documents store their values under the key, so a column
    // keeps them when its label changes.
    const field: FolderField = {
      ...before,
      ...(input.has('label') ? { label: input.text('label', { label: 'Der Name', max: 80 }) } : {}),
      ...(input.has('type') ? { type: input.oneOf('type', FIELD_TYPES) } : {}),
      ...(input.has('required') ? { required: input.flag('required') } : {}),
      ...(input.has('options') ? { options: input.texts('options') } : {}),
      ...(input.has('sourceKey') ? { sourceKey: input.optionalText('sourceKey') } : {}),
    }
    const fields = folder.fields.map((one) => (one.id === field.id ? field : one))
    records.patch('folders', folder.id, { fields })
    return c.json(field)
  })

  routes.delete('/:id/fields/:field', (c) => {
    const folder = find(c)
    const { id } = findField(folder, c.req.param('field'))
    // Only the column definition goes; values that documents hold under its key are not touched.
    records.patch('folders', folder.id, { fields: folder.fields.filter((one) => one.id !== id) })
    return c.body(null, 204)
  })

  // No parent means the top level. A parent that is missing, belongs to another tenant or is a
  // smart folder is refused with one and the same message.
  function readParent(input: Input, tenantId: string): string | null {
    const parentId = input.optionalText('parentId')
    const parent = parentId ? records.get('folders', parentId) : undefined
    if (parentId && (parent?.tenantId !== tenantId || parent.kind === 'smart')) {
      throw invalid('parentId', 'In diesen Ordner kann man nichts legen.')
    }
    return parentId
  }

  return routes
}

function findField({ fields }: Folder, id: string): FolderField {
  const field = fields.find((one) => one.id === id)
  if (!field) throw notFound('Diese Spalte gibt es nicht mehr.')
  return field
}

/**
 * Runs of other characters, umlauts included, become one underscore, so "Größe (m²)" gives gr_e_m,
 * and a second such column gr_e_m_2. A name with no usable character, such as "???", falls back to
 * feld. The number is added after the cut to 60, so a key can be slightly longer than that.
 */
function freeKey(name: string, fields: readonly FolderField[]): string {
  const letters = name.toLowerCase().replace(/[^a-z0-9]+/g, '_')
  const base = letters.replace(/^_|_$/g, '').slice(0, 60) || 'feld'
  let key = base
  for (let number = 2; fields.some((field) => field.key === key); number += 1) key = `${base}_${number}`
  return key
}
