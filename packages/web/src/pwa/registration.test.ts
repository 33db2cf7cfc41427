/*
 * Tests where a service worker may run, how a page reacts to a new version, and how the caches are
 * counted and cleared. `page` wires `watchServiceWorkerUpdates` to plain event targets, and its
 * `install` and `takeOver` play the browser's part. Offers and reloads are only recorded, so that
 * a test can count them.
 */
import { afterEach, expect, it, vi } from 'vitest'
import {
  appCacheBytes,
  clearApiCacheNow,
  serviceWorkerAllowed,
  watchServiceWorkerUpdates,
} from './registration'
import { fakeCaches } from '@/testing/fakeCaches'

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/**
 * Everything here speaks for a worker, so a row that expects false shows that its one change is
 * enough to forbid it.
 */
const site = {
  prod: true,
  native: false,
  desktop: false,
  protocol: 'https:',
  hostname: 'app.test',
  hasSw: true,
}

it.each([
  ['a site', {}, true],
  ['this machine', { protocol: 'http:', hostname: '127.0.0.1' }, true],
  ['plain http', { protocol: 'http:' }, false],
  ['development', { prod: false }, false],
  ['the phone shell', { native: true }, false],
  ['the desktop app', { desktop: true }, false],
  ['a browser without workers', { hasSw: false }, false],
])('knows whether a worker may run: %s', (_case, change, expected) => {
  expect(serviceWorkerAllowed({ ...site, ...change })).toBe(expected)
})

const newWorker = () => Object.assign(new EventTarget(), { state: 'installing' })

/**
 * A null `controller` stands for a page that no worker serves yet.
 */
function page(
  controller: object | null,
  waiting: object | null = null,
  installing: EventTarget | null = null,
) {
  const container = Object.assign(new EventTarget(), { controller })
  const registration = Object.assign(new EventTarget(), { waiting, installing })
  const prompt = vi.fn()
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {})
  watchServiceWorkerUpdates(
    registration as unknown as ServiceWorkerRegistration,
    container as unknown as ServiceWorkerContainer,
    prompt,
  )
  return {
    prompt,
    reload,
    install() {
      const worker = newWorker()
      registration.installing = worker
      registration.dispatchEvent(new Event('updatefound'))
      finishInstalling(worker)
    },
    takeOver() {
      // Set before the event, because the handler reads `controller` to find the worker it may
      // have to offer.
      container.controller = {}
      container.dispatchEvent(new Event('controllerchange'))
    },
  }
}

function finishInstalling(worker: ReturnType<typeof newWorker>) {
  worker.state = 'installed'
  worker.dispatchEvent(new Event('statechange'))
}

it('offers a new version that the browser found before the app had started', () => {
  const worker = newWorker()
  const { prompt } = page({}, null, worker)
  finishInstalling(worker)
  expect(prompt).toHaveBeenCalledExactlyOnceWith(worker)
})

it('says nothing about a first installation', () => {
  const { install, takeOver, prompt, reload } = page(null)
  install()
  // The first takeover only notes that there is a controller now; the next one counts as an update
  // and reloads.
  takeOver()
  expect([prompt, reload].flatMap((call) => call.mock.calls)).toEqual([])
  takeOver()
  expect(reload).toHaveBeenCalledTimes(1)
})

it('offers a new version once and loads the page anew once', () => {
  // The waiting worker is offered at once, so both installations are stopped by `offered`, and the
  // second takeover by `reloading`.
  const { install, takeOver, prompt, reload } = page({}, {})
  install()
  install()
  expect(prompt).toHaveBeenCalledTimes(1)
  takeOver()
  takeOver()
  expect(reload).toHaveBeenCalledTimes(1)
})

it('leaves a page in which something is typed when another tab has taken the new version', () => {
  const { takeOver, prompt, reload } = page({})
  const field = document.body.appendChild(document.createElement('textarea'))
  field.value = 'Kannst Du morgen'
  field.dispatchEvent(new Event('input', { bubbles: true }))
  takeOver()
  // An offer leaves `reloading` false, so the takeover after the field is gone can still reload.
  expect([prompt.mock.calls.length, reload.mock.calls.length]).toEqual([1, 0])
  field.remove()
  takeOver()
  expect(reload).toHaveBeenCalledTimes(1)
})

it('counts and clears what the worker keeps', async () => {
  vi.stubGlobal('caches', fakeCaches())
  const fill = async (name: string, path: string, answer: Response) =>
    (await caches.open(name)).put(path, answer)
  await fill('zandro-api-v1', '/a', new Response('12345'))
  await fill('zandro-shell-1', '/b', new Response('1', { headers: { 'Content-Length': '1000' } }))
  await fill('of-somebody-else', '/c', new Response('12345'))
  // `/a` declares no length and is measured at 5 bytes; `/b` counts with the 1000 of its header,
  // though its body is one byte. The third cache lacks the `zandro-` prefix.
  expect(await appCacheBytes()).toBe(1005)
  await clearApiCacheNow()
  expect(await appCacheBytes()).toBe(1000)
  // Without cache storage both functions catch the error, and the count stays at 0.
  vi.stubGlobal('caches', undefined)
  await clearApiCacheNow()
  expect(await appCacheBytes()).toBe(0)
})
