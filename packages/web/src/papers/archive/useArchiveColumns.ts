/*
 * Works out which columns the archive's table shows and turns the user's actions on them into
 * changes. Sorting and filters go to the address through `patchQuery` and come back as `sortState`
 * and `colFilters`, so they are not held here. The choice of columns is saved per folder, and
 * `columns` is derived from it and the folder's fields. Changes to the fields themselves go to the
 * folders store through `changeField`.
 */
import type { ColumnFilter, FolderField, FolderFieldInput } from '@vandrel/shared/wire/folders'
import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { useAuthStore } from '@/stores/auth'
import { projectChoices, useCasesStore } from '@/stores/cases'
import { serializeColumnFilters } from '@/stores/documents/columnFilters'
import {
  allColumns as columnsOf,
  loadColumnChoice,
  resolveColumns,
  saveColumnChoice,
  type ColumnChoice,
  type FolderColumn,
} from '@/stores/folders/folderColumns'
import { DEFAULT_TABLE_QUERY, useFoldersStore } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import { attempt } from '@/design/states/useAction'
import { notingReplaced } from '@/design/states/useUnfinishedChanges'
import { attemptWhile } from './whileBusy'
import type { ArchiveRoute, SortState } from './useArchiveRoute'

const COLUMN_FILTERS_MAX = 12
/** Words are first sorted from A; dates and figures from the newest and largest. */
const WORD_TYPES: readonly string[] = ['text', 'select', 'person', 'link']

interface ColumnSources extends Pick<ArchiveRoute, 'folderId' | 'sortState' | 'colFilters' | 'patchQuery'> {
  isFolderMode: Readonly<Ref<boolean>>
  tableColumns: Readonly<Ref<FolderField[] | undefined>>
  hasNode: Readonly<Ref<boolean>>
  loadContent: (force?: boolean) => Promise<void>
}

