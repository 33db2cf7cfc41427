/** An invoice that reads like a purchase of equipment. */
export interface InventorySuggestion {
  documentId: string
  name: string
  date: string | null
  amount: number | null
}

/** A new item; only the name is needed. */
export interface InventoryDraft {
  name: string
  purchaseDate?: string | null
  purchasePrice?: number | null
  /** The invoice that the item is linked to. */
  fromDocumentId?: string
}
