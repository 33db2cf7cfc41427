/*
 * Sends a user's changes to one document to the server and keeps the held details in line with the
 * answers. Corrected facts, confirmations, link decisions and deadline statuses are written into
 * the held detail at once through `optimistic`; patches, reprocessing and voiding show only after
 * the server has answered. Where the answer is a whole detail, `takeAnswer` invalidates the lists
 * and applies it. The details belong to the caller, who passes them in with the functions that
 * renew them.
 */
import type { DocumentDetail, Fact } from '@vandrel/shared/wire/documents'
import type { Deadline, Task } from '@vandrel/shared/wire/tasks'
import type { Ref } from 'vue'
import { isApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { optimistic } from '@/api/optimistic'
import { useTodayStore } from '../tasks/today'

/**
 * Without `caseId` the project stays out of the request; null takes the document out of its
 * project.
 */
export interface DocumentChanges {
  caseId?: string | null
  [field: string]: unknown
}

interface Held {
  details: Ref<Record<string, DocumentDetail>>
  applyDetail: (detail: DocumentDetail) => DocumentDetail
  refreshDetail: (id: string) => Promise<void>
  invalidateLists: () => void
}

/**
 * For these types `corrected` clears `valueNum`, or the number of the former text would stand
 * beside the new text until the server answers.
 */
const NUMERIC_TYPES: readonly string[] = ['money', 'number', 'percent']

/** A fact as the user has typed it. The server reads number and day from the text again. */
const corrected = ({ valueType }: Fact, valueText: string): Partial<Fact> => ({
  valueText,
  ...(NUMERIC_TYPES.includes(valueType) && { valueNum: null }),
  ...(valueType === 'date' && { valueDate: null }),
  source: 'user',
  status: 'confirmed',
  confidence: 1,
})

const asksToConfirm = ({ kind, status, actions }: Task) =>
  kind === 'review' && status === 'open' && actions.some(({ id }) => id === 'confirm')

/** Tells whether the server took the project by its name, by which it also learns where such documents belong. */
async function setProjectByName(id: string, project: string | null) {
  try {
    await ablageApi.documents.fields(id, { project })
    return true
  } catch (failure) {
    // A 404 gives false, and `patchDocument` then sends the id instead; a 503, an aborted call or
    // a status of 0 is thrown, which ends the patch there.
    const isRefused = isApiError(failure) && !failure.isAborted && failure.status > 0 && failure.status < 500
    if (isRefused) return false
    throw failure
  }
}

/** Changes to one document. Where the user watches they show at once; a refusal takes back only what it changed. */
export function useDocumentWrites({ details, applyDetail, refreshDetail, invalidateLists }: Held) {
  const refreshToday = () => void useTodayStore().refresh({ silent: true })

  function takeAnswer(detail: DocumentDetail) {
    invalidateLists()
    return applyDetail(detail)
  }

  /** Somebody else was faster: the refused change was made to a state that is no longer true. */
  const seeWhyRefused = (id: string) => async (failure: unknown) => {
    if (isApiError(failure) && failure.status === 409) await refreshDetail(id)
    // Thrown on even after the refresh: swallowed, it would reach `optimistic` as a successful
    // answer of undefined.
    throw failure
  }

  async function editFact(id: string, factId: string, valueText: string) {
    // Looked up anew at each call, since the held detail may have been replaced while the request
    // was under way.
    const heldFact = () => details.value[id]?.facts.find((fact) => fact.id === factId)
    const fact = heldFact()
    if (!fact) throw new Error('Wert nicht gefunden.')

    const stored = await optimistic(
      (set) => set(fact, corrected(fact, valueText)),
      () => api.facts.patch(factId, { valueText }).catch(seeWhyRefused(id)),
    )
    Object.assign(heldFact() ?? {}, stored)
    void refreshDetail(id)
    return stored
  }

  // Of A and B proposed and C confirmed, `factIds` of ['A'] changes A alone, and leaving it out
  // changes A and B. An empty array matches none.
  async function confirm(id: string, factIds?: string[]) {
    const detail = details.value[id]
    const answer = await optimistic(
      (set) => {
        // A document that isn't held has nothing to show early, but the request still goes out.
        if (!detail) return
        set(detail, { status: 'filed' })
        for (const fact of detail.facts) {
          if (fact.status === 'proposed' && (!factIds || factIds.includes(fact.id)))
            set(fact, { status: 'confirmed' })
        }
        for (const task of detail.tasks.filter(asksToConfirm)) set(task, { status: 'done' })
      },
      () => api.documents.confirm(id, factIds ? { factIds } : {}).catch(seeWhyRefused(id)),
    )
    refreshToday()
    return takeAnswer(answer)
  }

  async function patchDocument(
    id: string,
    changes: DocumentChanges,
    { caseName }: { caseName?: string | null } = {},
  ) {
    // A project goes by name if `caseId` is null or comes with a `caseName`; an id alone goes into
    // the patch. Once the name is taken, `caseId` is dropped from what remains; after a refusal
    // all changes are sent, `caseId` included.
    const { caseId, ...others } = changes
    const isSetByName =
      caseId === null || (caseId && caseName) ? await setProjectByName(id, caseId && caseName!) : false
    const remaining = isSetByName ? others : changes

    // With nothing left to patch, as when only the project changed, the detail is fetched, because
    // `takeAnswer` needs a whole one.
    let answer = await (Object.keys(remaining).length > 0
      ? api.documents.patch(id, remaining)
      : api.documents.get(id))
    // Two projects may bear the same name.
    if (isSetByName && (answer.case?.id ?? null) !== caseId)
      answer = await api.documents.patch(id, { caseId })
    return takeAnswer(answer)
  }

  async function reprocess(id: string) {
    await api.documents.reprocess(id)
    const detail = details.value[id]
    if (detail) applyDetail({ ...detail, status: 'processing', errorMessage: null })
    invalidateLists()
  }

  async function voidDocument(id: string, reason: string) {
    const answer = await api.documents.void(id, reason)
    refreshToday()
    return takeAnswer(answer)
  }

  async function decideLink(id: string, linkId: string, decision: 'confirm' | 'reject') {
    const heldLink = () => details.value[id]?.links.find((link) => link.id === linkId)
    const link = heldLink()
    if (!link) throw new Error('Verknüpfung nicht gefunden.')

    const stored = await optimistic(
      (set) => set(link, { status: decision === 'confirm' ? 'confirmed' : 'rejected' }),
      () => api.links[decision](linkId, id),
    )
    Object.assign(heldLink() ?? {}, stored)
    return stored
  }

  async function setDeadlineStatus(id: string, deadlineId: string, status: Deadline['status']) {
    const deadline = details.value[id]?.deadlines.find((held) => held.id === deadlineId)
    if (!deadline) return
    await optimistic(
      (set) => set(deadline, { status }),
      () => api.deadlines.patch(deadlineId, status, deadline.dueDate),
    )
    refreshToday()
    return deadline
  }

  return { editFact, confirm, patchDocument, reprocess, voidDocument, decideLink, setDeadlineStatus }
}
