import { readonly, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'

/**
 * An address for the blob, released when the blob changes and when the component ends. It is for images and players;
 * a file from outside reaches a window of its own only through `openBlob`.
 */
export function useObjectUrl(source: MaybeRefOrGetter<Blob | null | undefined>) {
  const url = ref<string | null>(null)
  watch(
    () => toValue(source),
    (blob, _former, onCleanup) => {
      const made = (url.value = blob ? URL.createObjectURL(blob) : null)
      if (made) onCleanup(() => URL.revokeObjectURL(made))
    },
    { immediate: true, flush: 'sync' },
  )
  return readonly(url)
}
