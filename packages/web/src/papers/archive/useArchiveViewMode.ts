/*
 * Decides which of four views shows the archive's results and stores a choice where it belongs.
 * The timeline and the table each have a flag of their own on the device, while tiles or list come
 * from the profile. Reading asks them in that order, and writing updates them to match.
 */
import { computed, ref, toValue, type MaybeRefOrGetter } from 'vue'
import { readLocalText, writeLocalText } from '@/platform/localText'
import { loadTableViewPref, saveTableViewPref } from '@/stores/folders/folderColumns'
import { useProfileStore } from '@/stores/account/profile'

const TIMELINE_KEY = 'zandro.ablage.timeline'

export const ARCHIVE_VIEW_MODES = [
  { value: 'table', label: 'Tabelle', icon: 'table-list' },
  { value: 'grid', label: 'Kacheln', icon: 'table-cells-large' },
  { value: 'list', label: 'Liste', icon: 'list-ul' },
  { value: 'timeline', label: 'Zeitstrahl', icon: 'clock-rotate-left' },
] as const

export type ArchiveViewMode = (typeof ARCHIVE_VIEW_MODES)[number]['value']

/** The view of the results, which the device remembers. Who never chose sees the table wherever `suitsTable` holds. */
export function useArchiveViewMode(suitsTable: MaybeRefOrGetter<boolean>) {
  const profile = useProfileStore()
  void profile.init()

  const isTimeline = ref(readLocalText(TIMELINE_KEY) === '1')
  // Without a stored choice this is nullish and suitsTable decides. A stored false is a choice
  // too: it leads to the profile's view even where a table would suit.
  const isTable = ref(loadTableViewPref())

  return computed({
    get(): ArchiveViewMode {
      if (isTimeline.value) return 'timeline'
      return (isTable.value ?? toValue(suitsTable)) ? 'table' : profile.view
    },
    set(view) {
      isTimeline.value = view === 'timeline'
      writeLocalText(TIMELINE_KEY, isTimeline.value ? '1' : null)
      if (view === 'timeline') return

      isTable.value = view === 'table'
      saveTableViewPref(isTable.value)
      if (view !== 'table' && view !== profile.view) void profile.set('view', view)
    },
  })
}
