import type { Fact } from '@vandrel/shared/wire/documents'

/** In page units. */
export interface PageSize {
  w: number
  h: number
}

/** From the top left corner of its page. */
export type Box = NonNullable<Fact['bbox']>

/** The place that the viewer shall show. */
export interface EvidenceHighlight {
  /** From 1. */
  page: number
  /** In page units; without it the page's top is shown. */
  bbox: Box | null
  /** A new number shows the same place again. */
  nonce: number
}

export const A4: PageSize = { w: 595, h: 842 }

export const MIN_ZOOM = 0.6
export const MAX_ZOOM = 4

/** Phones refuse to draw on a larger canvas. */
const MAX_PAGE_PIXELS = 16_000_000
/** Page units between a found value and its frame. */
const FRAME_MARGIN = 2
/** Pixels that stay visible above a page that is scrolled to. */
const PAGE_LEAD = 8

export const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))

export const clampZoom = (zoom: number) => (Number.isFinite(zoom) ? clamp(zoom, MIN_ZOOM, MAX_ZOOM) : 1)

/** The size that the server tells for a page, if it knows one. */
export const toldSize = (page?: { width: number; height: number }): PageSize | null =>
  page?.width && page.height ? { w: page.width, h: page.height } : null

/** The frame around a found value, in fractions of its page; `null` when the box marks nothing on it. */
export function frameAround(box: Box | null, page: PageSize): Box | null {
  if (!box || ![box.x, box.y, box.w, box.h].every(Number.isFinite) || box.w <= 0 || box.h <= 0) return null
  const x = clamp((box.x - FRAME_MARGIN) / page.w, 0, 1)
  const y = clamp((box.y - FRAME_MARGIN) / page.h, 0, 1)
  const w = clamp((box.x + box.w + FRAME_MARGIN) / page.w, 0, 1) - x
  const h = clamp((box.y + box.h + FRAME_MARGIN) / page.h, 0, 1) - y
  return w > 0 && h > 0 ? { x, y, w, h } : null
}

/** Where to scroll so that the frame stands in the middle of the view, or else the page at its top. All in pixels. */
export function scrollPlaceFor(frame: Box | null, page: Box, view: PageSize) {
  if (!frame) return { left: 0, top: Math.max(0, page.y - PAGE_LEAD) }
  return {
    left: Math.max(0, page.x + (frame.x + frame.w / 2) * page.w - view.w / 2),
    top: Math.max(0, page.y + (frame.y + frame.h / 2) * page.h - view.h / 2),
  }
}

/** Pixels per page unit for a page that is shown `cssWidth` wide. */
export function renderScale({ w, h }: PageSize, cssWidth: number, pixelRatio: number): number {
  if (!w || !h || !cssWidth) return 1
  const sharp = (cssWidth / w) * Math.max(1, pixelRatio)
  return Math.min(sharp, Math.sqrt(MAX_PAGE_PIXELS / (w * h)))
}
