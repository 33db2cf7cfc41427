import { type InventoryAttachmentKind, inventoryShareLink, todayIso } from '@vandrel/shared'
import type {
  InventoryChanges,
  InventoryCheckEntry,
  InventoryDraft,
  InventoryHandOut,
  InventoryHolderChoices,
  InventoryItem,
  InventoryListPage,
  InventoryQuery,
  InventoryReturn,
  InventorySuggestion,
} from '@vandrel/shared/wire/inventory'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { isMadeFrom, sendOnce } from '../sendOnce'
import { usablePage, usableRecord } from '../usableAnswer'

const itemRequest = (method: string, address: string, body?: unknown, signal?: AbortSignal) =>
  apiRequest<InventoryItem>(method, address, { body, signal }).then(usableRecord)

const item = (id: string, signal?: AbortSignal) =>
  itemRequest('GET', path`/api/inventory/${id}`, undefined, signal)

/* Who had an item when is kept for good: what got no answer must not stand there twice. */

const isMoved = ({ moves }: InventoryItem, isBack: boolean, sent: InventoryHandOut | InventoryReturn) =>
  moves.some(
    ({ kind, onDate, note }) =>
      (kind === 'back') === isBack && onDate === sent.onDate && (note ?? '').startsWith(sent.note ?? ''),
  )

const handOnce = sendOnce(
  ({ id, body }: { id: string; body: InventoryHandOut }) =>
    itemRequest('POST', path`/api/inventory/${id}/hand`, body),
  async ({ id, body }) => {
    const now = await item(id)
    return now.holder && isMadeFrom(body.holder)(now.holder) && isMoved(now, false, body) ? now : undefined
  },
)
const returnOnce = sendOnce(
  ({ id, body }: { id: string; body: InventoryReturn }) =>
    itemRequest('POST', path`/api/inventory/${id}/return`, body),
  async ({ id, body }) => {
    const now = await item(id)
    return !now.holder && isMoved(now, true, body) ? now : undefined
  },
)

/** The firm's tools, machines and vehicles: who has them, and when they are due for a check. */
export const inventoryApi = {
  list: ({ q, mine, status, limit, offset = 0 }: InventoryQuery = {}, signal?: AbortSignal) =>
    apiRequest<InventoryListPage>('GET', '/api/inventory', {
      query: { q, mine: mine ? '1' : undefined, status, ...(limit && { limit, offset }) },
      signal,
    }).then(usablePage),
  get: item,
  create: (item: InventoryDraft) => itemRequest('POST', '/api/inventory', item),
  update: (id: string, patch: InventoryChanges) => itemRequest('PATCH', path`/api/inventory/${id}`, patch),
  hand: (id: string, body: InventoryHandOut) => handOnce({ id, body }),
  giveBack: (id: string, body: InventoryReturn) => returnOnce({ id, body }),
  holders: (signal?: AbortSignal) =>
    apiRequest<InventoryHolderChoices>('GET', '/api/inventory/holders', { signal }).then(usableRecord),
  /** The code is what a label or a person gave: a whole link, its token, or a number like "inv-7". */
  scan: (code: string, signal?: AbortSignal) =>
    itemRequest('GET', path`/api/inventory/scan/${code}`, undefined, signal),
  due: (from: string, to: string, signal?: AbortSignal) =>
    apiRequest('GET', '/api/inventory/due', { query: { from, to }, signal }),
  /** Purchases that the server found in invoices. */
  suggestions: (signal?: AbortSignal) =>
    apiRequest<{ items: InventorySuggestion[] }>('GET', '/api/inventory/suggestions', { signal }).then(
      usablePage,
    ),
  stock: (date: string, signal?: AbortSignal) =>
    apiRequest('GET', '/api/inventory/stock', { query: { date }, signal }),
  exportXlsx: (date: string) => fetchBlob('/api/inventory/export', { query: { date } }),
  signature: (id: string, moveId: string) => fetchBlob(path`/api/inventory/${id}/moves/${moveId}/signature`),
  linkDocument: (id: string, documentId: string, role: InventoryAttachmentKind) =>
    itemRequest('POST', path`/api/inventory/${id}/documents`, { documentId, role }),
  unlinkDocument: (id: string, documentId: string) =>
    itemRequest('DELETE', path`/api/inventory/${id}/documents/${documentId}`),
  addCheck: (id: string, body: InventoryCheckEntry) =>
    itemRequest('POST', path`/api/inventory/${id}/checks`, body),
}

/** Makes an item. Firms have several that are alike: only a new one, that isn't `known`, is what a lost answer was about. */
export const createItemOnce = (known: () => readonly { id: string }[] = () => []) =>
  sendOnce(inventoryApi.create, async ({ fromDocumentId, ...wanted }) => {
    const { items } = await inventoryApi.list({ q: wanted.name })
    const isUnknown = ({ id }: { id: string }) => !known().some((one) => one.id === id)
    const alike = items.filter(isMadeFrom(wanted)).find(isUnknown)
    if (!alike) return
    const item = await inventoryApi.get(alike.id)
    const isNew = item.moves.some(({ kind, onDate }) => kind === 'created' && onDate === todayIso())
    const isLinked = !fromDocumentId || item.documents.some(({ documentId }) => documentId === fromDocumentId)
    return isNew && isLinked ? item : undefined
  })

/** The link that an item's label carries. */
export const inventoryScanUrl = (origin: string, token: string) =>
  origin.replace(/\/+$/, '') + inventoryShareLink(token)

export const findSuggestionForDocument = (suggestions: readonly InventorySuggestion[], documentId: string) =>
  suggestions.find((suggestion) => suggestion.documentId === documentId) ?? null

export const inventoryDraftFromDocument = (suggestion: InventorySuggestion): InventoryDraft => ({
  name: suggestion.name,
  purchaseDate: suggestion.date,
  purchasePrice: suggestion.amount,
  fromDocumentId: suggestion.documentId,
})
