/*
 * Gathers under one object the requests that the chat, its cards and its canvas make. Some go
 * straight to the server; others are handed to `api`, `ablageApi` or the mail module, which is
 * loaded on first use. Answers that come as a record, list or page mostly pass a `usable…` check
 * first. Nothing is kept between calls, so callers hold the ids of runs, conversations and rewinds
 * themselves and pass them in again.
 */
import type { Card } from '@vandrel/shared'
import type { ActionDetail, LibraryAction } from '@vandrel/shared/wire/actions'
import type { CalendarRange } from '@vandrel/shared/wire/calendar'
import type {
  ActionRunResult,
  AskRequest,
  ConfirmRequest,
  PendingApproval,
  RewindResult,
  StartScreen,
  WorkflowAutoStart,
} from '@vandrel/shared/wire/conversations'
import type { DocumentNote } from '@vandrel/shared/wire/documentRecord'
import type { MailDraftRequest, MailMessage, MailMessageDetail } from '@vandrel/shared/wire/mail'
import type { PendroConfig } from '@vandrel/shared/wire/pendros'
import { apiRequest } from '../client'
import { formOf } from '../formOf'
import { path } from '../path'
import { inList, post } from '../post'
import type { Query } from '../serverAddress'
import { streamEvents, type StreamEvent } from '../stream'
import { usableList, usablePage, usableRecord } from '../usableAnswer'
import { ablageApi } from './ablageApi'
import { api } from './api'

/**
 * Ids beyond this number are dropped without a word: of 25 only the first 20 are asked for, so a
 * caller with more has to split them.
 */
const MAILS_MAX = 20
/**
 * Serves both as the limit sent and as the mark of a full list. The two must stay equal: were the
 * server to cut off at a lower number, a shortened list would pass for a complete one.
 */
const MOST_LISTED = 500

/** The server cuts a longer list off: after some years, all that it holds may be done long ago. */
async function withAllOpen<Item>(list: (query: Query) => Promise<Item[]>): Promise<Item[]> {
  const listed = usableList(await list({ status: 'all', limit: MOST_LISTED }))
  // 499 items are surely all there are. At 500 more may have been cut off, so the open ones are
  // asked for separately, even if the list just happened to end there.
  if (listed.length < MOST_LISTED) return listed
  return [...listed, ...usableList(await list({ status: 'open', limit: MOST_LISTED }))]
}

/** Comes with the card that writes mails: the first screen does without. */
const mailbox = async () => (await import('./mailApi')).mailApi

type OnEvent = (event: StreamEvent) => void

