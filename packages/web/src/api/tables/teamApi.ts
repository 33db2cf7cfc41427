/*
 * Talks to the server for the team messenger: channels, messages, attachments and the realtime
 * ticket. Answers are checked for their shape before they are handed on, including the record
 * nested inside a wrapper. Calls that create something give `post` a way to look for the result,
 * so that a lost answer need not lead to a second channel, task or deadline; those lookups go back
 * through `teamApi` and the task, deadline and absence APIs.
 */
import type {
  NewTeamChannel,
  NewTeamMessage,
  PostedTeamMessage,
  RealtimeTicket,
  TeamAttachment,
  TeamChannel,
  TeamChannelPatch,
  TeamMessage,
  TeamMessageAction,
  TeamMessageActionAnswer,
  TeamMessagePage,
  TeamPerson,
  UnreadSummary,
} from '@vandrel/shared/wire/team'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { isMadeFrom, post, whenGone } from '../post'
import { sessionOwner } from '../session'
import { sendFile, type UploadOptions } from '../uploadDocument'
import { usableList, usablePage, usableRecord } from '../usableAnswer'
import { absencesApi } from './absencesApi'
import { api } from './api'
import { delegatedTasksApi } from './delegatedTasksApi'

const SHORT_TIMEOUT_MS = 15_000
const WORK_TIMEOUT_MS = 60_000
const TRANSCRIBE_TIMEOUT_MS = 120_000

/**
 * Selects part of a channel's messages: `before` pages back, `since` catches up on changes.
 */
export interface TeamMessagesQuery {
  limit: number
  /** The cursor of an older page. */
  before?: string
  /** For a catch-up: the `rev` from which on changes are wanted. */
  since?: number
}

export interface TeamUploadFields {
  kind?: 'voice'
  durationMs?: number
  transcript?: string
}

/**
 * Checks the wrapper first and then the channel in it, but returns the whole answer, because
 * callers read `channel` from it.
 */
function usableChannel(answer: { channel: TeamChannel }) {
  usableRecord(usableRecord(answer).channel)
  return answer
}

/**
 * Generic so that an answer with more fields than `message` keeps its own type.
 */
function usableMessage<Answer extends { message: TeamMessage }>(answer: Answer) {
  usableRecord(usableRecord(answer).message)
  return answer
}

/**
 * 1234.6 becomes 1235; undefined, NaN and infinite values become null.
 */
const roundedMs = (ms: number | undefined) => (Number.isFinite(ms) ? Math.round(ms!) : null)

/**
 * A plain Blob has no name, and a File's name may be empty: both are sent as "datei".
 */
const nameOf = (file: Blob) => (file instanceof File && file.name) || 'datei'

/**
 * Looks for the thing itself: of the same message, a colleague may have made something else under the same title. A task
 * given to somebody tells only their name, and not when it was made: the channel was told of it then. Of somebody who is
 * away, it is with their stand-in.
 */
async function isMadeOfMessage(
  { channelId }: TeamMessage,
  { action, title, dueDate, assigneeId }: TeamMessageAction,
  since: number,
) {
  // Only something still open, with this title and due date, counts; `since` keeps older
  // lookalikes out.
  const isMade = isMadeFrom({ title, dueDate, status: 'open' }, since)
  if (action === 'deadline') return (await api.deadlines.list()).some(isMade)
  if (action === 'file') return false // it is filed only once, however often one asks
  if (!assigneeId) return (await api.tasks.list()).some(isMade)
  // Delegated tasks are compared by the assignee's name, so the id has to be turned into a name
  // first.
  const doer = (await teamApi.people()).find(({ id }) => id === assigneeId)
  const isAway = (await absencesApi.today()).items.some(({ userId }) => userId === assigneeId)
  const delegated = await delegatedTasksApi.delegated()
  if (!delegated.some((task) => (isAway || task.assignee.name === doer?.name) && isMade(task))) return false
  // The confirmation is a system message since then whose text contains the title. It is sought
  // only among the 50 messages asked for, so one outside them leaves the answer at false.
  const { items } = await teamApi.messages(channelId, { limit: 50 })
  return items.filter(isMadeFrom({ kind: 'system' }, since)).some(({ text }) => text.includes(title ?? ''))
}

