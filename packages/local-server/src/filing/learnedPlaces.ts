import { docTypeLabel, GERMAN_MONTHS } from '@vandrel/shared'
import { cases } from '../cases/cases'
import { firmTable, sessionIn, staff, wholeFirm, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { directionOf, documents, namesPerson, senderOf, type StoredDocument } from '../documents/documents'
import { accessOf, folders, type StoredFolder } from '../folders/folders'
import { sessionsIn } from '../people/colleagues'

/** What a correction taught the firm's assistant. */
interface Learned {
  id: string
  signal: string
  target: string
  taughtBy: string
  /** Where the next paper of this sender and type goes. */
  folderId?: string
  /** The paper that was put there. */
  paperId?: string
}

export const learned = firmTable<Learned>('learned', {
  visibleTo(session) {
    const isForStaff = staff(session)()
    return ({ folderId }) => isForStaff && (!folderId || folders(session).get(folderId) !== undefined)
  },
})

const keyOf = ({ senderId, docType }: StoredDocument) => `${senderId}/${docType}`

const isClosedToStaff = (firm: Firm, { id }: StoredFolder) =>
  sessionsIn(firm).some((person) => person.role !== 'guest' && !folders(person).get(id))

/**
 * Only the office puts papers of others out of their colleagues' sight: a member does so with their own. What an insurer
 * writes of one client's illness hides no letter about the next client.
 */
export function learnedFolder(firm: Firm, document: StoredDocument) {
  const { folderId, taughtBy = '', paperId } = learned(wholeFirm(firm)).get(keyOf(document)) ?? {}
  const folder = folders(wholeFirm(firm)).get(folderId)
  const client = cases(wholeFirm(firm)).get(documents(wholeFirm(firm)).get(paperId)?.caseId)
  const isOfAnother =
    client?.kind === 'person' && client.id !== document.caseId && !namesPerson(firm, document, client.name)
  const teacher = sessionIn(firm, taughtBy)
  const mayHide = taughtBy === document.createdBy || (!!teacher && isAdminRole(teacher.role))
  return folder && ((mayHide && !isOfAnother) || !isClosedToStaff(firm, folder)) ? folder : undefined
}

/** Of "2026" or "Januar": what comes next belongs into another one. */
const OF_A_TIME = new RegExp(String.raw`\b(?:20\d\d|${GERMAN_MONTHS.join('|')})\b`, 'i')

/** The health insurer, too, writes of one colleague today and of another tomorrow. */
const isPersonsFile = (firm: Firm, folder: StoredFolder) =>
  !!folder.parentId && !!accessOf(firm, folder).from?.sensitive

/** To be called before somebody puts a paper there. Back where it was filed by itself, it teaches nothing. */
export function learnPlace(session: Session, document: StoredDocument, folder: StoredFolder) {
  const { id, name, isInbox } = folder
  const sender = senderOf(session, document)
  if (!sender || directionOf(session, document) === 'out' || isPersonsFile(session, folder)) return
  const rows = learned(wholeFirm(session))
  const key = keyOf(document)
  if (isInbox || id === document.filing?.folderId) rows.remove(key)
  else if (!OF_A_TIME.test(name))
    rows.put({
      id: key,
      signal: `${docTypeLabel(document.docType)} von ${sender}`,
      target: name,
      taughtBy: session.account.id,
      folderId: id,
      paperId: document.id,
    })
}
