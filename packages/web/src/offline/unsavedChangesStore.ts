import { queueRecordMeta, type QueuedCapture, type QueueStore } from './queuedCapture'

/**
 * On a full disk the device also refuses to change or remove a capture. Such a change then holds until the app
 * closes; otherwise a file that the server has taken or refused would be sent again and again.
 */
export function unsavedChangesStore(inner: QueueStore): QueueStore {
  const changed = new Map<string, QueuedCapture>()
  const removed = new Set<string>()
  const current = (record: QueuedCapture) => changed.get(record.clientId) ?? record

  return {
    async add(record) {
      await inner.add(record)
      changed.delete(record.clientId)
      removed.delete(record.clientId)
    },
    async update(record) {
      try {
        await inner.update(record)
        changed.delete(record.clientId)
      } catch {
        changed.set(record.clientId, queueRecordMeta(record))
      }
    },
    async get(clientId) {
      const record = removed.has(clientId) ? undefined : await inner.get(clientId)
      return record && current(record)
    },
    getData: async (clientId) => (removed.has(clientId) ? undefined : inner.getData(clientId)),
    async delete(clientId) {
      changed.delete(clientId)
      await inner.delete(clientId).catch(() => removed.add(clientId))
    },
    all: async () => (await inner.all()).filter(({ clientId }) => !removed.has(clientId)).map(current),
  }
}
