/*
 * Turns the screens' wishes into requests to the server, grouped by subject in one object. Reading
 * and changing calls mostly go through `apiRequest`, posting ones through `post`, and many answers
 * pass a `usable…` check before the caller gets them. Where a repeated post could make or decide
 * something twice, the call brings a lookup that searches the server's present records for the
 * outcome of a lost answer. Deadline changes share two module-wide memories, of what was ended
 * here and of what is still on its way, so changes to one deadline run one after another. Some
 * lookups call back into `api` itself.
 */
import { formatIsoDate } from '@vandrel/shared'
import type { AuditChainCheck, AuditEntry } from '@vandrel/shared/wire/audit'
import type { CaseDetail, CaseRecord, Party } from '@vandrel/shared/wire/cases'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import type {
  ConfirmRequest,
  ConfirmResult,
  Conversation,
  ConversationDetail,
  ConversationPatch,
} from '@vandrel/shared/wire/conversations'
import type { DocumentDetail, DocumentLink, DocumentListPage, Fact } from '@vandrel/shared/wire/documents'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import type {
  FormDraft,
  FormPrefill,
  FormRecord,
  FormSubmission,
  FormSubmissionAnswer,
} from '@vandrel/shared/wire/forms'
import type { DocumentReview } from '@vandrel/shared/wire/people'
import type { DocumentSearchResponse } from '@vandrel/shared/wire/search'
import type { HealthInfo, SessionTenant, SessionUser } from '@vandrel/shared/wire/session'
import type { Deadline, DeadlineStatus, Task, TaskCount } from '@vandrel/shared/wire/tasks'
import type { TodayOverview } from '@vandrel/shared/wire/today'
import type { DryRunResult, Workflow, WorkflowDraft } from '@vandrel/shared/wire/workflows'
import { networkOnline } from '@/platform/network'
import { overtakenBy } from '../changes'
import { apiRequest, apiUrlWithQuery, fetchBlob, uploadDocument } from '../client'
import { isApiError, isRecordGone } from '../errors'
import { formSubmitTimeout } from './formSubmitTimeout'
import { path } from '../path'
import { inList, isMadeFrom, isNoneOf, post, resendUnheard } from '../post'
import type { Query } from '../serverAddress'
import { streamEvents, type StreamEvent } from '../stream'
import { unsureCalls } from '../unsureCalls'
import { usableList, usablePage, usableRecord } from '../usableAnswer'
import { signIn } from './signInWith'
import { voiceApi } from './voiceApi'

interface SearchOptions {
  filters?: Query
  limit?: number
  cursor?: string | null
  signal?: AbortSignal
}

/**
 * `create` compares a left-out `number` as an empty text, so a numbered case of the same name
 * isn't mistaken for this one.
 */
export interface NewCase {
  name: string
  kind: CaseRecord['kind']
  number?: string
}

/**
 * `requestApproval` can't find a lost request by `assigneeId`, because it matches reviews by the
 * name of their target; the caller therefore passes `isTarget` as well.
 */
interface ApprovalRequest {
  assigneeId: string | null
  note?: string
}

/**
 * Laid under the body sent and under each deadline listed, so that a field missing on one side and
 * null on the other compares as equal. A body without `note` thus matches a listed deadline whose
 * `note` is null.
 */
const NEW_DEADLINE = { status: 'open', document: null, caseId: null, note: null }

/** What becomes of a task by each action. */
export const TASK_OUTCOMES: Partial<Record<string, string>> = {
  done: 'done',
  confirm: 'done',
  approve: 'approved',
  reject: 'rejected',
  dismiss: 'dismissed',
  snooze: 'snoozed',
}

/**
 * Read by the lookup of `requestApproval`, which finds a request whose answer got lost among the
 * document's reviews.
 */
const reviews = (documentId: string) =>
  apiRequest<{ items: DocumentReview[] }>('GET', path`/api/documents/${documentId}/reviews`).then(usablePage)

/**
 * Stands outside `api` because two members need it: `forms.list` hands it out, and `forms.create`
 * searches its result for a form that was already made.
 */
const forms = (signal?: AbortSignal) =>
  apiRequest<FormRecord[]>('GET', '/api/forms', { signal }).then(usableList)
