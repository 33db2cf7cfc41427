import { fnv1a } from '@vandrel/shared'
import { readLocalJson, writeLocalJson } from '@/platform/localText'
import { isApiError } from './errors'
import { onSessionEnd, sessionOwner } from './session'

let calls = new Map<string, () => Promise<unknown>>()
let answered = new Set<string>()
onSessionEnd(() => {
  // The next user's are others, and late answers to this one find their own.
  calls = new Map()
  answered = new Set()
})

/** The calls that got no answer, each with the way to look for what it made. They may have arrived all the same. */
export const unsureCalls = () => calls

interface KeptCall {
  sentAt: number
  /** What was there before. The next page's list may hold what the call has made. */
  known?: readonly { id: string }[]
}

const KEPT = 'vandrel.unsureCalls'
const KEPT_FOR_MS = 24 * 60 * 60_000
const startedAt = Date.now()

/**
 * The note on this device that a call is under way. A page that is closed meanwhile leaves it behind, as it does the form
 * that was being saved: the next page then knows when that was sent. Only a hash of the content is kept.
 */
export function keptCall(content: string) {
  const key = fnv1a(JSON.stringify([sessionOwner(), content]))
  function read(): Record<string, KeptCall> {
    const stored: [string, KeptCall][] = Object.entries(readLocalJson(KEPT) ?? {})
    return Object.fromEntries(stored.filter(([, { sentAt }]) => sentAt > Date.now() - KEPT_FOR_MS))
  }
  const first = read()[key]
  return {
    left: first && first.sentAt < startedAt ? first : undefined,
    isKept: !!first,
    keep: (known?: KeptCall['known']) =>
      writeLocalJson(KEPT, {
        ...read(),
        [key]: first ?? { sentAt: Date.now(), known: known?.map(({ id }) => ({ id })) },
      }),
    forget: () => writeLocalJson(KEPT, { ...read(), [key]: undefined }),
  }
}

/** The ids of what was made and answered: what got no answer is another record, however alike. */
export const answeredIds = () => answered

/** 501 says that the server can't do it at all. */
export const isRefusal = (failure: unknown) =>
  isApiError(failure) && failure.status > 0 && (failure.status < 500 || failure.status === 501)
