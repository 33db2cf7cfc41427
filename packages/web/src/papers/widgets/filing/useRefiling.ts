import { ref } from 'vue'
import { undoBy } from '@/design/feedback/undoBy'
import { useFoldersStore } from '@/stores/folders'
import { toastError, useToast } from '@/stores/toasts'
import { newAudienceText } from '../folders/mayBeSeenThere'
import { movedText } from './filingWords'

/** The two ways to give a document another folder: by hand, or by letting the assistant choose again. */
export function useRefiling() {
  const folders = useFoldersStore()
  const toast = useToast()
  const busy = ref<'move' | 'refile' | null>(null)

  async function run(action: 'move' | 'refile', work: () => Promise<void>) {
    if (busy.value) return
    busy.value = action
    await work().catch(toastError)
    busy.value = null
  }

  const move = (documentId: string, folder: { id: string; name: string }) =>
    run('move', async () => {
      const { previous, overtaken } = await folders.moveDocuments(folder.id, [documentId])
      const canUndo = Object.keys(previous ?? {}).length > 0
      const undo = () =>
        folders.undoMove(previous, folder.id).then(([stayed]) => stayed && toast.error(stayed.reason))
      toast.success(
        movedText(1, folder.name, overtaken) + (await newAudienceText(previous, folder.id)),
        canUndo ? undoBy(undo) : undefined,
      )
    })

  const refile = (documentId: string) =>
    run('refile', async () => {
      const { folder } = await folders.organize(documentId)
      toast.success(folder ? `Neu einsortiert: ${folder.name}.` : 'Neu einsortiert.')
    })

  return { busy, move, refile }
}
