import type { SmartQuery } from '@vandrel/shared'
import type { DocumentFolder } from '@vandrel/shared/wire/documents'
import type { FolderColor, FolderField, FolderKind } from '@vandrel/shared/wire/folders'
import { firmTable, wholeFirm, type Firm, type Session } from '../core/session'
import { groups } from '../groups/groups'
import { invalid } from '../http/refusal'
import type { FromPack } from '../packs/packs'

export const FOLDER_COLORS = ['yellow', 'blue', 'teal', 'violet', 'rose', 'gray'] as const
export const VISIBILITY_MODES = ['company', 'members', 'people', 'private', 'admins'] as const

/** Who sees a folder, its subfolders without a rule of their own, and everything in them. */
export interface AccessRule {
  mode: (typeof VISIBILITY_MODES)[number]
  /** The chosen people; for `private` the one person. */
  userIds: string[]
  groupIds: string[]
}

export interface StoredFolder extends FromPack {
  id: string
  parentId: string | null
  caseId: string | null
  name: string
  icon: string | null
  color: FolderColor
  kind: FolderKind
  isInbox: boolean
  order: number
  description: string
  smartQuery: SmartQuery | null
  fields: FolderField[]
  /** Documents of these types go here by themselves. */
  docTypes: string[]
  /** Only those that the firm received, or only those that it sent. */
  direction: 'in' | 'out' | null
  createdBy: string | null
  /** Null: as the folder above. */
  access: AccessRule | null
  /** Without a rule of its own only administrators see it. */
  sensitive: boolean
  /** Who takes part, in the folder of a project. */
  memberIds: string[]
}

export const folders = firmTable<StoredFolder>('folders', {
  missing: 'Diesen Ordner gibt es nicht mehr.',
  visibleTo: (session) => (folder) => maySee(session, folder),
})

const inDisplayOrder = (a: StoredFolder, b: StoredFolder) =>
  Number(b.isInbox) - Number(a.isInbox) || a.order - b.order || a.name.localeCompare(b.name, 'de')

export const foldersOf = (firm: Firm) => folders(firm).sorted(inDisplayOrder)

/** Every firm has one, and it can't be deleted. */
export const inboxOf = (firm: Firm) => folders(wholeFirm(firm)).where('isInbox', true)[0]!

export function addFolder(firm: Firm, details: Pick<StoredFolder, 'name'> & Partial<StoredFolder>) {
  const orders = folders(wholeFirm(firm))
    .list()
    .map(({ order }) => order)
  return folders(firm).add({
    parentId: null,
    caseId: null,
    icon: null,
    color: 'yellow',
    kind: 'folder',
    isInbox: false,
    order: 1 + Math.max(0, ...orders),
    description: '',
    smartQuery: null,
    fields: [],
    docTypes: [],
    direction: null,
    createdBy: null,
    access: null,
    sensitive: false,
    memberIds: [],
    ...details,
  })
}

/** Checks an id from a request: a folder that can hold things, or null for none. */
export function targetFolderId(firm: Firm, id: string | null, path: string): string | null {
  const folder = folders(firm).get(id)
  if (id && (!folder || folder.kind === 'smart'))
    throw invalid(path, 'In diesen Ordner kann man nichts legen.')
  return id
}

/** The folder and those above it, upwards, whoever may see them. */
export function lineageOf(firm: Firm, folder: StoredFolder): StoredFolder[] {
  const parent = folders(wholeFirm(firm)).get(folder.parentId)
  return parent ? [folder, ...lineageOf(firm, parent)] : [folder]
}

/** The folder and everything below it. */
export function folderIdsBelow(firm: Firm, id: string): Set<string> {
  const ids = new Set([id])
  for (const known of ids)
    for (const child of folders(wholeFirm(firm)).where('parentId', known)) ids.add(child.id)
  return ids
}

/** The place of a document; its path leaves out the folders that the caller may not see. */
export function describePlace(firm: Firm, folderId: string | null): DocumentFolder | null {
  const folder = folders(firm).get(folderId)
  if (!folder) return null
  const { id, name, icon, color, kind } = folder
  const above = lineageOf(firm, folder).filter(folders(firm).isVisible)
  return { id, name, icon, color, kind, path: above.map((one) => one.name).reverse() }
}

/** The rule that holds for a folder, the folder that it comes from, and the project that it lies in. */
export function accessOf(firm: Firm, folder: StoredFolder) {
  const lineage = lineageOf(firm, folder)
  const from = lineage.find(({ access, sensitive }) => access || sensitive)
  const rule: AccessRule = from?.access ?? { mode: from ? 'admins' : 'company', userIds: [], groupIds: [] }
  return { rule, from, project: lineage.find(({ kind }) => kind === 'project') }
}

/** Whether the team doesn't see it: only those who lead the firm, or whom they have chosen. */
export const isClosed = (firm: Firm, folder: StoredFolder) =>
  ['admins', 'people'].includes(accessOf(firm, folder).rule.mode)

/** The project whose folder it is, or lies below. */
export const projectIdOf = (firm: Firm, folder: StoredFolder) =>
  lineageOf(firm, folder).find(({ caseId }) => caseId)?.caseId

/** Whether one person alone sees it, without the administrators. */
export const isPrivate = (firm: Firm, folder: StoredFolder) => accessOf(firm, folder).rule.mode === 'private'

/** For a paper's history: all who see the paper later read it, also an auditor. */
export const nameInHistory = (firm: Firm, folder: StoredFolder) =>
  isPrivate(firm, folder) ? 'Nur ich' : folder.name

/** The folder whose rights hold for a project and all that hangs on it. */
export const folderOfCase = (firm: Firm, caseId: string) =>
  folders(wholeFirm(firm))
    .where('caseId', caseId)
    .find(({ kind }) => kind === 'project')

/** For those who leave the firm. */
export function leaveFolders(scope: Firm, userId: string) {
  const all = folders(wholeFirm(scope))
  const without = (userIds: string[]) => userIds.filter((id) => id !== userId)
  for (const { id, access, memberIds } of all.list())
    if (memberIds.includes(userId) || access?.userIds.includes(userId))
      all.patch(id, {
        access: access && { ...access, userIds: without(access.userIds) },
        memberIds: without(memberIds),
      })
}

function maySee(session: Session, folder: StoredFolder): boolean {
  const { rule, project } = accessOf(session, folder)
  const { id } = session.account
  if (rule.mode === 'private') return rule.userIds.includes(id)
  // Whoever was chosen may leave the firm. Administrators must be among the chosen, as everybody else.
  if (session.role === 'owner') return true
  switch (rule.mode) {
    case 'company':
      return session.role !== 'guest'
    case 'members':
      return project?.memberIds.includes(id) ?? false
    case 'people':
      return (
        rule.userIds.includes(id) ||
        rule.groupIds.some((group) => groups(session).get(group)?.userIds.includes(id))
      )
    case 'admins':
      return session.role === 'admin'
  }
}
