import { defineStore } from 'pinia'
import { onSessionEnd } from '@/api/session'
import { useDocumentsStore } from '../documents'
import { useBulkWrites } from './bulkWrites'
import { useFilingCards } from './filingCards'
import { useFolderWrites } from './folderWrites'
import { useTableState } from './tables'
import { useTreeState } from './tree'
import { useUploadList } from './uploads'
import { useZoneState } from './zones'

export { BULK_MAX, type FormerPlaces, type MoveDocumentsResult, type PaidChange } from './bulkWrites'
export { DEFAULT_TABLE_QUERY, type FolderTableQuery, type FolderTableState } from './tables'
export type { UploadItem, UploadTarget } from './uploads'

/** The archive's folders and what lies in them: tree, tables, filing cards, zones and the uploads into them. */
export const useFoldersStore = defineStore('folders', () => {
  const documents = useDocumentsStore()
  const tree = useTreeState()
  const tables = useTableState()
  const zones = useZoneState(tree)

  /** After documents have changed their place or state: the tree's counts load at once, lists at the next look. */
  function reloadAll() {
    tables.invalidateTables()
    documents.invalidateLists()
    return tree.loadTree({ force: true })
  }

  function keepRows(areKept: boolean) {
    tables.keepRows(areKept)
    documents.keepRows(areKept) // they show as a table, too
  }

  const cards = useFilingCards(tables, reloadAll)
  const uploads = useUploadList(zones, reloadAll)

  function reset() {
    tree.resetTree()
    tables.resetTables()
    zones.resetZones()
    uploads.resetUploads()
    cards.docAblage.value = {}
  }
  onSessionEnd(reset)

  return {
    ...tree,
    ...tables,
    ...zones,
    ...cards,
    ...uploads,
    ...useFolderWrites(tree, tables, reloadAll),
    ...useBulkWrites(tree, tables, cards, reloadAll),
    keepRows,
    reloadAll,
    reset,
  }
})
