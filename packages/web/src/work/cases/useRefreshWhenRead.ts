import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { watch, type Ref } from 'vue'
import { useDocumentsStore } from '@/stores/documents'
import { useReadingWatch } from '@/stores/documents/useReadingWatch'

/** Refreshes when one of the listed documents has been read: its amount, deadlines and tasks are known then. */
export function useRefreshWhenRead(
  listed: Readonly<Ref<readonly DocumentSummary[]>>,
  refresh: () => Promise<unknown>,
) {
  const documents = useDocumentsStore()
  const followed = useReadingWatch(listed)

  watch(
    () =>
      followed.value.filter((id) => (documents.details[id]?.status ?? 'processing') !== 'processing').length,
    (read) => read > 0 && refresh(),
  )
}
