import type { DBSchema } from 'idb'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { hasIndexedDb, sharedConnection } from './deviceDatabase'

interface KeptNoteOp {
  key: string
  owner: string
  tenantId: string | null
  seq: number
  op: object
  attempts: number
  lastError: string | null
}

interface NotesDatabase extends DBSchema {
  /** Changes that wait to be sent. */
  ops: { key: string; value: KeptNoteOp }
  /** Pages and lists as the server gave them, and what it never took: see `isUnsent`. */
  cache: { key: string; value: unknown }
}

export const notesDatabase = sharedConnection<NotesDatabase>('zandro-notes', 1, (database) => {
  database.createObjectStore('ops', { keyPath: 'key' })
  database.createObjectStore('cache')
})

/** Begins the name of an entry that holds the text of a refused change. */
export const RESCUE_PREFIX = 'rescue:'
/** Names the refused changes that nobody was told of: no screen of the notes was there to say so. */
export const UNTOLD_DROPS = 'dropped'

const isUnsent = (key: string) => {
  const name = key.slice(key.indexOf(':') + 1)
  return name.startsWith(RESCUE_PREFIX) || name.split('@', 1)[0] === UNTOLD_DROPS
}

/** Removes the pages that the server has, too. */
export async function clearNotesCache() {
  if (!hasIndexedDb()) return
  await notesDatabase()
    .then(async (database) => {
      const { store, done } = database.transaction('cache', 'readwrite')
      for (const key of await store.getAllKeys()) if (!isUnsent(key)) void store.delete(key)
      await done
    })
    .catch(ignoring(isStorageFailure))
}
