import { ignoring, isLoadFailure } from '@/platform/failures'
import { useAuthStore } from '@/stores/auth'

/** Whichever screen comes first, the questions that wait on the device go out. The chat's code loads only now. */
export async function startChat() {
  const chatStore = await import('@/stores/chat').catch(ignoring(isLoadFailure))
  if (!chatStore || !useAuthStore().isAuthenticated) return
  const chat = chatStore.useChatStore()
  await Promise.all([chat.initOutbox(), chat.loadConversations(), chat.loadPendros()])
}
