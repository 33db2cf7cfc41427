import { shallowRef } from 'vue'
import { readLocalJson, writeLocalJson } from '@/platform/localText'

const USAGE_KEY = 'vandrel.actionUsage'

/** How often each action was used on this device, by its id. */
export type ActionUsage = Readonly<Record<string, number>>

export function parseActionUsage(stored: unknown): ActionUsage {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {}
  const counted = Object.entries(stored).filter(([, uses]) => Number.isFinite(uses) && uses > 0)
  return Object.fromEntries(counted.map(([id, uses]) => [id, Math.floor(uses)]))
}

const usage = shallowRef(parseActionUsage(readLocalJson(USAGE_KEY)))

const usesOf = (counts: ActionUsage, id: string) => (Object.hasOwn(counts, id) ? counts[id]! : 0)

/** Every use makes a new record, so one that was handed out stays as it is. */
export const actionUsageCounts = () => usage.value

export function countActionUse(id: string) {
  usage.value = { ...usage.value, [id]: usesOf(usage.value, id) + 1 }
  writeLocalJson(USAGE_KEY, usage.value)
}

/** The most used first; equals keep their order. */
export const rankByUsage = <Action extends { id: string }>(actions: readonly Action[], counts: ActionUsage) =>
  actions.toSorted((a, b) => usesOf(counts, b.id) - usesOf(counts, a.id))
