import { isRecord, type FormValues } from '@vandrel/shared'
import { isSameOwner, sessionOwner } from '@/api/session'
import { keptByPlace } from '@/offline/keptDrafts'
import { readTabJson, writeTabJson } from '@/platform/localText'

interface Place {
  formId: string
  caseId: string | null
}

/** A form that somebody has begun to fill in. */
export interface Filling extends Place {
  clientId: string
  values: FormValues
  /** Keys of signatures under which something was changed. */
  outdated?: readonly string[]
  /** The day that was filled in beforehand may be that one. */
  begunOn?: string
}

/** Phones close the page when the camera opens, and a signed form exists nowhere else. */
const begun = keptByPlace<Filling>('vandrel-forms')

const keyOf = ({ formId, caseId }: Place) => `${formId} ${caseId}`

/** Where earlier versions kept the newest. */
const TAB_KEY = 'vandrel.unfinishedForm'

/** To be awaited before a form is shown: brings back what a closed page has left. */
export async function restoreUnfinished() {
  await begun.restore()
  const stored = readTabJson(TAB_KEY)
  if (!isRecord(stored) || !isRecord(stored.values) || !isSameOwner(stored, sessionOwner())) return
  const filling = stored as unknown as Filling
  if (unfinishedOf(filling)) return
  keepUnfinished(filling)
  writeTabJson(TAB_KEY, null)
}

/** So that a slip back costs nothing, nor a session that runs out. */
export const keepUnfinished = (filling: Filling) => begun.put(keyOf(filling), filling)

export const unfinishedOf = (place: Place) => begun.get(keyOf(place))

/** With a client id, only that filling: another one, begun meanwhile, stays. */
export function forgetUnfinished(place: Place, clientId = unfinishedOf(place)?.clientId) {
  if (unfinishedOf(place)?.clientId === clientId) begun.forget(keyOf(place))
}

/** What a stranger has entered behind a public link. */
export type PublicFilling = Pick<Filling, 'clientId' | 'values' | 'outdated'>

/** Each link has its own place: whoever was sent two forms may go from one to the other. */
const keyBehind = (token: string) => `vandrel.unfinishedPublicForm ${token}`

export function unfinishedBehind(token: string): PublicFilling | null {
  const stored = readTabJson(keyBehind(token))
  return isRecord(stored) && isRecord(stored.values) ? (stored as unknown as PublicFilling) : null
}

/** `null` forgets it. */
export function keepUnfinishedBehind(token: string, filling: PublicFilling | null) {
  if (!writeTabJson(keyBehind(token), filling)) writeTabJson(keyBehind(token), null)
}
