import { getStoredText } from './storage'

export interface GeoFix {
  lat: number
  lng: number
  /** In metres. */
  accuracy: number
}

/** The user's switch for positions on this device, set by the device profile. */
export const geoPolicy = { allowed: true }

/** "1" once the user has agreed that captures carry their place, "0" once they have switched it off. */
export const CAPTURE_GEO_KEY = 'zandro.capture.geo'

const GRACE_MS = 500 // some devices forget to answer

/** Where the device is; null when that is not allowed, not known or takes too long. */
export const currentPosition = async (timeoutMs = 4000): Promise<GeoFix | null> =>
  geoPolicy.allowed ? readPosition({ maximumAge: 60_000, timeout: timeoutMs }) : null

/** Asks the platform. Its time-out doesn't run while it asks the user for permission; with `waitsForUser`, nor does ours. */
export function readPosition(
  limits: { maximumAge: number; timeout: number },
  { waitsForUser = false } = {},
): Promise<GeoFix | null> {
  const { geolocation } = navigator
  if (!geolocation) return Promise.resolve(null)

  return new Promise((resolve) => {
    const timer = waitsForUser ? undefined : setTimeout(() => resolve(null), limits.timeout + GRACE_MS)
    const answer = (fix: GeoFix | null) => {
      clearTimeout(timer)
      resolve(fix)
    }
    try {
      geolocation.getCurrentPosition(
        ({ coords }) => answer({ lat: coords.latitude, lng: coords.longitude, accuracy: coords.accuracy }),
        () => answer(null),
        { enableHighAccuracy: false, ...limits },
      )
    } catch {
      answer(null)
    }
  })
}

/** What the user chose on this device; before any choice, whether the platform has the permission already. */
export async function hasGeoConsent(): Promise<boolean> {
  const stored = await getStoredText(CAPTURE_GEO_KEY)
  return stored === null ? isGeoPermitted() : stored === '1'
}

/** Whether the platform tells the position without asking the user first. */
export async function isGeoPermitted(): Promise<boolean> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state === 'granted'
  } catch {
    return false
  }
}

/** The place of a capture; null unless the user has agreed to it. */
export async function captureLocation(timeoutMs = 3500): Promise<GeoFix | null> {
  if (!geoPolicy.allowed || !(await hasGeoConsent())) return null
  return currentPosition(timeoutMs)
}
