import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { computed, onMounted, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { useToast } from '@/stores/toasts'
import { useBulkActions } from './useBulkActions'

interface SelectionSources {
  items: Readonly<Ref<readonly DocumentSummary[]>>
  hasMore: Readonly<Ref<boolean>>
  folderId: Readonly<Ref<string | null>>
  /** The document in the detail panel. */
  selectedId: Ref<string | null>
  busy: Ref<boolean>
  loadContent: (force?: boolean) => Promise<void>
}

/** The selected documents, and what can be done with them. Those that a filter hides stay selected. */
export function useArchiveSelection({
  items,
  hasMore,
  folderId,
  selectedId,
  busy,
  loadContent,
}: SelectionSources) {
  const selected = shallowRef<string[]>([])
  const selectMode = computed(() => selected.value.length > 0)
  const askOpen = ref(false)
  /** Where a range with shift begins. */
  let anchor: string | null = null

  const itemsById = computed(() => new Map(items.value.map((doc) => [doc.id, doc])))
  /** Those that a search hides by now are kept as they were last shown: an action is for them, too. */
  const selectedById = computed<Map<string, DocumentSummary>>((former) => {
    const found = selected.value.map((id) => [id, itemsById.value.get(id) ?? former?.get(id)] as const)
    return new Map(found.flatMap(([id, doc]) => (doc ? [[id, doc] as const] : [])))
  })
  const selectedDocs = computed(() => [...selectedById.value.values()])
  const unseen = computed(() => selected.value.filter((id) => !itemsById.value.has(id)).length)
  const isSel = (id: string) => selected.value.includes(id)

  function rangeTo(id: string) {
    const ids = [...itemsById.value.keys()]
    const ends = [anchor, id].map((end) => (end ? ids.indexOf(end) : -1))
    return anchor === id || ends.includes(-1) ? null : ids.slice(Math.min(...ends), Math.max(...ends) + 1)
  }

  function toggleSelect(id: string, withShift = false) {
    const range = withShift ? rangeTo(id) : null
    if (range) {
      selected.value = [...new Set([...selected.value, ...range])]
      return
    }
    anchor = id
    selected.value = isSel(id) ? selected.value.filter((other) => other !== id) : [...selected.value, id]
  }

  function selectAll(all = true) {
    selected.value = all ? [...itemsById.value.keys()] : []
    if (all && hasMore.value)
      useToast().info(
        `Die Liste geht weiter: Ausgewählt sind nur die ersten ${selected.value.length}. Scroll ans Ende, dann kommen die nächsten.`,
      )
  }

  function clearSelection() {
    selected.value = []
    anchor = null
  }
  watch(folderId, clearSelection)

  /** What a colleague has trashed or moved away leaves the selection with the list; a search only hides it. */
  onOvertaken(async () => {
    const before = [...itemsById.value.keys()]
    await loadContent()
    const isListed = (id: string) => itemsById.value.has(id)
    const end = hasMore.value ? before.findLastIndex(isListed) : before.length // the list may have come back shorter
    const gone = new Set(before.slice(0, Math.max(0, end)).filter((id) => !isListed(id)))
    selected.value = selected.value.filter((id) => !gone.has(id))
  })

  /** Fields and sheets have had their turn before: they stop the key or mark it as used. */
  function onKeydown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.defaultPrevented) return
    if (selectMode.value) clearSelection()
    else if (selectedId.value) selectedId.value = null
  }
  onMounted(() => window.addEventListener('keydown', onKeydown))
  onScopeDispose(() => window.removeEventListener('keydown', onKeydown))

  return {
    selected,
    selectMode,
    selectedDocs,
    unseen,
    askOpen,
    isSel,
    toggleSelect,
    selectAll,
    clearSelection,
    ...useBulkActions({ selected, selectedDocs, unseen, selectedId, clearSelection, busy, loadContent }),
  }
}
