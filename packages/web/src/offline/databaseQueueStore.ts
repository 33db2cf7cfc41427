import type { DBSchema, IDBPTransaction } from 'idb'
import { sharedConnection } from './deviceDatabase'
import { queueRecordMeta, type QueuedCapture, type QueueStore } from './queuedCapture'

interface QueueSchema extends DBSchema {
  captures: { key: string; value: QueuedCapture }
  blobs: { key: string; value: ArrayBuffer }
}

/** The captures in the device's database: what is known about a file apart from its bytes. */
export function databaseQueueStore(): QueueStore {
  const connection = sharedConnection<QueueSchema>(
    'zandro-offline',
    2,
    async (database, from, _to, upgrade) => {
      if (from < 1) database.createObjectStore('captures', { keyPath: 'clientId' })
      if (from < 2) database.createObjectStore('blobs')
      if (from === 1) await moveBytesOut(upgrade).catch(() => upgrade.abort())
    },
  )

  return {
    async add({ data, ...record }) {
      const database = await connection()
      // Strict: the user may switch the phone off as soon as we say that the file is safe.
      const transaction = database.transaction(['captures', 'blobs'], 'readwrite', { durability: 'strict' })
      await Promise.all([
        transaction.objectStore('blobs').put(data, record.clientId),
        transaction.objectStore('captures').put(queueRecordMeta(record)),
        transaction.done,
      ])
    },

    async update(record) {
      const transaction = (await connection()).transaction('captures', 'readwrite')
      // A file that was sent or discarded meanwhile must not come back as a record without bytes.
      if (await transaction.store.getKey(record.clientId))
        await transaction.store.put(queueRecordMeta(record))
      await transaction.done
    },

    async get(clientId) {
      const record = await (await connection()).get('captures', clientId)
      return record && queueRecordMeta(record)
    },

    getData: async (clientId) => (await connection()).get('blobs', clientId),

    async delete(clientId) {
      const transaction = (await connection()).transaction(['captures', 'blobs'], 'readwrite')
      await Promise.all([
        transaction.objectStore('captures').delete(clientId),
        transaction.objectStore('blobs').delete(clientId),
        transaction.done,
      ])
    },

    all: async () => (await (await connection()).getAll('captures')).map(queueRecordMeta),
  }
}

type Upgrade = IDBPTransaction<QueueSchema, ('captures' | 'blobs')[], 'versionchange'>

/** Version 1 kept the bytes inside the records. Any failure undoes the whole upgrade and leaves them there. */
async function moveBytesOut(upgrade: Upgrade) {
  const blobs = upgrade.objectStore('blobs')
  let cursor = await upgrade.objectStore('captures').openCursor()
  while (cursor) {
    const { data, ...record } = cursor.value as QueuedCapture & { data?: ArrayBuffer }
    if (data) {
      await blobs.put(data, record.clientId)
      await cursor.update(queueRecordMeta(record))
    }
    cursor = await cursor.continue()
  }
}
