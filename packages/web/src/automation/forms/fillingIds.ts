import type { FormValues } from '@vandrel/shared'
import { newClientId } from '@/offline/clientId'

/** What was sent or kept under an id. */
interface Known {
  clientId: string
  values: FormValues
}

/**
 * The server takes an id only once, and an answer may be lost on its way. So an id holds for just what was sent or kept
 * with it: whatever is changed after that has to go out as another filling, also when a copy of the tab sends the rest.
 */
export function createFillingIds(begun: Known | null = null) {
  let sent = begun
  let newest = begun

  function idOf(values: FormValues): string {
    const text = JSON.stringify(values)
    const known = [sent, newest].find((one) => one && JSON.stringify(one.values) === text)
    return (known ?? (newest = { clientId: newClientId(), values })).clientId
  }

  /** The id to send these values with, also when they are sent again. */
  function send(values: FormValues): string {
    sent = { clientId: idOf(values), values }
    return sent.clientId
  }

  return { idOf, send }
}
