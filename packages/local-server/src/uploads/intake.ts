import { createHash, randomUUID } from 'node:crypto'
import { readFileSync, renameSync, rmSync } from 'node:fs'
import { parse } from 'node:path'
import { isDocTypeId, isRecord } from '@vandrel/shared'
import { cases } from '../cases/cases'
import { wholeFirm, type Session } from '../core/session'
import {
  counts,
  documents,
  historyEntry,
  newDocument,
  onlySubmitted,
  submittedPapers,
  type StoredDocument,
} from '../documents/documents'
import { cleanFileName } from '../documents/fileTypes'
import { moveToProject } from '../filing/projectOfPaper'
import { folders, projectIdOf } from '../folders/folders'
import { queueReading } from '../reading/reader'
import { readMail } from '../reading/readMail'
import { addStamp, canBeStamped } from '../stamps/stamps'
import { zones } from '../zones/zones'
import { writeWhole } from '../storage/fileStore'

interface NewFile {
  fileName: string
  mime: string
  /** The capture that it belongs to. */
  clientId?: string | null
  /** What came with it: `source`, `title`, `docType`, `caseId`, `folderId`, `zoneId`, `capturedAt`, `geo`, `confidential`. */
  fields?: Readonly<Record<string, string>>
  tags?: string[]
  /** When the firm had it, if that was before now; else the time of its capture. */
  receivedAt?: string
  /** Makes a document of it even when the firm has the same file. */
  isCopyWanted?: boolean
  /** Nobody in the firm has uploaded it. */
  isFromOutside?: boolean
}

/** A file that lies complete in the upload folder. */
export interface Arrival extends NewFile {
  path: string
  sizeBytes: number
  sha256: string
}

export interface Taken {
  document: StoredDocument
  /** The firm had the file from elsewhere; a capture that comes a second time is none. */
  duplicate: boolean
}

export const sha256Of = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

export const documentWithFile = (session: Session, sha256: string) =>
  documents(session).find((one) => one.sha256 === sha256 && counts(one))

/** Sources of papers that this server writes itself; no upload may pass for one. */
const WRITTEN_HERE = ['form', 'webform', 'editor']

/** Makes a document of bytes in memory, as `takeIn` does. */
export function takeInBytes(session: Session, { bytes, ...file }: NewFile & { bytes: Uint8Array }): Taken {
  const path = session.server.files.upload(randomUUID())
  writeWhole(path, bytes)
  return takeIn(session, { ...file, path, sizeBytes: bytes.length, sha256: sha256Of(bytes) })
}

/** A paper with this file that they have handed in: it may have been filed where they don't see it, and look lost. */
function handedIn(session: Session, sha256: string) {
  const own = submittedPapers(session).find((one) => one.sha256 === sha256)
  const paper = own && documents(wholeFirm(session)).require(own.id)
  return paper && counts(paper) ? paper : undefined
}

/**
 * Takes a file in exactly once: a capture that was sent before, or a file the firm already has, leads to
 * the document there is. Runs without a pause, so that two requests at once can't both find nothing.
 */
export function takeIn(session: Session, arrival: Arrival): Taken {
  const { path, sha256, clientId, isCopyWanted, fields = {} } = arrival
  const sentBefore = (one: StoredDocument) =>
    one.clientId === clientId && one.createdBy === session.account.id
  const repeated = clientId && documents(wholeFirm(session)).find(sentBefore)
  const known =
    repeated || (!isCopyWanted && (documentWithFile(session, sha256) ?? handedIn(session, sha256)))
  if (!known) return { document: addDocument(session, arrival), duplicate: false }

  rmSync(path, { force: true })
  if (repeated) return { document: repeated, duplicate: false }
  const isFree = !known.caseId && !onlySubmitted(session, known.id)
  const chosen = isFree && cases(session).get(fields.caseId)
  return { document: chosen ? moveToProject(session, known, chosen) : known, duplicate: true }
}

function addDocument(session: Session, arrival: Arrival): StoredDocument {
  const { mime, path, fields = {} } = arrival
  const enclosures = mime === 'message/rfc822' ? readMail(readFileSync(path)).enclosures : []
  if (enclosures.length === 0) return addPaper(session, arrival)

  // Read as a bill, the mail that brings one would be owed, too.
  const cover = addPaper(session, { ...arrival, fields: { docType: 'brief', ...fields } })
  const { title: _title, docType: _docType, ...place } = fields
  for (const { name, ...file } of enclosures)
    takeInBytes(session, {
      ...file,
      fileName: cleanFileName(name),
      receivedAt: arrival.receivedAt,
      fields: place,
    })
  return cover
}

function addPaper(session: Session, arrival: Arrival): StoredDocument {
  const { path, fileName, mime, sizeBytes, sha256, clientId = null, fields = {}, tags = [] } = arrival
  // A project, zone or folder that is gone by now must not cost the file: it is filed as without them.
  const zone = zones(session).get(fields.zoneId)
  const folder = folders(session).get(fields.folderId)
  const place = folder ?? folders(session).get(zone?.folderId)
  const ownCaseId = fields.caseId ?? zone?.caseId
  const caseId = cases(session).get(ownCaseId ?? (place && projectIdOf(session, place)))?.id ?? null
  // A capture may have waited for days until there was a network. A device's clock may also be ahead.
  const receivedMs = Date.parse(arrival.receivedAt ?? fields.capturedAt ?? '')
  const document = newDocument({
    fileName,
    mime,
    sizeBytes,
    sha256,
    clientId,
    tags,
    createdBy: session.account.id,
    title: fields.title?.trim().slice(0, 200) || parse(fileName).name || 'Dokument',
    source: fields.source && !WRITTEN_HERE.includes(fields.source) ? fields.source : 'upload',
    zoneId: zone?.id ?? null,
    folderId: folder && folder.kind !== 'smart' && !folder.isInbox ? folder.id : null,
    caseId,
    lentCase: caseId && !ownCaseId ? { caseId, formerId: null } : null,
    ...(isDocTypeId(fields.docType) && { docType: fields.docType, typeConfidence: 1 }),
    ...(fields.confidential === 'sick' && { dataClass: 'health' }),
    capturedAt: fields.capturedAt ?? null,
    geo: readPlace(fields.geo),
    ...(receivedMs < Date.now() && { receivedAt: new Date(receivedMs).toISOString() }),
    history: [
      historyEntry(arrival.isFromOutside ? wholeFirm(session) : session, ['document.created', 'Hochgeladen']),
    ],
  })
  renameSync(path, session.server.files.original(document.id))
  documents(session).put(document)
  if (zone?.autoStampReceived && canBeStamped(document)) addStamp(session, document, 'received')
  queueReading(session, document.id)
  return document
}

function readPlace(text = 'null'): object | null {
  try {
    const place: unknown = JSON.parse(text)
    return isRecord(place) ? place : null
  } catch (error) {
    if (error instanceof SyntaxError) return null
    throw error
  }
}
