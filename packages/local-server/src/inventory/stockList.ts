/*
 * Builds the spreadsheet of a firm's inventory for one day. Each stored item goes through
 * holderOn, which decides both whether it gets a row and which holder the row names. Number,
 * location, condition and price come from the item as it stands now, not as it stood on that day.
 */
import {
  formatEur,
  formatIsoDate,
  INVENTORY_CATEGORY_LABELS,
  INVENTORY_CONDITION_LABELS,
  inventoryLocationLabel,
} from '@vandrel/shared'
import type { Firm } from '../core/session'
import { writeXlsx } from '../office/writeXlsx'
import { holderOn, items } from './items'

/** Everything that the firm had in use on a day, and who had it. */
export function stockList(firm: Firm, day: string) {
  const rows = items(firm)
    .list()
    .flatMap((item) => {
      const holder = holderOn(firm, item, day)
      // Null means in stock and keeps its row; only undefined leaves the item out. Bought on
      // 2024-03-01 with a first move on 2024-05-10, an item is listed for 2024-04-01 but not for
      // 2024-02-01.
      if (holder === undefined) return []
      return [
        [
          item.number,
          item.name,
          INVENTORY_CATEGORY_LABELS[item.kind],
          inventoryLocationLabel(holder),
          item.location,
          INVENTORY_CONDITION_LABELS[item.condition],
          item.serial,
          item.purchaseDate ? formatIsoDate(item.purchaseDate) : '',
          item.purchasePrice === null ? '' : formatEur(item.purchasePrice),
        ],
      ]
    })
  return writeXlsx({
    name: `Inventur ${formatIsoDate(day)}`,
    columns: [
      'Nummer',
      'Name',
      'Art',
      'Halter',
      'Standort',
      'Zustand',
      'Seriennummer',
      'Gekauft',
      'Kaufpreis',
    ],
    rows,
  })
}
