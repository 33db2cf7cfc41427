/*
 * Defines what each view of the inventory asks the server for, which loaded rows it leaves, and
 * what is said when none are left. `readInventoryView` picks the view, its `query` loads the rows,
 * `visibleItems` narrows them and `emptyInventory` words an empty result. Views with a `limit`
 * load page by page, so a search sees only the rows loaded so far.
 */
import { listSearch, searchableText } from '@vandrel/shared'
import type { InventoryQuery, InventoryRow } from '@vandrel/shared/wire/inventory'
import { isInventoryDue } from '../itemTexts'

export const PAGE_SIZE = 100

/** What is due is sorted out here, so that view asks for everything at once. */
export const INVENTORY_VIEWS = [
  { value: 'all', label: 'Alle', query: { status: 'active', limit: PAGE_SIZE } },
  { value: 'mine', label: 'Bei mir', query: { mine: true, status: 'active', limit: PAGE_SIZE } },
  { value: 'due', label: 'Fällig', query: { status: 'active' } },
  { value: 'retired', label: 'Ausgemustert', query: { status: 'retired', limit: PAGE_SIZE } },
] as const satisfies readonly { value: string; label: string; query: InventoryQuery }[]

export type InventoryView = (typeof INVENTORY_VIEWS)[number]['value']

/**
 * Compared strictly, so a missing value or an array falls back to 'all' as an unknown word does.
 */
export const readInventoryView = (value: unknown): InventoryView =>
  INVENTORY_VIEWS.find((view) => view.value === value)?.value ?? 'all'

/** The loaded rows that the view and the search leave. */
export function visibleItems(
  rows: readonly InventoryRow[],
  { view, search, today }: { view: InventoryView; search: string; today: string },
): InventoryRow[] {
  // Prepared once for all rows. `join` makes an empty string of a missing serial or holder, so
  // nobody finds a row by typing 'undefined'.
  const isMeant = listSearch(search)
  return rows.filter(
    ({ nextDue, name, number, serial, location, holder }) =>
      (view !== 'due' || isInventoryDue(nextDue, today)) &&
      isMeant(searchableText([name, number, serial, location, holder?.label].join(' '))),
  )
}

interface EmptyState {
  icon: string
  title: string
  text?: string
}

/**
 * Views without an entry, 'all' and 'retired', share the title 'Noch kein Inventar'.
 */
const EMPTY_TITLES: Partial<Record<InventoryView, string>> = {
  mine: 'Gerade hast Du nichts',
  due: 'Nichts fällig',
}

/** With `hasMore`, only a part of the list is loaded, and nothing else was searched. */
export function emptyInventory(
  view: InventoryView,
  search: string,
  hasMore: boolean,
  canEdit: boolean,
): EmptyState {
  // A search outranks the view in the wording; one of blanks alone counts as none.
  if (search.trim())
    return {
      icon: 'magnifying-glass',
      title: `${hasMore ? 'Noch nichts' : 'Nichts'} gefunden für „${search.trim()}“`,
      text: hasMore
        ? 'Ich habe erst einen Teil der Liste durchsucht. Tipp unten auf „Mehr laden“.'
        : undefined,
    }
  return {
    icon: 'toolbox',
    title: EMPTY_TITLES[view] ?? 'Noch kein Inventar',
    text:
      view === 'all' && canEdit
        ? 'Leg Werkzeug, Maschinen, Fahrzeuge, Laptops oder Schlüssel an – dann weißt Du immer, wer was hat.'
        : 'Hier ist gerade nichts.',
  }
}
