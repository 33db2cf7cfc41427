import { localTextKeys, writeLocalText } from '@/platform/localText'

/** What the building site last heard from the server lies under keys that begin so. */
export const SITE_CACHE_PREFIX = 'zandro.bau.cache.v1:'

export function clearSiteCache() {
  for (const key of localTextKeys()) if (key.startsWith(SITE_CACHE_PREFIX)) writeLocalText(key, null)
}
