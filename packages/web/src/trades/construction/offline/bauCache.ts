import { isRecord } from '@vandrel/shared'
import type { BauDefect, BauDiaryEntry, BauOverview } from '@vandrel/shared/wire/construction'
import { isSameOwner, sessionOwner } from '@/api/session'
import { SITE_CACHE_PREFIX } from '@/offline/siteCache'
import { bauStorage } from './bauStorage'

/** Keeps what the server said last, for a site without network. */
export function saveBauCache(key: string, value: unknown) {
  const owner = sessionOwner()
  bauStorage().set(SITE_CACHE_PREFIX + key, JSON.stringify(owner ? { ...owner, value } : value))
}

/** Null when there is nothing, nothing of this user in this firm, or nothing that can be used. */
export function loadBauCache<T>(key: string, isUsable: (value: unknown) => value is T): T | null {
  const value = ownValue(readJson(bauStorage().get(SITE_CACHE_PREFIX + key)))
  return isUsable(value) ? value : null
}

function readJson(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** Older versions noted no owner: such a value is everybody's. */
function ownValue(stored: unknown) {
  if (!isRecord(stored) || typeof stored.userId !== 'string' || !('value' in stored)) return stored
  return isSameOwner(stored, sessionOwner()) ? stored.value : null
}

const isList = (value: unknown) => Array.isArray(value)

const isOverview = (value: unknown): value is BauOverview =>
  isRecord(value) &&
  isRecord(value.defects) &&
  [value.diaryDays, value.securities, value.notices].every(isList)

const isDefectList = (value: unknown): value is BauDefect[] =>
  Array.isArray(value) && value.every((defect) => isRecord(defect) && typeof defect.id === 'string')

const isDiaryEntry = (value: unknown): value is BauDiaryEntry =>
  isRecord(value) &&
  typeof value.date === 'string' &&
  [value.staff, value.photos, value.photoIds].every(isList)

/** One kind of cached value, by the case and what else names it. */
const cached = <T>(kind: string, isUsable: (value: unknown) => value is T) => ({
  save: (value: T, ...names: string[]) => saveBauCache([kind, ...names].join(':'), value),
  load: (...names: string[]) => loadBauCache([kind, ...names].join(':'), isUsable),
})

/** By case id; a diary day by case id and date. */
export const bauCache = {
  overview: cached('overview', isOverview),
  defects: cached('defects', isDefectList),
  diary: cached('diary', isDiaryEntry),
}
