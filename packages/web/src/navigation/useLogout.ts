import { useRouter } from 'vue-router'
import { useAuthStore } from '@/stores/auth'
import { useShellStore } from '@/stores/shell'

/** Ends the session and leads to the sign-in screen. */
export function useLogout() {
  const router = useRouter()
  const auth = useAuthStore()
  const shell = useShellStore()

  return async () => {
    await auth.logout()
    if (auth.isAuthenticated) return // someone has signed in again meanwhile
    shell.reset()
    await router.replace({ name: 'login' })
  }
}
