import { hasIndexedDb, openDeviceDb, type DeviceDb } from '@/offline/deviceDatabase'
import type { StoredPageDraft } from './pageDraft'

/** Scanned pages that are not sent yet. Everyone sees only their own. */
export interface DraftStore {
  /** In page order. */
  all: (ownerId: string | null) => Promise<StoredPageDraft[]>
  /** False when the device could not keep the record. */
  put: (record: StoredPageDraft) => Promise<boolean>
  delete: (id: string) => Promise<void>
}

function draftStoreOn(records: Omit<DeviceDb<StoredPageDraft>, 'get' | 'clear'>): DraftStore {
  return {
    all: async (ownerId) =>
      (await records.getAll())
        .filter((record) => record.ownerId === ownerId)
        .sort((a, b) => a.order - b.order),
    put: (record) => records.put(record.id, record),
    delete: records.delete,
  }
}

export function memoryDraftStore(): DraftStore {
  const records = new Map<string, StoredPageDraft>()
  return draftStoreOn({
    getAll: async () => [...records.values()],
    async put(id, record) {
      records.set(id, record)
      return false // not on the device
    },
    delete: async (id) => void records.delete(id),
  })
}

/** What the device refuses to keep stays in memory, so it at least outlives the dialog. */
export const indexedDraftStore = () =>
  draftStoreOn(openDeviceDb<StoredPageDraft>('zandro-camera', 'pages', { keyPath: 'id' }))

let appDrafts: DraftStore | undefined

export const pageDraftStore = () => (appDrafts ??= hasIndexedDb() ? indexedDraftStore() : memoryDraftStore())
