import { ref } from 'vue'
import { undoBy } from '@/design/feedback/undoBy'
import { useFoldersStore, type FormerPlaces } from '@/stores/folders'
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

  /** Says who sees it there now, beside the way back. */
  async function tellMoved(text: string, previous: FormerPlaces, folderId: string) {
    const canUndo = Object.keys(previous).length > 0
    const undo = () =>
      folders.undoMove(previous, folderId).then(([stayed]) => stayed && toast.error(stayed.reason))
    toast.success(text + (await newAudienceText(previous, folderId)), canUndo ? undoBy(undo) : undefined)
  }

  const move = (documentId: string, folder: { id: string; name: string }) =>
    run('move', async () => {
      const { previous, overtaken } = await folders.moveDocuments(folder.id, [documentId])
      await tellMoved(movedText(1, folder.name, overtaken), previous, folder.id)
    })

  const refile = (documentId: string) =>
    run('refile', async () => {
      // A colleague may have moved it since it is shown here.
      const former = (await folders.loadDocAblage(documentId, { force: true })).folder?.id
      const { folder } = await folders.organize(documentId)
      const previous = former && former !== folder?.id ? { [documentId]: former } : {}
      if (folder) await tellMoved(`Neu einsortiert: ${folder.name}.`, previous, folder.id)
      else toast.success('Neu einsortiert.')
    })

  return { busy, move, refile, tellMoved }
}
