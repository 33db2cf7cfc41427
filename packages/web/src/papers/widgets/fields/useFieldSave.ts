import { useFoldersStore } from '@/stores/folders'
import { toastError, useToast } from '@/stores/toasts'
import { formatFieldValue, type FieldInput, type FolderColumn } from '@/stores/folders/folderColumns'

/** Saves the value of a folder field, tells how it went and offers to take it back. */
export function useFieldSave() {
  const folders = useFoldersStore()
  const toast = useToast()

  async function save(documentId: string, column: FolderColumn, value: FieldInput): Promise<void> {
    try {
      const { previous, seen, saved } = await folders.saveField(documentId, column, value)
      const undo = () =>
        folders
          .saveField(documentId, column, previous, saved)
          .then(() => toast.info('Zurückgenommen.'), toastError)
      const replaced = seen ? '' : ` Inzwischen stand hier „${formatFieldValue(column.type, previous)}“.`
      toast.success(`${column.label} gespeichert.${replaced}`, {
        action: { label: 'Rückgängig', onClick: undo },
      })
    } catch (error) {
      toastError(error)
      throw error
    }
  }

  return { save }
}
