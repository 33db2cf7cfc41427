import { createPinia } from 'pinia'
import { createApp, defineAsyncComponent, watch } from 'vue'
import App from './App.vue'
import { keepDoubleClicksTogether } from './design/doubleClicks'
import { iconPlugin } from './design/icons/iconPlugin'
import { vPress } from './design/press'
import { handInForMentions } from './mentions/handedIn'
import { keepSending, onFlushOccasion } from './offline/outbox'
import { ignoring, isLoadFailure } from './platform/failures'
import { writeLocalText } from './platform/localText'
import { wirePushNotifications } from './pwa/push'
import { registerServiceWorker } from './pwa/registration'
import { router } from './router/router'
import { installSessionHandlers } from './router/sessionHandlers'
import { installErrorHandler } from './shell/errorHandler'
import { useAppearanceStore } from './stores/device/appearance'
import { useAuthStore } from './stores/auth'
import { confirm, handInWaiting, type WayOut } from './stores/confirm'
import { useOfflineStore } from './stores/offline'
import { useSettingsStore } from './stores/settings'
import { enableThumbnails } from './stores/documents/thumbnails'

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
  handInWaiting(confirmWaiting)
  installSessionHandlers(router, async () => (await loadWaiting())?.leftBehind())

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
  keepSending(sendWaitingNotes)
  keepSending(sendWaitingSites)
  keepSending(sendWaitingForms)
  onFlushOccasion(sendWaitingMessages) // the messenger, once started, goes on by itself
  onFlushOccasion(fileLeftPhotos)
  onFlushOccasion(offerLeftRecordings)
  onFlushOccasion(forgetHidden)
  onFlushOccasion(tellOutdatedCopies)
  writeLocalText('vandrel.unfinishedMails', null) // where begun mails were kept before; nothing reads them
  registerServiceWorker()
  void wirePushNotifications(auth)
}

const loadWaiting = () => import('./settings/personal/account/confirmWaiting').catch(ignoring(isLoadFailure))

async function confirmWaiting(way: WayOut) {
  const account = await loadWaiting()
  if (account) return account.confirmWaiting(way)
  // On a new device, the dead line may keep back the words, too.
  return (
    useOfflineStore().pendingCount === 0 ||
    confirm({
      title: 'Hier wartet noch etwas auf Netz',
      text: 'Es bleibt auf diesem Gerät, bis Du zurückkommst.',
    })
  )
}

/** What was written without network goes out even if the notes are never opened again. */
async function sendWaitingNotes() {
  const sync = await import('./work/notes/sync/noteSync').catch(ignoring(isLoadFailure))
  return sync?.sendWaitingNotes() ?? false
}

/** So do the diary days and defects of building sites. */
async function sendWaitingSites() {
  const sites = await import('./trades/construction/flushSites').catch(ignoring(isLoadFailure))
  return sites?.flushSitesUnasked() ?? false
}

/** And the forms that were filled in. */
async function sendWaitingForms() {
  const forms = await import('./automation/forms/outbox/formOutboxSync').catch(ignoring(isLoadFailure))
  return forms?.flushFormsUnasked() ?? false
}

/** And messages to the team. */
async function sendWaitingMessages() {
  const waiting = await import('./work/team/store/waitingMessages').catch(ignoring(isLoadFailure))
  await waiting?.sendWaitingMessages()
}

/** And photos that were taken for a record, when the page was closed before they had arrived there. */
async function fileLeftPhotos() {
  const photos = await import('./stores/uploads/photosAtHand').catch(ignoring(isLoadFailure))
  await photos?.fileLeftPhotos()
}

/** And what was dictated, when the page was closed before it was written down. */
async function offerLeftRecordings() {
  const recordings = await import('./pendro/voice/leftRecordings').catch(ignoring(isLoadFailure))
  await recordings?.offerLeftRecordings()
}

/** What this user may no longer see leaves the device. */
async function forgetHidden() {
  const hidden = await import('./shell/forgetHidden').catch(ignoring(isLoadFailure))
  await hidden?.forgetHidden()
}

/** Whoever keeps a paper offline hears of its new version. */
async function tellOutdatedCopies() {
  const copies = await import('./papers/document/tellOutdatedCopies').catch(ignoring(isLoadFailure))
  await copies?.tellOutdatedCopies()
}
