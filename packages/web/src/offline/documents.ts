import { openDB } from 'idb'
import { api } from '@/api/tables/api'
import { ApiError } from '@/api/errors'
import { currentSession } from '@/api/session'
import { hasWebCrypto, sha256Hex } from '@/platform/sha256'
import { hasIndexedDb } from './deviceDatabase'
import { decryptBytes, queueKeyLoader } from './vault'

const MOST_FILES = 4
const MOST_BYTES = 40 * 1024 * 1024

/** A document kept on the device, its file locked with the device's key. */
interface OfflineDocCopy {
  id: string
  mime: string
  docSha256: string | null
  /** SHA-256 of the plain file. */
  sum: string
  file: ArrayBuffer
}

/** The last files that were looked at, the newest last. */
const recent = new Map<string, Blob>()
const loading = new Map<string, Promise<Blob>>()

/**
 * The file of a document. Several viewers that ask at the same time share one request; without network the copy
 * kept on this device is taken.
 */
export function loadDocumentFile(id: string, sha256?: string | null): Promise<Blob> {
  const key = `${currentSession()}:${id}:${sha256 ?? ''}`
  const held = recent.get(key)
  if (held) {
    keep(key, held)
    return Promise.resolve(held)
  }
  const running = loading.get(key)
  if (running) return running

  const request = fetchFile(key, id, sha256).finally(() => loading.delete(key))
  loading.set(key, request)
  return request
}

async function fetchFile(key: string, id: string, sha256?: string | null) {
  try {
    const file = await api.documents.fileBlob(id)
    keep(key, file)
    return file
  } catch (error) {
    const copy = isWithoutAnswer(error) ? await readOfflineFile(id, sha256).catch(() => null) : null
    if (copy) return copy
    throw error
  }
}

function keep(key: string, file: Blob) {
  recent.delete(key)
  recent.set(key, file)
  let bytes = [...recent.values()].reduce((sum, { size }) => sum + size, 0)
  for (const [oldest, { size }] of recent) {
    if (oldest === key || (recent.size <= MOST_FILES && bytes <= MOST_BYTES)) return
    recent.delete(oldest)
    bytes -= size
  }
}

const isWithoutAnswer = (error: unknown) =>
  error instanceof TypeError || (error instanceof ApiError && error.status === 0)

const canKeepOffline = () => hasWebCrypto() && hasIndexedDb()

const openDocuments = () =>
  openDB('zandro-offline-docs', 1, {
    upgrade: (database) => void database.createObjectStore('docs', { keyPath: 'id' }),
  })

const loadKey = queueKeyLoader()

async function readOfflineFile(id: string, sha256?: string | null): Promise<Blob | null> {
  if (!canKeepOffline()) return null
  const database = await openDocuments()
  const copy: OfflineDocCopy | undefined = await database.get('docs', id).finally(() => database.close())
  if (!copy || (sha256 && copy.docSha256 && copy.docSha256 !== sha256)) return null
  const bytes = await decryptBytes(await loadKey(), copy.file)
  return (await sha256Hex(bytes)) === copy.sum ? new Blob([bytes], { type: copy.mime }) : null
}

/** Deletes all documents kept on this device. Never fails. */
export async function clearOfflineDocs(): Promise<void> {
  if (!canKeepOffline()) return
  try {
    const database = await openDocuments()
    await database.clear('docs').finally(() => database.close())
  } catch {
    // Then there is nothing that could be read either.
  }
}
