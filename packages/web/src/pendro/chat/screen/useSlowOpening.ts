import { useLasting } from '@/design/states/useLasting'
import { useChatStore } from '@/stores/chat'

const SLOW_MS = 450

/** Whether a conversation takes so long to open that the wait should be shown. */
export function useSlowOpening() {
  const chat = useChatStore()
  return useLasting(() => chat.opening, SLOW_MS)
}
