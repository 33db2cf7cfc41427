import { useRouter } from 'vue-router'
import { forgetTab } from '@/platform/localText'
import { useAuthStore } from '@/stores/auth'
import { confirm, confirmEndOfSession } from '@/stores/confirm'

type Waiting = () => Promise<string | null | undefined>

let tellWaiting: Waiting | undefined

/** Hands in what names, in a line, all that only this device has. */
export const handInWaiting = (tell: Waiting) => (tellWaiting = tell)

/** Nobody else can send what waits here: on a shared device it may lie for days. */
async function confirmWaiting(): Promise<boolean> {
  const waiting = await tellWaiting?.()
  if (!waiting) return true
  return confirm({
    title: 'Noch nicht alles übertragen',
    text: `${waiting}. Das bleibt auf diesem Gerät und geht erst raus, wenn Du Dich hier wieder anmeldest.`,
    confirmLabel: 'Trotzdem abmelden',
    cancelLabel: 'Angemeldet bleiben',
  })
}

/** Ends the session and leads to the sign-in screen. */
export function useLogout() {
  const router = useRouter()
  const auth = useAuthStore()

  return async () => {
    if (!(await confirmEndOfSession()) || !(await confirmWaiting())) return
    forgetTab()
    await auth.logout()
    if (auth.isAuthenticated) return // someone has signed in again meanwhile
    await router.replace({ name: 'login' })
  }
}
