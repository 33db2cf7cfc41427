import { isWebPage } from './shellCache'

const RUNTIME_FOLDER = '/assets/model-runtime/'
const RUNTIME_CACHE = 'zandro-model-runtime'

export const isModelRuntimePath = (path: string) => path.startsWith(RUNTIME_FOLDER)

const folderOf = (url: string) => url.slice(0, url.lastIndexOf('/'))

async function keep(cache: Cache, request: Request, answer: Response) {
  await cache.put(request, answer)
  const older = (await cache.keys()).filter(({ url }) => folderOf(url) !== folderOf(request.url))
  await Promise.all(older.map((file) => cache.delete(file)))
}

/** Too large to be kept for everybody, so it is kept from its first use on: dictation then works without network. */
export async function modelRuntimeFile(request: Request, waitUntil: (work: Promise<unknown>) => void) {
  const cache = await caches.open(RUNTIME_CACHE).catch(() => undefined)
  const kept = await cache?.match(request, { ignoreVary: true })
  if (kept) return kept
  const answer = await fetch(request)
  const isOurs = answer.ok && !isWebPage(answer)
  if (cache && isOurs) waitUntil(keep(cache, request, answer.clone()).catch(() => {})) // the storage may be full
  return answer
}