/** The table's columns: which of them show, how they sort and filter, and the folder's own fields behind them. */
export function useArchiveColumns(sources: ColumnSources) {
  const { folderId, isFolderMode, tableColumns, hasNode, sortState, colFilters, patchQuery, loadContent } =
    sources
  const auth = useAuthStore()
  const cases = useCasesStore()
  const folders = useFoldersStore()
  const toast = useToast()

  // Null outside a folder, an empty list in a folder without fields. The loaded table's columns
  // come first, then what the store knows of the folder.
  const fields = computed(() =>
    isFolderMode.value && folderId.value
      ? (tableColumns.value ?? folders.folders[folderId.value]?.fields ?? [])
      : null,
  )
  const allColumns = computed(() => columnsOf(fields.value ?? [], auth.canWrite))
  // Takes either kind of key, because the address and `onSort` carry a sort key, which may differ
  // from the column's own.
  const columnFor = (key: string) =>
    allColumns.value.find((column) => column.sortKey === key || column.key === key)

  const choiceKey = computed(() => folderId.value ?? 'all')
  const choice = shallowRef(loadColumnChoice(choiceKey.value))
  // Runs at once, so that no code sees the new folder with the old one's choice, or saves that
  // choice under the new key.
  watch(choiceKey, (key) => (choice.value = loadColumnChoice(key)), { flush: 'sync' })

  const columns = computed(() =>
    resolveColumns(allColumns.value, choice.value?.keys ?? null, fields.value, choice.value?.fields ?? []),
  )
  const columnKeys = computed(() => columns.value.map(({ key }) => key))

  function keepChoice(chosen: ColumnChoice | null) {
    choice.value = chosen
    saveColumnChoice(choiceKey.value, chosen)
  }
  // The fields known at this moment are saved too. Without them, a field added later could not be
  // told from one that the user has hidden.
  const setColumns = (keys: string[]) =>
    keepChoice({ keys, fields: fields.value?.map(({ key }) => key) ?? [] })
  const resetColumns = () => keepChoice(null)

  function onSort(key: string) {
    const startsAscending = key === '@title' || WORD_TYPES.includes(columnFor(key)?.type ?? '')
    const isAscending = key === sortState.value.key ? sortState.value.dir === 'desc' : startsAscending
    const isDefault = key === DEFAULT_TABLE_QUERY.sort && !isAscending
    return patchQuery({ sort: isDefault ? null : key, dir: isAscending ? 'asc' : null })
  }

  const colMenu = ref(false)
  const colMenuCol = shallowRef<FolderColumn | null>(null)
  const colMenuAnchor = shallowRef<HTMLElement | null>(null)

  function openColumnMenu(column: FolderColumn, anchor: HTMLElement | null = null) {
    colMenuCol.value = column
    colMenuAnchor.value = anchor
    colMenu.value = true
  }
  const sortColumn = (dir: SortState['dir']) =>
    patchQuery({ sort: colMenuCol.value?.sortKey, dir: dir === 'asc' ? dir : null })
  const hideColumn = () => setColumns(columnKeys.value.filter((key) => key !== colMenuCol.value?.key))

  const setColumnFilters = (filters: ColumnFilter[]) => patchQuery({ tf: serializeColumnFilters(filters) })
  // Replaces the filter with the same key and `op`, so `eq` and `neq` on one field can stand side
  // by side. The new one goes last: with 12 others held it is the one cut off, while a replacement
  // makes 11 + 1 and fits.
  function addColumnFilter(filter: ColumnFilter) {
    const others = colFilters.value.filter(({ key, op }) => key !== filter.key || op !== filter.op)
    return setColumnFilters([...others, filter].slice(0, COLUMN_FILTERS_MAX))
  }
  // `toSpliced` returns a copy, so the filters read from the route are not changed in place.
  const removeColumnFilter = (position: number) => setColumnFilters(colFilters.value.toSpliced(position, 1))

  const columnsOpen = ref(false)
  const columnsFocusNew = ref(false)
  const fieldBusy = ref(false)

  function openColumns(focusNew = false) {
    columnsFocusNew.value = focusNew
    columnsOpen.value = true
  }

  // The folder is read once at the start, so a change goes to the folder where it was begun, even
  // if the user moves on. Without a folder nothing happens.
  async function changeField(change: (folderId: string) => Promise<void>, busy?: Ref<boolean>) {
    const id = folderId.value
    if (id) await (busy ? attemptWhile(busy, () => change(id)) : attempt(() => change(id)))
  }

  // `clear` runs only after the field has been stored, so a failed request leaves the user's input
  // standing. Without a choice of columns none is saved here. The forced load at the end fetches
  // the table with the new field.
  const addField = (request: FolderFieldInput, clear: () => void) =>
    changeField(async (id) => {
      const field = await folders.addField(id, request)
      clear()
      // In a folder that the user has left meanwhile, the field shows at the next visit as one added later.
      if (choice.value && folderId.value === id) setColumns([...new Set([...columnKeys.value, field.key])])
      toast.success(`Feld „${field.label}“ angelegt – ich fülle es, wo ich kann.`)
      await loadContent(true)
    }, fieldBusy)

  /** `field` is as it was when its new name was begun. */
  const renameField = (field: FolderField, label: string) =>
    changeField(async (id) => {
      // Loaded by force, as the store may still hold the name from before a colleague's change.
      const { fields: stored } = await folders.loadFolder(id, { force: true })
      const now = stored.find((one) => one.id === field.id) ?? field
      // Has to be compared before the update overwrites the stored name. It is told after the
      // success message, and only if the update went through.
      const tellReplaced = notingReplaced()(field, { label }, now)
      await folders.updateField(id, field.id, { label })
      toast.success('Umbenannt.')
      tellReplaced()
    })

  const removeField = (field: FolderField) =>
    changeField(async (id) => {
      await folders.removeField(id, field.id)
      toast.success(`Feld „${field.label}“ entfernt. Die Werte bleiben am Dokument.`)
    })

  return {
    fields,
    allColumns,
    columns,
    columnKeys,
    columnFor,
    setColumns,
    resetColumns,
    projectNames: computed(() => projectChoices(cases.active).map(({ label }) => label)),
    canEditFields: computed(() => isFolderMode.value && auth.canWrite && hasNode.value),
    onSort,
    colMenu,
    colMenuCol,
    colMenuAnchor,
    openColumnMenu,
    sortColumn,
    hideColumn,
    addColumnFilter,
    removeColumnFilter,
    columnsOpen,
    columnsFocusNew,
    fieldBusy,
    openColumns,
    addField,
    renameField,
    removeField,
  }
}
