import type { Page } from '@playwright/test'

/** What the framework leaves on the element that the app is mounted on. */
interface MountElement extends Element {
  __vue_app__?: { config: { globalProperties: { $pinia: { _s: Map<string, unknown> } } } }
}

/**
 * Puts one of the app's stores at hand under a name of the window, for what no screen offers. To be called once for a
 * page: it holds for every load of it.
 */
export async function reachStore(page: Page, name: string, storeId: string) {
  await page.addInitScript(
    ([name, storeId]) => {
      Object.defineProperty(window, name, {
        get() {
          const app = document.querySelector<MountElement>('#app')?.__vue_app__
          return app?.config.globalProperties.$pinia._s.get(storeId)
        },
      })
    },
    [name, storeId] as const,
  )
}
