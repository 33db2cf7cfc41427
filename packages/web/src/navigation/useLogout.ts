import { useRouter } from 'vue-router'
import { forgetTab } from '@/platform/localText'
import { useAuthStore } from '@/stores/auth'
import { confirmEndOfSession, confirmWaiting } from '@/stores/confirm'

/** Ends the session and leads to the sign-in screen. */
export function useLogout() {
  const router = useRouter()
  const auth = useAuthStore()

  return async () => {
    if (!(await confirmEndOfSession()) || !(await confirmWaiting('logout'))) return
    forgetTab()
    await auth.logout()
    if (auth.isAuthenticated) return // someone has signed in again meanwhile
    await router.replace({ name: 'login' })
  }
}
