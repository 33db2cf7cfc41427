import { watchSession } from '@/api/session'
import { canKeepOffline } from '@/offline/documents'
import { decryptBytes, encryptBytes, queueKeyLoader } from '@/offline/vault'
import { base64UrlToBytes, bytesToBase64Url } from '@/platform/base64Url'
import { isStorageFailure, reportUnless } from '@/platform/failures'
import { getStoredText, removeStored, setStoredText } from '@/platform/storage'

/** Pinned answers lie on the device alone: deleted with the session, they would be lost even when it only ran out. */
export const PINS_KEY = 'zandro.pins'

const lockedKey = (userId: string) => `${PINS_KEY}.${userId}`
const loadKey = queueKeyLoader()

/** Puts the pins where the next user of the device can't read them. */
export async function lockPins(userId: string | undefined) {
  const pins = await getStoredText(PINS_KEY)
  await removeStored(PINS_KEY)
  if (!pins || !userId || !canKeepOffline()) return
  try {
    const locked = await encryptBytes(await loadKey(), new TextEncoder().encode(pins))
    await setStoredText(lockedKey(userId), bytesToBase64Url(locked))
  } catch (error) {
    reportUnless(error, isStorageFailure)
  }
}

/** Brings back what was locked when this user left. */
export async function unlockPins(userId: string) {
  const isSameSession = watchSession()
  const locked = await getStoredText(lockedKey(userId))
  if (!locked || !canKeepOffline()) return
  try {
    const pins = await decryptBytes(await loadKey(), base64UrlToBytes(locked).buffer)
    if (!isSameSession()) return
    if (await setStoredText(PINS_KEY, new TextDecoder().decode(pins))) await removeStored(lockedKey(userId))
  } catch (error) {
    reportUnless(error, isStorageFailure)
  }
}
