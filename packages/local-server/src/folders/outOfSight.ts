import { wholeFirm, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { documents, type StoredDocument } from '../documents/documents'
import { forbidden } from '../http/refusal'
import {
  accessOf,
  folderIdsBelow,
  folderOfCase,
  folders,
  isPrivate,
  projectIdOf,
  type StoredFolder,
} from './folders'

/**
 * What goes into a private folder is gone for everybody else, even for administrators. So only they take a paper there,
 * and who handed it in.
 */
function mayHide(session: Session, { createdBy, folderId }: StoredDocument): boolean {
  if (isAdminRole(session.role) || createdBy === session.account.id) return true
  const current = folders(wholeFirm(session)).get(folderId)
  return !!current && isPrivate(session, current)
}

export function refuseToHide(session: Session, paper: StoredDocument, place: StoredFolder) {
  if (!mayHide(session, paper))
    throw forbidden(`Von anderen abgelegt, und „${place.name}“ siehst nur Du. Bitte frag einen Admin.`)
}

/** The same for all that goes by a folder's rule, before the folder or its content becomes private. */
export function refuseToHideContent(session: Session, folder: StoredFolder) {
  const firm = wholeFirm(session)
  const ruleOf = (one: StoredFolder) => accessOf(firm, one).from?.id
  const inside = [...folderIdsBelow(firm, folder.id)]
    .filter((id) => ruleOf(folders(firm).require(id)) === ruleOf(folder))
    .flatMap((id) => documents(firm).where('folderId', id))
  if (!inside.every((paper) => mayHide(session, paper)))
    throw forbidden(
      `In „${folder.name}“ liegen Dokumente von anderen, die dann nur noch Du siehst. Bitte frag einen Admin.`,
    )
}

const isForOffice = ({ docType }: StoredDocument) =>
  ['rechnung', 'gutschrift', 'mahnung', 'quittung'].includes(docType)

/**
 * What changes with a paper's project. One that not all may see takes it into its folder: where it lay, all would read
 * on. Somebody's private project takes only what they handed in. What is to be paid or booked stays with those who do it,
 * and what is for chosen people with them.
 */
export function intoProject(firm: Firm, document: StoredDocument, caseId: string | null) {
  const { folderId, createdBy } = document
  const target = caseId ? folderOfCase(firm, caseId) : undefined
  const current = folders(wholeFirm(firm)).get(folderId)
  if (!target || !current || projectIdOf(firm, current) === caseId) return { caseId }
  const { mode, userIds } = accessOf(firm, target).rule
  const isClosed = mode === 'private' ? userIds.includes(createdBy) : mode !== 'company'
  const isOpen = ['company', 'members'].includes(accessOf(firm, current).rule.mode)
  return { caseId, ...(isClosed && isOpen && !isForOffice(document) && { folderId: target.id }) }
}
