import { isRecord } from '@vandrel/shared'
import { isSameName } from '@/platform/changedFields'
import { ignoring } from '@/platform/failures'
import { noteChange, noteNews } from './changes'
import { lookWhenAnswered, type RequestOptions, sendRequest } from './client'
import { isApiError, isUnreached } from './errors'
import { poll } from './poll'
import { madeSince } from './serverClock'
import { answeredIds, isRefusal, keptCall, unsureCalls } from './unsureCalls'

/**
 * Looks for what got no answer. `since` is shortly before it was first sent: an older record is another one. The `find`
 * of the first try is asked, so what was known then may rule out others.
 */
export interface Find<Made> {
  find: (since: number, known?: Find<Made>['known']) => Promise<Made | undefined>
  /** The records that were there before; a page that was closed leaves them to the next one's `find`. */
  known?: readonly { id: string }[]
  /** Looking changes nothing, so it may be done before the user presses again. */
  isHarmless?: true
  /**
   * For what colleagues may change before the user presses again, when `find` no longer knows it: it is looked for as soon
   * as the server can be reached, and the second press asks for that record as it is by then.
   */
  reload?(made: Made): Promise<Made | undefined>
}

type PostOptions = Omit<RequestOptions, 'body'>

/** Later, the same input is meant for another record. */
const PRESSED_AGAIN_MS = 10 * 60_000
const DONE_AFTER_MS = 5_000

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
  const sendOnce = () => sendRequest<Made>('POST', path, { ...options, body })
  if (again === 'clientId') return sendOnce()
  const send = () =>
    sendOnce().catch((failure) => {
      if (isUnreached(failure) && options?.auth !== false) lookWhenAnswered(path)
      throw failure
    })
  if (again === 'same') return send()

  const { find, known, reload, isHarmless } = again
  const content = contentOf(path, body, options)
  const [unsure, answered] = [unsureCalls(), answeredIds()]
  const kept = keptCall(contentOf(path, body, options, exceptPassword))
  const now = Date.now()
  const lookSince =
    (sentAt: number, before = known) =>
    () =>
      find(madeSince(sentAt), before)
  const look = unsure.get(content) ?? (kept.left && lookSince(kept.left.sentAt, kept.left.known))
  const arrived = (await look?.().catch(ignoring(isRefusal))) as Made | undefined
  if (arrived) noteChange(path)
  kept.keep(known)
  try {
    const made = arrived ?? (await send())
    if (look && !arrived) noteNews() // what got lost may have ended for this one
    unsure.delete(content)
    kept.forget()
    idsIn(made).forEach((id) => answered.add(id))
    return made
  } catch (failure) {
    if (!isRefusal(failure)) {
      const findMade = look ?? (reload ? foundEarly(lookSince(now), reload) : lookSince(now))
      unsure.set(content, findMade)
      const isUnsure = () => unsure.get(content) === findMade
      if (isApiError(failure)) failure.findMade = async () => (isUnsure() ? findMade() : undefined)
      if (look || !isHarmless || options?.timeoutMs) throw failure // after a long call, the server may still be at it
      whenSettled(async () => {
        if ((await findMade()) || !isUnsure()) return
        unsure.delete(content)
        kept.forget()
      })
    } else if (!look) kept.forget()
    throw failure
  }
}

/**
 * When the server has had time enough, and answers that there is nothing, the call never came. What is there later is
 * somebody else's, however alike.
 */
function whenSettled(look: () => Promise<void>) {
  const step = () => look().catch(ignoring(isAnswered))
  poll(() => step().then(() => null), { immediate: false }).start(DONE_AFTER_MS)
}

const isAnswered = (failure: unknown) => isApiError(failure) && !isUnreached(failure)

function foundEarly<Made>(find: () => Promise<Made | undefined>, reload: NonNullable<Find<Made>['reload']>) {
  let found: Made | undefined
  const until = Date.now() + PRESSED_AGAIN_MS
  const look = async () => (found = await (found && Date.now() < until ? reload(found) : find()))
  poll(() =>
    look()
      .catch(ignoring(isAnswered))
      .then(() => null),
  )
  return look
}

