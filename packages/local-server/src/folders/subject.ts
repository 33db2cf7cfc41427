/*
 * Serves the folder tree, single folders, their tables and the preview of a smart folder, and sets
 * up a firm's first folders. What a caller is shown or may pick is looked up in the session, so
 * hidden folders can't be found by their id. Moving and deleting first run through checks that
 * throw, and only then write. Deleting works on wholeFirm(session), since papers and subfolders
 * that the caller doesn't see have to move too.
 */
import type { SmartPreview } from '@vandrel/shared/wire/documentRecord'
import type { FolderTablePage, FolderTreeResponse } from '@vandrel/shared/wire/folders'
import { ownCaseId } from '../cases/cases'
import { together, wholeFirm, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { describeSummary } from '../documents/describeDocument'
import { counts, documents, documentsOf } from '../documents/documents'
import { readInput, type Input } from '../http/input'
import { readPage } from '../http/page'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { zones } from '../zones/zones'
import { arrangeDemoFolders } from './demoFolders'
import { contentOf, describeFolder, describeNodes, shownParentId } from './describeFolder'
import { fieldRoutes } from './fieldRoutes'
import { fieldValuesOf } from './fieldValues'
import {
  accessOf,
  addFolder,
  FOLDER_COLORS,
  folderIdsBelow,
  folderOfCase,
  folders,
  foldersOf,
  inboxOf,
  isPrivate,
  targetFolderId,
  type StoredFolder,
} from './folders'
import { arrangeTable } from './folderTable'
import { refuseToHideContent } from './outOfSight'
import { readSavedSearch } from './readConditions'
import { changeFolder, mayChangeRights, rightsRoutes } from './rightsRoutes'
import { savedSearchFilter } from './savedSearch'
import { addStarterFolders } from './starterFolders'

const NAME = { label: 'Der Name', max: 80 }
const PREVIEW_ITEMS = 10

/**
 * The preview is a POST that stores nothing, which is why it can be open to guests.
 */
export default {
  guestsMayWrite: ['/smart/preview'],

  routes(api) {
    fieldRoutes(api)
    rightsRoutes(api)

    api.get('/folders/tree', (c) => {
      const { session } = c.var
      const all = documentsOf(session)
      // The inbox is looked up once more in the caller's session, so inboxId is null for somebody
      // who doesn't see it.
      return c.json({
        items: describeNodes(session, null, all),
        inboxId: folders(session).get(inboxOf(session).id)?.id ?? null,
        documents: all.filter(counts).length,
      } satisfies FolderTreeResponse)
    })

    api.get('/folders', (c) => {
      const all = documentsOf(c.var.session)
      return c.json(foldersOf(c.var.session).map((folder) => describeFolder(c.var.session, folder, all)))
    })

    api.post('/folders', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const kind = input.oneOf('kind', ['folder', 'project', 'smart'], 'folder')
      // The name is read here whether or not it was sent, unlike in readLooks, where a missing one
      // is skipped. A smartQuery sent for another kind of folder is ignored.
      const folder = addFolder(session, {
        ...readLooks(input),
        kind,
        name: input.text('name', NAME),
        parentId: targetFolderId(session, input.optionalText('parentId'), 'parentId'),
        caseId: ownCaseId(session, input.optionalText('caseId')),
        smartQuery: kind === 'smart' ? readSavedSearch(input.values.smartQuery) : null,
        createdBy: session.account.id,
      })
      return c.json(describeFolder(session, folder), 201)
    })

    api.post('/folders/reorder', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const parentId = input.optionalText('parentId')
      // Siblings are the folders that the caller sees under this parent, which can differ from the
      // stored parentId.
      const siblings = foldersOf(session)
        .filter((one) => shownParentId(session, one) === parentId)
        .map(({ id }) => id)
      const wanted = input.texts('orderedIds', 1000).filter((id) => siblings.includes(id))
      // Unknown ids are gone by now, and siblings that the request left out follow at the end.
      // With siblings a, b, c and a request for c, x, a the order becomes c, a, b, stored as 0, 1,
      // 2.
      const ordered = [...new Set([...wanted, ...siblings])]
      together(session, () => ordered.forEach((id, order) => folders(session).patch(id, { order })))
      return c.json({ ok: true })
    })

    api.get('/folders/:id', (c) =>
      c.json(describeFolder(c.var.session, folders(c.var.session).require(c.req.param('id')))),
    )

    api.patch('/folders/:id', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const folder = folders(session).require(c.req.param('id'))
      const changes = readLooks(input)
      if (input.has('smartQuery') && folder.kind === 'smart')
        changes.smartQuery = readSavedSearch(input.values.smartQuery)
      // Compared with the parent that the caller is shown and not with the stored one. Sending the
      // shown value back unchanged therefore doesn't move a folder whose real parent is hidden
      // from them.
      if (input.has('parentId') && input.optionalText('parentId') !== shownParentId(session, folder)) {
        changes.parentId = newParentId(session, folder, input.optionalText('parentId'))
      }
      // Goes through changeFolder and not a plain patch, because a move can change who sees the
      // bills inside, and with that their deadlines.
      return c.json(describeFolder(session, changeFolder(session, folder, changes)))
    })

    api.delete('/folders/:id', (c) =>
      c.json(deleteFolder(c.var.session, folders(c.var.session).require(c.req.param('id')))),
    )

    api.get('/folders/:id/table', (c) => {
      const { session } = c.var
      const folder = folders(session).require(c.req.param('id'))
      const all = documentsOf(session)
      // Only the exact text false leaves out subfolders. Smart folders ignore it: their content
      // comes from a search and not from the folderId of the documents.
      const isShallow = c.req.query('subfolders') === 'false' && folder.kind !== 'smart'
      const content = isShallow
        ? all.filter(({ folderId }) => folderId === folder.id)
        : contentOf(session, folder, all)
      const rows = arrangeTable(session, content, folder, c.req.query())
      // The page is cut after arranging, so the order holds across pages and total counts all
      // rows, not just those sent.
      const { items, nextCursor } = readPage(c, rows, { limit: 50, maxLimit: 200 })
      return c.json({
        folder: describeFolder(session, folder, all),
        columns: folder.fields,
        items: items.map((document) => ({
          document: describeSummary(session, document),
          folderId: document.folderId ?? inboxOf(session).id,
          values: fieldValuesOf(session, document, folder.fields),
        })),
        total: rows.length,
        totalCapped: false,
        nextCursor,
      } satisfies FolderTablePage)
    })

    api.post('/smart/preview', async (c) => {
      const { session } = c.var
      // Read by the same function as when a smart folder is saved, so the preview refuses exactly
      // the conditions that saving would refuse.
      const query = readSavedSearch((await readInput(c)).values.query)
      // Runs over what the caller sees; total counts every match, while only the first ten are
      // described.
      const found = documentsOf(session).filter(savedSearchFilter(session, query))
      const items = found.slice(0, PREVIEW_ITEMS).map((document) => describeSummary(session, document))
      return c.json({ total: found.length, items } satisfies SmartPreview)
    })
  },

  setUpFirm: addStarterFolders,
  demoAfter: ['cases', 'groups'],
  addDemo: arrangeDemoFolders,
} satisfies Subject

