import { docTypeLabel, GERMAN_MONTHS } from '@vandrel/shared'
import { firmTable, staff, wholeFirm, type Firm, type Session } from '../core/session'
import { directionOf, senderOf, type StoredDocument } from '../documents/documents'
import { folders, type StoredFolder } from '../folders/folders'

/** What a correction taught the firm's assistant. */
interface Learned {
  id: string
  signal: string
  target: string
  taughtBy: string
  /** Where the next paper of this sender and type goes. */
  folderId?: string
}

export const learned = firmTable<Learned>('learned', {
  visibleTo(session) {
    const isForStaff = staff(session)()
    return ({ folderId }) => isForStaff && (!folderId || folders(session).get(folderId) !== undefined)
  },
})

const keyOf = ({ senderId, docType }: StoredDocument) => `${senderId}/${docType}`

export const learnedFolderId = (firm: Firm, document: StoredDocument) =>
  learned(wholeFirm(firm)).get(keyOf(document))?.folderId

/** Of "2026" or "Januar": what comes next belongs into another one. */
const OF_A_TIME = new RegExp(String.raw`\b(?:20\d\d|${GERMAN_MONTHS.join('|')})\b`, 'i')

/** To be called before somebody puts a paper there. Back where it was filed by itself, it teaches nothing. */
export function learnPlace(session: Session, document: StoredDocument, { id, name, isInbox }: StoredFolder) {
  const sender = senderOf(session, document)
  if (!sender || directionOf(session, document) === 'out') return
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
    })
}
