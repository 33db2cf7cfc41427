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
import { usableList, usablePage, usableRecord } from '../usableAnswer'

/** The server gives a number, and makes and files the PDF. */
const ISSUING = { body: {}, timeoutMs: 60_000 }

/** Offers and invoices as business records: their numbers, what follows from them, and the reminders. */
export const invoiceApi = {
  check: (docId: string, signal?: AbortSignal) =>
    apiRequest<InvoiceCheck>('GET', path`/api/invoices/${docId}/check`, { signal }).then(usableRecord),
  finalize: (docId: string) =>
    apiRequest<FinalizeResult>('POST', path`/api/invoices/${docId}/finalize`, ISSUING).then(usableRecord),
  cancel: (docId: string) =>
    apiRequest<CancelResult>('POST', path`/api/invoices/${docId}/cancel`, ISSUING).then(usableRecord),
  derive: (docId: string, billingType: OutgoingDocKind, percent?: number) =>
    apiRequest<EditorDoc>('POST', path`/api/invoices/${docId}/derive`, {
      body: (percent ? { billingType, percent } : { billingType }) satisfies DeriveRequest,
    }).then(usableRecord),
  chain: (docId: string, signal?: AbortSignal) =>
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
      apiRequest<DunningRun>('POST', '/api/invoices/dunning/run', { body: { confirm: true } }).then(
        usableRecord,
      ),
    draft: (documentId: string) =>
      apiRequest<DunningDraft>('POST', path`/api/invoices/dunning/${documentId}/draft`, { body: {} }).then(
        usableRecord,
      ),
    markPaid: (documentId: string) =>
      apiRequest('POST', path`/api/invoices/dunning/${documentId}/paid`, { body: {} }),
  },
}
