import { isApiError } from './errors'
import { currentSession } from './session'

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
    const arrived = unsure === content ? await find(wanted) : undefined
    try {
      const made = arrived ?? (await send(wanted))
      unsure = ''
      return made
    } catch (failure) {
      const isRefused = isApiError(failure) && failure.status > 0 && failure.status < 500
      if (!isRefused) unsure = content
      throw failure
    }
  }
}
