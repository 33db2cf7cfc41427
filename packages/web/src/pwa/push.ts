import { watch } from 'vue'
import { isDesktopApp, isNative } from '@/platform/environment'
import { isLoadFailure, reportUnless } from '@/platform/failures'
import { safeHref } from '@/platform/links'
import { router } from '@/router/router'
import { addBeforeLogout, type useAuthStore } from '@/stores/auth'

type Auth = ReturnType<typeof useAuthStore>

const openPath = (path: string) => void router.push(path)

/** The service worker sends a tapped notification here when it can't open the page itself. */
function followTaps() {
  navigator.serviceWorker?.addEventListener('message', ({ data }: MessageEvent) => {
    const path = data?.type === 'PUSH_OPEN' && safeHref(data.url)
    if (path) openPath(path)
  })
}

async function wireWebPush(auth: Auth) {
  // The sign-in stays light: the first who signs in brings the code.
  if (!auth.token)
    await new Promise<void>((signedIn) =>
      watch(
        () => auth.token,
        () => signedIn(),
        { once: true },
      ),
    )
  const { forgetPushSubscriptionOnServer, syncPushSubscription } = await import('./webPush')
  addBeforeLogout(forgetPushSubscriptionOnServer)
  watch(
    () => auth.token,
    (token) => token && void syncPushSubscription(),
    { immediate: true },
  )
}

async function wirePhonePush(auth: Auth) {
  const { forgetNativeTokenOnServer, initNativePush, registerNativePush } = await import('./phonePush')
  await initNativePush(openPath)
  addBeforeLogout(forgetNativeTokenOnServer)
  watch(
    () => auth.user?.id,
    (userId) => userId && void registerNativePush(),
    { immediate: true },
  )
}

async function wireDesktopNotifications() {
  const { initDesktopNotifications } = await import('@/platform/desktopNotifications')
  await initDesktopNotifications(openPath)
}

/**
 * Lets notifications reach this device, whatever it is, for as long as somebody is signed in. Each way loads only
 * where it applies; one that can't be loaded leaves the app without notifications until the next start.
 */
export async function wirePushNotifications(auth: Auth): Promise<void> {
  followTaps()
  try {
    if (isNative) await wirePhonePush(auth)
    else if (isDesktopApp) await wireDesktopNotifications()
    else await wireWebPush(auth)
  } catch (error) {
    reportUnless(error, isLoadFailure)
  }
}
