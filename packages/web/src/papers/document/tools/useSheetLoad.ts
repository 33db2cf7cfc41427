import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { watch, type Ref } from 'vue'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'

/**
 * Loads what a tool's sheet needs: afresh at each opening, and again when the file changes beneath it,
 * since page numbers of the former file would hit other pages.
 */
export function useSheetLoad<T>(
  open: Ref<boolean>,
  doc: () => Pick<DocumentDetail, 'id' | 'sha256'>,
  loader: (signal: AbortSignal) => Promise<T>,
) {
  const load = useAsyncLoad(loader, { immediate: false, keepStale: false, looksAgain: false })
  watch([open, () => doc().id, () => doc().sha256], () => (open.value ? load.reload() : load.abort()), {
    immediate: true,
  })
  return load
}
