import { queueRecordMeta, type QueuedCapture, type QueueStore } from './queuedCapture'

/** Keeps captures until the app closes, for devices without a database. */
export function memoryQueueStore(): QueueStore {
  const records = new Map<string, QueuedCapture>()
  const bytes = new Map<string, ArrayBuffer>()

  return {
    async add({ data, ...record }) {
      records.set(record.clientId, queueRecordMeta(record))
      bytes.set(record.clientId, data)
    },
    async update(record) {
      if (records.has(record.clientId)) records.set(record.clientId, queueRecordMeta(record))
    },
    async get(clientId) {
      const record = records.get(clientId)
      return record && queueRecordMeta(record)
    },
    getData: async (clientId) => bytes.get(clientId),
    async delete(clientId) {
      records.delete(clientId)
      bytes.delete(clientId)
    },
    all: async () => [...records.values()].map(queueRecordMeta),
  }
}

/**
 * Keeps a capture in memory when the device refuses to store it (disk full, private window), and says so:
 * such a file is safe only once the server has it.
 */
export function memoryFallbackStore(
  primary: QueueStore,
  onDegraded?: (failure: unknown) => void,
  memory: QueueStore = memoryQueueStore(),
): QueueStore {
  const inMemory = new Set<string>()
  const storeOf = (clientId: string) => (inMemory.has(clientId) ? memory : primary)

  return {
    async add(record) {
      try {
        await primary.add(record)
      } catch (failure) {
        await memory.add(record)
        inMemory.add(record.clientId)
        onDegraded?.(failure)
      }
    },
    update: (record) => storeOf(record.clientId).update(record),
    get: (clientId) => storeOf(clientId).get(clientId),
    getData: (clientId) => storeOf(clientId).getData(clientId),
    delete(clientId) {
      const store = storeOf(clientId)
      inMemory.delete(clientId)
      return store.delete(clientId)
    },
    all: async () => (await Promise.all([primary.all(), memory.all()])).flat(),
  }
}
