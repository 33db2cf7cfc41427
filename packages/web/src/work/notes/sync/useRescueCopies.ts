import { watch } from 'vue'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import type { RescueCopy } from './noteOps'
import { droppedNoteOps, noteQueueFor, pendingNoteOps } from './noteSync'

/** The texts of a page that the server did not take. */
export function useRescueCopies(userId: string, noteId: () => string) {
  const queue = noteQueueFor(userId)
  const { data: copies, reload } = useAsyncLoad(() => queue.rescued(noteId()), { key: noteId })
  watch(droppedNoteOps, reload)
  // Another window may have sent what was written here, and been refused.
  watch(pendingNoteOps, (waiting) => waiting === 0 && reload())

  async function discard({ body }: RescueCopy) {
    await queue.discardRescued(noteId(), body)
    await reload()
  }
  return { copies, discard }
}
