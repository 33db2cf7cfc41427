import {
  formatIsoDate,
  type InventoryAttachmentKind,
  inventoryLocationLabel,
  inventoryShareLink,
  todayIso,
} from '@vandrel/shared'
import type {
  InventoryChanges,
  InventoryCheckEntry,
  InventoryDraft,
  InventoryHandOut,
  InventoryHolderChoices,
  InventoryItem,
  InventoryListPage,
  InventoryMove,
  InventoryQuery,
  InventoryReturn,
  InventorySuggestion,
} from '@vandrel/shared/wire/inventory'
import { overtakenBy } from '../changes'
import { apiRequest, fetchBlob, uploadDocument } from '../client'
import { path } from '../path'
import { isMadeFrom, isNoneOf, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

const item = (id: string, signal?: AbortSignal) =>
  apiRequest<InventoryItem>('GET', path`/api/inventory/${id}`, { signal }).then(usableRecord)

/** A colleague has moved the item since the screen showed it. */
function refuseOvertaken(address: string, { moves, status, holder }: InventoryItem, shown: InventoryItem) {
  if (!moves.some(isNoneOf(shown.moves))) return
  const state = status === 'retired' ? 'ausgemustert' : inventoryLocationLabel(holder)
  throw overtakenBy(address, `Jemand war schneller – gerade: ${state}.`)
}

/**
 * Gives out or takes back what the screen shows. When a colleague was faster, the server would take it from whoever has
 * it now, and keep a handover that never was.
 */
async function move(
  what: 'hand' | 'return',
  shown: InventoryItem,
  sent: InventoryHandOut | InventoryReturn,
): Promise<InventoryItem> {
  const { id, moves } = shown
  const address = path`/api/inventory/${id}/${what}`
  const isOurs = ({ kind, onDate, note }: InventoryMove) =>
    (kind === 'back') === (what === 'return') &&
    onDate === sent.onDate &&
    (note ?? '').startsWith(sent.note ?? '')
  const isDone = (now: InventoryItem, known: readonly { id: string }[] = moves) =>
    ('holder' in sent ? now.holder && isMadeFrom(sent.holder)(now.holder) : !now.holder) &&
    now.moves.filter(isNoneOf(known)).some(isOurs)

  const now = await item(id)
  if (isDone(now)) return now // only the answer got lost
  refuseOvertaken(address, now, shown)
  return post<InventoryItem>(address, sent, {
    // By the next press, the screen may show the move that got no answer: only this one knows what was there before.
    known: moves,
    async find(_since, known) {
      const later = await item(id)
      return isDone(later, known) ? later : undefined
    },
  }).then(usableRecord)
}

/** The firm's tools, machines and vehicles: who has them, and when they are due for a check. */
export const inventoryApi = {
  list: ({ q, mine, status, limit, offset = 0 }: InventoryQuery = {}, signal?: AbortSignal) =>
    apiRequest<InventoryListPage>('GET', '/api/inventory', {
      query: { q, mine: mine ? '1' : undefined, status, ...(limit && { limit, offset }) },
      signal,
    }).then(usablePage),
  get: item,
  /** Firms have several items that are alike: `known` are those that the screen shows. */
  async create(draft: InventoryDraft, known: readonly { id: string }[] = []) {
    const { fromDocumentId, ...wanted } = draft
    const isMade = ({ moves, documents }: InventoryItem) =>
      fromDocumentId
        ? documents.some(({ documentId }) => documentId === fromDocumentId)
        : moves.some(({ kind, onDate }) => kind === 'created' && onDate === todayIso())
    async function find(before: readonly { id: string }[] = known) {
      const { items } = await inventoryApi.list({ q: wanted.name })
      const alike = fromDocumentId ? items : items.filter(isMadeFrom(wanted))
      const found = await Promise.all(alike.filter(isNoneOf(before)).map(({ id }) => item(id)))
      return found.find(isMade)
    }
    // A colleague may have taken the purchase over from the same bill.
    const made = fromDocumentId && (await find())
    return (
      made ||
      post<InventoryItem>('/api/inventory', draft, { known, find: (_since, before) => find(before) }).then(
        usableRecord,
      )
    )
  },
  update: (id: string, body: InventoryChanges) =>
    apiRequest<InventoryItem>('PATCH', path`/api/inventory/${id}`, { body }).then(usableRecord),
  /** Nobody can take it back, and whoever has the item would no longer stand there. */
  async retire(shown: InventoryItem) {
    const now = await item(shown.id)
    if (now.status === 'retired') return now
    refuseOvertaken(path`/api/inventory/${shown.id}`, now, shown)
    return inventoryApi.update(shown.id, { status: 'retired' })
  },
  /** The server knows a picture that it has already. */
  async setPhoto({ id, name }: Pick<InventoryItem, 'id' | 'name'>, photo: File) {
    const { document } = await uploadDocument(photo, { source: 'camera', title: `Foto ${name}` })
    return inventoryApi.update(id, { photoDocumentId: document.id })
  },
  hand: (shown: InventoryItem, body: InventoryHandOut) => move('hand', shown, body),
  giveBack: (shown: InventoryItem, body: InventoryReturn) => move('return', shown, body),
  holders: (signal?: AbortSignal) =>
    apiRequest<InventoryHolderChoices>('GET', '/api/inventory/holders', { signal }).then(usableRecord),
  /** The code is what a label or a person gave: a whole link, its token, or a number like "inv-7". */
  scan: (code: string, signal?: AbortSignal) =>
    apiRequest<InventoryItem>('GET', path`/api/inventory/scan/${code}`, { signal }).then(usableRecord),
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
    post<InventoryItem>(path`/api/inventory/${id}/documents`, { documentId, role }, 'same').then(
      usableRecord,
    ),
  unlinkDocument: (id: string, documentId: string) =>
    apiRequest<InventoryItem>('DELETE', path`/api/inventory/${id}/documents/${documentId}`).then(
      usableRecord,
    ),
  /** The next day due replaces the one there is, which a colleague may have just set for a faulty machine. */
  async addCheck({ id, checks }: InventoryItem, body: InventoryCheckEntry) {
    const address = path`/api/inventory/${id}/checks`
    const now = await item(id)
    const [known, last] = [checks, now.checks].map((all) =>
      all.find(({ checkKind }) => checkKind === body.checkKind),
    )
    if (last && (last.lastChecked !== known?.lastChecked || last.nextDue !== known.nextDue)) {
      const isEntered =
        last.lastChecked === body.checkedOn &&
        (!body.nextDue || last.nextDue === body.nextDue) &&
        now.notes.includes(body.result ?? '')
      if (isEntered) return now // only the answer got lost
      const next = last.nextDue ? ` – nächste Prüfung am ${formatIsoDate(last.nextDue)}` : ''
      throw overtakenBy(address, `Jemand war schneller: „${body.checkKind}“ ist schon eingetragen${next}.`)
    }
    return post<InventoryItem>(address, body, 'same').then(usableRecord)
  },
}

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
