import { isRecord } from '@vandrel/shared'
import type { PublicLinkInfo } from '@vandrel/shared/wire/shareLinks'
import { ApiError, unusableAnswer } from '../errors'
import { transportError } from '../exchange'
import { ensureReadable } from '../fileBytes'
import { formOf } from '../formOf'
import { path } from '../path'
import { readBody } from '../readBody'
import { apiUrlWithQuery } from '../serverAddress'
import { DEFAULT_TIMEOUT_MS } from '../timeout'
import { uploadTimeoutFor } from '../uploadDocument'

/** What `unlock` gave for the password; none before, and none for a link without a password. */
type LinkSession = string | null | undefined

const FILE_MARKS = ['etag', 'last-modified', 'content-length', 'content-disposition']

/** A link as its recipient sees it. */
export const publicLinkApi = {
  info: (token: string, session?: LinkSession) => linkRequest<PublicLinkInfo>(path`/api/s/${token}`, session),
  unlock: (token: string, password: string) =>
    linkRequest<{ session: string }>(path`/api/s/${token}/unlock`, null, { password }),
  fileUrl: (token: string, session?: LinkSession, download = false) =>
    apiUrlWithQuery(path`/api/s/${token}/file`, { session, download: download ? 1 : null }),
  /** Tells the file from its next version; null once the link has ended or its password has run out. */
  async fileMark(token: string, session: LinkSession) {
    const { status, headers, body } = await fetch(publicLinkApi.fileUrl(token, session), {
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
    })
    void body?.cancel()
    if (status >= 500) return undefined
    return status >= 400 ? null : FILE_MARKS.map((name) => headers.get(name)).join()
  },
  upload: (token: string, session: LinkSession, file: File) =>
    linkRequest<{ fileName: string }>(
      path`/api/s/${token}/upload`,
      session,
      formOf({ file }),
      uploadTimeoutFor(file.size),
    ),
}

/**
 * Not `apiRequest`: the visitor may be signed in to another firm, and nothing of that sign-in may travel along or
 * end by a refusal here.
 */
async function linkRequest<T>(
  target: string,
  session: LinkSession,
  body?: object,
  timeoutMs = DEFAULT_TIMEOUT_MS,
): Promise<T> {
  const isJson = body !== undefined && !(body instanceof FormData)
  const signal = AbortSignal.timeout(timeoutMs)
  const response = await fetch(apiUrlWithQuery(target), {
    method: body ? 'POST' : 'GET',
    headers: {
      ...(session && { 'x-link-session': session }),
      ...(isJson && { 'content-type': 'application/json' }),
    },
    body: isJson ? JSON.stringify(body) : (body as FormData | undefined),
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    signal,
  }).catch(async () => {
    await ensureReadable(body)
    throw transportError(signal.aborted)
  })
  const answer = await readBody(response)
  const record = isRecord(answer) ? answer : null
  if (response.ok && !record) throw unusableAnswer()
  if (response.ok) return record as T

  const { code, message } = isRecord(record?.error) ? record.error : {}
  throw new ApiError(
    response.status,
    typeof code === 'string' ? code : 'error',
    typeof message === 'string' && message ? message : 'Das hat nicht geklappt.',
  )
}
