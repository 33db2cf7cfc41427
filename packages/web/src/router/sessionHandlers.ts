import { watch } from 'vue'
import type { Router } from 'vue-router'
import { setSetupRequiredHandler, setUnauthorizedHandler } from '@/api/client'
import { addBeforeLogout, useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { SETUP_PATH } from './router'
import { keepTypedText } from './typedText'

/**
 * Leads the user on when the server refuses their session, or wants the setup completed first. `leftBehind` tells what
 * has not reached the server: just handed in, it would pass for done at the sign-in.
 */
export function installSessionHandlers(router: Router, leftBehind: () => Promise<string | null | undefined>) {
  const auth = useAuthStore()
  const noteTypedText = keepTypedText()

  let isLeaving = false
  setUnauthorizedHandler(async () => {
    if (!auth.isAuthenticated || isLeaving) return
    isLeaving = true
    noteTypedText()
    const leftBy = auth.user?.id
    let left: string | null | undefined
    const forget = addBeforeLogout(async () => (left = await leftBehind()))
    await auth.logout({ isRefused: true }).finally(() => (isLeaving = false))
    forget()
    if (auth.isAuthenticated) return // someone has signed in again meanwhile
    if (left) {
      const told = useToast().info(`Du bist abgemeldet. ${left}`, { duration: 0 })
      // Signing in in another tab is enough for this one.
      watch(
        () => auth.isAuthenticated,
        () => useToast().dismiss(told),
        { once: true },
      )
    }
    const { name, meta, fullPath } = router.currentRoute.value
    // On a public page the visitor stays where they are: it works without a session.
    if (name === 'login' || meta.public) return
    const query = fullPath === '/' ? {} : { redirect: fullPath }
    await router.replace({ name: 'login', query, state: { leftBy } })
  })

  let isLeading = false
  setSetupRequiredHandler(async () => {
    if (!auth.isAuthenticated) return
    auth.markSetupRequired()
    // Leaving a screen may save it, which is refused, too: setting out anew each time would never arrive.
    if (isLeading || router.currentRoute.value.path === SETUP_PATH) return
    isLeading = true
    await router.replace(SETUP_PATH).finally(() => (isLeading = false))
  })
}
