/*
 * Asks for the check of an archived document, where `check` can be null, and gives visitors the
 * rules and a check of an invoice they submit. Both public calls set `auth: false`, as they have
 * to work without an account.
 */
import type { EInvoiceCheck, EInvoicePayload, EInvoiceRules } from '@vandrel/shared/wire/einvoice'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'

/** Checking electronic invoices: those in the archive, and anybody's without a sign-in. */
export const einvoiceApi = {
  documentCheck: (documentId: string, signal?: AbortSignal) =>
    apiRequest<{ check: EInvoiceCheck | null }>('GET', path`/api/documents/${documentId}/einvoice-check`, {
      signal,
    }),
  publicRules: (signal?: AbortSignal) =>
    apiRequest<EInvoiceRules>('GET', '/api/public/einvoice/rules', { auth: false, signal }),
  publicCheck: (body: EInvoicePayload) =>
    post<{ check: EInvoiceCheck }>('/api/public/einvoice/check', body, 'same', {
      auth: false,
      timeoutMs: 60_000,
    }),
}
