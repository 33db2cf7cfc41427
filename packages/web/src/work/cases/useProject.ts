import type { FilingZone } from '@vandrel/shared/wire/folders'
import { computed, ref, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { ablageApi } from '@/api/tables/ablageApi'
import { projectApi } from '@/api/tables/projectApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { rescueTypedText } from '@/router/typedText'
import { useAuthStore } from '@/stores/auth'
import { useCasesStore } from '@/stores/cases'
import { sortOpenDeadlines } from '@/stores/tasks/deadlineRules'
import { useFoldersStore } from '@/stores/folders'
import { useOfflineStore } from '@/stores/offline'
import { useRefreshWhenRead } from './useRefreshWhenRead'

/** All that one project's screen shows, kept up to date while it is open. */
export function useProject(caseId: () => string) {
  const auth = useAuthStore()
  const cases = useCasesStore()
  const folders = useFoldersStore()
  const offline = useOfflineStore()

  const detail = computed(() => cases.details[caseId()] ?? null)
  /** Known from the list before its detail arrives. */
  const record = computed(() => detail.value ?? cases.list.find(({ id }) => id === caseId()) ?? null)
  const isLoading = computed(() => !detail.value && !!cases.detailLoading[caseId()])
  const error = computed(() => (detail.value ? null : (cases.detailError[caseId()] ?? null)))

  const documents = computed(() => detail.value?.documents ?? [])
  const openDeadlines = computed(() => sortOpenDeadlines(detail.value?.deadlines ?? []))
  const doneDeadlines = computed(() => {
    const { deadlines = [], doneDeadlines: done = [] } = detail.value ?? {}
    const listed = new Set(deadlines.map(({ id }) => id))
    return [
      ...deadlines.filter(({ status }) => status !== 'open'),
      ...done.filter(({ id }) => !listed.has(id)),
    ]
  })
  const openTasks = computed(() => (detail.value?.tasks ?? []).filter(({ status }) => status === 'open'))
  const folder = computed(() => folders.projectFolder(caseId()))

  const ofProject = { immediate: false, key: caseId, looksAgain: false }
  const {
    data: loadedZones,
    error: zonesError,
    reload: loadZones,
  } = useAsyncLoad((signal) => ablageApi.dropzones.forCase(caseId(), signal), ofProject)
  const zones = computed(() => loadedZones.value ?? [])
  const defaultZone = computed(() => zones.value.find(({ folderId }) => folderId === null) ?? null)

  const {
    data: conversations,
    error: conversationsError,
    reload: loadConversations,
  } = useAsyncLoad((signal) => projectApi.conversations(caseId(), signal), ofProject)

  const refresh = () => Promise.all([cases.fetchDetail(caseId(), { force: true }), loadZones()])

  const busyZoneId = ref<string | null>(null)

  async function upload(
    files: File[],
    zone: FilingZone | null = defaultZone.value,
    source?: 'camera' | 'upload',
  ) {
    if (files.length === 0 || !auth.canWrite) return
    const id = caseId()
    busyZoneId.value = zone?.id ?? null
    const label = zone?.name ?? `Projekt ${record.value?.name ?? ''}`.trim()
    try {
      await folders.upload(files, { zone, caseId: id, label, source })
    } finally {
      if (busyZoneId.value === (zone?.id ?? null)) busyZoneId.value = null
    }
    if (id === caseId()) await refresh()
  }

  watch(caseId, () => void refresh(), { immediate: true })
  onOvertaken(refresh)
  // At once, while the fields still stand there. At the end of a session there is no error, and nothing to offer.
  watch(
    record,
    (now, before) => {
      if (!now && before?.id === caseId() && error.value)
        void rescueTypedText('Du kannst das Projekt nicht mehr öffnen.')
    },
    { flush: 'sync' },
  )
  watch(
    () => offline.uploadedTick,
    () => refresh(),
  )
  void cases.fetchList()
  void folders.loadTree()
  useRefreshWhenRead(documents, refresh)

  return {
    detail,
    record,
    isLoading,
    error,
    documents,
    openDeadlines,
    doneDeadlines,
    openTasks,
    folder,
    zones,
    areZonesLoaded: computed(() => loadedZones.value !== null),
    zonesError,
    defaultZone,
    loadZones,
    conversations,
    conversationsError,
    loadConversations,
    refresh,
    busyZoneId,
    upload,
  }
}
