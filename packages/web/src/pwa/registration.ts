import { isDesktopApp, isNative } from '@/platform/environment'
import { onAppResume } from '@/platform/network'
import { hasTypedText } from '@/router/typedText'
import { confirmLeaving } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { API_CACHE } from './apiCacheName'

interface ServiceWorkerEnvironment {
  prod: boolean
  native: boolean
  desktop: boolean
  protocol: string
  hostname: string
  hasSw: boolean
}

export const serviceWorkerEnvironment = (): ServiceWorkerEnvironment => ({
  prod: import.meta.env.PROD,
  native: isNative,
  desktop: isDesktopApp,
  protocol: globalThis.location?.protocol ?? '',
  hostname: globalThis.location?.hostname ?? '',
  hasSw: typeof navigator !== 'undefined' && 'serviceWorker' in navigator,
})

export function serviceWorkerAllowed(environment = serviceWorkerEnvironment()): boolean {
  const { prod, native, desktop, protocol, hostname, hasSw } = environment
  if (!prod || native || desktop || !hasSw) return false
  return protocol === 'https:' || hostname === 'localhost' || hostname === '127.0.0.1'
}

let registered = false

export function registerServiceWorker(environment = serviceWorkerEnvironment()) {
  if (registered || !serviceWorkerAllowed(environment)) return
  registered = true
  navigator.serviceWorker.register('/sw.js', { updateViaCache: 'none' }).then(
    (registration) => {
      if (!registration) return // what blocks service workers may answer with nothing
      watchServiceWorkerUpdates(registration, navigator.serviceWorker)
      onAppResume(() => void registration.update().catch(() => {}))
    },
    () => {}, // the app works without it
  )
}

type Registration = Pick<ServiceWorkerRegistration, 'waiting' | 'installing' | 'addEventListener'>
type Container = Pick<ServiceWorkerContainer, 'controller' | 'addEventListener'>

/** Whoever guards unsaved work on this page has the browser ask before it goes. */
const isGuarded = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }))

/** The user wants the new version in this tab, whatever is open in it. */
let isWanted = false

/**
 * Tells the user of a new version, and loads the page anew when that has taken over. Where it was accepted in another
 * tab and something unsent is open in this one, the offer stays.
 */
export function watchServiceWorkerUpdates(
  registration: Registration,
  container: Container,
  prompt: (worker: ServiceWorker) => void = offerUpdate,
) {
  let offered = false
  let reloading = false
  let hadController = container.controller !== null

  function offer(worker: ServiceWorker | null) {
    if (offered || !worker || !container.controller) return // a first installation changes nothing for the user
    offered = true
    prompt(worker)
  }

  function watchInstalling() {
    const worker = registration.installing
    worker?.addEventListener('statechange', () => {
      if (worker.state === 'installed') offer(registration.waiting ?? worker)
    })
  }

  offer(registration.waiting)
  watchInstalling() // the browser may have found an update before the app had started
  registration.addEventListener('updatefound', watchInstalling)

  container.addEventListener('controllerchange', () => {
    const isUpdate = hadController && !reloading
    hadController = true
    if (!isUpdate) return
    if (!isWanted && container.controller && (hasTypedText() || isGuarded()))
      return prompt(container.controller)
    reloading = true
    window.location.reload()
  })
}

let offer = 0

function offerUpdate(worker: ServiceWorker) {
  const toast = useToast()
  toast.dismiss(offer)
  offer = toast.show({
    text: 'Vandrel: Neue Version verfügbar', // beside an offer, it would be taken for the offer’s
    duration: 0,
    action: { label: 'Neu laden', onClick: () => void takeUpdate(worker) },
  })
}

async function takeUpdate(worker: ServiceWorker) {
  if (hasTypedText() && !isGuarded() && !(await confirmLeaving())) return offerUpdate(worker)
  isWanted = true
  if (worker.state === 'installed') worker.postMessage({ type: 'SKIP_WAITING' })
  else window.location.reload() // another tab has let it take over
}

/** Forgets the lists that the service worker keeps. */
export async function clearApiCacheNow(): Promise<void> {
  try {
    await caches.delete(API_CACHE)
  } catch {
    // No cache storage, no lists.
  }
}

/** Bytes in all caches of the app, as far as they can be counted. */
export async function appCacheBytes(): Promise<number> {
  let bytes = 0
  try {
    const names = (await caches.keys()).filter((name) => name.startsWith('zandro-'))
    for (const name of names) {
      const cache = await caches.open(name)
      for (const key of await cache.keys()) bytes += await answerBytes(await cache.match(key))
    }
  } catch {
    // What is counted so far stands.
  }
  return bytes
}

async function answerBytes(answer: Response | undefined): Promise<number> {
  if (!answer) return 0
  const declared = Number(answer.headers.get('Content-Length'))
  return Number.isFinite(declared) && declared > 0 ? declared : (await answer.clone().blob()).size
}
