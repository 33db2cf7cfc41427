import { wholeFirm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { documents, type StoredDocument } from '../documents/documents'
import { forbidden } from '../http/refusal'
import { accessOf, folderIdsBelow, folders, isPrivate, type StoredFolder } from './folders'

/**
 * What goes into a private folder is gone for everybody else, even for administrators. So only they take a paper there,
 * and who handed it in.
 */
export function refuseToHide(session: Session, { createdBy, folderId }: StoredDocument, place: StoredFolder) {
  const current = folders(wholeFirm(session)).get(folderId)
  if (isAdminRole(session.role) || createdBy === session.account.id) return
  if (current && isPrivate(session, current)) return
  throw forbidden(`Von anderen abgelegt, und „${place.name}“ siehst nur Du. Bitte frag einen Admin.`)
}

/** The same for all that goes by a folder's rule, when the folder becomes private or its content moves to `place`. */
export function refuseToHideContent(session: Session, folder: StoredFolder, place = folder) {
  const firm = wholeFirm(session)
  const ruleOf = (one: StoredFolder) => accessOf(firm, one).from?.id
  for (const id of folderIdsBelow(firm, folder.id)) {
    if (ruleOf(folders(firm).require(id)) !== ruleOf(folder)) continue
    for (const paper of documents(firm).where('folderId', id)) refuseToHide(session, paper, place)
  }
}
