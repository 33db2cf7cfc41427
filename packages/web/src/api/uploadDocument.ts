import { isRecord } from '@vandrel/shared'
import type { UploadAnswer, UploadFields } from '@vandrel/shared/wire/documents'
import { reportUnless } from '@/platform/failures'
import { noteChange } from './changes'
import { type ApiError, isApiError, unusableAnswer } from './errors'
import { bearerHeader, type Exchange, exchangeNow, failureFor, transportError } from './exchange'
import { ensureReadable } from './fileBytes'
import { parseBody } from './readBody'
import { currentSession } from './session'
import { createTimeout } from './timeout'

export interface UploadOptions {
  /** Else the file's own name. */
  fileName?: string
  /** Else by the size of the file. */
  timeoutMs?: number
  signal?: AbortSignal | null
  /** Told the part that is sent, 0 to 1. */
  onProgress?: (fraction: number) => void
}

type AfterUpload = (file: Blob, answer: UploadAnswer) => unknown

let afterUpload: AfterUpload | null = null

/** Registers what follows every uploaded document. */
export function setAfterUploadHook(hook: AfterUpload) {
  afterUpload = hook
}

/** The document has arrived: whatever the hook meets is no failure of the upload. */
export function runAfterUploadHook(file: Blob, answer: UploadAnswer) {
  const run = async () => afterUpload?.(file, answer)
  void run().catch((error) => reportUnless(error, isApiError))
}

/** Two minutes and a second for every started 100,000 bytes. */
export const uploadTimeoutFor = (size: number) => 120_000 + 1000 * Math.ceil(Math.max(0, size) / 100_000)

export async function uploadDocument(
  file: Blob,
  fields: UploadFields = {},
  options: UploadOptions = {},
): Promise<UploadAnswer> {
  const session = currentSession()
  const answer = await sendFile('/api/documents', file, fields, options)
  if (session === currentSession()) runAfterUploadHook(file, answer)
  return answer
}

/** Sends a file with its fields as one form. `refusal` makes the error of an answer outside 200 to 299. */
export async function sendFile<Answer extends object = UploadAnswer>(
  path: string,
  file: Blob,
  fields: object,
  { fileName, timeoutMs, signal, onProgress }: UploadOptions,
  refusal: (status: number, body: unknown, sent: Exchange) => ApiError = failureFor,
): Promise<Answer> {
  if (signal?.aborted) throw transportError(false, signal)

  const form = new FormData()
  for (const [name, text] of fieldTexts(fields)) form.append(name, text)
  form.append('file', file, fileName || nameOf(file))

  const sent = exchangeNow(path)
  const timeout = timeoutMs ?? uploadTimeoutFor(file.size)
  const { status, body } = await postForm(sent, form, timeout, signal, onProgress)
  if (status < 200 || status > 299) throw refusal(status, body, sent)
  const answer = takenUpload<Answer>(body)
  noteChange(path)
  onProgress?.(1)
  return answer
}

/** `fetch` can't tell how much is sent, so uploads go the older way. */
function postForm(
  sent: Exchange,
  form: FormData,
  timeoutMs: number,
  signal: AbortSignal | null | undefined,
  onProgress: UploadOptions['onProgress'],
) {
  return new Promise<{ status: number; body: unknown }>((resolve, reject) => {
    const request = new XMLHttpRequest()
    const timeout = createTimeout(signal, timeoutMs)
    // Leaving the page aborts the request, too: only the caller's signal tells whether the upload was cancelled.
    const fail = () =>
      ensureReadable(form).then(() => reject(transportError(timeout.timedOut(), signal)), reject)

    request.open('POST', sent.url)
    for (const [name, value] of Object.entries({ Accept: 'application/json', ...bearerHeader(sent) }))
      request.setRequestHeader(name, value)

    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      timeout.extend(timeoutMs) // a throttled phone needs many minutes for a photo
      if (lengthComputable && total > 0) onProgress?.(Math.min(1, loaded / total))
    }
    request.onload = () => resolve({ status: request.status, body: parseBody(request.responseText) })
    request.onerror = request.onabort = fail
    request.onloadend = timeout.dispose

    timeout.signal.addEventListener('abort', () => request.abort(), { once: true })
    request.send(form)
  })
}

/** Form fields as they are sent. */
export const fieldTexts = (fields: object): [name: string, text: string][] =>
  Object.entries(fields)
    .filter(([, value]) => value != null && value !== '')
    .map(([name, value]) => [name, typeof value === 'object' ? JSON.stringify(value) : String(value)])

export const nameOf = (file: Blob) =>
  ('name' in file && typeof file.name === 'string' && file.name) || 'upload'

/**
 * A page of a hotel's network or a wrongly set up proxy also answers with 200. Only an object is the server's word
 * that it has the file; anything else counts as a server out of reach, so that the file is sent again.
 */
export function takenUpload<Answer extends object = UploadAnswer>(answer: unknown): Answer {
  if (isRecord(answer)) return answer as unknown as Answer
  throw unusableAnswer()
}