/** What the assistant's chat, its cards and its canvas ask of the server. */
export const chatApi = {
  // Without a `pendroId`, null included, the address carries no query.
  start: (pendroId?: string | null, signal?: AbortSignal) =>
    apiRequest<StartScreen>('GET', '/api/chat/start', {
      query: { pendroId },
      signal,
      timeoutMs: 20_000,
    }).then(usableRecord),
  // `ask` and `live` report to the same kind of callback, so one handler can follow a new answer
  // as well as one that is already running.
  ask: (request: AskRequest, onEvent: OnEvent, signal?: AbortSignal) =>
    api.ask.stream(request, onEvent, signal),
  /** Tells the running answer of a conversation from its start; no event comes when none is running. */
  live: (conversationId: string, onEvent: OnEvent, signal?: AbortSignal) =>
    streamEvents(path`/api/chat/conversations/${conversationId}/live`, undefined, onEvent, signal, {
      method: 'GET',
    }),
  stopRun: (runId: string) =>
    post(path`/api/chat/runs/${runId}/stop`, undefined, 'same', { timeoutMs: 15_000 }),

  confirm: (runId: string, body: ConfirmRequest) => api.ask.confirm(runId, body, { timeoutMs: 60_000 }),
  // The run is named in the path and the step in the body; the answer brings a card for the caller
  // to show.
  replan: (runId: string, body: { stepId: string; inputs: Record<string, unknown> }) =>
    post<{ card: Card }>(path`/api/ask/${runId}/replan`, body, 'same').then(usableRecord),
  approvals: (signal?: AbortSignal) =>
    apiRequest<PendingApproval[]>('GET', '/api/approvals', { signal, timeoutMs: 15_000 }).then(usableList),

  conversations: (signal?: AbortSignal) => api.conversations.list(signal),
  conversation: (id: string, signal?: AbortSignal) => api.conversations.get(id, signal),
  markSeen: (id: string) =>
    post(path`/api/conversations/${id}/seen`, undefined, 'same', { timeoutMs: 10_000 }),
  // Keep `messageId` after this call: `undoRewind` needs it beside the rewind's id, to see whether
  // the message stands in the conversation again.
  rewind: (id: string, messageId: string) =>
    post<RewindResult>(path`/api/conversations/${id}/rewind`, { messageId }, 'same', {
      timeoutMs: 15_000,
    }).then(usableRecord),
  /** Done once: sent again, it would be refused, as if the question couldn't come back. */
  undoRewind: (id: string, rewindId: string, messageId: string) =>
    post(
      path`/api/conversations/${id}/rewind/${rewindId}/undo`,
      undefined,
      { find: async () => (await api.conversations.get(id)).messages.find((one) => one.id === messageId) },
      { timeoutMs: 15_000 },
    ),

  pendros: (signal?: AbortSignal) =>
    apiRequest<PendroConfig[]>('GET', '/api/pendros', { signal }).then(usableList),
  helpPendro: () =>
    post<PendroConfig>('/api/pendros/help', undefined, 'same', { timeoutMs: 15_000 }).then(usableRecord),
  help: (q?: string, signal?: AbortSignal) => apiRequest('GET', '/api/help', { query: { q }, signal }),
  helpPage: (id: string, signal?: AbortSignal) => apiRequest('GET', path`/api/help/${id}`, { signal }),

  actions: (limit = 8, signal?: AbortSignal) =>
    apiRequest<{ items: LibraryAction[] }>('GET', '/api/actions', {
      query: { limit },
      signal,
      timeoutMs: 15_000,
    }).then(usablePage),
  action: (id: string, signal?: AbortSignal) =>
    apiRequest<ActionDetail>('GET', path`/api/actions/${id}`, { signal }).then(usableRecord),
  // Without inputs an empty object is sent, so the request has a JSON body either way.
  runAction: (id: string, body: { inputs?: Record<string, unknown> } = {}) =>
    post<ActionRunResult>(path`/api/actions/${id}/run`, body, 'same').then(usableRecord),

  document: (id: string, signal?: AbortSignal) => api.documents.get(id, signal),
  // Takes no signal, and neither does `tasks`: up to two requests run one after the other, and a
  // caller can't abort them.
  deadlines: () => withAllOpen(api.deadlines.list),
  tasks: () => withAllOpen(api.tasks.list),
  caseDetail: (id: string, signal?: AbortSignal) => api.cases.get(id, signal).then(usableRecord),
  // Gives eight rows unless told otherwise, enough for a card but not for the whole folder.
  folderTable: (id: string, limit = 8, signal?: AbortSignal) =>
    ablageApi.folders.table(id, { limit }, signal),
  // Asks the same address as `calendarApi.range`, but without a project or a word on connected
  // calendars, so it shows the user's own calendar with the server's defaults.
  calendar: (from: string, to: string, signal?: AbortSignal) =>
    apiRequest<CalendarRange>('GET', '/api/calendar', { query: { from, to }, signal }).then(usablePage),

  mails: (ids: readonly string[], signal?: AbortSignal) =>
    apiRequest<{ items: MailMessage[] }>('GET', '/api/mail/messages', {
      query: { ids: ids.slice(0, MAILS_MAX).join(',') },
      signal,
    }).then(usablePage),
  mail: (id: string, signal?: AbortSignal) =>
    apiRequest<MailMessageDetail>('GET', path`/api/mail/messages/${id}`, { signal }).then(usableRecord),
  // The first of the three mail calls waits for the module to load. If loading fails, the returned
  // promise rejects, just as with a failed request.
  createMailDraft: async (mail: MailDraftRequest) => (await mailbox()).createDraft(mail),
  // The request carries `confirm: true` without asking anyone, so the user's consent must be had
  // before this is called.
  sendMailDraft: async (id: string) => (await mailbox()).sendDraft(id),
  hasSentMail: async (mail: { to: string; subject: string }, since: number) =>
    (await mailbox()).hasSent(mail, since),

  folders: (signal?: AbortSignal) => ablageApi.folders.list(signal),
  // Zones that share a name come back with their site in front, such as 'Halle 3 › Lieferscheine',
  // while a unique 'Post' stays as it is.
  dropzones: (signal?: AbortSignal) => ablageApi.dropzones.choices(signal),
  // Only active cases are offered; a closed one has to be read by its id with `caseDetail`.
  cases: (signal?: AbortSignal) => api.cases.list({ status: 'active' }, signal),
  moveToFolder: (folderId: string, documentIds: string[]) =>
    ablageApi.folders.moveDocuments(folderId, documentIds),
  // A plain Blob has no file name, so it is wrapped in a File that keeps its type. `file` stands
  // after the spread, so a field of that name can't displace it. Empty fields are left out of the
  // form, and the upload gets two minutes.
  uploadToDropzone: (zoneId: string, file: Blob, name: string, fields: Record<string, string | null> = {}) =>
    post(path`/api/dropzones/${zoneId}/upload`, undefined, 'same', {
      form: formOf({ ...fields, file: new File([file], name, { type: file.type }) }),
      timeoutMs: 120_000,
    }),

  notes: (documentId: string, signal?: AbortSignal): Promise<DocumentNote[]> =>
    apiRequest<DocumentNote[]>('GET', path`/api/documents/${documentId}/notes`, { signal }).then(usableList),
  /** `known` are the document's notes so far. A colleague may write the same: `authorName` is the user's. */
  addNote: (documentId: string, body: string, known?: readonly DocumentNote[], authorName?: string) =>
    post<DocumentNote>(
      path`/api/documents/${documentId}/notes`,
      { body },
      inList(() => chatApi.notes(documentId), { body, authorName }, known),
    ),

  workflowAutoStart: (signal?: AbortSignal) =>
    apiRequest<WorkflowAutoStart>('GET', '/api/chat/workflow-autostart', { signal }).then(usableRecord),
  // The body names one of the two settings, and the answer is the whole state after the change, of
  // the same type that `workflowAutoStart` reads.
  setWorkflowAutoStart: (body: { company: boolean } | { optedOut: boolean }) =>
    apiRequest<WorkflowAutoStart>('PUT', '/api/chat/workflow-autostart', { body }).then(usableRecord),
  notificationCount: (signal?: AbortSignal) =>
    apiRequest<{ unread: number }>('GET', '/api/notifications/count', { signal, timeoutMs: 10_000 }),
}
