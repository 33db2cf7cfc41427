import { clearSiteCache } from '@/offline/siteCache'
import { localTextKeys, readLocalText, writeLocalText } from '@/platform/localText'

/** Where the building site keeps its outbox and its cache. A write that fails is no error: look whether it's there. */
export interface BauStorage {
  get: (key: string) => string | null
  set: (key: string, text: string) => void
  remove: (key: string) => void
}

const PROBE_KEY = '__bau_probe'

const onDevice: BauStorage = {
  get: readLocalText,
  set(key, text) {
    if (writeLocalText(key, text)) return
    clearSiteCache() // it only spares a look at the server; what waits in an outbox exists nowhere else
    writeLocalText(key, text)
  },
  remove: (key) => void writeLocalText(key, null),
}

const memory = new Map<string, string>()

/** Where the device lets us keep nothing: it lasts until the page is loaded anew. */
const inMemory: BauStorage = {
  get: (key) => memory.get(key) ?? null,
  set: (key, text) => void memory.set(key, text),
  remove: (key) => void memory.delete(key),
}

const canWrite = () => writeLocalText(PROBE_KEY, '1') && writeLocalText(PROBE_KEY, null)

/** Chosen anew for each use: private windows may refuse to store anything. */
export function bauStorage(): BauStorage {
  if (canWrite()) return onDevice
  clearSiteCache()
  // A storage that still holds something is full, not blocked, and may hold the outbox.
  return canWrite() || localTextKeys().length > 0 ? onDevice : inMemory
}
