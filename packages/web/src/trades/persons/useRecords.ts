import type { RecordKind } from '@vandrel/shared'
import { computed, ref, watch, type Ref } from 'vue'
import { isPackNotSetUp } from '@/api/errors'
import { recordsApi } from '@/api/tables/recordsApi'
import { useNow } from '@/design/dates/useNow'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import type { RecordsTab } from './recordTabs'

const DUE_WITHIN = 60 // days
const LATER = { immediate: false }

/** The list of records with its filters, and what the open tab shows beside it. */
export function useRecords(tab: Readonly<Ref<RecordsTab>>) {
  const search = ref('')
  const kind = ref<RecordKind | ''>('')
  const isPackMissing = ref(false)

  const list = useAsyncLoad(
    (signal) => recordsApi.list({ kind: kind.value || undefined, q: search.value.trim() }, signal),
    LATER,
  )
  const due = useAsyncLoad(async (signal) => (await recordsApi.expiring(DUE_WITHIN, signal)).items, LATER)
  /** With the groups of all children: those of the list are narrowed by its search. */
  const rounds = useAsyncLoad(async (signal) => {
    const [{ items }, groups] = await Promise.all([
      recordsApi.rounds(signal),
      recordsApi.groups('kind', signal),
    ])
    return { items, groups }
  }, LATER)
  const families = useAsyncLoad(async (signal) => (await recordsApi.families(signal)).items, LATER)
  const binder = useAsyncLoad((signal) => recordsApi.checklist(signal), LATER)
  const deletable = useAsyncLoad(async (signal) => (await recordsApi.dueForDeletion(signal)).items, LATER)

  const shown = computed(() => {
    const pages = { akten: list, faellig: due, ruecklauf: rounds, geld: families, ordner: binder }
    return { ...pages, loeschen: deletable }[tab.value]
  })
  const reloadTab = async () => {
    if (shown.value !== list && !isPackMissing.value) await shown.value.reload()
  }

  async function reload() {
    await list.reload()
    isPackMissing.value ||= isPackNotSetUp(list.error.value)
    await reloadTab()
  }

  watch([search, kind, useNow().today], reload)
  watch(tab, reloadTab)
  void reload()

  return {
    ...{ search, kind, isPackMissing, list, due, rounds, families, binder, deletable, reload, reloadTab },
    kinds: computed(() => list.data.value?.kinds ?? []),
    /** Why the list or the open tab can't be shown, or is older than it should be. */
    failure: computed(() => list.error.value ?? shown.value.error.value),
    /** The open tab has nothing to show yet. */
    isLoading: computed(() => shown.value.loading.value && !shown.value.data.value),
  }
}
