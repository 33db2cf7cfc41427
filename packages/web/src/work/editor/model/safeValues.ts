import { TEXT_ALIGNMENTS, type TextAlignment } from '@vandrel/shared'
import { isInternalHref, safeExternalHref } from '@/platform/links'

/*
 * What a stored or pasted text may put into an address or a style. Anybody in the firm, an import or the assistant may
 * have written it.
 */

const IMAGE_SOURCE = /^(data:image\/(png|jpe?g|gif|webp);base64,|https:\/\/)/i
const PLAIN_COLOR = /^(#[\da-f]{3,8}|[a-z]+|(rgb|hsl)a?\([\d\s.,%/]+\))$/i
const POINT_SIZE = /^\d{1,3}(\.\d+)?pt$/

const matching = (pattern: RegExp) => (value: unknown) =>
  typeof value === 'string' && pattern.test(value) ? value : null

/** The address as written when it leads to a web page, a mail, a call or into this app; else null. */
export function safeLinkHref(href: unknown): string | null {
  return typeof href === 'string' && (isInternalHref(href) || safeExternalHref(href)) ? href : null
}

export const isAllowedImageSource = (source: unknown) => matching(IMAGE_SOURCE)(source) !== null

export const safeColor = matching(PLAIN_COLOR)

export const safeFontSize = matching(POINT_SIZE)

/** Left is what text does by itself, and is stored as no alignment. */
export function safeAlignment(value: unknown): TextAlignment | null {
  return TEXT_ALIGNMENTS.find((alignment) => alignment === value && alignment !== 'left') ?? null
}
