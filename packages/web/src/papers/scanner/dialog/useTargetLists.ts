/*
 * Keeps the state behind a picker of filing targets: which kind is open, and one on-demand load
 * each for projects, folders and zones. Opening a kind through toggle starts its load when needed,
 * and openList derives what to show from the open kind and the refs of its load. Each call of
 * useTargetLists makes its own state.
 */
import type { Folder } from '@vandrel/shared/wire/folders'
import { computed, ref } from 'vue'
import { explainFailure } from '@/api/errors'
import { chatApi } from '@/api/tables/chatApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { toldApart } from '@/platform/toldApart'
import { activeProjects } from '@/stores/activeProjects'
import { TARGET_KINDS, type FilingKind } from '../captureTarget'

export interface TargetEntry {
  /** The id of the project, folder or zone. */
  value: string
  /**
   * The bare name; a project's label can add its number, as in "Umbau · 12".
   */
  name: string
  label: string
  icon?: string
}

export type TargetLists = ReturnType<typeof useTargetLists>

const TEXTS = {
  project: { loadingText: 'Lade Projekte …', emptyText: 'Keine aktiven Projekte.' },
  folder: { loadingText: 'Lade Ordner …', emptyText: 'Noch keine Ordner.' },
  dropzone: { loadingText: 'Lade Ablagezonen …', emptyText: 'Noch keine Ablagezonen.' },
}

/**
 * An empty icon falls back to the kind's own just as null does, hence || and not ??.
 */
const entryWithIcon =
  (kind: FilingKind) =>
  ({ id, name, icon }: { id: string; name: string; icon: string | null }): TargetEntry => ({
    value: id,
    name,
    label: name,
    icon: icon || TARGET_KINDS[kind].icon,
  })

/**
 * Parents are looked up among the folders given, so smart folders must be dropped only afterwards:
 * one of them can still name its child's parent.
 */
const foldersToldApart = (folders: readonly Folder[]) =>
  toldApart(folders, ({ parentId }) => folders.find(({ id }) => id === parentId)?.name)

/** The projects, folders and zones that pages can go to. Each list is loaded when it is first opened. */
export function useTargetLists() {
  const onDemand = (load: (signal: AbortSignal) => Promise<TargetEntry[]>) =>
    useAsyncLoad(load, { immediate: false })

  const lists = {
    project: onDemand(async (signal) =>
      (await activeProjects(signal)).map(({ id, name, number }) => ({
        value: id,
        name,
        label: number ? `${name} · ${number}` : name,
      })),
    ),
    folder: onDemand(async (signal) =>
      foldersToldApart(await chatApi.folders(signal))
        .filter(({ kind }) => kind !== 'smart')
        .map(entryWithIcon('folder')),
    ),
    dropzone: onDemand(async (signal) => (await chatApi.dropzones(signal)).map(entryWithIcon('dropzone'))),
  }
  // One ref for all kinds: opening one closes the other.
  const openKind = ref<FilingKind | null>(null)

  /** A list that could not be loaded is asked for again at its next opening. */
  const openList = computed(() => {
    const kind = openKind.value
    if (!kind) return null
    const { data, loading, error } = lists[kind]
    const { loadingText, emptyText } = TEXTS[kind]
    return {
      kind,
      entries: data.value ?? [],
      isLoading: loading.value,
      loadingText,
      emptyText: error.value ? explainFailure(error.value) : emptyText,
    }
  })

  function toggle(kind: FilingKind) {
    openKind.value = openKind.value === kind ? null : kind
    const { data, loading, reload } = lists[kind]
    // After a closing toggle openKind is null, so nothing loads. An empty array is truthy, so a
    // list that came back empty is not asked for again.
    if (openKind.value && !data.value && !loading.value) void reload()
  }

  return { openList, toggle, close: () => (openKind.value = null) }
}
