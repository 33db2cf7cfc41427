import { SHARE_CACHE } from '@/platform/shareCacheName'
import { scope } from './scope'

export const SHARE_PATH = '/erfassen'

/** A form on another site may post to us, too; apps that share send no referrer. */
export function fromForeignSite({ referrer }: Pick<Request, 'referrer'>): boolean {
  if (!referrer || referrer === 'about:client' || referrer === 'no-referrer') return false
  return URL.canParse(referrer) && new URL(referrer).origin !== scope.location.origin
}

/** Keeps what another app has shared until the user says on the capture screen what to do with it. */
export async function handleShare(request: Request): Promise<Response> {
  if (fromForeignSite(request)) return seeOther(SHARE_PATH)
  try {
    await keepShare(await request.formData())
  } catch (failure) {
    console.error('A share could not be kept', failure)
  }
  return seeOther(`${SHARE_PATH}?shared=1`)
}

const seeOther = (path: string) => Response.redirect(new URL(path, scope.location.origin).href, 303)

async function keepShare(form: FormData) {
  const cache = await caches.open(SHARE_CACHE)
  for (const former of await cache.keys()) await cache.delete(former)

  const files = form.getAll('files').filter((value) => value instanceof File)
  for (const [index, file] of files.entries()) {
    const headers = {
      'Content-Type': file.type || 'application/octet-stream',
      'X-File-Name': encodeURIComponent(file.name || `Datei-${index + 1}`),
    }
    await cache.put(`/__shared__/file/${index}`, new Response(file, { headers }))
  }

  const text = (name: string) => {
    const value = form.get(name)
    return typeof value === 'string' ? value : ''
  }
  const meta = { title: text('title'), text: text('text'), url: text('url'), count: files.length }
  await cache.put('/__shared__/meta', Response.json(meta))
}
