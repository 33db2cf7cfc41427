import {
  allowedTypos,
  boundedEditDistance,
  correctQuery,
  isRecord,
  normalizeSearchText,
} from '@vandrel/shared'
import { currentTenantId } from '@/api/session'
import { onStoredElsewhere, readLocalJson, writeLocalJson, writeLocalText } from '@/platform/localText'
import { clearOfflineVocab } from './vocabulary'

const INDEX_KEY = 'zandro.offline-index.v1'
const ENTRIES_MAX = 400
const TITLE_MAX = 200
const TEXT_MAX = 400
/** Makes the time a tie-breaker that never outweighs a point. */
const SEEN_AT_SHARE = 1e15

/** Something this device has shown, with whatever its screen needs to open it. */
export interface OfflineIndexItem {
  kind: string
  id: string
  title: string
  text: string
  /** The day it stands for. */
  date?: string | null
  /** The path that opens it. */
  to?: string
}

export interface OfflineIndexEntry extends OfflineIndexItem {
  seenAt: number
  /** The firm or private space that has shown it. Earlier versions didn't note it. */
  tenantId?: string
}

export interface OfflineSearchHit {
  entry: OfflineIndexEntry
  score: number
}

/** Read from the device once for a page, and again when another tab has shown or forgotten something. */
let held: OfflineIndexEntry[] | null = null
onStoredElsewhere(INDEX_KEY, () => (held = null))

function readIndex(): OfflineIndexEntry[] {
  held ??= storedEntries()
  return held
}

function storedEntries(): OfflineIndexEntry[] {
  const entries = readLocalJson(INDEX_KEY)
  return Array.isArray(entries) ? entries.filter(isEntry) : []
}

/** Another tab may show another firm, or the private space: what was seen there is not to be found here. */
const readOwn = () => readIndex().filter(({ tenantId = currentTenantId() }) => tenantId === currentTenantId())

const isEntry = (value: unknown): value is OfflineIndexEntry =>
  isRecord(value) && typeof value.id === 'string' && typeof value.title === 'string'

const keyOf = ({ kind, id }: OfflineIndexItem) => `${kind}:${id}`
const keptTitle = ({ title }: OfflineIndexItem) => cleanText(title).slice(0, TITLE_MAX)

/** Adds what a screen has just shown to what can be found without network. */
export function rememberOffline(items: readonly OfflineIndexItem[], now = Date.now()) {
  if (items.length === 0) return
  const entries = new Map(readIndex().map((entry) => [keyOf(entry), entry]))
  for (const item of items) {
    entries.set(keyOf(item), {
      ...item,
      title: keptTitle(item),
      text: cleanText(item.text).slice(0, TEXT_MAX),
      seenAt: now,
      tenantId: currentTenantId() ?? undefined,
    })
  }
  held = [...entries.values()].sort((a, b) => b.seenAt - a.seenAt).slice(0, ENTRIES_MAX)
  writeLocalJson(INDEX_KEY, held) // on a full device this page finds it all the same
}

/**
 * Adds what a list has shown. Of what was opened or found, the device knows more: that stays for as long as the title is
 * the same.
 */
export function rememberListed(items: readonly OfflineIndexItem[]) {
  const titles = new Map(readIndex().map((entry) => [keyOf(entry), entry.title]))
  rememberOffline(items.filter((item) => titles.get(keyOf(item)) !== keptTitle(item)))
}

export const rememberedIds = (kind: string) =>
  readOwn().flatMap((entry) => (entry.kind === kind ? [entry.id] : []))

export function forgetOffline(kind: string, id: string) {
  held = readIndex().filter((entry) => entry.kind !== kind || entry.id !== id)
  writeLocalJson(INDEX_KEY, held)
}

/** Without tags and character entities. */
const cleanText = (text: string) =>
  text
    .replace(/<[^>]*>/g, '')
    .replace(/&[a-z\d#]+;/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim()

/** Finds entries that hold every word of the query, typing errors allowed; the best first. */
export function searchOffline(
  query: string,
  vocabulary: readonly string[] = [],
  limit = 30,
): OfflineSearchHit[] {
  // Also as it was written: "Konto" must find a "Kontoauszug" though the firm has a "Kontor" as well.
  const readings = [...new Set([query, correctQuery(query, vocabulary).query])].map(termsOf)

  const hits: OfflineSearchHit[] = []
  for (const entry of readOwn()) {
    const points = Math.max(...readings.map((terms) => pointsOf(entry, terms)))
    if (points > 0) hits.push({ entry, score: points + entry.seenAt / SEEN_AT_SHARE })
  }
  return hits.sort((a, b) => b.score - a.score).slice(0, limit)
}

/** 0 as soon as one term is missing. A word in the title counts twice. */
function pointsOf(entry: OfflineIndexEntry, terms: string[]) {
  const { title, text } = searchWords(entry)
  let points = 0
  for (const term of terms) {
    const best = Math.max(2 * scoreTerm(term, title), scoreTerm(term, text))
    if (best === 0) return 0
    points += best
  }
  return points
}

/** 3 for the word itself, 2 for a word that begins with the term, 1 for one that was nearly typed. */
function scoreTerm(term: string, words: string[]) {
  if (words.includes(term)) return 3
  if (words.some((word) => word.startsWith(term))) return 2
  const typos = allowedTypos(term.length)
  const isNear = (word: string) =>
    boundedEditDistance(term, word.slice(0, term.length + typos), typos) <= typos
  return typos > 0 && words.some(isNear) ? 1 : 0
}

const wordsOf = (text: string) => normalizeSearchText(text).split(' ')
const termsOf = (query: string) => wordsOf(query).filter((term) => term.length >= 2)

/** Searches run with every key press: each entry is taken apart once. */
const takenApart = new WeakMap<OfflineIndexEntry, { title: string[]; text: string[] }>()

function searchWords(entry: OfflineIndexEntry) {
  let words = takenApart.get(entry)
  if (!words) {
    words = { title: wordsOf(entry.title), text: wordsOf(String(entry.text ?? '')) }
    takenApart.set(entry, words)
  }
  return words
}

/** Forgets all that this device could find without network, and the words that belong to it. */
export function clearOfflineIndex() {
  held = []
  clearOfflineVocab()
  writeLocalText(INDEX_KEY, null)
}
