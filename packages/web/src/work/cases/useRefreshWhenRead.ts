import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { watch, type Ref } from 'vue'
import { useDocumentsStore } from '@/stores/documents'

/** Each is a poll of its own; the others get their turn as these are done. */
const FOLLOWED_AT_ONCE = 4

/** Follows the listed documents that are being read: once one is, its amount, deadlines and tasks are known. */
export function useRefreshWhenRead(
  listed: Readonly<Ref<readonly DocumentSummary[]>>,
  refresh: () => Promise<unknown>,
) {
  const documents = useDocumentsStore()
  const followedIds = () =>
    listed.value
      .filter(({ status }) => status === 'processing')
      .slice(0, FOLLOWED_AT_ONCE)
      .map(({ id }) => id)

  watch(
    () => followedIds().join(),
    (_followed, _former, onCleanup) => {
      for (const id of followedIds()) onCleanup(documents.watchProcessing(id))
    },
    { immediate: true },
  )
  watch(
    () =>
      followedIds().filter((id) => (documents.details[id]?.status ?? 'processing') !== 'processing').length,
    (read) => read > 0 && refresh(),
  )
}
