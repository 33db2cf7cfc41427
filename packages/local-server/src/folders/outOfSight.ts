import { wholeFirm, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { directionOf, documents, isBill, type StoredDocument } from '../documents/documents'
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

/**
 * Where somebody keeps a paper for themselves: it isn't the firm's to book, or to show to an auditor. What lies in a
 * closed project is, and so are the invoices that the firm has written.
 */
export function personalFolderOf(firm: Firm, document: StoredDocument): StoredFolder | null {
  const folder = folders(firm).get(document.folderId)
  if (!folder || !isPrivate(firm, folder) || accessOf(firm, folder).project) return null
  return isBill(document) && directionOf(firm, document) === 'out' ? null : folder
}

/** By people who may see little else. No dunning letter: what warns an employee is easily taken for one. */
export const isToBook = ({ docType }: { docType: string }) =>
  ['rechnung', 'gutschrift', 'quittung'].includes(docType)

const isForOffice = (document: StoredDocument) => isToBook(document) || document.docType === 'mahnung'

/**
 * What changes with a paper's project. Out of the inbox or another project's folder it goes along, or back to where it
 * was filed. A project that not all may see takes it in from where all would read on, but leaves what is to be paid or
 * booked with those who do it, and what is for chosen people with them. Somebody's private one takes only what they
 * handed in.
 */
export function intoProject(firm: Firm, document: StoredDocument, caseId: string | null) {
  const { folderId, filing, createdBy } = document
  const all = folders(wholeFirm(firm))
  const current = all.get(folderId)
  const formerId = current && projectIdOf(firm, current)
  const target = caseId ? folderOfCase(firm, caseId) : formerId && all.get(filing?.folderId)
  if (!current || !target || formerId === caseId) return { caseId }
  const { mode, userIds } = accessOf(firm, target).rule
  const isOpen = mode === 'company'
  const { rule, from } = accessOf(firm, current)
  // What a project keeps from some of its own people would lie open elsewhere.
  const isKeptApart = !!from && !from.caseId && projectIdOf(firm, from) === formerId
  const leaves = formerId ? !isKeptApart : current.isInbox || (!isOpen && rule.mode === 'company')
  const isTaken = isOpen || (!isForOffice(document) && (mode !== 'private' || userIds.includes(createdBy)))
  return { caseId, ...(leaves && isTaken && { folderId: target.id }) }
}