/**
 * A field that wasn't sent stays out of the result altogether, so a patch leaves the stored value
 * alone. An empty description is stored as an empty text and not as null.
 */
function readLooks(input: Input): Partial<StoredFolder> {
  return {
    ...(input.has('name') && { name: input.text('name', NAME) }),
    ...(input.has('icon') && { icon: input.optionalText('icon', { max: 60 }) }),
    ...(input.has('color') && { color: input.oneOf('color', FOLDER_COLORS) }),
    ...(input.has('description') && { description: input.optionalText('description') ?? '' }),
  }
}

/**
 * Moving a folder out of a closed place or into one, or deleting it there, changes who sees its content; that is for
 * those who may set its rights.
 */
function refuseIfRestricted(session: Session, folder: StoredFolder, place = folder) {
  // The place decides whether there is a restriction, but the rights are asked of the folder that
  // moves. Smart folders pass, since no documents are filed in them.
  if (folder.kind === 'smart' || accessOf(session, place).rule.mode === 'company') return
  if (!mayChangeRights(session, folder))
    throw forbidden(`„${place.name}“ sehen nicht alle. Bitte frag einen Admin.`)
}

function newParentId(session: Session, folder: StoredFolder, parentId: string | null): string | null {
  if (folder.isInbox) throw invalid('parentId', 'Der Eingang bleibt, wo er ist.')
  // With A above B above C, moving A into C is refused because C is among the ids below A.
  // Otherwise the three would form a ring that no longer hangs on the tree.
  if (parentId && folderIdsBelow(session, folder.id).has(parentId)) {
    throw invalid('parentId', 'Ein Ordner kann nicht in sich selbst liegen.')
  }
  // Leaving counts as well as entering, so this runs even if the folder goes to the top level and
  // there is no target.
  refuseIfRestricted(session, folder)
  const target = folders(session).get(targetFolderId(session, parentId, 'parentId'))
  if (target) {
    refuseIfRestricted(session, folder, target)
    // A folder with its own access keeps that rule wherever it lies. Only one without takes over
    // the private rule of the target, and with it hides its content from others.
    if (!folder.access && isPrivate(session, target)) refuseToHideContent(session, folder)
  }
  return target?.id ?? null
}

