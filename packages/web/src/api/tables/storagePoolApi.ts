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
import { usableList, usableRecord } from '../usableAnswer'

const PROBE_MS = 60_000
const RECONCILE_MS = 120_000

/** Where a server keeps the files of its firms. For developers only. */
export const storagePoolApi = {
  pool: (signal?: AbortSignal) =>
    apiRequest<StoragePool>('GET', '/api/dev/storage', { signal }).then(usableRecord),
  /** The location is there from now on, also when its first test has failed. */
  createBucket: (bucket: NewBucket) =>
    apiRequest<{ bucket: StorageBucket; probe: BucketProbe }>('POST', '/api/dev/storage/buckets', {
      body: bucket,
      timeoutMs: PROBE_MS,
    }).then(usableRecord),
  patchBucket: (id: string, changes: { status: BucketStatus; weight?: number }) =>
    apiRequest<unknown>('PATCH', path`/api/dev/storage/buckets/${id}`, { body: changes }),
  testBucket: (id: string) =>
    apiRequest<BucketProbe>('POST', path`/api/dev/storage/buckets/${id}/test`, {
      body: {},
      timeoutMs: PROBE_MS,
    }).then(usableRecord),
  /** No new files go there; those that lie there stay. */
  drain: (id: string) =>
    apiRequest<{ text: string }>('POST', path`/api/dev/storage/buckets/${id}/drain`, { body: {} }).then(
      usableRecord,
    ),

  tenants: (offset = 0, signal?: AbortSignal) =>
    apiRequest<TenantStorage[]>('GET', '/api/dev/storage/tenants', {
      query: { offset: offset || undefined },
      signal,
    }).then(usableList),
  /** Says what a move would mean. */
  movePreview: (tenantId: string, toBucketId: string) =>
    apiRequest<{ text: string; toBucketId: string }>(
      'POST',
      path`/api/dev/storage/tenants/${tenantId}/move`,
      {
        body: { toBucketId, confirm: false },
      },
    ).then(usableRecord),
  moveConfirm: (tenantId: string, toBucketId: string) =>
    apiRequest<unknown>('POST', path`/api/dev/storage/tenants/${tenantId}/move`, {
      body: { toBucketId, confirm: true },
    }),
  /** Deletes the copies that a finished move has left behind. */
  cleanup: (tenantId: string) =>
    apiRequest<{ text: string }>('POST', path`/api/dev/storage/tenants/${tenantId}/cleanup`, {
      body: { confirm: true },
    }).then(usableRecord),

  /** Compares the books with the stored files, of one firm or of all. */
  reconcile: (tenantId?: string) =>
    apiRequest<StorageReconciliation>('POST', '/api/dev/storage/reconcile', {
      body: tenantId ? { tenantId } : {},
      timeoutMs: RECONCILE_MS,
    }).then(usableRecord),
}
