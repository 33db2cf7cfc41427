import type {
  BucketProbe,
  BucketStatus,
  NewBucket,
  StorageBucket,
  StoragePool,
  StorageReconciliation,
  TenantStorage,
} from '@vandrel/shared/wire/storagePool'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usableList, usableRecord } from '../usableAnswer'

const PROBE_MS = 60_000
const RECONCILE_MS = 120_000

/** Where a server keeps the files of its firms. For developers only. */
export const storagePoolApi = {
  pool: (signal?: AbortSignal): Promise<StoragePool> =>
    apiRequest<StoragePool>('GET', '/api/dev/storage', { signal }).then(usableRecord),
  /** The location is there from now on, also when its first test has failed. */
  createBucket: (bucket: NewBucket) =>
    post<{ bucket: StorageBucket; probe: BucketProbe }>(
      '/api/dev/storage/buckets',
      bucket,
      {
        async find() {
          const made = (await storagePoolApi.pool()).buckets.find(({ id }) => id === bucket.id)
          return made && { bucket: made, probe: await storagePoolApi.testBucket(made.id) }
        },
      },
      { timeoutMs: PROBE_MS },
    ).then(usableRecord),
  patchBucket: (id: string, changes: { status: BucketStatus; weight?: number }) =>
    apiRequest<unknown>('PATCH', path`/api/dev/storage/buckets/${id}`, { body: changes }),
  testBucket: (id: string) =>
    post<BucketProbe>(path`/api/dev/storage/buckets/${id}/test`, {}, 'same', { timeoutMs: PROBE_MS }).then(
      usableRecord,
    ),
  /** No new files go there; those that lie there stay. */
  drain: (id: string) =>
    post<{ text: string }>(path`/api/dev/storage/buckets/${id}/drain`, {}, 'same').then(usableRecord),

  tenants: (offset = 0, signal?: AbortSignal) =>
    apiRequest<TenantStorage[]>('GET', '/api/dev/storage/tenants', {
      query: { offset: offset || undefined },
      signal,
    }).then(usableList),
  /** Says what a move would mean. */
  movePreview: (tenantId: string, toBucketId: string) =>
    post<{ text: string; toBucketId: string }>(
      path`/api/dev/storage/tenants/${tenantId}/move`,
      { toBucketId, confirm: false },
      'same',
    ).then(usableRecord),
  moveConfirm: (tenantId: string, toBucketId: string) =>
    post<unknown>(path`/api/dev/storage/tenants/${tenantId}/move`, { toBucketId, confirm: true }, 'same'),
  /** Deletes the copies that a finished move has left behind. */
  cleanup: (tenantId: string) =>
    post<{ text: string }>(
      path`/api/dev/storage/tenants/${tenantId}/cleanup`,
      { confirm: true },
      'same',
    ).then(usableRecord),

  /** Compares the books with the stored files, of one firm or of all. */
  reconcile: (tenantId?: string) =>
    post<StorageReconciliation>('/api/dev/storage/reconcile', tenantId ? { tenantId } : {}, 'same', {
      timeoutMs: RECONCILE_MS,
    }).then(usableRecord),
}
