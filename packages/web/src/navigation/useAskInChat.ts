import { useRouter } from 'vue-router'
import { useChatStore } from '@/stores/chat'

/** Asks Pendro from another screen, and shows the answer. */
export function useAskInChat() {
  const router = useRouter()
  const chat = useChatStore()

  return async (question: string, label: string) => {
    // First the chat: at this address it begins anew, and would leave a question that was asked before.
    if (chat.busy || (await router.push('/'))) return
    await chat.ask(question, { label })
  }
}
