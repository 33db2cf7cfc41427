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
