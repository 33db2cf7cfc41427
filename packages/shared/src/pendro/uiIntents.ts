/*
 * Checks what the assistant asks of the interface and turns it into links. The entry point takes
 * an unknown value, requires a record with a string target and hands over to one helper for each
 * action. The helpers build a new intent from checked parts and don't pass the received object on.
 * An unknown action or target gives null for the whole intent, while an unusable text or query
 * entry is merely left out. The link is built from a checked intent, because target and query
 * aren't tested again there.
 */
import { formatAppearancePatch, parseAppearancePatch, type AppearancePatch } from '../look/appearance'
import { guideSpotById } from './guideSpots'
import { isRecord } from '../values/isRecord'
import { findNavTarget, withoutEndSlashes, type NavTarget } from './navTargets'
import { isUuid } from '../values/uuid'
import { cutText, dropLoneSurrogates } from '../text/wellFormedText'

/** What the assistant may open beside the chat. */
export const CANVAS_TARGET_KINDS = ['document', 'folder', 'draft', 'form'] as const

export type CanvasTargetKind = (typeof CANVAS_TARGET_KINDS)[number]
export type CanvasTarget = `${CanvasTargetKind}:${string}`

/** An instruction of the assistant to the interface, once it has been checked. */
export type UiIntent =
  | { action: 'navigate'; target: string; query?: Record<string, string>; text?: string }
  | { action: 'open_canvas'; target: CanvasTarget; text?: string }
  | { action: 'spotlight'; target: string; route?: string; text: string }
  | { action: 'appearance'; target: AppearancePatch }

const LONGEST_TARGET = 300
const LONGEST_TEXT = 300
const LONGEST_QUERY_VALUE = 200

/** Lets through only what leads to registered places; null for everything else. */
export function validateUiIntent(received: unknown): UiIntent | null {
  if (!isRecord(received) || typeof received.target !== 'string') return null
  const target = received.target.trim()
  // Measured after trimming, so a target of blanks alone is rejected and outer blanks don't count
  // towards the limit.
  if (!target || target.length > LONGEST_TARGET) return null

  const text = intentText(received.text)
  switch (received.action) {
    case 'navigate':
      return navigateIntent(target, received.query, text)
    case 'open_canvas':
      return canvasIntent(target, text)
    case 'spotlight':
      return spotlightIntent(target, received.route, text)
    case 'appearance':
      return appearanceIntent(target)
    default:
      return null
  }
}

/** The link to open for an intent; empty when it stays on the screen. */
export function uiIntentHref(intent: UiIntent): string {
  if (intent.action === 'spotlight') return intent.route ?? ''
  if (intent.action !== 'navigate') return ''

  // Key and value are encoded separately, so an & inside a value can't begin another parameter: {
  // q: 'a&b' } becomes q=a%26b.
  const query = Object.entries(intent.query ?? {}).map((pair) => pair.map(encodeQueryPart).join('='))
  return query.length > 0 ? `${intent.target}?${query.join('&')}` : intent.target
}

function encodeQueryPart(text: string): string {
  // encodeURIComponent throws a URIError on a lone surrogate, so these have to go first.
  return encodeURIComponent(dropLoneSurrogates(text))
}

function navigateIntent(target: string, query: unknown, text: string | undefined): UiIntent | null {
  const screen = findNavTarget(target)
  if (!screen) return null
  const cleaned = sanitizeIntentQuery(query, screen)
  return {
    action: 'navigate',
    target: withoutEndSlashes(target),
    ...(cleaned && { query: cleaned }),
    ...(text && { text }),
  }
}

function canvasIntent(target: string, text: string | undefined): UiIntent | null {
  const [kind, id, ...rest] = target.split(':')
  // Exactly two parts are accepted; a second colon leaves something in rest and rejects the
  // target.
  if (!isCanvasTargetKind(kind) || !id || !isUuid(id) || rest.length > 0) return null
  return { action: 'open_canvas', target: `${kind}:${id.toLowerCase()}`, ...(text && { text }) }
}

function spotlightIntent(target: string, wanted: unknown, text: string | undefined): UiIntent | null {
  const spot = guideSpotById(target)
  if (!spot) return null
  // An unregistered route doesn't reject the spotlight; the spot's own route takes its place, and
  // without one the key is omitted.
  const route = typeof wanted === 'string' && findNavTarget(wanted) ? wanted.trim() : spot.route
  return { action: 'spotlight', target: spot.id, ...(route && { route }), text: text ?? spot.text }
}

function appearanceIntent(target: string): UiIntent | null {
  const patch = parseAppearancePatch(target)
  return patch && { action: 'appearance', target: formatAppearancePatch(patch) }
}

function isCanvasTargetKind(kind: unknown): kind is CanvasTargetKind {
  return (CANVAS_TARGET_KINDS as readonly unknown[]).includes(kind)
}

function intentText(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined
  // White space is collapsed before cutting, so runs of it don't use up the limit. An empty result
  // becomes undefined, which lets a spotlight fall back to its own text.
  return cutText(text.replace(/\s+/g, ' ').trim(), LONGEST_TEXT) || undefined
}

/** Keeps what may be set on the screen and can't lead away from it. */
export function sanitizeIntentQuery(query: unknown, screen: NavTarget): Record<string, string> | undefined {
  if (!isRecord(query)) return undefined
  // A screen without a query list keeps nothing. Values are cleaned before the last filter, so
  // leadsAway judges the form that is returned; the number 0 becomes '0' and stays.
  const kept = Object.entries(query)
    .filter(([key, value]) => screen.query?.includes(key) && ['string', 'number'].includes(typeof value))
    .map(([key, value]) => [key, queryValue(String(value))] as const)
    .filter(([, value]) => value && !leadsAway(value))
  return kept.length > 0 ? Object.fromEntries(kept) : undefined
}

function queryValue(text: string): string {
  // eslint-disable-next-line no-control-regex -- control characters are what it removes
  const printable = dropLoneSurrogates(text).replace(/[\u0000-\u001f\u007f]+/g, ' ')
  // Trimming comes after control characters have turned into blanks, so those at the edges vanish
  // too.
  return cutText(printable.trim(), LONGEST_QUERY_VALUE)
}

function leadsAway(value: string): boolean {
  return /[a-z][a-z0-9+.-]*:\/\//i.test(value) || /^\s*javascript:/i.test(value)
}
