import { sha256Hex } from '@/platform/sha256'
import type { QueuedCaptureWithData, QueueStore } from './queuedCapture'
import { decryptBytes, encryptBytes, QueueIntegrityError, type KeyLoader } from './vault'

/** Locks the bytes on their way into another store, and gives them back only if they are the same as before. */
export function encryptedQueueStore(inner: QueueStore, loadKey: KeyLoader): QueueStore {
  async function encrypted(record: QueuedCaptureWithData): Promise<QueuedCaptureWithData> {
    try {
      const sha256 = await sha256Hex(record.data)
      return { ...record, data: await encryptBytes(await loadKey(), record.data), sha256, enc: true }
    } catch {
      return record // a file kept in the clear is better than a file lost
    }
  }

  return {
    ...inner,
    add: async (record) => inner.add(await encrypted(record)),

    async getData(clientId) {
      const [record, stored] = await Promise.all([inner.get(clientId), inner.getData(clientId)])
      if (!stored || !record?.enc) return stored

      // Outside the catch: a key that can't be read at this moment says nothing about the file.
      const key = await loadKey()
      const bytes = await decryptBytes(key, stored).catch((cause) => {
        throw new QueueIntegrityError({ cause })
      })
      if (record.sha256 && (await sha256Hex(bytes)) !== record.sha256) throw new QueueIntegrityError()
      return bytes
    },
  }
}
