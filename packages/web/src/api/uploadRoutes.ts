import type { UploadAnswer, UploadFields } from '@vandrel/shared/wire/documents'
import { ignoring, reportUnless } from '@/platform/failures'
import { isAboutFile, isApiError, isUnreached } from './errors'
import { sessionEnded } from './exchange'
import { filingApi } from './tables/filingApi'
import { resendUnheard } from './post'
import { getFolder, moveDocuments, uploadToDropzone } from './tables/placingCalls'
import { resumableUpload } from './resumableUpload'
import { currentSession } from './session'
import { refreshIfDue } from './token'
import { uploadDocument, type UploadOptions } from './uploadDocument'

const RESUMABLE_FROM_BYTES = 4_194_304

type Upload = (file: Blob, fields: UploadFields, options?: UploadOptions) => Promise<UploadAnswer>

export interface UploadRoutes {
  toDocuments: Upload
  toZone: (zoneId: string, file: Blob, fields: UploadFields, options?: UploadOptions) => Promise<UploadAnswer>
  getFolder: (folderId: string) => Promise<unknown>
  moveToFolder: (folderId: string, documentIds: string[]) => Promise<unknown>
  toResumable?: Upload
  joined: typeof filingApi.combine
}

export const defaultUploadRoutes: UploadRoutes = {
  toDocuments: uploadDocument,
  toZone: uploadToDropzone,
  getFolder,
  moveToFolder: moveDocuments,
  toResumable: resumableUpload,
  joined: filingApi.combine,
}

/** Large files go in pieces, so that a broken connection doesn't cost all of them. */
export const shouldResume = (file: Blob, { clientId, zoneId }: UploadFields) =>
  !!clientId && !zoneId && file.size >= RESUMABLE_FROM_BYTES

/** Sends a captured file the way its fields ask for: through a filing zone, as photos to join, in pieces, or as one form. */
export async function uploadRoute(
  file: Blob,
  fields: UploadFields,
  options: UploadOptions = {},
  routes = defaultUploadRoutes,
): Promise<UploadAnswer> {
  const session = currentSession()
  // The token may have run out while the phone slept: a refused upload would sign out the owner of the file.
  await refreshIfDue()
  const { zoneId, photos, ...placed } = fields
  const { folderId, ...rest } = placed
  // Deleted meanwhile, it would leave a confidential paper in the inbox, where everybody looks.
  if (folderId && session === currentSession()) await routes.getFolder(folderId)
  if (session !== currentSession()) throw sessionEnded()

  if (photos) return sendJoined(photosIn(file, photos), rest, routes)
  const isOnlyZoneGone = (error: unknown) =>
    !!folderId && isApiError(error) && error.status === 404 && session === currentSession()
  const filed = zoneId && (await routes.toZone(zoneId, file, rest, options).catch(ignoring(isOnlyZoneGone)))
  if (filed) return filed

  // A server that knows the folder files it there at once: in the inbox, a confidential paper would be open to all.
  const send = (shouldResume(file, fields) && routes.toResumable) || routes.toDocuments
  const answer = await send(file, placed, options)

  const documentId = answer.document?.id
  if (folderId && documentId && answer.duplicate !== true && session === currentSession()) {
    try {
      await resendUnheard(() => routes.moveToFolder(folderId, [documentId]))
    } catch (error) {
      if (isUnreached(error)) throw error // sent again, it is the same document
      reportUnless(error, isApiError) // the document has arrived: it waits in the inbox.
    }
  }
  return answer
}

/** One document, or one for each photo when the server can't join them: they may exist nowhere else. */
async function sendJoined(photos: File[], fields: UploadFields, routes: UploadRoutes): Promise<UploadAnswer> {
  try {
    return await routes.joined(photos, fields)
  } catch (failure) {
    if (!isAboutFile(failure)) throw failure
  }
  const answers: UploadAnswer[] = []
  for (const [index, photo] of photos.entries())
    answers.push(await routes.toDocuments(photo, { ...fields, clientId: `${fields.clientId}-${index}` }))
  return answers[0]!
}

function photosIn(file: Blob, photos: NonNullable<UploadFields['photos']>) {
  let end = 0
  return photos.map(({ name, type, size }) => new File([file.slice(end, (end += size))], name, { type }))
}
