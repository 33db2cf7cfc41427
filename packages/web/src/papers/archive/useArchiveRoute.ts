/*
 * Keeps the archive's place in the address, so that the query is the one source for folder,
 * search, filters, sort and open document. Computed values read and check the query, and each
 * write goes back through the router, from where the values follow. Only the search field holds
 * text of its own, which reaches the address after a rest in typing. Filter and selection changes
 * replace the history entry, while moving to a folder or searching everywhere pushes a new one.
 */
import { isUuid } from '@vandrel/shared'
import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { onBeforeRouteLeave, useRoute, useRouter, type LocationQueryRaw } from 'vue-router'
import { debounce } from '@/platform/debounce'
import {
  filtersKey,
  filtersToQuery,
  hasActiveFilters,
  parseFilters,
  type ArchiveFilters,
} from '@/stores/documents/archiveFilters'
import { parseColumnFilters } from '@/stores/documents/columnFilters'
import { DEFAULT_TABLE_QUERY } from '@/stores/folders'

const TYPING_REST_MS = 250
const SORT_KEY_MAX = 60
/** What outlasts a change of the filters. */
const KEPT_KEYS = ['folder', 'sort', 'dir', 'tf', 'sel']

export interface SortState {
  key: string
  dir: 'asc' | 'desc'
}

export type ArchiveRoute = ReturnType<typeof useArchiveRoute>

/** The archive's place as it stands in the address: folder, search, filters, sort and the open document. */
export function useArchiveRoute(isDesktop: Readonly<Ref<boolean>>) {
  const route = useRoute()
  const router = useRouter()

  // A key may be missing, single or repeated in the query: flattening makes one case of it, the
  // first value wins, and an empty one counts as missing.
  const valueOf = (key: string) => [route.query[key]].flat()[0] || undefined
  const replace = (query: LocationQueryRaw) => router.replace({ name: 'ablage', query })

  const filters = computed(() => parseFilters(route.query))
  const colFilters = computed(() => parseColumnFilters(route.query.tf))
  const folderId = computed(() => {
    const id = valueOf('folder')
    return id && isUuid(id) ? id : null
  })
  const sortState = computed((): SortState => {
    const key = valueOf('sort')
    return {
      key: key && key.length <= SORT_KEY_MAX ? key : DEFAULT_TABLE_QUERY.sort,
      dir: valueOf('dir') === 'asc' ? 'asc' : 'desc',
    }
  })
  // On a phone this reads null even with sel in the address, so the panel stays shut but the
  // choice survives until the screen is wide again.
  const selectedId = computed({
    get() {
      const { sel } = route.query
      return isDesktop.value && typeof sel === 'string' && sel ? sel : null
    },
    set: (id: string | null) => void patchQuery({ sel: id }),
  })

  const withValues = (query: LocationQueryRaw) =>
    Object.fromEntries(Object.entries(query).filter(([, value]) => value != null && value !== ''))

  // Starts from the kept keys alone, so a filter that is no longer wanted vanishes without being
  // named. The filters are spread last.
  function setFilters(wanted: ArchiveFilters) {
    const kept = Object.fromEntries(KEPT_KEYS.map((key) => [key, valueOf(key)]))
    return replace({ ...withValues(kept), ...filtersToQuery(wanted) })
  }

  /** A key without a value is removed. */
  function patchQuery(changes: Record<string, string | null | undefined>) {
    return replace(withValues({ ...route.query, ...changes }))
  }

  // What stands in the field, spaces included. It may run ahead of the address until the rest in
  // typing is over.
  const typed = ref(filters.value.q)
  const searchAfterRest = debounce(() => {
    const q = typed.value.trim()
    // The filters are read when the timer fires, not when the key was pressed, so a filter changed
    // in between is kept. An unchanged word, or one with only spaces added, causes no navigation.
    if (q !== filters.value.q) void setFilters({ ...filters.value, q })
  }, TYPING_REST_MS)
  // Already when the user sets out: written while the next screen loads, the search would call them back.
  onBeforeRouteLeave(searchAfterRest.cancel)
  onScopeDispose(searchAfterRest.cancel)

  const qInput = computed({
    get: () => typed.value,
    set(text: string) {
      typed.value = text
      searchAfterRest()
    },
  })
  watch(
    () => filters.value.q,
    (q) => {
      // Follows a search that changed from elsewhere, such as by the back button. Comparing the
      // trimmed text keeps " rechnung " in the field when its own search arrives as "rechnung".
      if (q !== typed.value.trim()) typed.value = q
    },
  )

  // Also stops the waiting search, which would otherwise still fire after the navigation that
  // follows.
  function emptyField() {
    typed.value = ''
    searchAfterRest.cancel()
  }

  function clearSearch() {
    emptyField()
    return setFilters({ ...filters.value, q: '' })
  }

  function resetAll() {
    emptyField()
    return replace(withValues({ folder: folderId.value }))
  }

  /** The only step that the back button takes back. */
  function goToFolder(id: string | null) {
    emptyField()
    return router.push({ name: 'ablage', query: withValues({ folder: id }) })
  }

  /** Leaves the folder, but not the search. The back button leads into it again. */
  const searchAll = () => router.push({ name: 'ablage', query: filtersToQuery(filters.value) })

  return {
    filters,
    listKey: computed(() => filtersKey(filters.value)),
    anyFilter: computed(() => hasActiveFilters(filters.value)),
    filterModel: computed({ get: () => filters.value, set: (wanted) => void setFilters(wanted) }),
    folderId,
    colFilters,
    sortState,
    qInput,
    selectedId,
    setFilters,
    patchQuery,
    clearSearch,
    resetAll,
    goToFolder,
    searchAll,
  }
}
