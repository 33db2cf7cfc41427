import { watch } from 'vue'
import { useRouter } from 'vue-router'
import { watchSession } from '@/api/session'
import { useToast } from '@/stores/toasts'
import { notePath } from '../notePages'
import { droppedNoteOps, noteQueueFor } from './noteSync'

const LEAD = 'Eine Änderung konnte nicht gespeichert werden:'

/** Tells of changes that the queue has given up, also of those from before this screen was opened. */
export function useDroppedNotice(userId: () => string) {
  const router = useRouter()
  const toast = useToast()

  async function tell() {
    const isSameSession = watchSession()
    const drops = await noteQueueFor(userId()).takeUntoldDrops()
    if (!isSameSession()) return

    const rescued = new Map(drops.flatMap(({ rescuedNoteId: id, message }) => (id ? [[id, message]] : [])))
    const others = new Set(drops.flatMap(({ rescuedNoteId: id, message }) => (id ? [] : [message])))
    if (others.size > 0) toast.error(`${LEAD} ${[...others].join(' ')}`)
    for (const [noteId, message] of rescued) {
      const path = notePath(noteId)
      const isShown = router.currentRoute.value.path === path
      // It stays until it is pressed: for a page that is in no list, it is the only way to the copy.
      const wayThere = { duration: 0, action: { label: 'Ansehen', onClick: () => void router.push(path) } }
      toast.error(
        `${LEAD} ${message} Dein Text liegt als Rettungskopie auf dem Gerät.`,
        isShown ? undefined : wayThere,
      )
    }
  }

  watch(droppedNoteOps, tell, { immediate: true })
}
