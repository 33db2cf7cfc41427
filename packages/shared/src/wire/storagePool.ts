export type BucketStatus = 'active' | 'readonly' | 'draining' | 'retired'

/** A place where the files of firms lie. */
export interface StorageBucket {
  id: string
  name: string
  /** Id of its preset. */
  preset: string
  region: string
  /** The bucket's name at its provider. */
  bucket: string
  /** The name under which the server keeps the access keys; they never travel. */
  credentialRef: string
  credentialReady: boolean
  status: BucketStatus
  /** The share of new firms that is placed here, 0 to 1000. */
  weight: number
  isDefault: boolean
  usedBytes: number
  capacityBytes: number | null
  usedObjects: number
  /** How many firms keep files here. */
  tenants: number
  lastProbe: { ok: boolean; at: string } | null
}

export interface StoragePreset {
  id: string
  /** Its first word is the provider's short name. */
  label: string
  /** `local` is the server's own disk. */
  provider: 's3' | 'local'
  locations: { code: string; label: string; country: string }[]
  defaultRegion: string
  notes: string[]
}

export interface StoragePool {
  buckets: StorageBucket[]
  presets: StoragePreset[]
  credentialRefs: { ref: string; ready: boolean }[]
}

export interface BucketProbe {
  ok: boolean
  steps: { step: string; ok: boolean; ms: number; error?: string | null }[]
}

export interface NewBucket {
  id: string
  name: string
  preset: string
  bucket?: string
  credentialRef?: string
  location?: string
  endpoint?: string
  region?: string
  weight?: number
}

/** A firm's files on their way to another location. */
export interface TenantMove {
  state: 'queued' | 'copying' | 'done' | 'failed'
  toBucketId: string
  copied: number
  total: number
  error: string | null
}

export interface TenantStorage {
  tenantId: string
  name: string
  bytesUsed: number
  /** 0 or null without a limit. */
  bytesLimit: number | null
  documentsUsed: number
  /** Where new files go. */
  writeBucketId: string
  /** How many files lie where, by the location's id. */
  objectsByBucket: Record<string, number>
  move: TenantMove | null
}

/** How the pool's books differed from the stored files. */
export interface StorageReconciliation {
  added: number
  missing: number
  tenantsFixed: number
}
