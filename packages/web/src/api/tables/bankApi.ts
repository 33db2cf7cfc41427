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
import { post, resendUnheard } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/** What is paid can't be decided again: sent a second time, it would be refused. */
const decide = (address: string, body: object, find: () => Promise<MatchDecisionResult | undefined>) =>
  resendUnheard(() => post<MatchDecisionResult>(address, body, { find })).then(usableRecord)

/** Statements of the firm's accounts, and which invoices their bookings pay. */
export const bankApi = {
  overview: (signal?: AbortSignal): Promise<BankOverview> =>
    apiRequest<BankOverview>('GET', '/api/bank', { signal }).then(usableRecord),
  importFile: (body: BankImportBody) =>
    post<BankImportResult>('/api/bank/import', body, 'same').then(usableRecord),
  /** `acceptWarnings` names the matches whose warnings somebody has read, `partial` those that pay only a part. */
  confirm: (ids: string[], acceptWarnings: string[] = [], partial: readonly string[] = []) =>
    decide('/api/bank/matches/confirm', { ids, acceptWarnings }, async () => {
      const { suggestions } = await bankApi.overview()
      const done = ids.filter((id) => !suggestions.some((open) => open.id === id))
      const parts = done.filter((id) => partial.includes(id)).length
      return done.length > 0 ? { paid: done.length - parts, partial: parts, skipped: [] } : undefined
    }),
  reject: (id: string) =>
    resendUnheard(() => post<unknown>(path`/api/bank/matches/${id}/reject`, undefined, 'same')),
  /** `openAmount` is what the document had open when it was chosen. */
  assign: (id: string, documentId: string, openAmount?: number) =>
    decide(path`/api/bank/transactions/${id}/assign`, { documentId }, async () => {
      const { openItems } = await bankApi.overview()
      const left = openItems.find((one) => one.documentId === documentId)?.openAmount ?? 0
      return left === openAmount ? undefined : { paid: left ? 0 : 1, partial: left ? 1 : 0, skipped: [] }
    }),
  ignore: (id: string) =>
    resendUnheard(() => post<unknown>(path`/api/bank/transactions/${id}/ignore`, undefined, 'same')),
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
