import { isRecord } from '@vandrel/shared'
import { currentTenantId } from '@/api/session'
import { onStoredElsewhere, readLocalJson, writeLocalJson, writeLocalText } from '@/platform/localText'
import { clearOfflineVocab } from './vocabulary'

const INDEX_KEY = 'zandro.offline-index.v1'
const ENTRIES_MAX = 400
const TITLE_MAX = 200
const TEXT_MAX = 400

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
export const rememberedEntries = () =>
  readIndex().filter(({ tenantId = currentTenantId() }) => tenantId === currentTenantId())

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
  rememberedEntries().flatMap((entry) => (entry.kind === kind ? [entry.id] : []))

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

/** Forgets all that this device could find without network, and the words that belong to it. */
export function clearOfflineIndex() {
  held = []
  clearOfflineVocab()
  writeLocalText(INDEX_KEY, null)
}
