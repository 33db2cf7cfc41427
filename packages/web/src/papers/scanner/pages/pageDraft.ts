import { photoStamp } from '@/platform/photos'
import type { Quad } from '../image/quad'
import type { QualityHint } from '../image/quality'

/** The untouched photo and what was decided about it: all that is needed to make the page again. */
export interface PageSource {
  id: string
  original: Blob
  /** Only the proportions count; 0 when unknown. */
  width: number
  height: number
  /** Normalised, in the unrotated photo; null for the whole picture. */
  quad: Quad | null
  /** The corners were found, not set by hand. */
  autoQuad: boolean
  /** Quarter turns, clockwise. */
  rotation: number
  enhance: boolean
  hints: QualityHint[]
  createdAt: number
}

export interface PageDraft extends PageSource {
  /** The finished page, or the original where it can't be processed; null until it is first made. */
  result: Blob | null
  thumbUrl: string | null
  /** The device refused to keep it: it is gone when the app closes. */
  isUnsaved: boolean
}

export interface StoredPageDraft extends PageSource {
  ownerId: string | null
  /** Older versions noted none. */
  tenantId?: string | null
  place?: string
  order: number
}

export const MAX_PAGES = 30
export const fullMessage = (most: number) =>
  most < MAX_PAGES
    ? 'Mehr Seiten passen hier nicht dazu.'
    : `Mehr als ${MAX_PAGES} Seiten gehen nicht auf einmal – nimm diese erst an.`

let pageCounter = 0

export function newPageId(): string {
  pageCounter = (pageCounter + 1) % 100_000
  return `p${Date.now().toString(36)}${pageCounter.toString(36)}`
}

export function sourceOf(page: PageSource): PageSource {
  const { id, original, width, height, quad, autoQuad, rotation, enhance, hints, createdAt } = page
  return { id, original, width, height, quad, autoQuad, rotation, enhance, hints, createdAt }
}

export function moveItem<Item>(list: readonly Item[], from: number, to: number): Item[] {
  const moved = [...list]
  if (from >= 0 && from < list.length) moved.splice(Math.max(0, to), 0, ...moved.splice(from, 1))
  return moved
}

/** "Scan-20260305-1405-1.jpg" for the first page. */
export function scanFileName(index: number, time: Date, type = 'image/jpeg'): string {
  const toTheMinute = photoStamp(time).slice(0, -2)
  const ending = type === 'image/jpeg' ? 'jpg' : (type.split('/')[1] ?? 'bin')
  return `Scan-${toTheMinute}-${index + 1}.${ending}`
}

export function pageFile({ result, original }: PageDraft, index: number, time: Date): File {
  const data = result ?? original
  const type = data.type || 'image/jpeg'
  return new File([data], scanFileName(index, time, type), { type })
}
