import type {
  PrivacyEraseResult,
  PrivacyReport,
  PrivacySubject,
  PrivacySubjectQuery,
} from '@vandrel/shared/wire/privacy'
import { computed, ref, shallowRef } from 'vue'
import { privacyApi } from '@/api/tables/privacyApi'
import { latest } from '@/platform/latest'
import { downloadBlob } from '@/platform/share'
import { toastError, useToast } from '@/stores/toasts'

type Action = 'search' | 'report' | 'export' | 'erase'

/** Without a selection the typed text is the name. */
function subjectQueryOf(chosen: readonly PrivacySubject[], search: string): PrivacySubjectQuery {
  const parties = chosen.filter(({ kind }) => kind === 'party')
  return {
    name: chosen.length === 0 ? search.trim() : (parties[0]?.name ?? ''),
    partyIds: parties.map(({ id }) => id),
    userId: chosen.find(({ kind }) => kind === 'member')?.id ?? null,
  }
}

/** Finds a person, and what is stored about them; hands it over or erases it. */
export function usePrivacyRequest() {
  const search = ref('')
  const hits = shallowRef<readonly PrivacySubject[] | null>(null)
  const chosen = shallowRef<readonly PrivacySubject[]>([])
  /** A report with the query that it answers: whoever is chosen meanwhile doesn't change whom it is about. */
  const shown = shallowRef<{ query: PrivacySubjectQuery; report: PrivacyReport } | null>(null)
  const erased = shallowRef<PrivacyEraseResult | null>(null)
  const isAsking = ref(false)
  const busy = ref<Action | null>(null)
  const searches = latest()
  const reports = latest()

  const isChosen = ({ id, kind }: PrivacySubject) =>
    chosen.value.some((subject) => subject.id === id && subject.kind === kind)
  /** Also those that an earlier search found, as long as they count. */
  const listed = computed(() => {
    const found = hits.value ?? []
    const isFound = ({ id, kind }: PrivacySubject) =>
      found.some((subject) => subject.id === id && subject.kind === kind)
    return [...chosen.value.filter((subject) => !isFound(subject)), ...found]
  })
  const documents = computed(() => shown.value?.report.documents.filter(({ inTrash }) => !inTrash) ?? [])
  const canReport = computed(() => chosen.value.length > 0 || search.value.trim().length >= 3)

  async function act(action: Action, work: () => Promise<unknown>) {
    busy.value = action
    try {
      await work()
    } catch (failure) {
      toastError(failure)
    } finally {
      if (busy.value === action) busy.value = null
    }
  }

  async function find() {
    const text = search.value.trim()
    if (text.length < 2) return
    const run = searches.start()
    await act('search', async () => {
      const { items } = await privacyApi.search(text, run.signal)
      if (run.isCurrent()) hits.value = items
    })
  }

  function toggle(subject: PrivacySubject) {
    chosen.value = isChosen(subject)
      ? chosen.value.filter(({ id, kind }) => id !== subject.id || kind !== subject.kind)
      : [...chosen.value, subject]
  }

  async function load(query: PrivacySubjectQuery) {
    const run = reports.start()
    await act('report', async () => {
      const report = await privacyApi.report(query, run.signal)
      if (run.isCurrent()) shown.value = { query, report }
    })
  }

  function show() {
    erased.value = null
    return load(subjectQueryOf(chosen.value, search.value))
  }

  async function download() {
    if (!shown.value || busy.value === 'export') return
    const { query } = shown.value
    await act('export', async () => {
      const { blob, fileName } = await privacyApi.export(query)
      downloadBlob(blob, fileName)
      useToast().success('Auskunft heruntergeladen. Der Antwort-Entwurf liegt als auskunft.txt im ZIP.')
    })
  }

  /** Ends a search that still runs, so that its answer can't put somebody else's documents under the question. */
  function ask() {
    reports.cancel()
    isAsking.value = true
  }

  async function erase() {
    if (!shown.value || busy.value === 'erase') return
    const { query } = shown.value
    const documentIds = documents.value.map(({ id }) => id)
    let isDone = false
    await act('erase', async () => {
      erased.value = await privacyApi.erase({ ...query, documentIds, confirm: true })
      isAsking.value = false
      isDone = true
    })
    if (isDone) await load(query)
  }

  return {
    ...{ search, hits, listed, documents, shown, erased, busy, isAsking, canReport },
    ...{ isChosen, find, toggle, show, download, ask, erase },
  }
}
