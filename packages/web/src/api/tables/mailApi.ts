import type {
  MailDraft,
  MailDraftRequest,
  MailFileRequest,
  MailFileResult,
  MailFolder,
  MailMessageDetail,
  MailPage,
  MailRule,
  MailRuleBody,
  MailSyncResult,
} from '@vandrel/shared/wire/mail'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { isMadeFrom, sendOnce } from '../sendOnce'
import { usableList, usablePage, usableRecord } from '../usableAnswer'

interface MailQuery {
  /** `inbox` or a folder's id. */
  folder: string
  q?: string
  unread?: true
  limit: number
  cursor?: string
}

const listRules = (signal?: AbortSignal) =>
  apiRequest<MailRule[]>('GET', '/api/mail/rules', { signal }).then(usableList)

/** The mailbox of the connected Microsoft account. */
export const mailApi = {
  folders: (signal?: AbortSignal) =>
    apiRequest<MailFolder[]>('GET', '/api/mail/folders', { signal }).then(usableList),
  list: (query: MailQuery, signal?: AbortSignal) =>
    apiRequest<MailPage>('GET', '/api/mail/messages', { query: { ...query }, signal }).then(usablePage),
  get: (id: string, signal?: AbortSignal) =>
    apiRequest<MailMessageDetail>('GET', path`/api/mail/messages/${id}`, { signal }).then(usableRecord),
  patch: (id: string, body: { isRead: boolean } | { flag: 'flagged' | 'complete' }) =>
    apiRequest('PATCH', path`/api/mail/messages/${id}`, { body }),
  move: (id: string, folder: string) =>
    post<{ folderName?: string }>(path`/api/mail/messages/${id}/move`, { folder }, 'same').then(usableRecord),
  file: (id: string, body: MailFileRequest) =>
    post<MailFileResult>(path`/api/mail/messages/${id}/file`, body, 'same', { timeoutMs: 90_000 }).then(
      usableRecord,
    ),

  createDraft: (body: MailDraftRequest) =>
    post<MailDraft>('/api/mail/drafts', body, 'same', { timeoutMs: 60_000 }).then(usableRecord),
  sendDraft: (id: string) => post(path`/api/mail/drafts/${id}/send`, { confirm: true }, 'same'),

  rules: {
    list: listRules,
    create: sendOnce(
      (body: MailRuleBody) => post<MailRule>('/api/mail/rules', body, 'same').then(usableRecord),
      async (body) => (await listRules()).find(isMadeFrom(body)),
    ),
    patch: (id: string, body: Partial<MailRuleBody>) =>
      apiRequest<MailRule>('PATCH', path`/api/mail/rules/${id}`, { body }).then(usableRecord),
    remove: (id: string) => apiRequest('DELETE', path`/api/mail/rules/${id}`),
  },
  /** Applies the rules to new mails now. */
  sync: () => post<MailSyncResult>('/api/mail/sync', {}, 'same', { timeoutMs: 120_000 }).then(usableRecord),
}
