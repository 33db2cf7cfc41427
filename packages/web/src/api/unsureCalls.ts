import { isApiError } from './errors'
import { onSessionEnd } from './session'

let calls = new Map<string, () => Promise<unknown>>()
let answered = new Set<string>()
onSessionEnd(() => {
  // The next user's are others, and late answers to this one find their own.
  calls = new Map()
  answered = new Set()
})

/** The calls that got no answer, each with the way to look for what it made. They may have arrived all the same. */
export const unsureCalls = () => calls

/** The ids of what was made and answered: what got no answer is another record, however alike. */
export const answeredIds = () => answered

/** 501 says that the server can't do it at all. */
export const isRefusal = (failure: unknown) =>
  isApiError(failure) && failure.status > 0 && (failure.status < 500 || failure.status === 501)
