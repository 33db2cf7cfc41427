import { watch } from 'vue'
import { isApiError } from '@/api/errors'
import { isRefusal } from '@/api/unsureCalls'
import { isSameValue } from '@/platform/changedFields'
import { ignoring } from '@/platform/failures'
import { useToast } from '@/stores/toasts'

const READING_MS = 12_000

/**
 * Saves what a form makes. After a lost answer, people may write on before they press again: what stands at the server
 * by then is changed, and no second one made beside it; where nothing can `change` it, they are told that there are two.
 * `opening` tells one use of the form from the next.
 */
export function useMadeOnce<Body, Made, Saved>(
  opening: () => unknown,
  create: (body: Body) => Promise<Saved>,
  change?: (made: Made, body: Body) => Promise<Saved>,
) {
  let sent: { body: Body; find: () => Promise<unknown> } | undefined
  let made: Made | undefined
  watch(opening, () => (sent = made = undefined))

  return async (body: Body): Promise<Saved> => {
    if (sent && !isSameValue(sent.body, body))
      made ??= (await sent.find().catch(ignoring(isRefusal))) as Made | undefined
    try {
      if (made && change) return await change(made, body)
      const saved = await create(body)
      if (made)
        useToast().info('Auch Dein erster Versuch wurde gespeichert: Jetzt gibt es zwei davon.', {
          duration: READING_MS,
        })
      sent = made = undefined
      return saved
    } catch (failure) {
      const find = isApiError(failure) && failure.findMade
      if (find) sent = { body, find }
      if (find && change) made = undefined // what it made in place of the first is looked for next time
      throw failure
    }
  }
}
