import type { FormValues } from '@vandrel/shared'
import { newClientId } from '@/offline/clientId'

/** What was sent, or begun earlier, under an id. */
interface Known {
  clientId: string
  values: FormValues
}

/**
 * The server takes an id only once, and an answer may be lost on its way. So an id holds for just what was sent with
 * it: whatever is changed after that has to go out as another filling.
 */
export function createFillingIds(known: Known | null = null) {
  let next = newClientId()

  const idOf = (values: FormValues) =>
    known && JSON.stringify(known.values) === JSON.stringify(values) ? known.clientId : next

  /** The id to send these values with, also when they are sent again. */
  function send(values: FormValues): string {
    known = { clientId: idOf(values), values }
    next = newClientId()
    return known.clientId
  }

  return { idOf, send }
}
