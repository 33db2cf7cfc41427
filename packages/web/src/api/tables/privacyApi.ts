/*
 * Searches for people in the firm's data, reports what is stored about them, erases it, and
 * exports it as an archive. The first three are ordinary calls with a checked answer. The export
 * goes through `exchange` directly, because it needs the raw response: a blob on success, an error
 * body otherwise, and the file name from a header.
 */
import { isRecord } from '@vandrel/shared'
import type {
  PrivacyEraseResult,
  PrivacyReport,
  PrivacySubject,
  PrivacySubjectQuery,
} from '@vandrel/shared/wire/privacy'
import { apiRequest } from '../client'
import { ApiError } from '../errors'
import { post } from '../post'
import { bearerHeader, exchange, exchangeNow } from '../exchange'
import { readBody } from '../readBody'
import { LONGEST_TIMEOUT_MS } from '../timeout'
import { usablePage, usableRecord } from '../usableAnswer'

const ERASE_TIMEOUT_MS = 120_000

/** What the firm has stored about someone: told, handed over, erased. */
export const privacyApi = {
  search: (q: string, signal?: AbortSignal) =>
    apiRequest<{ items: PrivacySubject[] }>('GET', '/api/privacy/subjects', { query: { q }, signal }).then(
      usablePage,
    ),
  report: (body: PrivacySubjectQuery, signal?: AbortSignal) =>
    post<PrivacyReport>('/api/privacy/subject/report', body, 'same', { signal }).then(usableRecord),
  // The type demands a literal `confirm: true`, so a caller cannot start an erasure without
  // writing the consent out.
  erase: (body: PrivacySubjectQuery & { documentIds: string[]; confirm: true }) =>
    post<PrivacyEraseResult>('/api/privacy/subject/erase', body, 'same', {
      timeoutMs: ERASE_TIMEOUT_MS,
    }).then(usableRecord),

  async export(query: PrivacySubjectQuery): Promise<{ blob: Blob; fileName: string }> {
    // Must come first: the bearer header is made from this very exchange, which is then passed to
    // `exchange` too.
    const sent = exchangeNow('/api/privacy/subject/export')
    const headers = { 'Content-Type': 'application/json', ...bearerHeader(sent) }
    const { response, body } = await exchange<unknown>(
      sent,
      { method: 'POST', headers, body: JSON.stringify(query) },
      { timeoutMs: LONGEST_TIMEOUT_MS }, // packing an archive takes as long as it takes
      (answer) => (answer.ok ? answer.blob() : readBody(answer)),
    )
    // Has to precede the cast below. `body` is a blob only when the response was ok; otherwise it
    // is what `readBody` made of the refusal.
    if (!response.ok) throw exportError(response.status, body)
    return { blob: body as Blob, fileName: fileNameIn(response.headers) ?? 'Auskunft.zip' }
  },
}

/** The server's sentence is shown as it is. */
function exportError(status: number, body: unknown) {
  // Expects `{ error: { code, message } }`. With any other shape both are undefined, and the
  // fallbacks below apply.
  const { code, message } = isRecord(body) && isRecord(body.error) ? body.error : {}
  return new ApiError(
    status,
    typeof code === 'string' ? code : 'error',
    typeof message === 'string' && message ? message : 'Die Auskunft ließ sich nicht erstellen.',
  )
}

function fileNameIn(headers: Headers): string | null {
  // Reads only the encoded form of the name: `attachment; filename*=UTF-8''Akte%20A.zip` gives
  // `Akte A.zip`. A plain `filename=` or a missing header gives null, and the caller falls back to
  // its fixed name.
  const encoded = /filename\*=utf-8''([^;]+)/i.exec(headers.get('Content-Disposition') ?? '')?.[1]
  try {
    return encoded ? decodeURIComponent(encoded.trim()) : null
  } catch {
    // `decodeURIComponent` throws on a stray percent sign, as in `100%.zip`. A bad name must not
    // cost the user a finished download.
    return null // not encoded after all
  }
}
