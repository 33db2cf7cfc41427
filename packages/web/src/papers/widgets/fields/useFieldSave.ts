import { useFoldersStore } from '@/stores/folders'
import { toastError, useToast } from '@/stores/toasts'
import type { FieldInput, FolderColumn } from '@/stores/folders/folderColumns'

/** Saves the value of a folder field, tells how it went and offers to take it back. */
export function useFieldSave() {
  const folders = useFoldersStore()
  const toast = useToast()

  async function save(documentId: string, column: FolderColumn, value: FieldInput): Promise<void> {
    try {
      const { previous, saved } = await folders.saveField(documentId, column, value)
      const undo = () =>
        folders
          .saveField(documentId, column, previous, saved)
          .then(() => toast.info('Zurückgenommen.'), toastError)
      toast.success(`${column.label} gespeichert.`, { action: { label: 'Rückgängig', onClick: undo } })
    } catch (error) {
      toastError(error)
      throw error
    }
  }

  return { save }
}
