/*
 * Puts a table of a folder's documents into the text and brings the tables already there up to
 * date. Both ways fetch the rows first and then check the rights of the folders behind them,
 * before anything reaches the text; if a folder isn't open to the whole company, the user is asked
 * or the table is held back. The picker only opens and closes through `pickOpen`, and the chosen
 * folder comes back through `pickFolder`.
 */
import type { Editor } from '@tiptap/core'
import type { FolderTablePage } from '@vandrel/shared/wire/folders'
import { ref, toValue, type MaybeRefOrGetter } from 'vue'
import { errorMessage } from '@/api/errors'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { useConfirm } from '@/stores/confirm'
import { toastError, useToast } from '@/stores/toasts'
import { useFoldersStore } from '@/stores/folders'
import {
  fetchFolderTable,
  hasLiveFolderTables,
  insertLiveFolderTable,
  refreshLiveFolderTables,
  type LiveRefresh,
} from './schema/liveTable'

/** What the folder picker says when it is opened for a live table. */
export const LIVE_TABLE_PICKER = {
  title: 'Live-Tabelle aus welchem Ordner?',
  description: 'Die Tabelle zeigt die Dokumente mit ihren Feldern und holt beim Öffnen den neuesten Stand.',
}

function refreshedText({ updated, failed }: LiveRefresh): string {
  const done = updated === 1 ? 'Live-Tabelle aktualisiert.' : `${updated} Live-Tabellen aktualisiert.`
  return failed > 0 ? `${done} ${failed} Ordner gibt es nicht mehr.` : done
}

/**
 * Whoever may open the letter reads its tables, too, also where the papers are closed to them. Nobody is asked without a
 * `confirmLabel`: then such papers stay out.
 */
async function mayBeShown(tables: FolderTablePage[], confirmLabel?: string): Promise<boolean> {
  // Rows may lie in other folders than the listed one. The set asks for each folder's rights once,
  // and rows without a folder add nothing.
  const folderIds = new Set(
    tables.flatMap(({ folder, items }) => [folder.id, ...items.flatMap((row) => row.folderId ?? [])]),
  )
  // One failed request rejects the whole check, so unknown rights never pass as open.
  const rights = await Promise.all([...folderIds].map((id) => folderRightsApi.folder(id)))
  const closed = rights.filter(({ effective }) => effective !== 'company')
  // With nothing closed the answer is yes without a question; with closed folders and no label it
  // is no.
  if (closed.length === 0 || !confirmLabel) return closed.length === 0
  const names = new Set(closed.map(({ from }) => (from ? `„${from.name}“` : 'alle Ordner darin')))
  return useConfirm().confirm({
    title: 'Diese Tabelle liest jeder mit',
    text: `Nicht alle dürfen ${[...names].join(', ')} sehen. Wer diesen Text öffnen kann, sieht die Tabelle trotzdem.`,
    confirmLabel,
  })
}

/** Inserts and refreshes the tables that list a folder of the archive. */
export function useLiveTables(
  editor: MaybeRefOrGetter<Editor | null | undefined>,
  editable: MaybeRefOrGetter<boolean>,
) {
  const folders = useFoldersStore()
  const toast = useToast()
  const pickOpen = ref(false)

  function openPicker() {
    void folders.loadTree()
    pickOpen.value = true
  }

  async function pickFolder(folderId: string | null) {
    pickOpen.value = false
    // Held in a constant, so that the table goes into the editor it was picked for even if another
    // is given during the requests.
    const current = toValue(editor)
    if (!folderId || !current) return
    try {
      // The insertion gets this same table through its loader, so what was checked is what is
      // inserted.
      const table = await fetchFolderTable(folderId)
      if (await mayBeShown([table], 'Trotzdem einfügen'))
        await insertLiveFolderTable(current, folderId, async () => table)
    } catch (error) {
      toastError(error)
    }
  }

  // Silent means no question and no message: tables with closed folders are then not approved.
  async function refresh(silent: boolean) {
    const current = toValue(editor)
    if (!current || !toValue(editable)) return
    const outcome = await refreshLiveFolderTables(current, fetchFolderTable, !silent, (tables) =>
      mayBeShown(tables, silent ? undefined : 'Trotzdem aktualisieren'),
    )
    // The editor may have been destroyed during the requests.
    if (silent || current.isDestroyed) return
    if (outcome.trouble) toast.error(errorMessage(outcome.trouble))
    else if (hasLiveFolderTables(current))
      toast[outcome.updated > 0 ? 'success' : 'info'](refreshedText(outcome))
    else toast.info('In diesem Dokument gibt es keine Live-Tabelle.')
  }

  return { folders, pickOpen, openPicker, pickFolder, refresh }
}
