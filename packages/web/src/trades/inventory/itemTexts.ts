import { daysBetween, inventoryLocationLabel } from '@vandrel/shared'
import type { InventoryRow } from '@vandrel/shared/wire/inventory'

const NEAR_DAYS = 30

/** Where an item is, for a line of a list. */
export function inventoryHolderText({ holder, location }: Pick<InventoryRow, 'holder' | 'location'>): string {
  if (holder) return `bei ${inventoryLocationLabel(holder)}`
  return location ? `im Lager · ${location}` : 'im Lager'
}

/** How far the next check is away; null when there is none. */
export function inventoryDueText(
  date: string | null | undefined,
  today: string,
  formatDate: (date: string) => string,
): string | null {
  if (!date) return null
  const days = daysBetween(today, date)
  if (days < 0) return 'überfällig'
  if (days === 0) return 'heute fällig'
  if (days > NEAR_DAYS) return `fällig ${formatDate(date)}`
  return `in ${days} ${days === 1 ? 'Tag' : 'Tagen'}`
}

/** Overdue, or due within 30 days. */
export const isInventoryDue = (date: string | null | undefined, today: string): boolean =>
  !!date && daysBetween(today, date) <= NEAR_DAYS