/**
 * Shared in the same way by `workflows.list` and the lookup of `workflows.create`.
 */
const workflows = (signal?: AbortSignal) =>
  apiRequest<Workflow[]>('GET', '/api/workflows', { signal }).then(usableList)

/**
 * Serves the public list, the look before a tick in `patchDeadline`, and the search for a deadline
 * whose creation went unanswered.
 */
const deadlines = (query: Query = {}, signal?: AbortSignal) =>
  apiRequest<Deadline[]>('GET', '/api/deadlines', { query, signal })

/** One that is missing in it counts as done: the server may cut a shorter one off. */
const LONG_LIST = { limit: 500 }

/** Deadlines that were still open when they were ticked off here. */
const endedHere = new Set<string>()

/** The ticks on their way: a deadline that is opened again at once must not be ended by a slow one. */
const ticks = new Map<string, Promise<unknown>>()

/** `shownDay`: a check that was entered meanwhile has moved its deadline on, and this would end the next one. */
async function patchDeadline(id: string, status: DeadlineStatus, shownDay?: string) {
  const address = path`/api/deadlines/${id}`
  // The list is fetched just for a tick that names the day it was shown with. Otherwise `now` is
  // falsy without a request, as it is when the id isn't in the list, and the day can't be
  // compared.
  const now = shownDay && status === 'done' && (await deadlines(LONG_LIST)).find((one) => one.id === id)
  // Noted before the PATCH goes out, not after: if the first attempt gets through but its answer
  // is lost, the next one finds the deadline `done`, and just this mark tells our own tick from a
  // colleague's. Without `shownDay` nothing was looked up, so the tick is taken as ours.
  if (status === 'done' && (!shownDay || (now && now.status === 'open'))) endedHere.add(id)
  // Must come before the PATCH. Shown with the 1st and meanwhile moved to the 15th, the deadline
  // of the 15th would otherwise be ended by somebody who meant the 1st.
  if (now && now.dueDate !== shownDay)
    throw overtakenBy(address, `Die Frist liegt inzwischen auf dem ${formatIsoDate(now.dueDate)}.`)
  // Also sent when the list shows the deadline as already done; whether that was somebody else's
  // doing is settled below, from the mark.
  const changed = await apiRequest<Deadline>('PATCH', address, { body: { status } })
  // Once it is open again the old mark must go, or a colleague's later tick would pass for ours
  // and raise no notice.
  if (status === 'open') endedHere.delete(id)
  // Whoever has paid a bill must hear that a colleague had, too.
  else if (!endedHere.has(id)) throw overtakenBy(address, 'Das war inzwischen schon erledigt.')
  return changed
}

/** The server may forget a step once it is decided: it was as first sent, when the answer to that got lost. */
async function decideStep(runId: string, body: ConfirmRequest, options?: { timeoutMs: number }) {
  // Held outside `send`, so that a later attempt knows what became uncertain in an earlier one.
  const unheard = unsureCalls()
  // Made of both ids, so that two steps of one run keep separate entries.
  const step = `step ${runId} ${body.stepId}`
  // The outcome to report if the server can no longer tell it.
  const status = body.approve ? 'approved' : 'rejected'
  async function send(): Promise<ConfirmResult> {
    // Read before sending, since the network may come or go until the failure is known. What was
    // sent while offline can't have reached the server.
    const mayArrive = networkOnline()
    try {
      return await post<ConfirmResult>(path`/api/ask/${runId}/confirm`, body, 'same', options)
    } catch (failure) {
      // A missing step counts as decided just when an earlier attempt may have arrived. On a first
      // attempt the same failure is passed on, as nothing suggests that the decision was ever
      // taken.
      if (isRecordGone(failure) && unheard.has(step)) return unheard.get(step)!() as Promise<ConfirmResult>
      // A proxy's 502 says that the server never got it. Restarted since, it may have forgotten the step all the same.
      const mayBeTaken = mayArrive && isApiError(failure) && [0, 504].includes(failure.status)
      // The first uncertain decision stays. If an approval went unanswered and a rejection
      // follows, a step that is gone is still reported as `approved`, because that is what the
      // server may have taken.
      if (mayBeTaken && !unheard.has(step)) unheard.set(step, async () => ({ status }))
      throw failure
    }
  }
  // Server answers and remembered ones leave through the same check.
  return usableRecord(await resendUnheard(send))
}

