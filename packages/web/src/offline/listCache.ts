import { currentTenantId, isOfCurrentTenant, watchSession } from '@/api/session'
import {
  getStoredJson,
  getStoredText,
  removeStored,
  removeStoredBelow,
  setStoredJson,
} from '@/platform/storage'

interface ListCacheEntry {
  userId: string
  tenantId: string | null
  savedAt: number
  data: unknown
}

export interface CachedList<T> {
  data: T
  savedAt: number
}

const PREFIX = 'zandro.cache.'

export const MAIN_CACHE_KEYS = ['today', 'cases', 'ablage', 'forms', 'calendar', 'conversations'] as const

type MaybeUserId = string | null | undefined

/** The list as this user last saw it in this firm; null when the device has none, or only somebody else's. */
export async function loadCache<T>(name: string, userId: MaybeUserId): Promise<CachedList<T> | null> {
  if (!userId) return null
  const isSameSession = watchSession()
  const entry = await getStoredJson<Partial<ListCacheEntry>>(PREFIX + name)
  if (!isSameSession() || entry?.userId !== userId || !isOfCurrentTenant(entry) || entry.data == null)
    return null
  return { data: entry.data as T, savedAt: entry.savedAt ?? 0 }
}

/** Keeps a list for the next time it is opened. A full device keeps none; the server has them all. */
export async function saveCache(name: string, userId: MaybeUserId, data: unknown): Promise<void> {
  if (!userId) return
  const entry: ListCacheEntry = { userId, tenantId: currentTenantId(), savedAt: Date.now(), data }
  await setStoredJson(PREFIX + name, entry)
}

export async function dropCache(...names: string[]): Promise<void> {
  await Promise.all(names.map((name) => removeStored(PREFIX + name)))
}

export const clearMainCaches = () => dropCache(...MAIN_CACHE_KEYS)

/** Removes every list, also those of owners who chose a name of their own. */
export const clearAllCaches = () => removeStoredBelow(PREFIX)

/** The length of the stored texts in characters. */
export async function mainCachesSize(names: readonly string[] = MAIN_CACHE_KEYS): Promise<number> {
  const texts = await Promise.all(names.map((name) => getStoredText(PREFIX + name)))
  return texts.reduce((sum, text) => sum + (text?.length ?? 0), 0)
}
