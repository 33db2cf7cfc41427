import { isUnreached, unusableAnswer } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { api } from '@/api/tables/api'
import { hasWebCrypto, sha256Hex } from '@/platform/sha256'
import { answerOrCopy } from './copyMeanwhile'
import { readOfflineFile } from './documents'

const MOST_FILES = 4
const MOST_BYTES = 40 * 1024 * 1024

/** The last files that were looked at, the newest last. */
const recent = new Map<string, Blob>()
const loading = new Map<string, Promise<Blob>>()

onSessionEnd(() => {
  recent.clear()
  loading.clear()
})

/**
 * The file of a document. Several viewers that ask at the same time share one request; without network the copy
 * kept on this device is taken.
 */
export function loadDocumentFile(id: string, sha256?: string | null): Promise<Blob> {
  const key = `${id}:${sha256 ?? ''}`
  const held = recent.get(key)
  if (held) {
    keep(key, held)
    return Promise.resolve(held)
  }
  const running = loading.get(key)
  if (running) return running

  const request = fetchFile(key, id, sha256).finally(() => {
    if (loading.get(key) === request) loading.delete(key)
  })
  loading.set(key, request)
  return request
}

export function forgetDocumentFile(id: string) {
  for (const key of recent.keys()) if (key.startsWith(`${id}:`)) recent.delete(key)
}

async function fetchFile(key: string, id: string, sha256?: string | null) {
  async function fromServer() {
    const file = await api.documents.fileBlob(id)
    if (await isOtherPage(file, sha256)) throw unusableAnswer()
    keep(key, file)
    return file
  }
  const onDevice = () => readOfflineFile(id, sha256)
  try {
    // Only a known hash tells that the copy is no older version.
    return await answerOrCopy(fromServer(), () => (sha256 ? onDevice() : null))
  } catch (error) {
    const copy = isUnreached(error) ? await onDevice() : null
    if (copy) return copy
    throw error
  }
}

/** The page of a guest Wi-Fi also answers with 200. It would be shown, downloaded and kept offline as the document. */
async function isOtherPage(file: Blob, sha256?: string | null) {
  if (!file.type.startsWith('text/html') || !sha256 || !hasWebCrypto()) return false
  return (await sha256Hex(await file.arrayBuffer())) !== sha256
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
