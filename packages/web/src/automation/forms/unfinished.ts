import { isRecord, type FormValues } from '@vandrel/shared'
import { isSameOwner, onSessionEnd, sessionOwner } from '@/api/session'
import { readTabJson, writeTabJson } from '@/platform/localText'

interface Place {
  formId: string
  caseId: string | null
}

/** A form that somebody has begun to fill in. */
export interface Filling extends Place {
  clientId: string
  values: FormValues
}

/*
 * The newest outlasts the page, which phones close when the camera opens. It lies in the tab's own storage: there its
 * photos take no room from the forms that wait to be sent, and it ends with the tab or when its user signs out.
 */
const KEY = 'vandrel.unfinishedForm'
const begun = new Map<string, Filling>()

const keyOf = ({ formId, caseId }: Place) => `${formId} ${caseId}`

function newest(): Filling | null {
  const stored = readTabJson(KEY)
  const isOwn = isRecord(stored) && isRecord(stored.values) && isSameOwner(stored, sessionOwner())
  return isOwn ? (stored as unknown as Filling) : null
}

onSessionEnd(() => begun.clear())

/** So that a slip back costs nothing, nor a session that runs out. */
export function keepUnfinished(filling: Filling) {
  begun.set(keyOf(filling), filling)
  if (!writeTabJson(KEY, { ...filling, ...sessionOwner() })) writeTabJson(KEY, null) // no old state in its place
}

export function unfinishedOf(place: Place): Filling | null {
  const stored = newest()
  return begun.get(keyOf(place)) ?? (stored && keyOf(stored) === keyOf(place) ? stored : null)
}

/** With a client id, only that filling: another one, begun meanwhile, stays. */
export function forgetUnfinished(place: Place, clientId = unfinishedOf(place)?.clientId) {
  if (begun.get(keyOf(place))?.clientId === clientId) begun.delete(keyOf(place))
  if (newest()?.clientId === clientId) writeTabJson(KEY, null)
}

/** What a stranger has entered behind a public link, which names it in place of an owner. */
export type PublicFilling = Pick<Filling, 'clientId' | 'values'>

const PUBLIC_KEY = 'vandrel.unfinishedPublicForm'

export function unfinishedBehind(token: string): PublicFilling | null {
  const stored = readTabJson(PUBLIC_KEY)
  const isOfLink = isRecord(stored) && stored.token === token && isRecord(stored.values)
  return isOfLink ? (stored as unknown as PublicFilling) : null
}

/** `null` forgets it. */
export function keepUnfinishedBehind(token: string, filling: PublicFilling | null) {
  if (!filling || !writeTabJson(PUBLIC_KEY, { ...filling, token })) writeTabJson(PUBLIC_KEY, null)
}
