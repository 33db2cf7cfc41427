import { isRecord } from '@vandrel/shared'
import type { UploadAnswer, UploadFields, UploadSession, UploadStart } from '@vandrel/shared/wire/documents'
import { hasWebCrypto, sha256Hex } from '@/platform/sha256'
import { sendBinary } from './client'
import { ApiError, unusableAnswer } from './errors'
import { sessionEnded, transportError } from './exchange'
import { path } from './path'
import { post } from './post'
import { currentSession } from './session'
import { fieldTexts, nameOf, runAfterUploadHook, takenUpload, type UploadOptions } from './uploadDocument'

/** The server may ask for smaller pieces, never for larger ones. */
export const UPLOAD_CHUNK_BYTES = 524_288

const MAX_STALLS = 3

export const resumableUploadApi = {
  start: (body: UploadStart) => post<UploadSession>('/api/uploads', body, 'clientId'),
  chunk: (id: string, offset: number, bytes: Blob, signal?: AbortSignal | null) =>
    sendBinary<{ received: number }>('PUT', path`/api/uploads/${id}`, bytes, { query: { offset }, signal }),
  finish: (id: string, fields: Record<string, string>, signal?: AbortSignal | null) =>
    post<UploadAnswer>(path`/api/uploads/${id}/finish`, { fields }, 'same', { signal, timeoutMs: 120_000 }),
}

/** Sends a large file in pieces and goes on where the server stands, also after an earlier attempt broke off. */
export async function resumableUpload(
  file: Blob,
  fields: UploadFields,
  { fileName, signal, onProgress }: UploadOptions = {},
  calls = resumableUploadApi,
): Promise<UploadAnswer> {
  const session = currentSession()
  /** Before each call: the caller still wants the file sent, and its owner is still signed in. */
  const ensureWanted = () => {
    if (signal?.aborted) throw transportError(false, signal)
    if (session !== currentSession()) throw sessionEnded()
  }

  const sha256 = await hashOf(file)
  ensureWanted()
  const upload = await calls.start({
    clientId: String(fields.clientId),
    fileName: fileName || nameOf(file),
    mime: file.type || 'application/octet-stream',
    size: file.size,
    ...(sha256 && { sha256 }),
  })
  let offset = receivedIn(upload)
  const pieceSize = Math.min(UPLOAD_CHUNK_BYTES, upload.chunkSize || UPLOAD_CHUNK_BYTES)

  async function sendRest() {
    let furthest = offset
    let stalls = 0
    while (offset < file.size) {
      ensureWanted()
      const piece = file.slice(offset, Math.min(file.size, offset + pieceSize), 'application/octet-stream')
      const received = await calls.chunk(upload.id, offset, piece, signal).then(receivedIn, receivedFromError)
      // A server that lost a part may go back and catch up, but not time and again.
      if (received > furthest) stalls = 0
      else if (received <= offset && ++stalls === MAX_STALLS) throw unusableAnswer()
      furthest = Math.max(furthest, received)
      offset = received
      onProgress?.(Math.min(0.99, offset / file.size))
    }
    ensureWanted()
  }

  const finish = () => calls.finish(upload.id, uploadFormFields(fields), signal).then(takenUpload)

  await sendRest()
  const answer = await finish().catch(async (error: unknown) => {
    offset = receivedFromError(error) // the server misses something: once more, then its refusal holds
    await sendRest()
    return finish()
  })
  onProgress?.(1)
  if (session === currentSession()) runAfterUploadHook(file, answer)
  return answer
}

const uploadFormFields = ({ clientId: _known, ...fields }: UploadFields) =>
  Object.fromEntries(fieldTexts(fields))

async function hashOf(file: Blob) {
  try {
    return hasWebCrypto() ? await sha256Hex(await file.arrayBuffer()) : null
  } catch {
    return null // the upload works without it
  }
}

const isByteCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0

function receivedIn(answer: { received: number }): number {
  if (isRecord(answer) && isByteCount(answer.received)) return answer.received
  throw unusableAnswer()
}

/** Where to go on after a refusal that says how much has arrived; any other failure ends the upload. */
function receivedFromError(error: unknown): number {
  if (error instanceof ApiError) {
    const isCorrection = error.status === 409 || error.status === 422
    if (isCorrection && isRecord(error.details) && isByteCount(error.details.received))
      return error.details.received
    // The server has forgotten an upload that it had just begun. The file is not to blame and may come again.
    if (error.status === 404 || error.status === 410) throw unusableAnswer()
  }
  throw error
}
