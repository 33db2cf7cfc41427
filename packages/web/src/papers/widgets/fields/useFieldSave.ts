import { undoBy } from '@/design/feedback/undoBy'
import { restoreUnfinished } from '@/offline/useUnfinished'
import { useFoldersStore } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import {
  formatFieldValue,
  isCaseColumn,
  type FieldInput,
  type FolderColumn,
} from '@/stores/folders/folderColumns'
import { audienceOfNewProject } from '../folders/mayBeSeenThere'

/** Saves the value of a folder field, tells that it worked and offers to take it back. */
export function useFieldSave() {
  const folders = useFoldersStore()
  const toast = useToast()
  void restoreUnfinished() // the cells show what was typed and never saved

  async function save(documentId: string, column: FolderColumn, value: FieldInput, seen: FieldInput) {
    const answer = await folders.saveField(documentId, column, value, { seen })
    const { previous, wasSeen, saved } = answer
    const formerId = isCaseColumn(column) ? answer.formerFolderId : null
    const replaced = wasSeen ? '' : ` Inzwischen stand hier „${formatFieldValue(column.type, previous)}“.`
    const audience = await audienceOfNewProject(documentId, formerId)
    async function undo() {
      await folders.saveField(documentId, column, previous, { taken: saved })
      // By itself, it comes back at most into the project's own folder; a bill of a closed one stays where others see it.
      if (formerId) await folders.moveDocuments(formerId, [documentId])
      toast.info('Zurückgenommen.')
    }
    toast.success(`${column.label} gespeichert.${replaced}${audience}`, undoBy(undo))
  }

  return { save }
}
