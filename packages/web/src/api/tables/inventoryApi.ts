import type { InventoryDraft, InventorySuggestion } from '@vandrel/shared/wire/inventory'
import { apiRequest } from '../client'
import { usablePage } from '../usableAnswer'

/** The firm's tools, machines and vehicles. */
export const inventoryApi = {
  suggestions: (signal?: AbortSignal) =>
    apiRequest<{ items: InventorySuggestion[] }>('GET', '/api/inventory/suggestions', { signal }).then(
      usablePage,
    ),
  create: (body: InventoryDraft) => apiRequest<{ id: string }>('POST', '/api/inventory', { body }),
}

export const findSuggestionForDocument = (suggestions: readonly InventorySuggestion[], documentId: string) =>
  suggestions.find((suggestion) => suggestion.documentId === documentId) ?? null

export const inventoryDraftFromDocument = (suggestion: InventorySuggestion): InventoryDraft => ({
  name: suggestion.name,
  purchaseDate: suggestion.date,
  purchasePrice: suggestion.amount,
  fromDocumentId: suggestion.documentId,
})