/** Documents and subfolders move up: nothing is lost with a folder, and nothing hidden comes to light. */
function deleteFolder(session: Session, folder: StoredFolder) {
  if (folder.isInbox) throw new Refusal(409, 'inbox', 'Der Eingang kann nicht gelöscht werden.')
  refuseIfRestricted(session, folder)
  const firm = wholeFirm(session)
  // Where no parent is shown, documents go to the inbox, while subfolders go to the top level
  // further down.
  const target = folders(session).get(shownParentId(session, folder)) ?? inboxOf(session)
  // Taken from the whole firm: a paper or subfolder that the caller doesn't see would otherwise
  // keep pointing to a folder that is gone.
  const inside = documents(firm).where('folderId', folder.id)
  const children = folders(firm).where('parentId', folder.id)
  if (isPrivate(firm, target)) refuseToHideContent(session, folder)
  const { rule, from } = accessOf(firm, folder)
  // True if the content is restricted now and would go by another folder's rule in the target. A
  // subfolder that takes its rule from its project folder loses nothing when its content moves up
  // there; one with its own people rule does.
  const losesRule = rule.mode !== 'company' && from?.id !== accessOf(firm, target).from?.id
  // A project goes by the rights of its folder, and without one the whole staff sees it.
  if (rule.mode !== 'company' && folder.caseId && folderOfCase(firm, folder.caseId) === folder) {
    // Refused even when the folder is empty, since it is the project itself that would become
    // visible.
    const message = 'Ohne diesen Ordner würden mehr Leute das Projekt sehen. Gib ihn erst für alle frei.'
    throw new Refusal(409, 'restricted', message)
  }
  // Papers in the trash don't stand in the way; any other paper or a subfolder does.
  if (losesRule && (inside.some(({ trash }) => !trash) || children.length > 0)) {
    const message = `In „${target.name}“ würden mehr Leute den Inhalt sehen. Bitte verschiebe ihn erst selbst.`
    throw new Refusal(409, 'restricted', message)
  }
  together(firm, () => {
    // If losesRule still holds here, the check above has let only trashed papers through. They are
    // left without a folder and don't go to the target.
    for (const { id } of inside) documents(firm).patch(id, { folderId: losesRule ? null : target.id })
    // Below a folder that the caller doesn't see, they would be gone for everybody who works in them.
    for (const { id } of children) folders(firm).patch(id, { parentId: shownParentId(session, folder) })
    // Zones outlive the folder and only lose their link to it. The folder itself is removed last,
    // when nothing handled here refers to it any more.
    for (const { id } of zones(firm).where('folderId', folder.id)) zones(firm).patch(id, { folderId: null })
    folders(firm).remove(folder.id)
  })
  // Counted from the lists read before the move. Subfolders that the caller doesn't see were moved
  // too but are left out of movedFolders, so the answer doesn't give them away.
  return {
    movedDocuments: inside.filter(counts).length,
    movedFolders: children.filter(folders(session).isVisible).length,
    movedTo: { id: target.id, name: target.name },
  }
}
