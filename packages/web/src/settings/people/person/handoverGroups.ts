/*
 * Turns a handover preview into the groups to be shown, in the order of `HANDOVER_GROUPS`. Each
 * has its full count in the heading, but only its first items.
 */
import type { HandoverItem, HandoverPreview } from '@vandrel/shared/wire/people'

/** What passes to the successor, in the order in which it is shown. */
export const HANDOVER_GROUPS = [
  { key: 'tasks', label: 'Aufgaben' },
  { key: 'approvals', label: 'Freigaben' },
  { key: 'deadlines', label: 'Fristen' },
  { key: 'folders', label: 'Ordner' },
  { key: 'rules', label: 'Ordner-Regeln' },
  { key: 'groups', label: 'Gruppen' },
  { key: 'standIns', label: 'Vertretungen' },
  { key: 'inventory', label: 'Inventar' },
] as const

const MOST_SHOWN = 8

/**
 * Returning an empty array makes `flatMap` drop the group, so no heading ever says (0).
 */
export const shownGroups = (preview: HandoverPreview) =>
  HANDOVER_GROUPS.flatMap(({ key, label }) => {
    // A preview may lack a key, which then counts as empty.
    const items: readonly HandoverItem[] = preview[key] ?? []
    if (items.length === 0) return []
    return {
      key,
      heading: `${label} (${items.length})`,
      items: items.slice(0, MOST_SHOWN),
      more: Math.max(0, items.length - MOST_SHOWN),
    }
  })
