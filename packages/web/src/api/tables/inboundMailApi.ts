import type {
  ImapMailbox,
  ImapMailboxRequest,
  ImapSyncResult,
  InboundAddress,
  InboundMail,
} from '@vandrel/shared/wire/inboundMail'
import type { MailRuleBody, MailRuleTestResult } from '@vandrel/shared/wire/mail'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usableList, usableRecord } from '../usableAnswer'

/** Mails to the firm's own addresses. Without a zone a call is about the firm's address. */
export const inboundMailApi = {
  /** Null for a zone that has no address of its own. */
  address: (zoneId: string | null, signal?: AbortSignal): Promise<InboundAddress | null> =>
    apiRequest<InboundAddress | null>('GET', '/api/mail/address', {
      query: zoneId ? { zoneId } : undefined,
      signal,
    }).then((answer) => answer && usableRecord(answer)),
  create: (zoneId: string) =>
    post<InboundAddress>(
      '/api/mail/address',
      { zoneId },
      { find: async () => (await inboundMailApi.address(zoneId)) ?? undefined },
    ).then(usableRecord),
  /** The old address takes no more mail. */
  rotate: (zoneId: string | null) =>
    post<InboundAddress>('/api/mail/address/rotate', zoneId ? { zoneId } : {}, 'same').then(usableRecord),
  setAllow: (zoneId: string | null, allowSenders: readonly string[]) =>
    apiRequest<InboundAddress>('PATCH', '/api/mail/address', {
      body: { ...(zoneId && { zoneId }), allowSenders },
    }).then(usableRecord),
  remove: (zoneId: string) => apiRequest('DELETE', '/api/mail/address', { query: { zoneId } }),

  inbound: (signal?: AbortSignal): Promise<InboundMail[]> =>
    apiRequest<InboundMail[]>('GET', '/api/mail/inbound', { signal }).then(usableList),
  /** `allowSender` also puts the sender on the list. */
  accept: (id: string, allowSender = false) =>
    post<InboundMail>(
      path`/api/mail/inbound/${id}/accept`,
      { allowSender },
      inList(inboundMailApi.inbound, { id, status: 'filed' }),
    ).then(usableRecord),
  reject: (id: string) =>
    post<InboundMail>(
      path`/api/mail/inbound/${id}/reject`,
      {},
      inList(inboundMailApi.inbound, { id, status: 'rejected' }),
    ).then(usableRecord),
}

const SIGN_IN_MS = 45_000 // the server tries the mailbox before it answers

const mailboxes = (signal?: AbortSignal) =>
  apiRequest<ImapMailbox[]>('GET', '/api/mail/imap', { signal }).then(usableList)

/** Mailboxes that the server collects, and the test of rules for mail. */
export const imapApi = {
  list: mailboxes,
  create: (fields: ImapMailboxRequest) =>
    post<ImapMailbox>('/api/mail/imap', fields, inList(mailboxes, fields), { timeoutMs: SIGN_IN_MS }).then(
      usableRecord,
    ),
  patch: (id: string, changes: Partial<ImapMailboxRequest & Pick<ImapMailbox, 'enabled'>>) =>
    apiRequest<ImapMailbox>('PATCH', path`/api/mail/imap/${id}`, {
      body: changes,
      timeoutMs: SIGN_IN_MS,
    }).then(usableRecord),
  remove: (id: string) => apiRequest('DELETE', path`/api/mail/imap/${id}`),
  /** What a run would file; it files nothing. */
  test: (id: string) =>
    post<MailRuleTestResult>(path`/api/mail/imap/${id}/test`, {}, 'same', { timeoutMs: 60_000 }).then(
      usableRecord,
    ),
  sync: (id: string) =>
    post<ImapSyncResult>(path`/api/mail/imap/${id}/sync`, {}, 'same', { timeoutMs: 120_000 }).then(
      usableRecord,
    ),
  /** Tries the saved rules, with the given one among them. */
  testRules: (rule?: MailRuleBody) =>
    post<MailRuleTestResult>('/api/mail/rules/test', rule ? { rule } : {}, 'same', {
      timeoutMs: 60_000,
    }).then(usableRecord),
}
