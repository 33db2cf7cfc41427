import { localTextKeys, writeLocalText } from '@/platform/localText'

/** What the building site last heard from the server lies under keys that begin so. */
export const SITE_CACHE_PREFIX = 'zandro.bau.cache.v1:'

/** That of one project, or of all. */
export function clearSiteCache(caseId = '') {
  for (const key of localTextKeys())
    if (key.startsWith(SITE_CACHE_PREFIX) && key.includes(caseId)) writeLocalText(key, null)
}
