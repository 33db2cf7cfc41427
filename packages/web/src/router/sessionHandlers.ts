import type { Router } from 'vue-router'
import { setSetupRequiredHandler, setUnauthorizedHandler } from '@/api/client'
import { useAuthStore } from '@/stores/auth'
import { SETUP_PATH } from './router'
import { keepTypedText } from './typedText'

/** Leads the user on when the server refuses their session, or wants the setup completed first. */
export function installSessionHandlers(router: Router) {
  const auth = useAuthStore()
  const noteTypedText = keepTypedText()

  setUnauthorizedHandler(async () => {
    if (!auth.isAuthenticated) return
    noteTypedText()
    const leftBy = auth.user?.id
    await auth.logout({ isRefused: true })
    if (auth.isAuthenticated) return // someone has signed in again meanwhile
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
