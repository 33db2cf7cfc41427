import { openDB, type DBSchema, type IDBPDatabase, type OpenDBCallbacks } from 'idb'
import { ignoring, isStorageFailure } from '@/platform/failures'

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
 * gets a new one. Where it is forbidden, `open` throws at once: that, too, has to end as a failed promise.
 */
export function sharedConnection<Schema extends DBSchema | unknown = unknown>(
  name: string,
  version: number,
  upgrade: OpenDBCallbacks<Schema>['upgrade'],
): () => Promise<IDBPDatabase<Schema>> {
  let connection: Promise<IDBPDatabase<Schema>> | undefined
  const forget = () => {
    connection = undefined
  }

  return async () =>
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

/** Records under keys, in a database of their own. */
export interface DeviceDb<T> {
  get(key: string): Promise<T | undefined>
  getAll(): Promise<T[]>
  /** False when the device could not keep the record: it then lasts as long as this page. */
  put(key: string, record: T): Promise<boolean>
  delete(key: string): Promise<void>
  clear(): Promise<void>
}

/**
 * A database with one store. What the device can't keep (no database, a private window, no space) is held in memory,
 * so that callers have one way to read and write. With `keyPath`, the key is that member of the record.
 */
export function openDeviceDb<T>(
  name: string,
  store: string,
  { keyPath }: { keyPath?: string } = {},
): DeviceDb<T> {
  const connection = sharedConnection(
    name,
    1,
    (database) => void database.createObjectStore(store, { keyPath }),
  )
  /** The changes that the device refused; `undefined` stands for a deleted record. */
  const unsaved = new Map<string, T | undefined>()

  /** The result of the work; undefined when the device refused it. */
  const onDevice = async <Result>(work: (database: IDBPDatabase) => Promise<Result>) =>
    hasIndexedDb() ? connection().then(work).catch(ignoring(isStorageFailure)) : undefined

  async function change(
    key: string,
    record: T | undefined,
    work: (database: IDBPDatabase) => Promise<unknown>,
  ) {
    const isSaved = (await onDevice((database) => work(database).then(() => true))) ?? false
    if (isSaved) unsaved.delete(key)
    else unsaved.set(key, record)
    return isSaved
  }

  async function savedEntries(database: IDBPDatabase) {
    const records = database.transaction(store).store
    const [keys, values] = await Promise.all([records.getAllKeys(), records.getAll()])
    return keys.map((key, at): [string, T] => [String(key), values[at]])
  }

  return {
    async get(key) {
      const saved = await onDevice<T | undefined>((database) => database.get(store, key))
      return unsaved.has(key) ? unsaved.get(key) : saved
    },
    async getAll() {
      const records = new Map([...((await onDevice(savedEntries)) ?? []), ...unsaved])
      return [...records.values()].filter((record) => record !== undefined)
    },
    put: (key, record) =>
      change(key, record, (database) => database.put(store, record, keyPath ? undefined : key)),
    delete: async (key) => void (await change(key, undefined, (database) => database.delete(store, key))),
    async clear() {
      await onDevice((database) => database.clear(store))
      unsaved.clear()
    },
  }
}
