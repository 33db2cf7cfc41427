import { apiGet, dropApiCache, isCachedList, noteMutation, pruneApiCache } from './apiCache'
import { isModelRuntimePath, modelRuntimeFile } from './modelRuntime'
import { openFromNotification, showPush } from './push'
import { scope, type FetchEvent } from './scope'
import { handleShare, SHARE_PATH } from './share'
import {
  dropOldShells,
  fillShellCache,
  isOwnFile,
  isShellPath,
  keepsShell,
  navigate,
  shellAsset,
} from './shellCache'

scope.addEventListener('install', (event) => event.waitUntil(install()))
scope.addEventListener('activate', (event) => event.waitUntil(activate()))

/** Pages of the same address that are none of the app's: its start page would hide them. They are not kept. */
const OTHER_PAGES = /^\/(__design|status|willkommen|rechtliches|outlook)(\/|$)/

/** Time for the screens on a slow line. What is large may come later, while the app can already start offline. */
const FIRST_INSTALLATION_MS = 60_000

async function install() {
  if (!scope.registration.active) {
    await fillShellCache(AbortSignal.timeout(FIRST_INSTALLATION_MS))
    return scope.skipWaiting()
  }
  // A later version waits until the user agrees to load the app anew. Half of it must not replace one that starts
  // without network: where the line has gone this fails, and the browser goes on with its next look for updates.
  if (await fillShellCache()) return
  const startPage = await fetch('/', { cache: 'no-store' })
  if (!(await isOwnFile('/', startPage))) throw new Error('The server is out of reach')
  await fillShellCache()
}

async function activate() {
  await dropOldShells()
  await pruneApiCache()
  await scope.clients.claim()
}

scope.addEventListener('message', (event) => {
  const type =
    typeof event.data === 'object' && event.data !== null && 'type' in event.data && event.data.type
  if (type === 'SKIP_WAITING') event.waitUntil(scope.skipWaiting())
  if (type === 'CLEAR_API_CACHE') event.waitUntil(dropApiCache())
  if (type === 'LISTS_OUTDATED') noteMutation()
})

scope.addEventListener('push', (event) => event.waitUntil(showPush(event.data)))
scope.addEventListener('notificationclick', (event) =>
  event.waitUntil(openFromNotification(event.notification)),
)

/** What is not answered here goes to the network untouched. */
scope.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (origin !== scope.location.origin) return

  const isApi = pathname.startsWith('/api/')
  if (request.method !== 'GET') return answerWrite(event, pathname, isApi)
  if (request.mode === 'navigate') {
    if (isApi || OTHER_PAGES.test(pathname) || !keepsShell) return
    event.respondWith(navigate(request))
    event.waitUntil(fillShellCache().catch(() => {})) // what the installation had to leave out
  } else if (isApi) {
    if (isCachedList(pathname, request)) event.respondWith(apiGet(event))
  } else if (isModelRuntimePath(pathname)) {
    event.respondWith(modelRuntimeFile(request, (work) => event.waitUntil(work)))
  } else if (keepsShell && isShellPath(pathname)) {
    event.respondWith(shellAsset(request))
  }
})

function answerWrite(event: FetchEvent, pathname: string, isApi: boolean) {
  if (event.request.method === 'POST' && pathname === SHARE_PATH)
    event.respondWith(handleShare(event.request))
  else if (isApi) noteMutation()
}
