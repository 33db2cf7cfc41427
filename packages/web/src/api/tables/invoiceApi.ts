import type { OutgoingDocKind } from '@vandrel/shared'
import type {
  BaseRate,
  CancelResult,
  DeriveRequest,
  DunningDraft,
  DunningItem,
  DunningRun,
  EditorDoc,
  FinalizeResult,
  GapReport,
  InvoiceChainEntry,
  InvoiceCheck,
  NumberRange,
  NumberRangePatch,
} from '@vandrel/shared/wire/editor'
import { apiRequest } from '../client'
import { path } from '../path'
import { isMadeFrom, post } from '../post'
import { usableList, usablePage, usableRecord } from '../usableAnswer'
import { api } from './api'

/** The server gives a number, and makes and files the PDF. */
const ISSUING = { timeoutMs: 60_000 }

/** Offers and invoices as business records: their numbers, what follows from them, and the reminders. */
export const invoiceApi = {
  check: (docId: string, signal?: AbortSignal) =>
    apiRequest<InvoiceCheck>('GET', path`/api/invoices/${docId}/check`, { signal }).then(usableRecord),
  finalize: (docId: string) =>
    post<FinalizeResult>(path`/api/invoices/${docId}/finalize`, {}, 'same', ISSUING).then(usableRecord),
  cancel: (docId: string) =>
    post<CancelResult>(path`/api/invoices/${docId}/cancel`, {}, 'same', ISSUING).then(usableRecord),
  derive: (docId: string, billingType: OutgoingDocKind, percent?: number) =>
    post<EditorDoc>(
      path`/api/invoices/${docId}/derive`,
      (percent ? { billingType, percent } : { billingType }) satisfies DeriveRequest,
      {
        async find(since) {
          const drafts = (await invoiceApi.chain(docId)).filter(isMadeFrom({ billingType, status: 'draft' }))
          for (const { id } of drafts) {
            const doc = await api.editorDocs.get(id)
            if (Date.parse(doc.updatedAt) >= since) return doc
          }
          return undefined
        },
      },
    ).then(usableRecord),
  chain: (docId: string, signal?: AbortSignal): Promise<InvoiceChainEntry[]> =>
    apiRequest<InvoiceChainEntry[]>('GET', path`/api/invoices/${docId}/chain`, { signal }).then(usableList),

  ranges: (year?: number, signal?: AbortSignal) =>
    apiRequest<NumberRange[]>('GET', '/api/invoices/number-ranges', { query: { year }, signal }).then(
      usableList,
    ),
  updateRange: (billingType: OutgoingDocKind, body: NumberRangePatch) =>
    apiRequest<NumberRange>('PUT', path`/api/invoices/number-ranges/${billingType}`, { body }).then(
      usableRecord,
    ),
  gapCheck: (year?: number, signal?: AbortSignal) =>
    apiRequest<GapReport>('GET', '/api/invoices/number-ranges/check', { query: { year }, signal }).then(
      usableRecord,
    ),

  /** Here an invoice goes by its id in the archive. */
  dunning: {
    list: (signal?: AbortSignal) =>
      apiRequest<{ items: DunningItem[] }>('GET', '/api/invoices/dunning', { signal }).then(usablePage),
    saveBaseRate: (body: BaseRate) => apiRequest('PUT', '/api/invoices/base-rates', { body }),
    draftAll: () =>
      post<DunningRun>('/api/invoices/dunning/run', { confirm: true }, 'same').then(usableRecord),
    draft: (documentId: string) =>
      post<DunningDraft>(path`/api/invoices/dunning/${documentId}/draft`, {}, 'same').then(usableRecord),
    markPaid: (documentId: string) => post(path`/api/invoices/dunning/${documentId}/paid`, {}, 'same'),
  },
}
