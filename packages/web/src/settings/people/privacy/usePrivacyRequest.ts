import type {
  PrivacyEraseResult,
  PrivacyReport,
  PrivacySubject,
  PrivacySubjectQuery,
} from '@vandrel/shared/wire/privacy'
import { computed, ref, shallowRef, watch } from 'vue'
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
  const report = shallowRef<PrivacyReport | null>(null)
  const erased = shallowRef<PrivacyEraseResult | null>(null)
  const isAsking = ref(false)
  const busy = ref<Action | null>(null)
  /** Who is chosen has got their answer: the next one looked for is somebody else, who must not get their papers. */
  let isAnswered = false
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
  const documents = computed(() => report.value?.documents.filter(({ inTrash }) => !inTrash) ?? [])
  const canReport = computed(() => chosen.value.length > 0 || search.value.trim().length >= 3)

  const query = computed(() => subjectQueryOf(chosen.value, search.value))
  const person = computed(() => chosen.value.map(({ name }) => name).join(', ') || search.value.trim())
  // Otherwise the papers of the person looked at before are handed over or erased in place of the next one's.
  watch(
    () => JSON.stringify(query.value),
    () => {
      reports.cancel()
      report.value = null
      isAnswered = false
    },
  )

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
      if (!run.isCurrent()) return
      hits.value = items
      if (isAnswered) chosen.value = []
    })
  }

  function toggle(subject: PrivacySubject) {
    chosen.value = isChosen(subject)
      ? chosen.value.filter(({ id, kind }) => id !== subject.id || kind !== subject.kind)
      : [...chosen.value, subject]
  }

  async function load() {
    const run = reports.start()
    await act('report', async () => {
      const answer = await privacyApi.report(query.value, run.signal)
      if (run.isCurrent()) report.value = answer
    })
  }

  function show() {
    erased.value = null
    return load()
  }

  async function download() {
    if (busy.value === 'export') return
    await act('export', async () => {
      const { blob, fileName } = await privacyApi.export(query.value)
      downloadBlob(blob, fileName)
      isAnswered = true
      useToast().success('Auskunft heruntergeladen. Der Antwort-Entwurf liegt als auskunft.txt im ZIP.')
    })
  }

  /** Ends a report that is still being made, so that its answer can't change the documents under the question. */
  function ask() {
    reports.cancel()
    isAsking.value = true
  }

  async function erase() {
    if (busy.value === 'erase') return
    const documentIds = documents.value.map(({ id }) => id)
    let isDone = false
    await act('erase', async () => {
      erased.value = await privacyApi.erase({ ...query.value, documentIds, confirm: true })
      isAsking.value = false
      isDone = isAnswered = true
    })
    if (isDone) await load()
  }

  return {
    ...{ search, hits, listed, person, report, documents, erased, busy, isAsking, canReport },
    ...{ isChosen, find, toggle, show, download, ask, erase },
  }
}
