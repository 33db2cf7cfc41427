import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { computed, watch, type Ref } from 'vue'
import { useDocumentsStore } from '.'

/** Each is a poll of its own; the others get their turn as these are done. */
const FOLLOWED_AT_ONCE = 4

/** Follows the listed documents that are being read, so that none goes on saying so. Gives the ids of those. */
export function useReadingWatch(listed: Readonly<Ref<readonly DocumentSummary[]>>) {
  const documents = useDocumentsStore()
  const followed = computed(() =>
    listed.value
      .filter(({ status }) => status === 'processing')
      .slice(0, FOLLOWED_AT_ONCE)
      .map(({ id }) => id),
  )

  watch(
    () => followed.value.join(),
    (_followed, _former, onCleanup) => {
      for (const id of followed.value) onCleanup(documents.watchProcessing(id))
    },
    { immediate: true },
  )
  return followed
}
