import { isSameValue } from '@/platform/changedFields'
import { ignoring } from '@/platform/failures'
import { isApiError } from './errors'
import { currentSession } from './session'

/** 501 says that the server can't do it at all. */
const isRefusal = (failure: unknown) =>
  isApiError(failure) && failure.status > 0 && (failure.status < 500 || failure.status === 501)

/**
 * For what would stand there twice if it were sent again. What got no answer may have arrived all the same: before the
 * next try of the same, `find` looks for it.
 */
export function sendOnce<Wanted, Made>(
  send: (wanted: Wanted) => Promise<Made>,
  find: (wanted: Wanted) => Promise<Made | undefined>,
) {
  let unsure = ''
  return async (wanted: Wanted): Promise<Made> => {
    const content = JSON.stringify([currentSession(), wanted]) // the next user's is another one
    const arrived = unsure === content ? await find(wanted).catch(ignoring(isRefusal)) : undefined
    try {
      const made = arrived ?? (await send(wanted))
      unsure = ''
      return made
    } catch (failure) {
      if (!isRefusal(failure)) unsure = content
      throw failure
    }
  }
}

/** For `find`: whether a record holds what was sent, in all fields that both have. */
export const isMadeFrom = (sent: object) => (record: object) => {
  const fields = new Map<string, unknown>(Object.entries(record))
  return Object.entries(sent).every(
    ([name, value]) => !fields.has(name) || isSameValue(fields.get(name), value),
  )
}
