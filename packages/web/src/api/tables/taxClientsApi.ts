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
import { inList, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/** The clients of a tax office. */
export const taxClientsApi = {
  list: (signal?: AbortSignal): Promise<{ items: TaxClient[] }> =>
    apiRequest<{ items: TaxClient[] }>('GET', '/api/stb/mandanten', { signal }).then(usablePage),
  /** Father and son may have one name, and no number yet: `known` are the clients so far. */
  create(
    { name, kind, email, steuernummer, mandantNr, ...rest }: TaxClientDetails,
    known: readonly TaxClient[],
  ) {
    const toldBy = { name, kind, email, steuernummer, mandantNr }
    const lost = inList(taxClientsApi.list, toldBy, known)
    return post<unknown>('/api/stb/mandanten', { ...toldBy, ...rest }, lost)
  },
  update: (id: string, client: TaxClientDetails) =>
    apiRequest<unknown>('PUT', path`/api/stb/mandanten/${id}`, { body: client }),
  /** A link over which the client hands in papers, valid for so many days. */
  uploadLink: (id: string, days = 30) =>
    post<{ path: string }>(path`/api/stb/mandanten/${id}/upload-link`, { days }, 'same').then(usableRecord),
  fristen: (from: string, to: string, signal?: AbortSignal) =>
    apiRequest<{ items: TaxDeadline[] }>('GET', '/api/stb/fristen', { query: { from, to }, signal }).then(
      usablePage,
    ),
  /** Puts the deadlines of a period into the clients' case files. */
  adopt: (from: string, to: string) =>
    post<{ created: number; skipped: number }>('/api/stb/fristen/uebernehmen', { from, to }, 'same').then(
      usableRecord,
    ),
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
    post<TaxComparison>('/api/stb/bescheide/abgleich', { bescheidId, erklaerungId }, 'same', { signal }).then(
      usableRecord,
    ),
  fragebogen: (clientId: string, fragen?: string) =>
    post<QuestionnaireLink>(
      path`/api/stb/mandanten/${clientId}/fragebogen`,
      { fragen: fragen || undefined },
      'same',
    ).then(usableRecord),
}

export const TAX_ROW_STATUS_LABELS: Partial<Record<string, string>> = {
  gleich: 'gleich',
  abweichung: 'weicht ab',
}
