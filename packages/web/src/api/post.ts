import { isSameValue } from '@/platform/changedFields'
import { ignoring } from '@/platform/failures'
import { type RequestOptions, sendRequest } from './client'
import { isApiError } from './errors'
import { onSessionEnd } from './session'

/**
 * Looks for what got no answer. `since` is shortly before it was first sent: an older record is another one. The `find`
 * of the first try is asked, so what was known then may rule out others.
 */
interface Find<Made> {
  find: (since: number) => Promise<Made | undefined>
}

type PostOptions = Omit<RequestOptions, 'body'>

const CLOCKS_DIFFER_MS = 5 * 60_000

/** The calls that got no answer, each with the way to look for it. They may have arrived all the same. */
let unsureCalls = new Map<string, () => Promise<unknown>>()
onSessionEnd(() => (unsureCalls = new Map())) // the next user's are others, and so are late answers to this one

/** 501 says that the server can't do it at all. */
const isRefusal = (failure: unknown) =>
  isApiError(failure) && failure.status > 0 && (failure.status < 500 || failure.status === 501)

/**
 * The one way to send what makes something. When an answer gets lost, people press again, so each call says what a
 * repetition means to the server: the `'same'` state as after the first; the same record, known by the `'clientId'` in
 * the body; or a second one, unless `find` finds the first.
 */
export async function post<Made = unknown>(
  path: string,
  body: { clientId: string },
  again: 'clientId',
  options?: PostOptions,
): Promise<Made>
export async function post<Made = unknown>(
  path: string,
  body: unknown,
  again: 'same' | Find<Made>,
  options?: PostOptions,
): Promise<Made>
export async function post<Made>(
  path: string,
  body: unknown,
  again: 'same' | 'clientId' | Find<Made>,
  options?: PostOptions,
): Promise<Made> {
  const send = () => sendRequest<Made>('POST', path, { ...options, body })
  return typeof again === 'string' ? send() : sendOnce(contentOf(path, body, options), again.find, send)
}

async function sendOnce<Made>(content: string, find: Find<Made>['find'], send: () => Promise<Made>) {
  const unsure = unsureCalls
  const since = Date.now() - CLOCKS_DIFFER_MS
  const look = unsure.get(content)
  const arrived = (await look?.().catch(ignoring(isRefusal))) as Made | undefined
  try {
    const made = arrived ?? (await send())
    unsure.delete(content)
    return made
  } catch (failure) {
    if (!isRefusal(failure)) unsure.set(content, look ?? (() => find(since)))
    throw failure
  }
}

const contentOf = (path: string, body: unknown, { form, query }: PostOptions = {}) =>
  JSON.stringify([path, query, body, form && [...form].map(([name, value]) => [name, nameOf(value)])])

const nameOf = (value: FormDataEntryValue) =>
  value instanceof File ? [value.name, value.size, value.type] : value

/** For `find`: whether a record holds what was sent, in all fields that both have, and isn't older than that. */
export const isMadeFrom =
  (sent: object, since = 0) =>
  (record: object) => {
    const fields = new Map<string, unknown>(Object.entries(record))
    const isOld = Date.parse(String(fields.get('createdAt'))) < since
    return (
      !isOld &&
      Object.entries(sent).every(([name, value]) => !fields.has(name) || isSameValue(fields.get(name), value))
    )
  }

/** For `find`: whether a record isn't one of those that were there before. */
export function isNoneOf(known: readonly { id: string }[]) {
  const ids = new Set(known.map(({ id }) => id))
  return ({ id }: { id: string }) => !ids.has(id)
}
