/*
 * Carries offers and invoices through checking, issuing, cancelling and deriving, and handles
 * number ranges and reminders. Deriving and reminding make new documents, so these calls give post
 * a `find` that looks for what has been made since a given time. derivedSince searches the chain
 * of a document for that; remindersSince compares the dunning list with the letters in the editor.
 */
import { looseText, type OutgoingDocKind } from '@vandrel/shared'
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
import { isMadeFrom, post, resendUnheard } from '../post'
import { usableList, usablePage, usableRecord } from '../usableAnswer'
import { api } from './api'

/** The server gives a number, and makes and files the PDF. */
const ISSUING = { timeoutMs: 60_000 }

/** The draft that the user made from an offer or invoice since then. */
export async function derivedSince(docId: string, billingType: OutgoingDocKind, since: number) {
  // The chain narrows the candidates by type and status. Each one is then loaded in turn, because
  // the checks below need `canDelete` and `updatedAt` from the full document.
  const drafts = (await invoiceApi.chain(docId)).filter(isMadeFrom({ billingType, status: 'draft' }))
  for (const { id } of drafts) {
    const doc = await api.editorDocs.get(id)
    // Only an explicit false marks a colleague's draft; a missing `canDelete` counts as the user's
    // own.
    const isColleagues = doc.canDelete === false
    // A draft changed exactly at `since` still counts. An unreadable date parses to NaN, which
    // fails the comparison, so that draft is passed over.
    if (!isColleagues && Date.parse(doc.updatedAt) >= since) return doc
  }
  return undefined
}

/**
 * The reminders written since then, unless one is still to be written: the server skips those that are there. The list
 * tells how far an invoice is, and the letter names both.
 */
async function remindersSince(since: number, documentId?: string): Promise<DunningDraft[]> {
  const [{ items }, docs] = await Promise.all([invoiceApi.dunning.list(), api.editorDocs.list()])
  const letters = docs.filter(({ kind, updatedAt }) => kind === 'letter' && Date.parse(updatedAt) >= since)
  // Without a `documentId` every item on the list is asked about, as draftAll needs.
  const asked = items.filter((item) => !documentId || item.documentId === documentId)
  // One item with a level still to come makes the whole result empty, so a half-finished run does
  // not pass for a finished one.
  if (asked.some(({ nextLevel }) => nextLevel)) return []
  return asked.flatMap(({ lastLevel, invoiceNumber, title }) => {
    // Quotation marks become spaces and both ends are padded, so that only whole words match:
    // `RE-1` is found in `Mahnung „RE-1“` but not in `Mahnung RE-10`, where no space follows the
    // 1.
    const names = (doc: EditorDoc, text: string) =>
      ` ${doc.title} ${looseText(doc.meta.subject)} `.replace(/[„“]/g, ' ').includes(` ${text} `)
    // The letter must name both the level and the invoice, and the title stands in where there is
    // no number. An item with no level yet, or with no such letter, adds nothing to the result.
    const doc =
      lastLevel && letters.find((one) => names(one, lastLevel) && names(one, invoiceNumber ?? title))
    return doc ? [{ level: lastLevel, doc }] : []
  })
}

/** Offers and invoices as business records: their numbers, what follows from them, and the reminders. */
export const invoiceApi = {
  check: (docId: string, signal?: AbortSignal) =>
    apiRequest<InvoiceCheck>('GET', path`/api/invoices/${docId}/check`, { signal }).then(usableRecord),
  finalize: (docId: string) =>
    post<FinalizeResult>(path`/api/invoices/${docId}/finalize`, {}, 'same', ISSUING).then(usableRecord),
  cancel: (docId: string) =>
    resendUnheard(() =>
      post<CancelResult>(path`/api/invoices/${docId}/cancel`, {}, 'same', ISSUING).then(usableRecord),
    ),
  // A percent of 0 is left out of the body just like a missing one.
  derive: (docId: string, billingType: OutgoingDocKind, percent?: number) =>
    post<EditorDoc>(
      path`/api/invoices/${docId}/derive`,
      (percent ? { billingType, percent } : { billingType }) satisfies DeriveRequest,
      { find: (since) => derivedSince(docId, billingType, since) },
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
      post<DunningRun>(
        '/api/invoices/dunning/run',
        { confirm: true },
        {
          // An empty list must become undefined here, since `{ created: [] }` would pass for a
          // finished run.
          async find(since) {
            const created = await remindersSince(since)
            return created.length > 0 ? { created } : undefined
          },
        },
      ).then(usableRecord),
    // With no matching letter, `[0]` is undefined, which tells post that nothing was found.
    draft: (documentId: string) =>
      post<DunningDraft>(
        path`/api/invoices/dunning/${documentId}/draft`,
        {},
        { find: async (since) => (await remindersSince(since, documentId))[0] },
      ).then(usableRecord),
    markPaid: (documentId: string) => post(path`/api/invoices/dunning/${documentId}/paid`, {}, 'same'),
  },
}
