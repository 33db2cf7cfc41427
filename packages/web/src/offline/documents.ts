import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { DBSchema } from 'idb'
import { sessionEnded } from '@/api/exchange'
import { watchSession } from '@/api/session'
import { isStorageFailure, reportUnless } from '@/platform/failures'
import { hasWebCrypto, sha256Hex } from '@/platform/sha256'
import { hasIndexedDb, sharedConnection } from './deviceDatabase'
import { decryptBytes, encryptBytes, queueKeyLoader } from './vault'

const MIB = 1024 * 1024
const LIMITS = { fileBytes: 25 * MIB, copies: 30, totalBytes: 150 * MIB }

const REFUSALS = {
  device: 'Dieses Gerät kann Dokumente nicht sicher offline speichern.',
  fileBytes: 'Die Datei ist zu groß für offline (höchstens 25 MB).',
  copies: 'Höchstens 30 Dokumente offline. Nimm erst eins heraus.',
  totalBytes: 'Der Offline-Speicher ist voll (150 MB). Nimm erst etwas heraus.',
}

export interface OfflineCopyInfo {
  id: string
  title: string
  fileName: string
  mime: string
  /** Bytes of the plain file. */
  size: number
  /** The file's hash as the server tells it. */
  docSha256: string | null
  savedAt: number
}

/** A document kept on the device, its file and its detail locked with the device's key. */
interface OfflineDocCopy extends OfflineCopyInfo {
  /** SHA-256 of the plain file. */
  sum: string
  file: ArrayBuffer
  detail: ArrayBuffer
}

interface DocsSchema extends DBSchema {
  docs: { key: string; value: OfflineDocCopy }
}

export type KeepResult = { ok: true } | { ok: false; reason: string }

const database = sharedConnection<DocsSchema>('zandro-offline-docs', 1, (opened) => {
  opened.createObjectStore('docs', { keyPath: 'id' })
})
const loadKey = queueKeyLoader()

export const canKeepOffline = () => hasWebCrypto() && hasIndexedDb()

/** Keeps a document readable without network, in place of an earlier copy of it. */
export async function keepOffline(
  detail: DocumentDetail,
  file: Blob,
  savedAt = Date.now(),
): Promise<KeepResult> {
  const isSameSession = watchSession()
  const reason = await refusalFor(detail.id, file.size)
  if (reason) return { ok: false, reason }

  const bytes = await file.arrayBuffer()
  const copy: OfflineDocCopy = {
    id: detail.id,
    title: detail.title || detail.fileName,
    fileName: detail.fileName,
    mime: file.type || detail.mime || 'application/octet-stream',
    size: file.size,
    docSha256: detail.sha256 ?? null,
    savedAt,
    sum: await sha256Hex(bytes),
    file: await encryptBytes(await loadKey(), bytes),
    detail: await sealDetail(detail),
  }
  const docs = await database()
  // A logout meanwhile has cleared the copies: this one must not stay behind for the next user.
  if (!isSameSession()) throw sessionEnded()
  await docs.put('docs', copy)
  return { ok: true }
}

async function refusalFor(id: string, size: number): Promise<string | null> {
  if (!canKeepOffline()) return REFUSALS.device
  if (size > LIMITS.fileBytes) return REFUSALS.fileBytes

  // One by one, since every record brings its whole file along.
  const others: number[] = []
  let cursor = await (await database()).transaction('docs').store.openCursor()
  for (; cursor; cursor = await cursor.continue()) if (cursor.key !== id) others.push(cursor.value.size)

  if (others.length >= LIMITS.copies) return REFUSALS.copies
  return others.reduce((sum, bytes) => sum + bytes, size) > LIMITS.totalBytes ? REFUSALS.totalBytes : null
}

const sealDetail = async (detail: DocumentDetail) =>
  encryptBytes(await loadKey(), new TextEncoder().encode(JSON.stringify(detail)))

/** A copy that is missing, locked away or damaged all mean the same to a reader: there is none. */
async function readCopy<T>(id: string, read: (copy: OfflineDocCopy) => T | Promise<T>): Promise<T | null> {
  if (!canKeepOffline()) return null
  try {
    const copy = await (await database()).get('docs', id)
    return copy ? await read(copy) : null
  } catch (error) {
    reportUnless(error, isStorageFailure)
    return null
  }
}

export const offlineCopyInfo = (id: string): Promise<OfflineCopyInfo | null> =>
  readCopy(id, ({ title, fileName, mime, size, docSha256, savedAt }) => ({
    id,
    title,
    fileName,
    mime,
    size,
    docSha256,
    savedAt,
  }))

/** Where a hash is unknown, the copy is taken to fit. */
export const isOfVersion = ({ docSha256 }: OfflineCopyInfo, sha256?: string | null) =>
  !docSha256 || !sha256 || docSha256 === sha256

export const readOfflineFile = (id: string, sha256?: string | null): Promise<Blob | null> =>
  readCopy(id, async (copy) => {
    if (!isOfVersion(copy, sha256)) return null
    const bytes = await decryptBytes(await loadKey(), copy.file)
    return (await sha256Hex(bytes)) === copy.sum ? new Blob([bytes], { type: copy.mime }) : null
  })

export const readOfflineDetail = (id: string): Promise<DocumentDetail | null> =>
  readCopy(id, async (copy) =>
    JSON.parse(new TextDecoder().decode(await decryptBytes(await loadKey(), copy.detail))),
  )

/**
 * Brings a kept copy up to date with what the server told, unless the document has another file by now. While it is being
 * read again, what was read before is worth more, and each look would write the whole file anew.
 */
export async function refreshOfflineCopy(detail: DocumentDetail): Promise<void> {
  if (detail.status === 'processing') return
  if (!canKeepOffline() || !(await (await database()).getKey('docs', detail.id))) return
  const sealed = await sealDetail(detail)

  // Read and written in one step, so that a copy which was removed meanwhile doesn't come back.
  const { store, done } = (await database()).transaction('docs', 'readwrite')
  async function rewrite() {
    const copy = await store.get(detail.id)
    if (copy && isOfVersion(copy, detail.sha256))
      await store.put({ ...copy, title: detail.title || copy.title, detail: sealed })
  }
  await Promise.all([rewrite(), done])
}

export async function offlineCopyIds(): Promise<string[]> {
  return canKeepOffline() ? (await database()).getAllKeys('docs') : []
}

export async function dropOfflineCopy(id: string): Promise<void> {
  if (canKeepOffline()) await (await database()).delete('docs', id)
}

/** Deletes all documents kept on this device. Never fails. */
export async function clearOfflineDocs(): Promise<void> {
  if (!canKeepOffline()) return
  try {
    await (await database()).clear('docs')
  } catch (error) {
    reportUnless(error, isStorageFailure) // then nothing can be read either
  }
}
