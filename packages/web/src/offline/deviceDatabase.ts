import { openDB, type DBSchema, type IDBPDatabase, type OpenDBCallbacks } from 'idb'

export function hasIndexedDb(): boolean {
  try {
    return typeof indexedDB === 'object' && indexedDB !== null
  } catch {
    return false
  }
}

/**
 * One connection for all callers, opened on first use. Browsers may end it (phones do so in the background, and
 * a newer version of the app in another window asks for it), or fail to open it for a moment: the next caller then
 * gets a new one.
 */
export function sharedConnection<Schema extends DBSchema>(
  name: string,
  version: number,
  upgrade: OpenDBCallbacks<Schema>['upgrade'],
): () => Promise<IDBPDatabase<Schema>> {
  let connection: Promise<IDBPDatabase<Schema>> | undefined
  const forget = () => {
    connection = undefined
  }

  return () =>
    (connection ??= openDB<Schema>(name, version, {
      upgrade,
      blocking(_current, _blocked, event) {
        forget()
        ;(event.target as IDBDatabase).close()
      },
      terminated: forget,
    }).catch((failure) => {
      forget()
      throw failure
    }))
}
