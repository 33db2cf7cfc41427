import { computed, watch } from 'vue'
import {
  claimConversationAccent,
  nextConversationAccent,
  rerollNextAccent,
} from '@/design/pendro/conversationAccents'
import { useChatStore } from '@/stores/chat'

/** The face of the start screen wears the colour that the next conversation will keep. */
export function useConversationAccent() {
  const chat = useChatStore()
  nextConversationAccent()

  watch(
    () => chat.activeId !== null || chat.opening,
    (showsConversation) => {
      if (!showsConversation) rerollNextAccent()
      else if (chat.activeId && !chat.opening) claimConversationAccent(chat.activeId)
    },
  )

  return computed(nextConversationAccent)
}
