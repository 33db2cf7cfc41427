import { isRecord, type FormValues } from '@vandrel/shared'
import { onSessionEnd } from '@/api/session'
import { ownedStorage } from '@/offline/ownedStorage'

/** A form that somebody has begun to fill in. */
export interface Filling {
  formId: string
  caseId: string | null
  clientId: string
  values: FormValues
}

const isFilling = (stored: unknown): stored is Filling =>
  isRecord(stored) && typeof stored.clientId === 'string' && isRecord(stored.values)

/** The newest outlasts the page: phones close it when the camera opens. The device has no room for more photos. */
const newest = ownedStorage('vandrel.unfinishedForm', (stored) => (isFilling(stored) ? stored : null))
const begun = new Map<string, Filling>()

type Place = Pick<Filling, 'formId' | 'caseId'>
const keyOf = ({ formId, caseId }: Place) => `${formId} ${caseId}`

onSessionEnd(() => begun.clear())

/** So that a slip back costs nothing. */
export function keepUnfinished(filling: Filling) {
  begun.set(keyOf(filling), filling)
  if (!newest.write(filling)) newest.remove() // no old state in its place
}

export function unfinishedOf(place: Place): Filling | null {
  const stored = newest.read()
  return begun.get(keyOf(place)) ?? (stored && keyOf(stored) === keyOf(place) ? stored : null)
}

export function forgetUnfinished(place: Place) {
  begun.delete(keyOf(place))
  const stored = newest.read()
  if (stored && keyOf(stored) === keyOf(place)) newest.remove()
}