/** The main table: what several subjects ask of the server. */
export const api = {
  // Asked without `auth` and with a short time limit of 8 seconds.
  health: (signal?: AbortSignal) =>
    apiRequest<HealthInfo>('GET', '/api/health', { signal, auth: false, timeoutMs: 8_000 }),

  auth: {
    login: signIn,
    me: (signal?: AbortSignal) =>
      apiRequest<{ user: SessionUser; tenant: SessionTenant }>('GET', '/api/auth/me', { signal }),
  },

  documents: {
    list: (query: Query = {}, signal?: AbortSignal) =>
      apiRequest<DocumentListPage>('GET', '/api/documents', { query, signal }).then(usablePage),
    // The written return type matters, because `void` and the export lookup call this through
    // `api` while `api` is still being defined; an inferred one could make its type depend on
    // itself.
    get: (id: string, signal?: AbortSignal): Promise<DocumentDetail> =>
      apiRequest<DocumentDetail>('GET', path`/api/documents/${id}`, { signal }).then(usableRecord),
    upload: uploadDocument,
    patch: (id: string, body: object) =>
      apiRequest<DocumentDetail>('PATCH', path`/api/documents/${id}`, { body }),
    confirm: (id: string, body: { factIds?: string[] } = {}) =>
      post<DocumentDetail>(path`/api/documents/${id}/confirm`, body, 'same'),
    reprocess: (id: string) => post(path`/api/documents/${id}/reprocess`, {}, 'same'),
    // The lookup wraps the one document in a list because `inList` searches lists. If the answer
    // got lost, finding this id with the status `voided` shows that the request had worked.
    void: (id: string, reason: string) =>
      post<DocumentDetail>(
        path`/api/documents/${id}/void`,
        { reason },
        inList(async () => [await api.documents.get(id)], { id, status: 'voided' }),
      ),
    // The first half of `fileLink`, which asks for a token anew on each call and puts it into the
    // query of the address.
    fileToken: (id: string, signal?: AbortSignal) =>
      apiRequest<{ token: string }>('GET', path`/api/documents/${id}/file-token`, { signal }),
    /** An address that opens the file once without a sign-in, for a new tab or a viewer. */
    fileLink: async (id: string, signal?: AbortSignal) =>
      documentFileUrl(id, (await api.documents.fileToken(id, signal)).token),
    // Fetches the same path that `fileLink` points to, but with no token in the query.
    fileBlob: (id: string, signal?: AbortSignal) =>
      fetchBlob(path`/api/documents/${id}/file`, { signal, mayBePage: true }),
  },

  facts: {
    patch: (id: string, body: { valueText: string }) =>
      apiRequest<Fact>('PATCH', path`/api/facts/${id}`, { body }),
  },

  links: {
    confirm: (id: string, documentId: string) =>
      post<DocumentLink>(path`/api/links/${id}/confirm`, {}, 'same', { query: { documentId } }),
    reject: (id: string, documentId: string) =>
      post<DocumentLink>(path`/api/links/${id}/reject`, {}, 'same', { query: { documentId } }),
  },

  today: {
    get: (signal?: AbortSignal) => apiRequest<TodayOverview>('GET', '/api/today', { signal }),
  },

  deadlines: {
    list: deadlines,
    // Each change waits for the previous one of the same deadline. Ticked and opened again at
    // once, the deadline gets the PATCH for `done` settled first, then the one for `open`, and so
    // ends up open. Changes to different deadlines don't wait for each other.
    patch(id: string, status: DeadlineStatus, shownDay?: string) {
      const send = () => resendUnheard(() => patchDeadline(id, status, shownDay))
      // `send` is given for both outcomes, so a failed change doesn't block the next. With nothing
      // on its way it starts at once.
      const sent = ticks.get(id)?.then(send, send) ?? send()
      // Clears the entry just if it is still this promise. When a second change has queued up
      // meanwhile, the entry belongs to that one, and a third must find it there to wait behind
      // it.
      const forget = () => void (ticks.get(id) === sent && ticks.delete(id))
      ticks.set(id, sent)
      // Handling both outcomes keeps this side branch from ending in an unhandled rejection; the
      // caller still sees the failure through `sent`.
      sent.then(forget, forget)
      return sent
    },
    /** `known` are the open deadlines so far. */
    create: (body: object, known: readonly Deadline[]) =>
      post<Deadline>('/api/deadlines', body, {
        known,
        isHarmless: true,
        // Leaves out the deadlines known before instead of comparing times. If no `before` is
        // handed in, those that the caller passed as `known` are left out.
        async find(_since, before = known) {
          // The defaults come first in both spreads, so a value given in the body or by the server
          // wins over them.
          const isSame = isMadeFrom({ ...NEW_DEADLINE, ...body })
          return (await deadlines())
            .filter(isNoneOf(before))
            .find((one) => isSame({ ...NEW_DEADLINE, ...one }))
        },
      }).then(usableRecord),
  },

  tasks: {
    // `action` calls this with the status `all`, because a task that has just been done or
    // rejected must still be in the list to be recognised by its outcome.
    list: (query: Query = {}, signal?: AbortSignal): Promise<Task[]> =>
      apiRequest<Task[]>('GET', '/api/tasks', { query, signal }),
    /** The task stays `open` while it waits for more. */
    action: (id: string, body: { actionId: string; payload?: unknown }) =>
      resendUnheard(() =>
        post<Task>(
          path`/api/tasks/${id}/action`,
          body,
          inList(() => api.tasks.list({ status: 'all' }), { id, status: TASK_OUTCOMES[body.actionId] ?? '' }),
        ),
      ).then(usableRecord),
    /** `isTarget` knows by their name those who are asked. */
    requestApproval: (documentId: string, body: ApprovalRequest, isTarget: (name: string) => boolean) =>
      post(path`/api/documents/${documentId}/request-approval`, body, {
        // Looks for a pending review by a user with the same note, a missing note counting as an
        // empty text, and then for the first whose name `isTarget` accepts. No time is compared:
        // an equal request that is still pending counts, however old it is.
        async find() {
          const { items } = await reviews(documentId)
          return items
            .filter(isMadeFrom({ status: 'pending', targetKind: 'user', comment: body.note ?? '' }))
            .find(({ targetName }) => isTarget(targetName))
        },
      }),
    requestAdhocApproval: (body: ApprovalRequest & { title: string; amount?: number | null }) =>
      post('/api/tasks/request-approval', body, 'same'),
    count: (signal?: AbortSignal) =>
      apiRequest<TaskCount>('GET', '/api/tasks/count', { signal, timeoutMs: 15_000 }),
  },

  cases: {
    // `create` asks this for cases of every status and searches them for the one it wanted to
    // make.
    list: (query: Query = {}, signal?: AbortSignal) =>
      apiRequest<CaseRecord[]>('GET', '/api/cases', { query, signal }).then(usableList),
    get: (id: string, signal?: AbortSignal) =>
      apiRequest<CaseDetail>('GET', path`/api/cases/${id}`, { signal }).then(usableRecord),
    /** `known` are the cases so far: a namesake may be empty, too. */
    create: (body: NewCase, known: readonly CaseRecord[]) =>
      post<CaseRecord>('/api/cases', body, {
        // Nothing lies in it yet.
        ...inList(
          () => api.cases.list({ status: 'all' }),
          { ...body, number: body.number ?? '', status: 'active', documentCount: 0 },
          known,
        ),
        // Reads the case by its id instead of relying on the entry in the list.
        reload: ({ id }) => api.cases.get(id),
      }).then(usableRecord),
    patch: (id: string, body: object) =>
      apiRequest<CaseRecord>('PATCH', path`/api/cases/${id}`, { body }).then(usableRecord),
  },

  parties: {
    list: (q?: string | null, signal?: AbortSignal) =>
      apiRequest<Party[]>('GET', '/api/parties', { query: { q }, signal }),
  },

  search: {
    // The order of the spread decides: a filter called `q` would replace the search text, while
    // `limit` and `cursor` replace filters of the same name, even when they are undefined.
    query: (q: string, { filters, limit, cursor, signal }: SearchOptions = {}) =>
      apiRequest<DocumentSearchResponse>('GET', '/api/search', {
        query: { q, ...filters, limit, cursor },
        signal,
      }).then(usablePage),
  },

  ask: {
    // The answer reaches the caller piece by piece through `onEvent`.
    stream: (body: unknown, onEvent: (event: StreamEvent) => void, signal?: AbortSignal) =>
      streamEvents('/api/ask', body, onEvent, signal),
    confirm: decideStep,
  },

  conversations: {
    list: (signal?: AbortSignal) =>
      apiRequest<Conversation[]>('GET', '/api/conversations', { signal }).then(usableList),
    // Both halves are checked separately, since a record around them says nothing about its parts.
    // The conversation must come first: with an empty answer `answer?.` hands undefined to
    // `usableRecord`, and the plain `answer.messages` after it relies on that check having thrown.
    get: (id: string, signal?: AbortSignal) =>
      apiRequest<ConversationDetail>('GET', path`/api/conversations/${id}`, { signal }).then((answer) => ({
        conversation: usableRecord(answer?.conversation),
        messages: usableList(answer.messages),
      })),
    patch: (id: string, body: ConversationPatch) =>
      apiRequest<Conversation>('PATCH', path`/api/conversations/${id}`, { body }),
    remove: (id: string) => apiRequest('DELETE', path`/api/conversations/${id}`),
  },

  editor: {
    assist: (body: unknown, onEvent: (event: StreamEvent) => void, signal?: AbortSignal) =>
      streamEvents('/api/editor/assist', body, onEvent, signal),
  },

  voice: { transcribe: voiceApi.transcribe },

  forms: {
    list: forms,
    get: (id: string, signal?: AbortSignal) =>
      apiRequest<FormRecord>('GET', path`/api/forms/${id}`, { signal }).then(usableRecord),
    // After a lost answer the form is looked for by everything in the body: name, description and
    // schema.
    create: (body: Pick<FormRecord, 'name' | 'description' | 'schema'>) =>
      post<FormRecord>('/api/forms', body, inList(forms, body)).then(usableRecord),
    patch: (id: string, body: object) => apiRequest<FormRecord>('PATCH', path`/api/forms/${id}`, { body }),
    // Given 90 seconds, as is the draft from a document; this one can also be called off through
    // `signal`.
    generate: (body: { prompt: string }, signal?: AbortSignal) =>
      post<FormDraft>('/api/forms/generate', body, 'same', { signal, timeoutMs: 90_000 }).then(usableRecord),
    fromDocument: (documentId: string) =>
      post<FormDraft>('/api/forms/from-document', { documentId }, 'same', { timeoutMs: 90_000 }).then(
        usableRecord,
      ),
    // The time limit is worked out from the body unless the caller names one. The default can read
    // `body` because parameters are evaluated from left to right.
    submit: (
      formId: string,
      body: FormSubmission,
      { signal, timeoutMs = formSubmitTimeout(body) }: { signal?: AbortSignal; timeoutMs?: number } = {},
    ) =>
      post<FormSubmissionAnswer>(path`/api/forms/${formId}/submissions`, body, 'same', {
        signal,
        timeoutMs,
      }).then(usableRecord),
    workdays: (from: string, to: string, signal?: AbortSignal) =>
      apiRequest<{ workdays: number; stateName: string }>('GET', '/api/forms/workdays', {
        query: { from, to },
        signal,
      }).then(usableRecord),
    people: (signal?: AbortSignal) =>
      apiRequest<{ id: string; name: string; role: string }[]>('GET', '/api/forms/people', {
        signal,
      }).then(usableList),
    prefill: (formId: string, caseId?: string | null, signal?: AbortSignal) =>
      apiRequest<FormPrefill>('GET', path`/api/forms/${formId}/prefill`, { query: { caseId }, signal }).then(
        usableRecord,
      ),
  },

  workflows: {
    list: workflows,
    get: (id: string, signal?: AbortSignal) =>
      apiRequest<Workflow>('GET', path`/api/workflows/${id}`, { signal }).then(usableRecord),
    // Searches the workflows by the fields of `body`, so the more the body says, the fewer others
    // can be mistaken for it.
    create: (body: object) =>
      post<Workflow>('/api/workflows', body, inList(workflows, body)).then(usableRecord),
    patch: (id: string, body: object) =>
      apiRequest<Workflow>('PATCH', path`/api/workflows/${id}`, { body }).then(usableRecord),
    generate: (body: { prompt: string }, signal?: AbortSignal) =>
      post<WorkflowDraft>('/api/workflows/generate', body, 'same', { signal, timeoutMs: 90_000 }).then(
        usableRecord,
      ),
    // Sends an empty body: what is tried out is the workflow stored under this id, not a draft on
    // the screen.
    test: (id: string, signal?: AbortSignal) =>
      post<DryRunResult>(path`/api/workflows/${id}/test`, {}, 'same', { signal, timeoutMs: 60_000 }).then(
        usableRecord,
      ),
  },

  editorDocs: {
    /** With their words, but without their pictures: what is to be edited or copied is asked for by its id. */
    list: (query: Query = {}, signal?: AbortSignal) =>
      apiRequest<EditorDoc[]>('GET', '/api/editor-docs', { query, signal }),
    // Also read by the export lookup for the latest change, and by the building-site letters to
    // learn whose letter it is.
    get: (id: string, signal?: AbortSignal): Promise<EditorDoc> =>
      apiRequest<EditorDoc>('GET', path`/api/editor-docs/${id}`, { signal }),
    create: (body: Partial<EditorDoc>) =>
      post<EditorDoc>('/api/editor-docs', body, {
        // Title, kind and case narrow the list down first; the words aren't compared. Two equal
        // titles are then told apart by age and owner.
        async find(since) {
          const isSame = isMadeFrom({ title: body.title, kind: body.kind, caseId: body.caseId })
          // At version 1 `updatedAt` still stands for the making of the document. An older one
          // that was saved again a moment ago has a recent `updatedAt` too, but a higher version,
          // and drops out.
          const isNew = ({ version, updatedAt }: EditorDoc) => version <= 1 && Date.parse(updatedAt) >= since
          // Just an explicit `false` marks somebody else's document; a missing `canDelete` leaves
          // it eligible.
          const isColleagues = ({ canDelete }: EditorDoc) => canDelete === false
          return (await api.editorDocs.list()).filter(isSame).find((doc) => isNew(doc) && !isColleagues(doc))
        },
      }),
    /** Fails with 409 when another save came first. */
    save: (id: string, body: object) =>
      apiRequest<EditorDoc>('PUT', path`/api/editor-docs/${id}`, { body, merges: true }),
    // Without a body it asks for a PDF.
    export: (id: string, body: object = { format: 'pdf' }) =>
      post<{ document: { id: string } }>(
        path`/api/editor-docs/${id}/export`,
        body,
        {
          /** The paper that was filed since then, and since the last change. */
          async find(since) {
            const { exportedDocumentId, updatedAt } = await api.editorDocs.get(id)
            // Nothing has been filed for this document yet, so there is no paper to look at.
            if (!exportedDocumentId) return undefined
            const document = await api.documents.get(exportedDocumentId)
            // The later of the two times counts. With the request at 100 and the last change at
            // 120, a paper made at 110 lacks that change and isn't taken, while one made at 130
            // is.
            const isNew = Date.parse(document.createdAt) >= Math.max(since, Date.parse(updatedAt))
            return isNew ? { document } : undefined
          },
        },
        { timeoutMs: 60_000 },
      ),
  },

  settings: {
    company: {
      get: (signal?: AbortSignal) => apiRequest<CompanyRecord>('GET', '/api/settings/company', { signal }),
      patch: (body: Partial<CompanyRecord>) =>
        apiRequest<CompanyRecord>('PATCH', '/api/settings/company', { body }),
    },
  },

  audit: {
    list: (query: Query = {}, signal?: AbortSignal) =>
      apiRequest<AuditEntry[]>('GET', '/api/audit', { query, signal }),
    verify: (signal?: AbortSignal) =>
      apiRequest<AuditChainCheck>('GET', '/api/audit/verify', { signal, timeoutMs: 60_000 }),
  },
}

/**
 * `fileLink` may use this although it is defined further down, because the call runs after the
 * module has loaded.
 */
export const documentFileUrl = (id: string, token: string) =>
  apiUrlWithQuery(path`/api/documents/${id}/file`, { token })
