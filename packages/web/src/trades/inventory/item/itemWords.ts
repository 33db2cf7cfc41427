/*
 * Holds the German words for an item's moves and checks, and joins a move's label with its holder.
 */
import { inventoryLocationLabel } from '@vandrel/shared'
import type { InventoryMove } from '@vandrel/shared/wire/inventory'

export const INVENTORY_MOVE_LABELS: Readonly<Record<InventoryMove['kind'], string>> = {
  out: 'Ausgegeben an',
  handover: 'Weitergegeben an',
  back: 'Zurück von',
  created: 'Angelegt',
  retired: 'Ausgemustert',
}

export const INVENTORY_CHECK_KINDS = [
  'UVV',
  'Elektroprüfung (DGUV V3)',
  'TÜV / HU',
  'Sichtprüfung',
  'Wartung',
] as const

/**
 * `created` leaves its holder out, and `retired` without a holder is just 'Ausgemustert', with no
 * blank at the end.
 */
export const moveText = ({ kind, holder }: InventoryMove) =>
  kind === 'created' || !holder
    ? INVENTORY_MOVE_LABELS[kind]
    : `${INVENTORY_MOVE_LABELS[kind]} ${inventoryLocationLabel(holder)}`
