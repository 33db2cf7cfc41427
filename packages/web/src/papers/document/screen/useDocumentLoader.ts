import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { DocumentStamp } from '@vandrel/shared/wire/documentTools'
import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { onOvertaken } from '@/api/changes'
import { errorMessage, isAbortError, isApiError, isKnownFailure } from '@/api/errors'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { savingsApi } from '@/api/tables/savingsApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { loadDocumentFile } from '@/offline/documentFiles'
import { documentIndexItem } from '@/offline/documentIndexItem'
import { forgetDocument } from '@/offline/forgetDocument'
import { rememberOffline } from '@/offline/searchIndex'
import { ignoring, reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { canSystemShare } from '@/platform/share'
import { rescueTypedText } from '@/router/typedText'
import { useCasesStore } from '@/stores/cases'
import { useDocumentsStore } from '@/stores/documents'

const INDEXED_TEXT_LENGTH = 200
const PATIENCE_MS = 3000

/** The document of the address, kept current for as long as the screen is open. */
export function useDocumentLoader() {
  const route = useRoute()
  const documents = useDocumentsStore()
  const cases = useCasesStore()

  const id = computed(() => String(route.params.id ?? ''))
  const doc = computed(() => documents.details[id.value] ?? null)
  const isLoading = ref(false)
  /** The device's copy may be there before the answer. */
  const loading = computed(() => isLoading.value && !doc.value)
  const loadError = ref<string | null>(null)
  const missing = ref(false)
  // Asked for along with the detail, since the panel that keeps it current opens much later.
  const {
    data: protection,
    loading: isAsking,
    error: refusal,
    abort: stopAsking,
  } = useAsyncLoad((signal) => docRecordApi.loadProtection(id.value, signal), { key: id })
  /** Null until the server has said it. A line that stalls is not waited for: the server refuses what can't be done. */
  const trashed = computed(() => (protection.value || !isAsking.value ? !!protection.value?.trash : null))
  /** The server's words to those who see the paper, but nothing of what the office does with it. */
  const onlyToLookAt = computed(() => {
    const { value } = refusal
    return isApiError(value) && value.status === 403 ? value.message : null
  })
  const stamps = shallowRef<DocumentStamp[]>([])

  const loads = latest()
  async function load() {
    const run = loads.start()
    loadError.value = null
    missing.value = false
    isLoading.value = true
    try {
      await documents.loadDetail(id.value, { force: true, signal: run.signal })
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      if (!run.isCurrent() || isAbortError(failure)) return
      if (isApiError(failure) && failure.status === 404) showAsMissing()
      else if (!doc.value) loadError.value = errorMessage(failure)
    } finally {
      if (run.isCurrent()) isLoading.value = false
    }
  }

  function showAsMissing() {
    missing.value = true
    void rescueTypedText('Du kannst das Dokument nicht mehr öffnen.')
    documents.forgetDetail(id.value)
  }

  const summaryRequested = new Set<string>()
  async function requestSummaryOnce({ id: documentId, status }: DocumentDetail) {
    if (!status || status === 'processing' || summaryRequested.has(documentId)) return
    summaryRequested.add(documentId)
    const answer = await savingsApi.summaryOnOpen(documentId).catch(ignoring(isApiError))
    if (answer?.generated && id.value === documentId) await documents.refreshDetail(documentId)
  }

  const shownId = () => doc.value?.id
  const shownStatus = () => doc.value?.status

  // Also when it turns out to be a sick note or a payslip: then its text has to leave the index.
  watch(
    [shownId, () => doc.value?.docType, () => doc.value?.dataClass],
    () => doc.value && addToOfflineIndex(doc.value),
    { immediate: true },
  )
  watch(protection, (record) => record?.purged && forgetDocument(record.documentId))
  watch([shownId, shownStatus], () => doc.value && requestSummaryOnce(doc.value), { immediate: true })
  watch(
    [id, shownStatus],
    ([documentId, status], _former, onCleanup) => {
      if (status === 'processing') onCleanup(documents.watchProcessing(documentId))
    },
    { immediate: true },
  )
  watch(
    id,
    (_id, _former, onCleanup) => {
      const timer = setTimeout(stopAsking, PATIENCE_MS)
      onCleanup(() => clearTimeout(timer))
      stamps.value = []
      documents.forgetOldDetails(id.value)
      void load()
      void cases.fetchList()
    },
    { immediate: true },
  )
  /** What was hidden may be open again. Until it is, the screen stays as it is. */
  const isThere = () => documents.fetchDetail(id.value).then(Boolean, ignoring(isApiError))
  onOvertaken(async () => (!missing.value || (await isThere())) && load())
  // The share sheet opens only within the tap, so the file has to be here before.
  watch(
    () => doc.value?.sha256,
    (sha256) =>
      sha256 && canSystemShare() && loadDocumentFile(id.value, sha256).catch(ignoring(isKnownFailure)),
  )

  return { id, doc, loading, loadError, missing, load, protection, trashed, onlyToLookAt, stamps }
}

function addToOfflineIndex(doc: DocumentDetail) {
  const gist = doc.summary || doc.textPreview.slice(0, INDEXED_TEXT_LENGTH)
  rememberOffline([documentIndexItem(doc, [doc.sender?.name, gist])])
}
