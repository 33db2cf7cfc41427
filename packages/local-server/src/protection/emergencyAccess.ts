/*
 * Opens a colleague's private folder to one person for 24 hours, against a stated reason.
 * openAccess stores an entry with an expiry, logs the reason and notifies the owner; the folder's
 * own rule isn't changed. papersIn and readPaper then look the entry up again on each call, so
 * access stops by itself once it has expired. They search the whole firm instead of what the
 * session may see, which is why findOwnAccess has to come first.
 */
import type { EmergencyAccess } from '@vandrel/shared/wire/people'
import { everybody, firmTable, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { documents, type StoredDocument } from '../documents/documents'
import { accessOf, folderIdsBelow, folders, type StoredFolder } from '../folders/folders'
import { forbidden, invalid, notFound } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { log } from './auditChain'

const LIFETIME_MS = 24 * 3_600_000
/**
 * Counted from the opening, so an entry stays listed for weeks after it has expired.
 */
const SHOWN_MS = 30 * 24 * 3_600_000

/**
 * The folder's name is stored as it was at the opening. Only expiresAt changes later, when the
 * access is ended early.
 */
interface StoredAccess {
  id: string
  folderId: string
  folderName: string
  userId: string
  reason: string
  createdAt: string
  expiresAt: string
}

/** Each reads one colleague's private folder for a day. Everybody who may open one sees all of them. */
const emergencies = firmTable<StoredAccess>('emergencyAccesses', {
  missing: 'Diesen Notzugang gibt es nicht mehr.',
  visibleTo: everybody,
})

/**
 * The comparison is strict, so an access that was ended by setting its expiry to now is over at
 * once.
 */
const isActive = ({ expiresAt }: StoredAccess) => Date.parse(expiresAt) > Date.now()

function describeAccess(firm: Firm, access: StoredAccess): EmergencyAccess {
  const { userId, ...shown } = access
  return {
    ...shown,
    user: { name: accounts(firm.server).get(userId)?.name ?? 'Unbekannt' },
    active: isActive(access),
  }
}

export const recentAccesses = (firm: Firm) =>
  emergencies(firm)
    .list(({ createdAt }) => Date.parse(createdAt) > Date.now() - SHOWN_MS)
    .reverse()
    .map((access) => describeAccess(firm, access))

/** Private folders of others, each with its owner. */
export const closedFolders = (session: Session) =>
  folders(wholeFirm(session))
    .list(({ access }) => access?.mode === 'private' && !access.userIds.includes(session.account.id))
    .map((folder) => ({ folder, ownerId: folder.access!.userIds[0] ?? null }))

export function openAccess(session: Session, folderId: string, reason: string): EmergencyAccess {
  // Searching the closed folders is also the check: a folder that isn't private, or that the
  // person can already open, is refused.
  const closed = closedFolders(session).find(({ folder }) => folder.id === folderId)
  if (!closed) throw invalid('folderId', 'Diesen Ordner kann man nicht über den Notzugang öffnen.')
  const { folder, ownerId } = closed
  const now = Date.now()
  const access = emergencies(session).add({
    folderId,
    folderName: folder.name,
    userId: session.account.id,
    reason,
    createdAt: new Date(now).toISOString(),
    expiresAt: new Date(now + LIFETIME_MS).toISOString(),
  })
  log(session, `Notzugang zu „${folder.name}“ geöffnet: ${reason}`)
  // A private folder that lists no user has no owner to tell; the log line is written all the
  // same.
  if (ownerId) {
    const title = `${session.account.name} liest 24 Stunden lang Deinen Ordner „${folder.name}“`
    notify(session, ownerId, { kind: 'info', title, body: `Notzugang: ${reason}` })
  }
  return describeAccess(session, access)
}

/**
 * Ending moves the expiry and keeps the entry, so it still shows among the recent ones. Ending it
 * twice changes nothing and adds no second log line.
 */
export function endAccess(session: Session, id: string) {
  const access = emergencies(session).require(id)
  if (!isActive(access)) return
  emergencies(session).patch(id, { expiresAt: new Date().toISOString() })
  log(session, `Notzugang zu „${access.folderName}“ beendet`)
}

/** Only for the one who gave the reason, and only while it lasts. */
function findOwnAccess(session: Session, id: string): StoredAccess {
  const access = emergencies(session).require(id)
  if (access.userId !== session.account.id) throw forbidden('Diesen Notzugang hat jemand anderes geöffnet.')
  if (!isActive(access)) throw forbidden('Dieser Notzugang ist beendet.')
  return access
}

/** What lies under the folder's own rule; a subfolder that is closed in its own way stays closed. */
export function papersIn(session: Session, accessId: string): StoredDocument[] {
  const firm = wholeFirm(session)
  const { folderId } = findOwnAccess(session, accessId)
  // A subfolder without a rule of its own gets its access from this folder, so its papers are
  // included. One with its own rule names itself as the origin and drops out.
  const isUnderRule = (folder: StoredFolder | undefined) =>
    folder !== undefined && accessOf(firm, folder).from?.id === folderId
  return [...folderIdsBelow(firm, folderId)]
    .filter((id) => isUnderRule(folders(firm).get(id)))
    .flatMap((id) => documents(firm).where('folderId', id))
    .filter(({ trash }) => !trash)
}

export function readPaper(session: Session, accessId: string, documentId: string): StoredDocument {
  // Looking only among the papers of this access gives the same answer for a document that is
  // elsewhere, in the trash or unknown.
  const paper = papersIn(session, accessId).find(({ id }) => id === documentId)
  if (!paper) throw notFound('Dieses Dokument gibt es nicht.')
  log(session, `Über den Notzugang gelesen: ${paper.title}`, paper.id)
  return paper
}
