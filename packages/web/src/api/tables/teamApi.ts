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
import { sendFile, type UploadOptions } from '../uploadDocument'
import { usableList, usablePage, usableRecord } from '../usableAnswer'

const SHORT_TIMEOUT_MS = 15_000
const WORK_TIMEOUT_MS = 60_000
const TRANSCRIBE_TIMEOUT_MS = 120_000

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

function usableChannel(answer: { channel: TeamChannel }) {
  usableRecord(usableRecord(answer).channel)
  return answer
}

function usableMessage<Answer extends { message: TeamMessage }>(answer: Answer) {
  usableRecord(usableRecord(answer).message)
  return answer
}

const roundedMs = (ms: number | undefined) => (Number.isFinite(ms) ? Math.round(ms!) : null)

const nameOf = (file: Blob) => (file instanceof File && file.name) || 'datei'

/** The firm's messenger. `post` and `upload` are for its outbox. */
export const teamApi = {
  channels: (signal?: AbortSignal) =>
    apiRequest<{ channels: TeamChannel[] }>('GET', '/api/team/channels', { signal }).then((answer) => {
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
    apiRequest<{ channel: TeamChannel }>('POST', '/api/team/channels', { body }).then(usableChannel),
  direct: (userId: string) =>
    apiRequest<{ channel: TeamChannel }>('POST', '/api/team/direct', { body: { userId } }).then(
      usableChannel,
    ),
  channel: (id: string, signal?: AbortSignal) =>
    apiRequest<unknown>('GET', path`/api/team/channels/${id}`, { signal }),
  patchChannel: (id: string, patch: TeamChannelPatch) =>
    apiRequest<{ channel: TeamChannel }>('PATCH', path`/api/team/channels/${id}`, { body: patch }).then(
      usableChannel,
    ),
  leave: (id: string) => apiRequest<unknown>('POST', path`/api/team/channels/${id}/leave`, { body: {} }),

  messages: (id: string, query: TeamMessagesQuery, signal?: AbortSignal) =>
    apiRequest<TeamMessagePage>('GET', path`/api/team/channels/${id}/messages`, { query, signal }).then(
      usablePage,
    ),
  post: (id: string, { text, ...body }: NewTeamMessage) =>
    apiRequest<PostedTeamMessage>('POST', path`/api/team/channels/${id}/messages`, {
      body: { ...(text && { text }), ...body },
      timeoutMs: WORK_TIMEOUT_MS,
    }).then(usableMessage),
  read: (id: string, seq?: number) =>
    apiRequest<{ unread: number }>('POST', path`/api/team/channels/${id}/read`, {
      body: seq === undefined ? {} : { seq },
    }).then(usableRecord),

  edit: (messageId: string, text: string) =>
    apiRequest<TeamMessage>('PATCH', path`/api/team/messages/${messageId}`, { body: { text } }).then(
      usableRecord,
    ),
  remove: (messageId: string) =>
    apiRequest<TeamMessage>('DELETE', path`/api/team/messages/${messageId}`).then(usableRecord),
  /** Without `on`, the server toggles. */
  react: (messageId: string, emoji: string, on?: boolean) =>
    apiRequest<TeamMessage>('POST', path`/api/team/messages/${messageId}/reactions`, {
      body: on === undefined ? { emoji } : { emoji, on },
    }).then(usableRecord),
  action: (messageId: string, body: TeamMessageAction) =>
    apiRequest<TeamMessageActionAnswer>('POST', path`/api/team/messages/${messageId}/actions`, {
      body,
      timeoutMs: WORK_TIMEOUT_MS,
    }).then(usableMessage),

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
  attachmentBlob: (id: string, mime?: string) =>
    fetchBlob(path`/api/team/attachments/${id}/file`, { mayBePage: mime === 'text/html' }),
  setTranscript: (id: string, transcript: string) =>
    apiRequest<TeamAttachment>('PUT', path`/api/team/attachments/${id}/transcript`, {
      body: { transcript },
    }).then(usableRecord),
  transcribe: (id: string) =>
    apiRequest<TeamAttachment>('POST', path`/api/team/attachments/${id}/transcribe`, {
      body: {},
      timeoutMs: TRANSCRIBE_TIMEOUT_MS,
    }).then(usableRecord),

  ticket: (signal?: AbortSignal) =>
    apiRequest<RealtimeTicket>('POST', '/api/team/ticket', {
      body: {},
      signal,
      timeoutMs: SHORT_TIMEOUT_MS,
    }).then(usableRecord),
}
