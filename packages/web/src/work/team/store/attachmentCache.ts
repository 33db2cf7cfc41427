import { onSessionEnd } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'

const FILES_MAX = 80

interface CachedFile {
  blob: Blob
  url: string
}

/** The least recently used comes first. */
const files = new Map<string, CachedFile>()
const loading = new Map<string, Promise<CachedFile>>()

function keep(id: string, file: CachedFile) {
  files.delete(id)
  files.set(id, file)
  for (const [oldest, { url }] of files) {
    if (files.size <= FILES_MAX) break
    files.delete(oldest)
    URL.revokeObjectURL(url)
  }
  return file
}

function load(id: string, mime?: string): Promise<CachedFile> {
  const cached = files.get(id)
  if (cached) return Promise.resolve(keep(id, cached))
  const running = loading.get(id)
  if (running) return running

  const started = teamApi
    .attachmentBlob(id, mime)
    .then((blob) => keep(id, { blob, url: URL.createObjectURL(blob) }))
    .finally(() => {
      if (loading.get(id) === started) loading.delete(id)
    })
  loading.set(id, started)
  return started
}

/** An object URL of an attachment's file. It holds until 80 others were used since. */
export const attachmentUrl = async (id: string) => (await load(id)).url

/** Of a file that may be a web page, the type must be told. */
export const cachedAttachmentBlob = async (id: string, mime?: string) => (await load(id, mime)).blob

/** Never loads. */
export const cachedAttachmentUrl = (id: string) => files.get(id)?.url ?? null

function clearAttachmentCache() {
  for (const { url } of files.values()) URL.revokeObjectURL(url)
  files.clear()
  loading.clear()
}

onSessionEnd(clearAttachmentCache)
