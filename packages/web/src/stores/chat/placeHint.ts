import type { RoughPlace } from '@vandrel/shared/wire/conversations'
import { readLocalText, writeLocalText } from '@/platform/localText'
import { geoPolicy, isGeoPermitted, readPosition } from '@/platform/position'

const KEY = 'zandro.placeHint'
const MAX_AGE_MS = 300_000

/** Whether questions tell roughly where they were asked. */
export const isPlaceHintOn = () => readLocalText(KEY) === '1'

export const setPlaceHint = (isOn: boolean) => void writeLocalText(KEY, isOn ? '1' : null)

/** To about a hundred metres. */
const rough = (degrees: number) => Math.round(degrees * 1000) / 1000

/** The place of a question. A question never makes the device ask for permission. */
export async function currentPlace(): Promise<RoughPlace | null> {
  if (!isPlaceHintOn() || !geoPolicy.allowed || !(await isGeoPermitted())) return null
  const fix = await readPosition({ maximumAge: MAX_AGE_MS, timeout: 1500 })
  return fix && { lat: rough(fix.lat), lng: rough(fix.lng) }
}

/** Makes the device ask for permission; true when it then told its position. */
export const requestPlacePermission = async () =>
  (await readPosition({ maximumAge: MAX_AGE_MS, timeout: 10_000 }, { waitsForUser: true })) !== null