/**
 * Sends once more what got no answer, for changes that mean the same when they arrive twice. Otherwise the screen goes
 * on without what the server has done.
 */
export const resendUnheard = <Answer>(send: () => Promise<Answer>): Promise<Answer> =>
  send().catch((failure) => (isUnreached(failure) ? send() : Promise.reject(failure)))

type Replace = (name: string, value: unknown) => unknown

const contentOf = (path: string, body: unknown, { form, query }: PostOptions = {}, replace?: Replace) =>
  JSON.stringify(
    [path, query, body, form && [...form].map(([name, value]) => [name, nameOf(value)])],
    replace,
  )

/** Even a hash on the device would tell which of many guesses is right. */
const exceptPassword: Replace = (name, value) => (name === 'password' ? undefined : value)

const nameOf = (value: FormDataEntryValue) =>
  value instanceof File ? [value.name, value.size, value.type] : value

/** Of the record itself, or of those that an answer holds by name: `{ key, secret }`. */
function idsIn(made: unknown): string[] {
  if (!isRecord(made)) return []
  const records = 'id' in made ? [made] : Object.values(made).filter(isRecord)
  return records.flatMap(({ id }) => (id == null ? [] : String(id)))
}

/* ---------- The usual ways to look ---------- */

/** The record of a list that holds what was sent, and isn't one of those that were `known` before. */
export function inList<Made extends { id: string }>(
  load: () => Promise<readonly Made[] | { items: readonly Made[] }>,
  sent: object,
  known: readonly { id: string }[] = [],
): Find<Made> {
  return {
    known,
    isHarmless: true,
    async find(since, before = known) {
      const answer = await load()
      return ('items' in answer ? answer.items : answer)
        .filter(isMadeFrom(sent, since))
        .find(isNoneOf(before))
    },
  }
}

/** For what the server no longer knows, or no longer lets us see, once it is done. */
export const whenGone = (load: () => Promise<unknown>): Find<object> => ({
  find: () =>
    load().then(
      () => undefined,
      (failure) => {
        if (isApiError(failure) && [404, 410].includes(failure.status)) return {}
        throw failure
      },
    ),
})

/**
 * For what comes with a secret that is told only once. Nobody has heard of the one that got lost: it ends, and another
 * is made.
 */
export const anew = <Lost>(
  { find, known }: Find<Lost>,
  end: (lost: Lost) => Promise<unknown>,
): Find<never> => ({
  known,
  async find(since, before) {
    const lost = await find(since, before)
    if (lost) await end(lost)
    return undefined
  },
})

/** The server keeps amounts in cents, and addresses in small letters. */
const isKeptAs = (sent: unknown, kept: unknown) =>
  typeof sent === 'number' && typeof kept === 'number'
    ? Math.abs(sent - kept) < 0.006
    : isSameName(sent, kept)

/**
 * Whether a record holds what was sent, in all fields that both have, and isn't older than that: neither by its day nor
 * because this device has had the answer to it. Where an id was sent, it is that very record.
 */
export const isMadeFrom =
  (sent: object, since = 0) =>
  (record: object) => {
    const fields = new Map<string, unknown>(Object.entries(record))
    const isEarlier =
      answeredIds().has(String(fields.get('id'))) || Date.parse(String(fields.get('createdAt'))) < since
    if (!('id' in sent) && isEarlier) return false
    const isSame = ([name, value]: [string, unknown]) =>
      value === undefined || !fields.has(name) || isKeptAs(value, fields.get(name))
    return Object.entries(sent).every(isSame)
  }

export function isNoneOf(known: readonly { id: string }[]) {
  const ids = new Set(known.map(({ id }) => id))
  return ({ id }: { id: string }) => !ids.has(id)
}
