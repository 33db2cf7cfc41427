import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { watch, type Ref } from 'vue'
import { useDocumentsStore } from '@/stores/documents'
import { useFoldersStore } from '@/stores/folders'

/** Each is a poll of its own; the others get their turn as these are done. */
const FOLLOWED_AT_ONCE = 4

/** Follows the listed documents that are being read, so that none goes on saying so when it is done. */
export function useReadingWatch(items: Readonly<Ref<readonly DocumentSummary[]>>) {
  const documents = useDocumentsStore()
  const folders = useFoldersStore()

  const followedIds = () =>
    items.value
      .filter(({ status }) => status === 'processing')
      .slice(0, FOLLOWED_AT_ONCE)
      .map(({ id }) => id)

  watch(
    () => followedIds().join(),
    (followed, former, onCleanup) => {
      for (const id of followedIds()) onCleanup(documents.watchProcessing(id))
      if (former && !followed) void folders.reloadAll() // they have been put into their folders
    },
    { immediate: true },
  )
}
