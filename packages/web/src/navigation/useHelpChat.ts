import { useRouter } from 'vue-router'
import { useAction } from '@/design/states/useAction'

/** Begins a conversation with the profile that explains the app. */
export function useHelpChat() {
  const router = useRouter()
  return useAction(async () => {
    const { useChatStore } = await import('@/stores/chat') // the frame starts without it
    await useChatStore().openHelp()
    await router.push('/')
  })
}
