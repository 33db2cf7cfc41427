import { openDB, type DBSchema } from 'idb'

const VECTOR_BYTES = 12

interface VaultSchema extends DBSchema {
  keys: { key: string; value: CryptoKey }
}

export type KeyLoader = () => Promise<CryptoKey>

/** A stored file that can't be read back intact. */
export class QueueIntegrityError extends Error {
  override name = 'QueueIntegrityError'
  constructor(options?: ErrorOptions) {
    super('Die gespeicherte Datei ist auf diesem Gerät beschädigt. Bitte neu aufnehmen.', options)
  }
}

/** AES-GCM with a fresh vector, which stands in front of the result. */
export async function encryptBytes(key: CryptoKey, bytes: BufferSource): Promise<ArrayBuffer> {
  const iv = crypto.getRandomValues(new Uint8Array(VECTOR_BYTES))
  const secret = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, bytes)
  const sealed = new Uint8Array(VECTOR_BYTES + secret.byteLength)
  sealed.set(iv)
  sealed.set(new Uint8Array(secret), VECTOR_BYTES)
  return sealed.buffer
}

export async function decryptBytes(key: CryptoKey, sealed: ArrayBuffer): Promise<ArrayBuffer> {
  const iv = new Uint8Array(sealed, 0, VECTOR_BYTES)
  return crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, new Uint8Array(sealed, VECTOR_BYTES))
}

/** Gives the key of this device: read or made once, then shared by all callers. A failure is tried again. */
export function queueKeyLoader(): KeyLoader {
  let loading: Promise<CryptoKey> | undefined
  return () =>
    (loading ??= loadCaptureKey().catch((error) => {
      loading = undefined
      throw error
    }))
}

async function loadCaptureKey(): Promise<CryptoKey> {
  const vault = await openDB<VaultSchema>('zandro-vault', 1, {
    upgrade: (database) => void database.createObjectStore('keys'),
  })
  try {
    const stored = await vault.get('keys', 'queue')
    if (stored) return stored

    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ])
    // Another window may have been faster, and files are already locked with its key: the first key stays.
    // Strict: a key lost in a power cut takes every file with it.
    const transaction = vault.transaction('keys', 'readwrite', { durability: 'strict' })
    const first = await transaction.store.get('queue')
    if (!first) await transaction.store.put(made, 'queue')
    await transaction.done
    return first ?? made
  } finally {
    vault.close()
  }
}
