import { defineStore } from 'pinia'
import { computed, reactive, ref, watch } from 'vue'
import { explainFailure } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { attempt } from '@/design/states/useAction'
import { reportFault } from '@/platform/failures'
import { holdWindow } from '@/platform/holdWindow'
import { confirmDiscard } from '@/stores/confirm'
import { useDocumentsStore } from '@/stores/documents'
import { useOfflineStore } from '@/stores/offline'
import { tellRefused } from '@/stores/uploads/tellRefused'
import {
  captorNow,
  isActive,
  isFinished,
  newCaptureItem,
  uploadFieldsOf,
  type Captor,
  type CaptureItem,
  type CaptureOptions,
} from './captureItem'
import { matchCapturesToDocuments } from './matchCaptures'
import { useReadingPoller } from './readingPoller'

export const MAX_CAPTURE_ITEMS = 30

/** Runs work one piece at a time, in the order in which it came. */
function createChain() {
  let last: Promise<unknown> = Promise.resolve()
  return (work: () => Promise<void>) => (last = last.then(work).catch(reportFault))
}

/**
 * What was captured in this session, newest first. Each file is saved on the device, then uploaded, then followed until
 * it is read; all of it goes on when the capture screen is closed.
 */
export const useCaptureItems = defineStore('captureItems', () => {
  const offline = useOfflineStore()
  const documents = useDocumentsStore()
  const poller = useReadingPoller()

  const items = ref<CaptureItem[]>([])
  const active = computed(() => items.value.filter(isActive).length)
  const finished = computed(() => items.value.filter(isFinished).length)

  /** Documents that an item stands for. */
  const claimed = new Set<string>()
  let saves = createChain()
  let uploads = createChain()

  const isListed = (item: CaptureItem) => items.value.includes(item)

  /** Settles when all are safe on the device, and gives those that could not be saved. */
  async function addFiles(
    files: readonly File[],
    options: CaptureOptions,
    captor = captorNow(),
  ): Promise<File[]> {
    const { isSameSession } = captor
    const added = files.map((file) => {
      const item = reactive(newCaptureItem(file, offline.uploadedTick, options))
      items.value.unshift(item)
      if (!isSameSession()) remove(item.id) // whoever works here now must not even read its name
      return { item, saved: saves(() => save(item, file, options, captor)) }
    })
    trim()
    // All are saved before the first is sent: an app that is closed midway loses none.
    const allSaved = Promise.all(added.map(({ saved }) => saved))
    for (const { item } of added)
      void uploads(() => allSaved.then(() => (isSameSession() ? upload(item, options) : undefined)))
    await holdWindow(() => allSaved)
    return files.filter((_, index) => !added[index]!.item.clientId)
  }

  function fail(item: CaptureItem, failure: unknown) {
    item.stage = 'failed'
    item.error = explainFailure(failure)
    if (isListed(item)) tellRefused(item.fileName, item.error) // whoever handed it in may be elsewhere by now
  }

  async function save(
    item: CaptureItem,
    file: File,
    options: CaptureOptions,
    { owner, isSameSession }: Captor,
  ) {
    if (!owner && !isSameSession()) return // it would be stamped as somebody else's
    const fields = uploadFieldsOf(item, options)
    try {
      item.clientId =
        options.queued?.get(file) ??
        (await offline.enqueue({ blob: file, fileName: item.fileName, reserve: true, owner, fields }))
    } catch (failure) {
      return fail(item, failure)
    }
    if (isListed(item)) item.stage = 'waiting'
    else offline.release(item.clientId)
  }

  async function upload(item: CaptureItem, options: CaptureOptions) {
    if (item.stage !== 'waiting' || !item.clientId) return
    const geo = await options.geo
    if (geo) await offline.addFields(item.clientId, { geo: JSON.stringify(geo) })
    await addLaterCase(item)
    const onProgress = (progress: number) => void Object.assign(item, { stage: 'uploading', progress })
    const tickBefore = offline.uploadedTick
    /** It waits in the queue for the user's word. */
    const isPlaceless = () => queueRecordOf(item)?.isPlaceGone
    const outcome = await offline
      .uploadQueued(item.clientId, { onProgress })
      .catch((failure) => (isPlaceless() ? ({ kind: 'queued' } as const) : fail(item, failure)))
    if (!outcome || !isListed(item)) return
    if (outcome.kind === 'uploaded') {
      beginReading(item, outcome.response.document.id, outcome.response.duplicate)
      documents.invalidateLists()
    } else {
      item.stage = 'queued'
      item.tickAtQueue = tickBefore
      followQueue() // the background may have sent it at this very moment
    }
  }

  const queueRecordOf = (item: CaptureItem) =>
    offline.items.find(({ clientId }) => clientId === item.clientId)

  async function addLaterCase({ clientId, laterCaseId: caseId }: CaptureItem) {
    if (clientId && caseId) await offline.addFields(clientId, { caseId })
  }

  /** Files that were captured for no project, and haven't been sent, go to the one that is chosen now. */
  function chooseCase(caseId: string) {
    for (const item of items.value.filter(({ documentId, hasPlace }) => !documentId && !hasPlace)) {
      item.laterCaseId ||= caseId // the next choice is for the next photos
      void addLaterCase(item)
    }
  }
  // What was being sent at that moment, in vain, gets it before the next try.
  watch(
    () => offline.items,
    (records) => {
      for (const { clientId, status, caseId } of records) {
        const item = items.value.find((one) => one.clientId === clientId)
        if (item && status !== 'uploading' && !caseId) void addLaterCase(item)
      }
    },
  )

  function beginReading(item: CaptureItem, documentId: string, duplicate = false) {
    Object.assign(item, { documentId, duplicate })
    claimed.add(documentId)
    poller.follow(item, documentId)
  }

  const answerFor = (item: CaptureItem) =>
    offline.lastUploaded.find(({ clientId }) => clientId === item.clientId)

  /** An item that left the queue was discarded, unless one of the answers since then can be its own. */
  const wasSent = (item: CaptureItem) =>
    offline.lastUploaded
      .slice(0, offline.uploadedTick - item.tickAtQueue)
      .some(({ clientId }) => !clientId || clientId === item.clientId)

  /** Takes up the items that the queue has sent in the background. */
  function followQueue() {
    const inQueue = new Set(offline.items.map(({ clientId }) => clientId))
    const gone = items.value.filter(({ stage, clientId }) => stage === 'queued' && !inQueue.has(clientId!))
    if (gone.length === 0) return
    const sent = gone.filter(wasSent)
    const captures = sent.map(({ clientId, createdAt }) => ({ clientId: clientId!, createdAt }))
    const matches = matchCapturesToDocuments(captures, offline.lastUploaded, claimed)
    for (const item of gone) {
      const documentId = matches.get(item.clientId!)
      if (documentId) beginReading(item, documentId, answerFor(item)?.duplicate)
      else if (sent.includes(item)) Object.assign(item, { stage: 'done', error: null })
      else remove(item.id)
    }
    documents.invalidateLists()
  }
  watch(() => offline.items.map(({ clientId }) => clientId).join('|'), followQueue)

  function removeWhere(matches: (item: CaptureItem) => boolean) {
    for (const { id, previewUrl } of items.value.filter(matches)) {
      poller.forget(id)
      if (previewUrl) URL.revokeObjectURL(previewUrl)
    }
    items.value = items.value.filter((item) => !matches(item))
  }

  /** The file itself stays in the device's queue. */
  const remove = (id: string) => removeWhere((item) => item.id === id)
  const clearFinished = () => removeWhere(isFinished)

  /** A refused photo of the camera still lies in that queue, and would be sent from there after all. */
  async function discard(id: string) {
    const record = items.value.filter((item) => item.id === id).map(queueRecordOf)[0]
    if (record?.status === 'failed') {
      if (!(await confirmDiscard())) return
      void attempt(() => offline.discard(record.clientId))
    }
    remove(id)
  }

  /** What was refused stays until the user takes it away: nothing else says that it didn't arrive. */
  function trim() {
    const excess = items.value.length - MAX_CAPTURE_ITEMS
    if (excess <= 0) return
    const oldest = items.value.filter(({ stage }) => stage === 'done').slice(-excess)
    removeWhere((item) => oldest.includes(item))
  }

  function dismiss(id: string) {
    const item = items.value.find((one) => one.id === id)
    if (item) item.dismissed = true
  }

  onSessionEnd(() => {
    // What is saved goes out when its owner is back.
    for (const { stage, clientId } of items.value)
      if (stage === 'waiting' && clientId) offline.release(clientId)
    removeWhere(() => true)
    claimed.clear()
    saves = createChain()
    uploads = createChain()
  })

  return { items, active, finished, addFiles, chooseCase, discard, dismiss, clearFinished }
})
