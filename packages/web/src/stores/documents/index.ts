import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { defineStore } from 'pinia'
import { onScopeDispose, ref } from 'vue'
import { noteRefusal } from '@/api/changes'
import { isApiError, isRecordGone, isUnreached } from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { api } from '@/api/tables/api'
import { withCopyMeanwhile } from '@/offline/copyMeanwhile'
import { readOfflineDetail, refreshOfflineCopy } from '@/offline/documents'
import { forgetDocument } from '@/offline/forgetDocument'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { forgetOldest } from '../forgetOldest'
import { useDocumentLists } from './lists'
import { useProcessingWatches } from './processing'
import { useDocumentWrites } from './writes'

export { hasMore, type DocumentListState } from './listState'
export type { DocumentChanges } from './writes'

/** All that this device knows of documents. A detail that it learns of shows in every list that holds the document. */
export const useDocumentsStore = defineStore('documents', () => {
  const { showInLists, resetLists, ...listing } = useDocumentLists()
  const details = ref<Record<string, DocumentDetail>>({})
  /** Documents whose detail is the copy kept on this device. */
  const offlineIds = ref<Record<string, true>>({})

  const detailListeners = new Set<(detail: DocumentDetail) => void>()

  /** For a store that holds documents, too. It listens for as long as it lives. */
  function onDetail(listener: (detail: DocumentDetail) => void) {
    detailListeners.add(listener)
    onScopeDispose(() => detailListeners.delete(listener))
  }

  /** Counts requests and answers, so that a slow answer never undoes what was learned since it was asked for. */
  let moment = 0
  const knownAsOf = new Map<string, number>()

  function applyDetail(detail: DocumentDetail) {
    return showDetail(detail, ++moment)
  }

  function showDetail(detail: DocumentDetail, asOf: number) {
    knownAsOf.set(detail.id, asOf)
    details.value[detail.id] = detail
    showInLists(detail)
    if (!offlineIds.value[detail.id]) void refreshOfflineCopy(detail).catch(ignoring(isStorageFailure))
    for (const listener of detailListeners) listener(detail)
    return details.value[detail.id]!
  }

  /** The document as the server has it now. */
  async function fetchDetail(id: string, signal?: AbortSignal) {
    const askedAt = ++moment
    const detail = await api.documents.get(id, signal)
    const held = details.value[id]
    if (held && !offlineIds.value[id] && askedAt < (knownAsOf.get(id) ?? 0)) return held
    delete offlineIds.value[id]
    return showDetail(detail, askedAt)
  }

  async function loadDetail(
    id: string,
    { force = false, signal }: { force?: boolean; signal?: AbortSignal } = {},
  ) {
    const held = details.value[id]
    if (held && !force) return held
    const [askedAt, isSameSession] = [Date.now(), watchSession()]
    function showCopy(copy: DocumentDetail) {
      if (!isSameSession() || details.value[id] !== held) return null // the answer has come meanwhile
      offlineIds.value[id] = true
      return applyDetail(copy)
    }
    const onDevice = () => readOfflineDetail(id)
    try {
      return await withCopyMeanwhile(fetchDetail(id, signal), () => (held ? null : onDevice()), showCopy)
    } catch (failure) {
      if (isRecordGone(failure)) {
        void forgetDocument(id)
        noteRefusal(`/documents/${id}`, 404, askedAt) // the list from which it was opened still has it
      }
      const copy = isUnreached(failure) ? await onDevice() : null
      const shown = copy && (offlineIds.value[id] ? details.value[id] : showCopy(copy))
      if (!shown) throw failure
      return shown
    }
  }

  /** Brings a held detail up to date after a change. When the server doesn't answer, it stays as it is. */
  async function refreshDetail(id: string) {
    if (details.value[id]) await fetchDetail(id).catch(ignoring(isApiError))
  }

  /** For the screen on which it turns out to be gone, once that has looked after what was being typed there. */
  function forgetDetail(id: string) {
    delete details.value[id]
    knownAsOf.delete(id)
    delete offlineIds.value[id]
  }

  /** Called by the screen that shows a document, since only that knows which one must stay. */
  const forgetOldDetails = (shownId: string) => forgetOldest(details.value, shownId).forEach(forgetDetail)

  const { stopWatches, ...watching } = useProcessingWatches((id) => details.value[id], applyDetail)

  function reset() {
    resetLists()
    stopWatches()
    knownAsOf.clear()
    details.value = {}
    offlineIds.value = {}
  }
  onSessionEnd(reset)

  return {
    ...listing,
    details,
    offlineIds,
    onDetail,
    applyDetail,
    fetchDetail,
    loadDetail,
    refreshDetail,
    forgetDetail,
    forgetOldDetails,
    ...watching,
    ...useDocumentWrites({ details, applyDetail, refreshDetail, invalidateLists: listing.invalidateLists }),
    reset,
  }
})
