import type {
  MailAddress,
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
import { ignoring } from '@/platform/failures'
import { withoutNames } from '@/platform/mailAddresses'
import { apiRequest } from '../client'
import { isApiError } from '../errors'
import { path } from '../path'
import { inList, isMadeFrom, post, whenGone } from '../post'
import { CLOCKS_DIFFER_MS } from '../serverClock'
import { isRefusal } from '../unsureCalls'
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

/** The latest mails of one of the mailbox's own folders. */
async function mailsSince(since: number, folder: MailFolder['wellKnown'], limit = 10) {
  const found = (await mailApi.folders()).find(({ wellKnown }) => wellKnown === folder)
  const { items } = found ? await mailApi.list({ folder: found.id, limit }) : { items: [] }
  return items.filter(({ receivedAt }) => Date.parse(receivedAt) >= since)
}

const isAskedIn = (recipients: string) => (mail: MailAddress) =>
  recipients.toLowerCase().includes(mail.address.toLowerCase())

const wordsOf = (text: string) => text.replace(/\s+/g, ' ').trim()

/** The server writes subject and recipients of an answer by itself, so only the text tells what got lost. */
async function findDraft(
  { body, to = '', subject, replyToMessageId }: MailDraftRequest,
  since: number,
): Promise<MailDraft | undefined> {
  const drafts = await mailsSince(since, 'drafts')
  for (const { id } of drafts.filter(isMadeFrom(replyToMessageId ? {} : { subject }))) {
    const mail = await mailApi.get(id)
    const isSameText = wordsOf(mail.bodyText).startsWith(wordsOf(body))
    if (isSameText && (replyToMessageId || mail.to.every(isAskedIn(to)))) return draftOf(mail)
  }
  return undefined
}

/** Answers get their subject from the server. */
const topicOf = ({ subject = '' }: { subject?: string }) => subject.replace(/^((aw|re): *)+/i, '').trim()

export const isMailGone = (failure: unknown) => isApiError(failure) && [404, 410].includes(failure.status)

const addressOf = ({ address }: MailAddress) => address

export const draftOf = ({ id, to, cc, subject, webLink, attachments }: MailMessageDetail): MailDraft => ({
  id,
  to: to.map(addressOf),
  cc: cc.map(addressOf),
  subject,
  attachments: attachments.map(({ name }) => name),
  webLink,
  missing: [],
})

/** The mailbox of the connected Microsoft account. */
export const mailApi = {
  folders: (signal?: AbortSignal): Promise<MailFolder[]> =>
    apiRequest<MailFolder[]>('GET', '/api/mail/folders', { signal }).then(usableList),
  list: (query: MailQuery, signal?: AbortSignal): Promise<MailPage> =>
    apiRequest<MailPage>('GET', '/api/mail/messages', { query: { ...query }, signal }).then(usablePage),
  get: (id: string, signal?: AbortSignal): Promise<MailMessageDetail> =>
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
    post<MailDraft>(
      '/api/mail/drafts',
      { ...body, to: body.to && withoutNames(body.to), cc: body.cc && withoutNames(body.cc) },
      { find: (since) => findDraft(body, since) },
      { timeoutMs: 60_000 },
    ).then(usableRecord),
  /** As it is now: it may have been changed in the mail program. One that is gone stays as it was. */
  draftNow: async (draft: MailDraft): Promise<MailDraft> =>
    (await mailApi.get(draft.id).then(draftOf).catch(ignoring(isMailGone))) ?? draft,
  /** Whether a mail about the same has gone to one of the recipients since then, from whatever device. */
  async hasSent(mail: { to: string; subject: string }, since: number): Promise<boolean> {
    for (const sent of await mailsSince(since - CLOCKS_DIFFER_MS, 'sentitems', 50))
      if (topicOf(sent) === topicOf(mail) && (await mailApi.get(sent.id)).to.some(isAskedIn(mail.to)))
        return true
    return false
  },
  /**
   * A draft that was sent is none any more. False when no answer came and it is still there: it may be on its way all
   * the same.
   */
  async sendDraft(id: string): Promise<boolean> {
    const sent = whenGone(() => mailApi.get(id))
    try {
      await post(path`/api/mail/drafts/${id}/send`, { confirm: true }, sent, { timeoutMs: 60_000 })
      return true
    } catch (failure) {
      if (!isApiError(failure) || failure.isAborted || isRefusal(failure)) throw failure
      return !!(await sent.find(0).catch(ignoring(isApiError)))
    }
  },

  rules: {
    list: listRules,
    create: (body: MailRuleBody) =>
      post<MailRule>('/api/mail/rules', body, inList(listRules, body)).then(usableRecord),
    patch: (id: string, body: Partial<MailRuleBody>) =>
      apiRequest<MailRule>('PATCH', path`/api/mail/rules/${id}`, { body }).then(usableRecord),
    remove: (id: string) => apiRequest('DELETE', path`/api/mail/rules/${id}`),
  },
  /** Applies the rules to new mails now. */
  sync: () => post<MailSyncResult>('/api/mail/sync', {}, 'same', { timeoutMs: 120_000 }).then(usableRecord),
}
