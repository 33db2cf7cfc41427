import { createPinia } from 'pinia'
import { createApp, defineAsyncComponent, watch } from 'vue'
import App from './App.vue'
import { setSetupRequiredHandler, setUnauthorizedHandler } from './api/client'
import { iconPlugin } from './design/icons/iconPlugin'
import { vPress } from './design/press'
import { handInForMentions } from './mentions/handedIn'
import { wirePushNotifications } from './pwa/push'
import { registerServiceWorker } from './pwa/registration'
import { router, SETUP_PATH } from './router/router'
import { useAppearanceStore } from './stores/appearance'
import { useAuthStore } from './stores/auth'
import { useOfflineStore } from './stores/offline'
import { useSettingsStore } from './stores/settings'
import { useShellStore } from './stores/shell'
import { enableThumbnails } from './stores/thumbnails'

/**
 * Starts the client, once for a page. The order counts: the look first, then the server's address, then the
 * session, then the first screen; all that needs the server begins when something can be seen.
 */
export async function startApp() {
  const app = createApp(App).use(iconPlugin).directive('press', vPress).use(createPinia())

  const appearance = useAppearanceStore()
  appearance.init()
  const settings = useSettingsStore()
  const auth = useAuthStore()
  const offline = useOfflineStore()
  const shell = useShellStore()

  await settings.init()
  await auth.init()

  enableThumbnails(() => auth.isAuthenticated && auth.canWrite)
  handInForMentions({ docThumb: defineAsyncComponent(() => import('./papers/widgets/DocThumb.vue')) })
  setUnauthorizedHandler(async () => {
    if (!auth.isAuthenticated) return
    await auth.logout()
    if (auth.isAuthenticated) return // someone has signed in again meanwhile
    shell.reset()
    const { name, meta, fullPath } = router.currentRoute.value
    // On a public page the visitor stays where they are: it works without a session.
    if (name === 'login' || meta.public) return
    await router.replace({ name: 'login', query: fullPath === '/' ? {} : { redirect: fullPath } })
  })
  setSetupRequiredHandler(async () => {
    if (!auth.isAuthenticated) return
    auth.markSetupRequired()
    if (router.currentRoute.value.path !== SETUP_PATH) await router.replace(SETUP_PATH)
  })

  app.use(router)
  await router.isReady()
  app.mount('#app')

  void auth.refreshMe()
  watch(
    () => auth.token,
    (token) => token && void appearance.syncFromServer(),
    { immediate: true },
  )
  void settings.refreshHealth()
  void offline.init()
  registerServiceWorker()
  void wirePushNotifications(auth)
}
