/*
 * Keeps one copy of projects, forms and actions on the device and hands it out only to the user
 * and tenant it was saved for. A refresh goes from the cheapest check to the dearest: the stock
 * already held, the profile, the Wi-Fi, and only then the three lists. It replaces the stock as a
 * whole or leaves it untouched. Reading, summing up and clearing treat a failing device storage as
 * an empty one, so that callers have no such error to handle.
 */
import { actionsApi } from '@/api/tables/actionsApi'
import { api } from '@/api/tables/api'
import { profileApi } from '@/api/tables/profileApi'
import { isApiError } from '@/api/errors'
import { currentTenantId, isOfCurrentTenant, watchSession } from '@/api/session'
import { ignoring, isStorageFailure, rethrowUnless } from '@/platform/failures'
import { isOnWifi } from './isOnWifi'
import { stockStore, type OfflineStock, type StockStore } from './stockStore'

export const STOCK_MAX_AGE_MS = 6 * 60 * 60 * 1000
/**
 * Cuts the project list after it has arrived, but goes to the server as the limit for actions.
 */
const MOST_ENTRIES = 200

export interface OfflineStockSummary {
  savedAt: number
  bytes: number
  projects: number
  forms: number
  actions: number
}

/**
 * Defaults that a caller can replace one by one. An option given as undefined replaces its
 * default, too, except for the store, which then falls back to the device's.
 */
const sources = {
  now: Date.now,
  // The hint is unknown on purpose: the refresh compares it with true strictly, so the text 'true'
  // doesn't switch it on.
  profile: (): Promise<{ hints?: { offlineStock?: unknown } }> => profileApi.get(),
  wifi: isOnWifi as () => boolean | Promise<boolean>,
  projects: () => api.cases.list({ status: 'active' }),
  forms: () => api.forms.list(),
  actions: () => actionsApi.library({ offline: true, hidden: false, limit: MOST_ENTRIES }),
}

type StockOptions = Partial<typeof sources> & { store?: StockStore }

/** Lays in what the user needs on the road: on Wi-Fi, at most every six hours, if the profile asks for it. */
export async function refreshStock(
  userId: string | null | undefined,
  options: StockOptions = {},
): Promise<'saved' | 'skipped'> {
  const { store = stockStore(), now, profile, wifi, projects, forms, actions } = { ...sources, ...options }
  if (!userId) return 'skipped'
  // Both are taken before the first await, so that the stock bears the tenant for which the
  // refresh began, and a change of session during any later wait is noticed.
  const tenantId = currentTenantId()
  const isSameSession = watchSession()
  try {
    const held = await store.get()
    const isOwn = held?.userId === userId && isOfCurrentTenant(held)
    if (isOwn && now() - held.savedAt < STOCK_MAX_AGE_MS) return 'skipped'
    if ((await profile()).hints?.offlineStock !== true) return 'skipped'
    if (!(await wifi())) return 'skipped'

    // One failing list rejects them all, so a partial stock is never put in place of the former
    // one.
    const [projectList, formList, library] = await Promise.all([projects(), forms(), actions()])
    const stock: OfflineStock = {
      userId,
      tenantId,
      savedAt: now(),
      projects: projectList.slice(0, MOST_ENTRIES),
      forms: formList.filter(({ status }) => status === 'active'),
      actions: library.items.filter(({ offline }) => offline),
    }
    if (!isSameSession()) return 'skipped' // it is the stock of another firm or user
    await store.put(stock)
    return 'saved'
  } catch (error) {
    // Only API and storage failures become a skip; a programming error goes on to the caller.
    rethrowUnless(error, isApiError, isStorageFailure)
    return 'skipped'
  }
}

export async function readOfflineStock(
  userId: string | null | undefined,
  store: StockStore = stockStore(),
): Promise<OfflineStock | null> {
  if (!userId) return null
  const stock = await store.get().catch(ignoring(isStorageFailure))
  // The userId isn't empty here, so a missing stock, whose userId reads as undefined, can't match
  // it.
  return stock?.userId === userId && isOfCurrentTenant(stock) ? stock : null
}

export async function offlineStockSummary(
  userId: string | null | undefined,
  store?: StockStore,
): Promise<OfflineStockSummary | null> {
  const stock = await readOfflineStock(userId, store)
  return (
    stock && {
      savedAt: stock.savedAt,
      bytes: stockJsonBytes(stock),
      projects: stock.projects.length,
      forms: stock.forms.length,
      actions: stock.actions.length,
    }
  )
}

/**
 * Counts UTF-8 bytes of the JSON text, not characters: 'ä' gives 4, two for the letter and two for
 * the quotes.
 */
export const stockJsonBytes = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).length

/** For the device page, and when another firm or space is opened. */
export async function clearOfflineStock(store: StockStore = stockStore()): Promise<void> {
  await store.clear().catch(ignoring(isStorageFailure))
}
