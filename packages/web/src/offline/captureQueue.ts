import { hasWebCrypto } from '@/platform/sha256'
import { databaseQueueStore } from './databaseQueueStore'
import { hasIndexedDb } from './deviceDatabase'
import { encryptedQueueStore } from './encryptedQueueStore'
import { memoryQueueStore } from './memoryQueueStore'
import type { QueueStore } from './queuedCapture'
import { queueKeyLoader } from './vault'

/** The safest place for captured files that this device offers. */
export function openQueueStore(): QueueStore {
  if (!hasIndexedDb()) return memoryQueueStore()
  return hasWebCrypto() ? encryptedQueueStore(databaseQueueStore(), queueKeyLoader()) : databaseQueueStore()
}

let hasAskedToPersist = false

/**
 * Browsers clear away the data of a site when the device runs out of space, unless it may stay. Asked for once,
 * when the first file has to wait here.
 */
export function requestPersistentStorage() {
  if (hasAskedToPersist) return
  hasAskedToPersist = true
  void navigator.storage?.persist?.().catch(() => {})
}
