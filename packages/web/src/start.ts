import { createPinia } from 'pinia'
import { createApp, defineAsyncComponent, watch } from 'vue'
import App from './App.vue'
import { keepDoubleClicksTogether } from './design/doubleClicks'
import { iconPlugin } from './design/icons/iconPlugin'
import { vPress } from './design/press'
import { handInForMentions } from './mentions/handedIn'
import { onFlushOccasion } from './offline/outbox'
import { ignoring, isLoadFailure } from './platform/failures'
import { wirePushNotifications } from './pwa/push'
import { registerServiceWorker } from './pwa/registration'
import { router } from './router/router'
import { installSessionHandlers } from './router/sessionHandlers'
import { installErrorHandler } from './shell/errorHandler'
import { useAppearanceStore } from './stores/device/appearance'
import { useAuthStore } from './stores/auth'
import { useOfflineStore } from './stores/offline'
import { useSettingsStore } from './stores/settings'
import { enableThumbnails } from './stores/documents/thumbnails'
import { useToast } from './stores/toasts'

/**
 * Starts the client, once for a page. The order counts: the look first, then the server's address, then the
 * session, then the first screen; all that needs the server begins when something can be seen.
 */
export async function startApp() {
  const app = createApp(App).use(iconPlugin).directive('press', vPress).use(createPinia())
  installErrorHandler(app)
  keepDoubleClicksTogether()

  const appearance = useAppearanceStore()
  appearance.init()
  const settings = useSettingsStore()
  const auth = useAuthStore()
  const offline = useOfflineStore()

  await settings.init()
  await auth.init()

  enableThumbnails(() => auth.isAuthenticated && auth.canWrite)
  handInForMentions({ docThumb: defineAsyncComponent(() => import('./papers/widgets/rows/DocThumb.vue')) })
  installSessionHandlers(router)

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
  onFlushOccasion(sendWaitingNotes)
  onFlushOccasion(sendWaitingMessages)
  onFlushOccasion(sendWaitingSites)
  if (auth.isAuthenticated) void sendWaitingForms()
  else watch(() => auth.isAuthenticated, sendWaitingForms, { once: true }) // the sign-in stays light
  registerServiceWorker()
  void wirePushNotifications(auth)
}

/** What was written without network goes out even if the notes are never opened again. */
async function sendWaitingNotes() {
  const sync = await import('./work/notes/sync/noteSync').catch(ignoring(isLoadFailure))
  await sync?.flushNoteQueueAnew()
}

/** Messages to the team that were written without network go out even if the messenger is never opened again. */
async function sendWaitingMessages() {
  const waiting = await import('./work/team/store/waitingMessages').catch(ignoring(isLoadFailure))
  await waiting?.sendWaitingMessages()
}

/** So do the diary days and defects of building sites. */
async function sendWaitingSites() {
  const sites = await import('./trades/construction/flushSites').catch(ignoring(isLoadFailure))
  await sites?.flushSitesUnasked()
}

/** Forms that were filled in without network go out whatever screen is open. */
async function sendWaitingForms() {
  const modules = await Promise.all([
    import('./automation/forms/outbox/formOutboxSync'),
    import('./stores/automation/forms'),
  ]).catch(ignoring(isLoadFailure))
  if (!modules) return
  const [{ formSentText, startFormOutboxSync }, formsStoreModule] = modules
  const [auth, offline, forms] = [useAuthStore(), useOfflineStore(), formsStoreModule.useFormsStore()]
  startFormOutboxSync({
    online: () => offline.online && auth.isAuthenticated,
    send: ({ id, formId, data, caseId }) => forms.submit(formId, data, { caseId, clientId: id }),
    onSent: (count) => useToast().success(formSentText(count)),
  })
}
