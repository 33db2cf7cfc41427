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
import { usablePage, usableRecord } from '../usableAnswer'

/** Statements of the firm's accounts, and which invoices their bookings pay. */
export const bankApi = {
  overview: (signal?: AbortSignal) =>
    apiRequest<BankOverview>('GET', '/api/bank', { signal }).then(usableRecord),
  importFile: (body: BankImportBody) =>
    apiRequest<BankImportResult>('POST', '/api/bank/import', { body }).then(usableRecord),
  /** `acceptWarnings` names the matches whose warnings somebody has read. */
  confirm: (ids: string[], acceptWarnings: string[] = []) =>
    apiRequest<MatchDecisionResult>('POST', '/api/bank/matches/confirm', {
      body: { ids, acceptWarnings },
    }).then(usableRecord),
  reject: (id: string) => apiRequest<unknown>('POST', path`/api/bank/matches/${id}/reject`),
  assign: (id: string, documentId: string) =>
    apiRequest<MatchDecisionResult>('POST', path`/api/bank/transactions/${id}/assign`, {
      body: { documentId },
    }).then(usableRecord),
  ignore: (id: string) => apiRequest<unknown>('POST', path`/api/bank/transactions/${id}/ignore`),
  settings: ({ fourEyesAbove, datevAccount }: BankSettings) =>
    apiRequest<unknown>('PUT', '/api/bank/settings', { body: { fourEyesAbove, datevAccount } }),
  institutions: (country = 'DE', signal?: AbortSignal) =>
    apiRequest<{ items: BankInstitution[] }>('GET', '/api/bank/institutions', {
      query: { country },
      signal,
    }).then(usablePage),
  /** The link leads to the bank's own page, where its customer agrees. */
  connect: (institutionId: string, institutionName: string) =>
    apiRequest<{ link: string }>('POST', '/api/bank/connections', {
      body: { institutionId, institutionName },
    }).then(usableRecord),
  refresh: (id: string) =>
    apiRequest<Pick<BankConnection, 'status' | 'institutionName'>>(
      'POST',
      path`/api/bank/connections/${id}/refresh`,
    ).then(usableRecord),
  sync: (id: string) =>
    apiRequest<BankImportCounts>('POST', path`/api/bank/connections/${id}/sync`).then(usableRecord),
}
