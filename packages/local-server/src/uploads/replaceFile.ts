import { randomUUID } from 'node:crypto'
import { copyFileSync, renameSync } from 'node:fs'
import { firmTable, together, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import {
  changeDocument,
  findValidDocument,
  refuseWhileReading,
  textOf,
  texts,
  visibleWithDocument,
  type DocumentEvent,
  type StoredDocument,
} from '../documents/documents'
import { queueReading } from '../reading/reader'
import { refuseWhileCheckedOut } from '../versions/checkouts'
import { sha256Of } from './intake'
import { writeWhole } from '../storage/fileStore'

/** One of the files that a document has had. */
export interface FileVersion extends Pick<
  StoredDocument,
  'fileName' | 'mime' | 'sizeBytes' | 'sha256' | 'pageOrigins'
> {
  /** Also names its bytes in `files.original`; the current version has the document's id. */
  id: string
  documentId: string
  /** From 1. */
  versionNo: number
  createdAt: string
  /** The person's name. */
  createdBy: string | null
  note: string | null
  /** What was read of it. */
  text: string
}

const fileVersions = firmTable<FileVersion>('fileVersions', { visibleTo: visibleWithDocument })

/** Oldest first; the last is the file as it is now. */
export function versionsOf(session: Session, document: StoredDocument): FileVersion[] {
  const { id, fileName, mime, sizeBytes, sha256, pageOrigins, createdAt } = document
  const kept = fileVersions(wholeFirm(session)).where('documentId', id)
  const former = kept.filter((version) => version.id !== id)
  // What came by a link or web form is kept for whoever made that.
  const isFromOutside = document.history.some(
    ({ action, actorKind }) => action === 'document.created' && actorKind === 'system',
  )
  const createdBy = isFromOutside ? null : (accounts(session.server).get(document.createdBy)?.name ?? null)
  const origin = kept.find((version) => version.id === id) ?? { createdAt, createdBy, note: null }
  const file = { fileName, mime, sizeBytes, sha256, pageOrigins, text: textOf(session, document) }
  return [...former, { ...origin, ...file, id, documentId: id, versionNo: former.length + 1 }]
}

export const earlierVersionsOf = (session: Session, document: StoredDocument) =>
  versionsOf(session, document).slice(0, -1)

/** Forgets the versions of a document and gives the ids that their files lie under. */
export function dropVersions(firm: Firm, documentId: string): string[] {
  const ids = fileVersions(firm)
    .where('documentId', documentId)
    .map(({ id }) => id)
  for (const id of ids) fileVersions(firm).remove(id)
  return ids
}

interface Replacement extends Partial<Pick<StoredDocument, 'fileName' | 'mime' | 'pages' | 'pageOrigins'>> {
  bytes: Uint8Array
  note?: string | null
  /** The words of each page of a PDF that this server has written: nothing has to be read. */
  texts?: string[]
}

/** Gives a document a new file and has it read again. The former file stays as a version. */
export function replaceFile(
  session: Session,
  id: string,
  { bytes, note = null, texts: written, ...file }: Replacement,
  event: DocumentEvent,
) {
  const { files } = session.server
  const before = findValidDocument(session, id)
  refuseWhileReading(before)
  refuseWhileCheckedOut(session, id)

  const former = { ...versionsOf(session, before).at(-1)!, id: randomUUID() }
  const draft = files.upload(randomUUID())
  writeWhole(draft, bytes)
  copyFileSync(files.original(id), files.original(former.id))
  const after = together(session, () => {
    const createdAt = new Date().toISOString()
    fileVersions(session).put(former)
    fileVersions(session).put({ ...former, id, text: '', createdAt, createdBy: session.account.name, note })
    if (written) texts(session).put({ id, pages: written })
    else texts(session).remove(id) // else it would pass for the new file's, should that be unreadable
    const content = { sizeBytes: bytes.length, sha256: sha256Of(bytes), thumbMime: null }
    return changeDocument(
      session,
      id,
      { ...file, ...content, ...(!written && { status: 'processing' }) },
      event,
    )
  })
  renameSync(draft, files.original(id))
  if (!written) queueReading(session, id)
  return after
}
