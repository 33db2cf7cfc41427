import type {
  QuestionnaireLink,
  TaxClient,
  TaxClientDetails,
  TaxComparison,
  TaxDeadline,
  TaxDocumentRef,
} from '@vandrel/shared/wire/taxClients'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { usablePage, usableRecord } from '../usableAnswer'

/** The clients of a tax office. */
export const taxClientsApi = {
  list: (signal?: AbortSignal) =>
    apiRequest<{ items: TaxClient[] }>('GET', '/api/stb/mandanten', { signal }).then(usablePage),
  create: (client: TaxClientDetails) => apiRequest<unknown>('POST', '/api/stb/mandanten', { body: client }),
  update: (id: string, client: TaxClientDetails) =>
    apiRequest<unknown>('PUT', path`/api/stb/mandanten/${id}`, { body: client }),
  /** A link over which the client hands in papers, valid for so many days. */
  uploadLink: (id: string, days = 30) =>
    apiRequest<{ path: string }>('POST', path`/api/stb/mandanten/${id}/upload-link`, {
      body: { days },
    }).then(usableRecord),
  fristen: (from: string, to: string, signal?: AbortSignal) =>
    apiRequest<{ items: TaxDeadline[] }>('GET', '/api/stb/fristen', { query: { from, to }, signal }).then(
      usablePage,
    ),
  /** Puts the deadlines of a period into the clients' case files. */
  adopt: (from: string, to: string) =>
    apiRequest<{ created: number; skipped: number }>('POST', '/api/stb/fristen/uebernehmen', {
      body: { from, to },
    }).then(usableRecord),
  /** The month is written YYYY-MM. */
  datev: (id: string, period: string) =>
    fetchBlob(path`/api/stb/mandanten/${id}/datev`, { query: { period } }),
}

/** Compares assessments with returns, and asks clients what their return needs. */
export const taxReviewApi = {
  kandidaten: (signal?: AbortSignal) =>
    apiRequest<{ bescheide: TaxDocumentRef[]; erklaerungen: TaxDocumentRef[] }>('GET', '/api/stb/bescheide', {
      signal,
    }).then(usableRecord),
  abgleich: (bescheidId: string, erklaerungId: string, signal?: AbortSignal) =>
    apiRequest<TaxComparison>('POST', '/api/stb/bescheide/abgleich', {
      body: { bescheidId, erklaerungId },
      signal,
    }).then(usableRecord),
  fragebogen: (clientId: string, fragen?: string) =>
    apiRequest<QuestionnaireLink>('POST', path`/api/stb/mandanten/${clientId}/fragebogen`, {
      body: { fragen: fragen || undefined },
    }).then(usableRecord),
}

export const TAX_ROW_STATUS_LABELS: Partial<Record<string, string>> = {
  gleich: 'gleich',
  abweichung: 'weicht ab',
}
