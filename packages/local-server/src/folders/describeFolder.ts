import type { Folder, FolderNode } from '@vandrel/shared/wire/folders'
import type { Firm } from '../core/session'
import { counts, documentsOf, type StoredDocument } from '../documents/documents'
import { describePlace, folderIdsBelow, folders, foldersOf, lineageOf, type StoredFolder } from './folders'
import { savedSearchFilter } from './savedSearch'

/** What lies in a folder and below it, or what a smart folder finds. */
export function contentOf(firm: Firm, { id, smartQuery }: StoredFolder, among: readonly StoredDocument[]) {
  if (smartQuery) return among.filter(savedSearchFilter(firm, smartQuery))
  const places = folderIdsBelow(firm, id)
  return among.filter(({ folderId }) => folderId !== null && places.has(folderId))
}

/** A folder that the caller sees below one that they don't hangs from the nearest one that they do. */
export function shownParentId(firm: Firm, folder: StoredFolder): string | null {
  return lineageOf(firm, folder).slice(1).find(folders(firm).isVisible)?.id ?? null
}

const placesOf = (firm: Firm) =>
  foldersOf(firm).map((folder) => ({ folder, parentId: shownParentId(firm, folder) }))

/** The places are looked up once for the whole tree: a firm with 200 projects waited eight seconds for it. */
export function describeNodes(
  firm: Firm,
  parentId: string | null,
  among: readonly StoredDocument[],
  places = placesOf(firm),
): FolderNode[] {
  return places
    .filter((place) => place.parentId === parentId)
    .map(({ folder }) => describeNode(firm, folder, among, places))
}

function describeNode(
  firm: Firm,
  folder: StoredFolder,
  among: readonly StoredDocument[],
  places?: ReturnType<typeof placesOf>,
): FolderNode {
  const { id, name, icon, color, kind, caseId, isInbox, order } = folder
  const content = contentOf(firm, folder, among)
  return {
    id,
    name,
    icon,
    color,
    kind,
    caseId,
    isInbox,
    order,
    parentId: shownParentId(firm, folder),
    children: describeNodes(firm, id, kind === 'smart' ? among : content, places),
    total: kind === 'smart' ? 0 : content.filter(counts).length,
    count: kind === 'smart' ? content.length : 0,
    needsYou: content.filter(({ status }) => status === 'needs_review').length,
  }
}

export function describeFolder(firm: Firm, folder: StoredFolder, among = documentsOf(firm)) {
  const { description, smartQuery, fields } = folder
  const whole: Folder = {
    ...describeNode(firm, folder, among),
    description,
    fields,
    ...(smartQuery && { smartQuery }),
  }
  return { ...whole, path: describePlace(firm, folder.id)?.path ?? [folder.name] }
}
