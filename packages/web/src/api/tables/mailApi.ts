import type { MailDraft, MailDraftRequest, MailFolder } from '@vandrel/shared/wire/mail'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableList, usableRecord } from '../usableAnswer'

/** The mailbox of the connected Microsoft account. */
export const mailApi = {
  folders: (signal?: AbortSignal) =>
    apiRequest<MailFolder[]>('GET', '/api/mail/folders', { signal }).then(usableList),
  createDraft: (body: MailDraftRequest) =>
    apiRequest<MailDraft>('POST', '/api/mail/drafts', { body, timeoutMs: 60_000 }).then(usableRecord),
  sendDraft: (id: string) =>
    apiRequest('POST', path`/api/mail/drafts/${id}/send`, { body: { confirm: true } }),
}
