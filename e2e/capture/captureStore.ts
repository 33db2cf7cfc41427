import type { Page } from '@playwright/test'

interface CaptureStore {
  ready: boolean
  items: { clientId: string; status: string }[]
  capture(file: File, fields?: object): Promise<{ kind: string; clientId: string }>
  enqueue(input: { blob: File; reserve?: boolean }): Promise<string>
  uploadQueued(clientId: string): Promise<unknown>
  retry(clientId: string): Promise<void>
}

/** What the framework leaves on the element that the app is mounted on. */
interface MountElement extends Element {
  __vue_app__?: { config: { globalProperties: { $pinia: { _s: Map<string, unknown> } } } }
}

declare global {
  interface Window {
    captures: CaptureStore
  }
}

/**
 * Puts the app's store of captured files at hand as `captures`, for what no screen offers yet. To be called once for
 * a page: it holds for every load of it.
 */
export async function reachCaptures(page: Page) {
  await page.addInitScript(() => {
    Object.defineProperty(window, 'captures', {
      get() {
        const app = document.querySelector<MountElement>('#app')?.__vue_app__
        return app?.config.globalProperties.$pinia._s.get('offline')
      },
    })
  })
}
