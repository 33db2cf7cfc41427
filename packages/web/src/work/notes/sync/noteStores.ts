import { notesDatabase } from '@/offline/notesDatabase'
import { deepCopy } from '@/platform/deepCopy'
import { ignoring, isStorageFailure } from '@/platform/failures'
import type { NoteSyncOp } from './noteOps'

/** The waiting changes and the cache of one user. */
export interface NoteSyncStore {
  /** In no particular order. */
  ops(): Promise<NoteSyncOp[]>
  putOp(record: NoteSyncOp): Promise<void>
  deleteOp(key: string): Promise<void>
  cacheGet<T>(key: string): Promise<T | undefined>
  cacheSet(key: string, value: unknown): Promise<void>
  /** Whether what waits would outlast this page. */
  isLasting(): boolean
}

/** One person may work in several firms: a change sent to the wrong one would be refused, and dropped. */
export function createNoteDbStore(userId: string, tenantId: string | null = null): NoteSyncStore {
  const prefix = `${userId}:`
  const cacheKey = (key: string) => prefix + key + (tenantId ? `@${tenantId}` : '')

  return {
    async ops() {
      const all = await (await notesDatabase()).getAll('ops')
      return all.flatMap(({ owner, tenantId: firm = null, key, ...record }) =>
        owner === userId && firm === tenantId
          ? ({ ...record, key: key.slice(prefix.length) } as NoteSyncOp)
          : [],
      )
    },
    async putOp(record) {
      await (
        await notesDatabase()
      ).put('ops', { ...record, key: prefix + record.key, owner: userId, tenantId })
    },
    deleteOp: async (key) => (await notesDatabase()).delete('ops', prefix + key),
    cacheGet: async <T>(key: string) => (await notesDatabase()).get('cache', cacheKey(key)) as Promise<T>,
    async cacheSet(key, value) {
      const copy = deepCopy(value)
      await (await notesDatabase()).put('cache', copy, cacheKey(key))
    },
    isLasting: () => true,
  }
}

export function createNoteMemoryStore(): NoteSyncStore {
  const records = new Map<string, NoteSyncOp>()
  const cache = new Map<string, unknown>()
  return {
    ops: async () => deepCopy([...records.values()]),
    putOp: async (record) => void records.set(record.key, deepCopy(record)),
    deleteOp: async (key) => void records.delete(key),
    cacheGet: async <T>(key: string) => deepCopy(cache.get(key)) as T | undefined,
    cacheSet: async (key, value) => void cache.set(key, deepCopy(value)),
    isLasting: () => false,
  }
}

/** What the device refuses (a private window, a full disk) is held in memory, and is sent all the same. */
export function withMemoryFallback(device: NoteSyncStore): NoteSyncStore {
  /** Null stands for a record that could not be deleted. */
  const unsavedOps = new Map<string, NoteSyncOp | null>()
  const unsavedCache = new Map<string, unknown>()

  async function write<T>(unsaved: Map<string, T>, key: string, value: T, writing: Promise<void>) {
    const isSaved = await writing.then(() => true, ignoring(isStorageFailure))
    if (isSaved) unsaved.delete(key)
    else unsaved.set(key, deepCopy(value))
  }

  return {
    async ops() {
      const saved = (await device.ops().catch(ignoring(isStorageFailure))) ?? []
      const unsaved = [...unsavedOps.values()].filter((record) => record !== null)
      return [...saved.filter(({ key }) => !unsavedOps.has(key)), ...deepCopy(unsaved)]
    },
    putOp: (record) => write(unsavedOps, record.key, record, device.putOp(record)),
    deleteOp: (key) => write(unsavedOps, key, null, device.deleteOp(key)),
    cacheGet: async <T>(key: string) =>
      unsavedCache.has(key)
        ? (deepCopy(unsavedCache.get(key)) as T)
        : device.cacheGet<T>(key).catch(ignoring(isStorageFailure)),
    cacheSet: (key, value) => write(unsavedCache, key, value, device.cacheSet(key, value)),
    isLasting: () => [...unsavedOps.values()].every((record) => record === null),
  }
}
