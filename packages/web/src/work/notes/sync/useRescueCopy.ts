import { watch } from 'vue'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { discardRescueCopy, droppedNoteOps, readRescueCopy } from './noteSync'

/** The rescue copy of a page, as long as there is one. */
export function useRescueCopy(userId: string, noteId: () => string) {
  const { data: copy, reload, abort } = useAsyncLoad(() => readRescueCopy(userId, noteId()), { key: noteId })
  watch(droppedNoteOps, reload)

  function discard() {
    abort()
    copy.value = null
    return discardRescueCopy(userId, noteId())
  }
  return { copy, discard }
}
