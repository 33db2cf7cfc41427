import { readonly, ref, watch } from 'vue'
import { useChatStore } from '@/stores/chat'

const SLOW_MS = 450

/** Whether a conversation takes so long to open that the wait should be shown. */
export function useSlowOpening() {
  const chat = useChatStore()
  const isSlow = ref(false)

  watch(
    () => chat.opening,
    (isOpening, _was, onCleanup) => {
      isSlow.value = false
      if (!isOpening) return
      const timer = setTimeout(() => (isSlow.value = true), SLOW_MS)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )

  return readonly(isSlow)
}
