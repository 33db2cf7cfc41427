import { isSensitiveDocType } from '@vandrel/shared'
import type { UploadAnswer } from '@vandrel/shared/wire/documents'
import { fetchBlob, sendBinary, setAfterUploadHook } from '@/api/client'
import { ApiError, isApiError } from '@/api/errors'
import { path } from '@/api/path'
import { onSessionEnd } from '@/api/session'
import { loadDocumentFile } from '@/offline/documentFiles'
import { reportUnless } from '@/platform/failures'
import { readLocalJson, writeLocalJson } from '@/platform/localText'
import { canThumb, type RenderedThumb, renderThumb } from '@/platform/renderThumb'

const THUMBS_TRIED_KEY = 'zandro.thumbs.tried'
const TRIED_MAX = 600
const RETRY_AFTER_MS = 60_000
const FILE_MAX_BYTES = 25 * 1024 * 1024
const BUDGET = { renders: 24, windowMs: 600_000 }

/** `hidden`: the document must show no preview. `none`: there is none at the moment. */
export type ThumbResult = { kind: 'ready'; url: string } | { kind: 'hidden' } | { kind: 'none' }

export interface ThumbDocument {
  id: string
  docType: string
  mime: string
  sizeBytes?: number | null
  sha256?: string | null
}

const NONE: ThumbResult = { kind: 'none' }
const HIDDEN: ThumbResult = { kind: 'hidden' }

/** What the service works with; tests put in others. */
export const thumbServices = {
  fetchThumb: (id: string) => fetchBlob(path`/api/documents/${id}/thumb`),
  putThumb: (id: string, { blob, w, h }: RenderedThumb): Promise<unknown> =>
    sendBinary('PUT', path`/api/documents/${id}/thumb`, blob, { query: { w, h } }),
  loadOriginal: ({ id, sha256 }: ThumbDocument) => loadDocumentFile(id, sha256),
  render: renderThumb,
  canWrite: () => false,
  objectUrl: (blob: Blob) => URL.createObjectURL(blob),
  now: Date.now,
}

export function configureThumbServices(services: Partial<typeof thumbServices>) {
  Object.assign(thumbServices, services)
}

/** Lets this device make missing thumbnails, whenever `canWrite` holds. */
export function enableThumbnails(canWrite: () => boolean) {
  configureThumbServices({ canWrite })
  setAfterUploadHook(thumbAfterUpload)
}

/** All that this page knows of thumbnails. It ends with the session: the next user may see less. */
interface Album {
  lookups: Map<string, { result: Promise<ThumbResult>; emptySince?: number }>
  urls: Map<string, string>
}

const newAlbum = (): Album => ({ lookups: new Map(), urls: new Map() })

let album = newAlbum()

onSessionEnd(() => {
  album.urls.forEach((url) => URL.revokeObjectURL(url))
  album = newAlbum()
})

const currentAlbum = () => album

/** For a `catch`: without the file or the server there is no thumbnail. */
function noThumb(error: unknown) {
  reportUnless(error, isApiError)
  return NONE
}

/** The thumbnail of a document. All who ask share one lookup; one without a result is repeated after a minute. */
export function documentThumb(document: ThumbDocument): Promise<ThumbResult> {
  const album = currentAlbum()
  // Asked first: a document may turn out to be sensitive after its thumbnail was shown.
  if (isSensitiveDocType(document.docType)) {
    forget(album, document.id)
    return Promise.resolve(HIDDEN)
  }
  const held = album.lookups.get(document.id)
  const isStale = held?.emptySince !== undefined && thumbServices.now() - held.emptySince >= RETRY_AFTER_MS
  if (held && !isStale) return held.result
  return remember(album, document.id, lookUp(album, document).catch(noThumb))
}

function remember({ lookups }: Album, id: string, result: Promise<ThumbResult>) {
  const lookup: { result: Promise<ThumbResult>; emptySince?: number } = { result }
  lookups.set(id, lookup)
  void result.then(({ kind }) => {
    if (kind === 'none') lookup.emptySince = thumbServices.now()
  })
  return result
}

function forget({ lookups, urls }: Album, id: string) {
  lookups.delete(id)
  const url = urls.get(id)
  if (url) URL.revokeObjectURL(url)
  urls.delete(id)
}

async function lookUp(album: Album, document: ThumbDocument): Promise<ThumbResult> {
  try {
    return readyResult(album, document.id, await thumbServices.fetchThumb(document.id))
  } catch (error) {
    const code = error instanceof ApiError ? error.code : ''
    if (code === 'thumb_hidden') return HIDDEN
    if (code !== 'thumb_missing' || !mayRender(document) || !takeFromBudget()) return NONE
    return makeThumb(album, document.id, document.mime, () => thumbServices.loadOriginal(document))
  }
}

/** Not after the session has ended, nor once the document has turned out to be sensitive. */
const mayShow = (album: Album, id: string) => album === currentAlbum() && album.lookups.has(id)

function readyResult(album: Album, id: string, blob: Blob): ThumbResult {
  if (!mayShow(album, id)) return NONE
  const url = album.urls.get(id) ?? thumbServices.objectUrl(blob)
  album.urls.set(id, url)
  return { kind: 'ready', url }
}

const mayRender = ({ id, mime, sizeBytes }: ThumbDocument) =>
  thumbServices.canWrite() && canThumb(mime) && (sizeBytes ?? 0) <= FILE_MAX_BYTES && !wasTried(id)

/** Draws the thumbnail of a file that this device has just sent, so that lists show it without asking the server. */
function thumbAfterUpload(file: Blob, { document, duplicate, archive }: UploadAnswer) {
  if (!document || duplicate || archive || isSensitiveDocType(document.docType)) return
  const type = document.mime || file.type
  if (!canThumb(type) || !thumbServices.canWrite()) return
  const album = currentAlbum()
  remember(
    album,
    document.id,
    makeThumb(album, document.id, type, () => Promise.resolve(file)),
  )
}

function makeThumb(album: Album, id: string, type: string, load: () => Promise<Blob>): Promise<ThumbResult> {
  markTried(id)
  return serializedRender(async () => {
    if (!mayShow(album, id)) return NONE
    const thumb = await thumbServices.render(await load(), type)
    if (!thumb || !mayShow(album, id)) return NONE
    await thumbServices.putThumb(id, thumb).catch(noThumb) // this page shows it all the same
    return readyResult(album, id, thumb.blob)
  }).catch(noThumb)
}

let lastRender: Promise<unknown> = Promise.resolve()

/** Drawing is heavy work for a phone. */
function serializedRender<T>(task: () => Promise<T>): Promise<T> {
  const result = lastRender.then(task)
  lastRender = result.catch(() => undefined)
  return result
}

let budget = { since: -Infinity, used: 0 }

function takeFromBudget() {
  const now = thumbServices.now()
  if (now - budget.since > BUDGET.windowMs) budget = { since: now, used: 0 }
  if (budget.used === BUDGET.renders) return false
  budget.used += 1
  return true
}

/** Documents that this page has tried; the device's own list may be full, blocked or shortened. */
const triedHere = new Set<string>()

const wasTried = (id: string) => triedHere.has(id) || storedTried().includes(id)

function markTried(id: string) {
  triedHere.add(id)
  const others = storedTried().filter((tried) => tried !== id)
  writeLocalJson(THUMBS_TRIED_KEY, [...others, id].slice(-TRIED_MAX))
}

function storedTried(): string[] {
  const tried = readLocalJson(THUMBS_TRIED_KEY)
  return Array.isArray(tried) && tried.every((id) => typeof id === 'string') ? tried : []
}
