import type { ShareReceivedEvent } from '@capgo/capacitor-share-target'
import { isNative } from './environment'
import { SHARE_CACHE } from './shareCacheName'
import { listenToShell } from './shellListener'

/** What another app has shared into this one. */
export interface SharedPayload {
  files: File[]
  title: string
  text: string
  /** Always empty in the phone shell. */
  url: string
  /** Forgets the share, once the user has accepted or rejected it. */
  clear: () => Promise<void>
}

/** It clears nothing: a share that could not be read this time may be readable the next. */
const emptyShare = (): SharedPayload => ({ files: [], title: '', text: '', url: '', clear: async () => {} })

export async function clearSharedFiles(): Promise<void> {
  try {
    const cache = await caches.open(SHARE_CACHE)
    await Promise.all((await cache.keys()).map((entry) => cache.delete(entry)))
  } catch {
    // No cache storage, or it is blocked: then nothing is kept either.
  }
}

async function readShareCache(): Promise<SharedPayload> {
  const cache = await caches.open(SHARE_CACHE)
  const meta = await cache.match('/__shared__/meta')
  const { count = 0, title = '', text = '', url = '' } = meta ? await meta.json() : {}

  const files: File[] = []
  for (let index = 0; index < count; index++) {
    const entry = await cache.match(`/__shared__/file/${index}`)
    if (!entry) continue
    const bytes = await entry.blob()
    const name = decodeURIComponent(entry.headers.get('X-File-Name') ?? '') || `Datei-${index + 1}`
    files.push(new File([bytes], name, { type: entry.headers.get('Content-Type') ?? bytes.type }))
  }
  return { files, title, text, url, clear: clearSharedFiles }
}

/** The share that the phone shell has handed over and nobody has taken yet. */
let waitingShare: ShareReceivedEvent | null = null

/** The shell tells a plain path, in which a name like "#12.pdf" would end the address before it. */
const addressOf = (uri: string) =>
  uri.startsWith('/') ? uri.split('/').map(encodeURIComponent).join('/') : uri

async function fileFromShell({ uri, name, mimeType }: ShareReceivedEvent['files'][number]) {
  const bytes = await (await fetch(window.Capacitor?.convertFileSrc?.(addressOf(uri)) ?? uri)).blob()
  return new File([bytes], name, { type: mimeType || bytes.type })
}

async function readShareIntent(): Promise<SharedPayload | null> {
  const share = waitingShare
  if (!share) return null
  const files = await Promise.allSettled((share.files ?? []).map(fileFromShell))
  return {
    files: files.flatMap((file) => (file.status === 'fulfilled' ? [file.value] : [])),
    title: share.title ?? '',
    text: (share.texts ?? []).join('\n'),
    url: '',
    clear: async () => {
      if (waitingShare === share) waitingShare = null
    },
  }
}

/** The share that waits for the app; an empty one when there is none or it can't be read. */
export async function readSharedFiles(): Promise<SharedPayload> {
  if (isNative) return (await readShareIntent()) ?? emptyShare()
  try {
    return await readShareCache()
  } catch {
    return emptyShare()
  }
}

/**
 * Calls back each time something is shared into the app in the phone shell; elsewhere the service worker does that. So it
 * does for a photo behind whose taking Android has closed the app: nobody waits for it any more.
 */
export function onShareIntent(callback: () => void): () => void {
  if (!isNative) return () => {}
  function arrive(share: ShareReceivedEvent) {
    waitingShare = share
    callback()
  }
  const releases = [
    listenToShell(async () => {
      const { CapacitorShareTarget } = await import('@capgo/capacitor-share-target')
      return CapacitorShareTarget.addListener('shareReceived', arrive)
    }),
    listenToShell(async () => {
      const { App } = await import('@capacitor/app')
      return App.addListener('appRestoredResult', ({ pluginId, data }) => {
        if (pluginId !== 'Camera' || !data?.path) return // it was cancelled
        const photo = { uri: data.path, name: 'Foto.jpg', mimeType: 'image/jpeg' }
        arrive({ title: '', texts: [], files: [photo] })
      })
    }),
  ]
  return () => releases.forEach((release) => release())
}