/** The firm's messenger. `post` and `upload` are for its outbox. */
export const teamApi = {
  channels: (signal?: AbortSignal): Promise<{ channels: TeamChannel[] }> =>
    apiRequest<{ channels: TeamChannel[] }>('GET', '/api/team/channels', { signal }).then((answer) => {
      // The optional chaining lets an empty answer reach the check instead of failing on the
      // property access.
      usableList(answer?.channels)
      return answer
    }),
  unread: (signal?: AbortSignal) =>
    apiRequest<UnreadSummary>('GET', '/api/team/unread', { signal, timeoutMs: SHORT_TIMEOUT_MS }).then(
      usableRecord,
    ),
  people: (signal?: AbortSignal) =>
    apiRequest<TeamPerson[]>('GET', '/api/team/people', { signal }).then(usableList),
  createChannel: (body: NewTeamChannel) =>
    post<{ channel: TeamChannel }>('/api/team/channels', body, {
      isHarmless: true,
      async find(since) {
        // The user's own id is added to those invited, and the set drops duplicates: inviting a
        // and b looks for a channel with exactly three members. Without `memberIds`, membership is
        // not compared.
        const asked = body.memberIds && new Set([...body.memberIds, sessionOwner()?.userId])
        const isAsked = ({ members }: TeamChannel) =>
          !asked || (members.length === asked.size && members.every(({ id }) => asked.has(id)))
        const channel = (await teamApi.channels()).channels.filter(isMadeFrom(body, since)).find(isAsked)
        // Wrapped like the server's answer, so that `usableChannel` accepts a found channel too.
        return channel && { channel }
      },
    }).then(usableChannel),
  direct: (userId: string) =>
    post<{ channel: TeamChannel }>('/api/team/direct', { userId }, 'same').then(usableChannel),
  // Also serves `leave`, which asks for the channel to learn whether it is gone.
  channel: (id: string, signal?: AbortSignal) =>
    apiRequest<unknown>('GET', path`/api/team/channels/${id}`, { signal }),
  patchChannel: (id: string, patch: TeamChannelPatch) =>
    apiRequest<{ channel: TeamChannel }>('PATCH', path`/api/team/channels/${id}`, { body: patch }).then(
      usableChannel,
    ),
  leave: (id: string) =>
    post<unknown>(
      path`/api/team/channels/${id}/leave`,
      {},
      whenGone(() => teamApi.channel(id)),
    ),

  messages: (id: string, query: TeamMessagesQuery, signal?: AbortSignal): Promise<TeamMessagePage> =>
    apiRequest<TeamMessagePage>('GET', path`/api/team/channels/${id}/messages`, { query, signal }).then(
      usablePage,
    ),
  // Empty text is left out of the body altogether, as for a message that consists of attachments.
  post: (id: string, { text, ...body }: NewTeamMessage) =>
    post<PostedTeamMessage>(
      path`/api/team/channels/${id}/messages`,
      { ...(text && { text }), ...body },
      'clientId',
      { timeoutMs: WORK_TIMEOUT_MS },
    ).then(usableMessage),
  // Compared with undefined, not for truth, so that a `seq` of 0 is still sent.
  read: (id: string, seq?: number) =>
    post<{ unread: number }>(
      path`/api/team/channels/${id}/read`,
      seq === undefined ? {} : { seq },
      'same',
    ).then(usableRecord),

  // This answer is the bare message, unlike those of `post` and `action`, which wrap it.
  edit: (messageId: string, text: string) =>
    apiRequest<TeamMessage>('PATCH', path`/api/team/messages/${messageId}`, { body: { text } }).then(
      usableRecord,
    ),
  remove: (messageId: string) =>
    apiRequest<TeamMessage>('DELETE', path`/api/team/messages/${messageId}`).then(usableRecord),
  /** Without `on`, the server toggles. */
  react: (messageId: string, emoji: string, on?: boolean) =>
    post<TeamMessage>(
      path`/api/team/messages/${messageId}/reactions`,
      on === undefined ? { emoji } : { emoji, on },
      'same',
    ).then(usableRecord),
  // If the thing turns out to exist, the message passed in stands for the answer; it is not
  // fetched again, so it may lack what the action changed.
  action: (message: TeamMessage, body: TeamMessageAction) =>
    post<TeamMessageActionAnswer>(
      path`/api/team/messages/${message.id}/actions`,
      body,
      { find: async (since) => ((await isMadeOfMessage(message, body, since)) ? { message } : undefined) },
      { timeoutMs: WORK_TIMEOUT_MS },
    ).then(usableMessage),

  /** Goes without a refreshed token or a second try: the outbox tries again. */
  upload: (
    channelId: string,
    file: Blob,
    { kind, durationMs, transcript }: TeamUploadFields = {},
    options: UploadOptions = {},
  ) =>
    sendFile<{ attachment: TeamAttachment }>(
      path`/api/team/channels/${channelId}/attachments`,
      file,
      { kind, durationMs: roundedMs(durationMs), transcript: transcript?.trim() },
      { ...options, fileName: options.fileName || nameOf(file) },
    ).then((answer) => {
      usableRecord(answer.attachment)
      return answer
    }),
  // Only an attachment known to be HTML may come back as a page; without `mime`, none may.
  attachmentBlob: (id: string, mime?: string) =>
    fetchBlob(path`/api/team/attachments/${id}/file`, { mayBePage: mime === 'text/html' }),
  setTranscript: (id: string, transcript: string) =>
    apiRequest<TeamAttachment>('PUT', path`/api/team/attachments/${id}/transcript`, {
      body: { transcript },
    }).then(usableRecord),
  transcribe: (id: string) =>
    post<TeamAttachment>(path`/api/team/attachments/${id}/transcribe`, {}, 'same', {
      timeoutMs: TRANSCRIBE_TIMEOUT_MS,
    }).then(usableRecord),

  ticket: (signal?: AbortSignal) =>
    post<RealtimeTicket>('/api/team/ticket', {}, 'same', { signal, timeoutMs: SHORT_TIMEOUT_MS }).then(
      usableRecord,
    ),
}
