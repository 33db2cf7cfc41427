/*
 * Translates between an item's details and the texts of its form. `itemForm` fills the form, with
 * blanks for what is missing, and `detailsOf` reads it back, so an empty date makes the round trip
 * from null to '' and to null again. The option lists reshape the shared categories and conditions
 * for selects.
 */
import { INVENTORY_CATEGORIES, INVENTORY_CONDITIONS, type InventoryCategory } from '@vandrel/shared'
import type { InventoryDetails } from '@vandrel/shared/wire/inventory'
import { typedEuros } from '@/platform/typedFigures'

/** What people type about an item. Days and the price are texts; empty ones mean none. */
export interface ItemForm {
  name: string
  kind: InventoryCategory
  serial: string
  location: string
  purchaseDate: string
  purchasePrice: string
  warrantyUntil: string
  leasingUntil: string
}

export const CATEGORY_OPTIONS = INVENTORY_CATEGORIES.map(({ id, label, icon }) => ({
  value: id,
  label,
  icon,
}))
export const CONDITION_OPTIONS = INVENTORY_CONDITIONS.map(({ id, label }) => ({ value: id, label }))

/**
 * 12.5 becomes '12,5'. Only a missing price gives an empty field; 0 shows as '0'.
 */
const priceText = (price: number | null | undefined) => (price == null ? '' : String(price).replace('.', ','))

export const itemForm = (item: Partial<InventoryDetails> = {}): ItemForm => ({
  name: item.name ?? '',
  kind: item.kind ?? 'tool',
  serial: item.serial ?? '',
  location: item.location ?? '',
  purchaseDate: item.purchaseDate ?? '',
  purchasePrice: priceText(item.purchasePrice),
  warrantyUntil: item.warrantyUntil ?? '',
  leasingUntil: item.leasingUntil ?? '',
})

/**
 * Only the dates turn from '' into null; an empty serial or location goes out as ''.
 */
export const detailsOf = (form: ItemForm): InventoryDetails => ({
  name: form.name,
  kind: form.kind,
  serial: form.serial,
  location: form.location,
  purchaseDate: form.purchaseDate || null,
  purchasePrice: typedEuros(form.purchasePrice),
  warrantyUntil: form.warrantyUntil || null,
  leasingUntil: form.leasingUntil || null,
})
