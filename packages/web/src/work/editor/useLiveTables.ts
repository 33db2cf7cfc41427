import type { Editor } from '@tiptap/core'
import { ref, toValue, type MaybeRefOrGetter } from 'vue'
import { errorMessage } from '@/api/errors'
import { toastError, useToast } from '@/stores/toasts'
import { useFoldersStore } from '@/stores/folders'
import {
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
    const current = toValue(editor)
    if (!folderId || !current) return
    try {
      await insertLiveFolderTable(current, folderId)
    } catch (error) {
      toastError(error)
    }
  }

  async function refresh(silent: boolean) {
    const current = toValue(editor)
    if (!current || !toValue(editable)) return
    const outcome = await refreshLiveFolderTables(current)
    if (silent || current.isDestroyed) return
    if (outcome.trouble) toast.error(errorMessage(outcome.trouble))
    else if (hasLiveFolderTables(current)) toast.success(refreshedText(outcome))
    else toast.info('In diesem Dokument gibt es keine Live-Tabelle.')
  }

  return { folders, pickOpen, openPicker, pickFolder, refresh }
}
