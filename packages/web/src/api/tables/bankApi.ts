import type {
  BankConnection,
  BankImportBody,
  BankImportCounts,
  BankImportResult,
  BankInstitution,
  BankOverview,
  BankSettings,
  MatchDecisionResult,
} from '@vandrel/shared/wire/bank'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/** Statements of the firm's accounts, and which invoices their bookings pay. */
export const bankApi = {
  overview: (signal?: AbortSignal) =>
    apiRequest<BankOverview>('GET', '/api/bank', { signal }).then(usableRecord),
  importFile: (body: BankImportBody) =>
    post<BankImportResult>('/api/bank/import', body, 'same').then(usableRecord),
  /** `acceptWarnings` names the matches whose warnings somebody has read. */
  confirm: (ids: string[], acceptWarnings: string[] = []) =>
    post<MatchDecisionResult>('/api/bank/matches/confirm', { ids, acceptWarnings }, 'same').then(
      usableRecord,
    ),
  reject: (id: string) => post<unknown>(path`/api/bank/matches/${id}/reject`, undefined, 'same'),
  assign: (id: string, documentId: string) =>
    post<MatchDecisionResult>(path`/api/bank/transactions/${id}/assign`, { documentId }, 'same').then(
      usableRecord,
    ),
  ignore: (id: string) => post<unknown>(path`/api/bank/transactions/${id}/ignore`, undefined, 'same'),
  settings: ({ fourEyesAbove, datevAccount }: BankSettings) =>
    apiRequest<unknown>('PUT', '/api/bank/settings', { body: { fourEyesAbove, datevAccount } }),
  institutions: (country = 'DE', signal?: AbortSignal) =>
    apiRequest<{ items: BankInstitution[] }>('GET', '/api/bank/institutions', {
      query: { country },
      signal,
    }).then(usablePage),
  /** The link leads to the bank's own page, where its customer agrees. */
  connect: (institutionId: string, institutionName: string) =>
    post<{ link: string }>('/api/bank/connections', { institutionId, institutionName }, 'same').then(
      usableRecord,
    ),
  refresh: (id: string) =>
    post<Pick<BankConnection, 'status' | 'institutionName'>>(
      path`/api/bank/connections/${id}/refresh`,
      undefined,
      'same',
    ).then(usableRecord),
  sync: (id: string) =>
    post<BankImportCounts>(path`/api/bank/connections/${id}/sync`, undefined, 'same').then(usableRecord),
}
