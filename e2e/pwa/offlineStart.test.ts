/*
 * Loads the app once with a server, then takes server and network away and walks through its
 * routes to see that each has something to show. The addresses come from the app's own router,
 * which an init script exposes on `window`, so a new route joins the walk by itself. At the end
 * the clock moves on a day, and yesterday's data must be labelled as such.
 */
import type { Page } from '@playwright/test'
import type { Router } from 'vue-router'
import { expect, test } from '../testing/fixtures'

declare global {
  interface Window {
    appRouter: Router
  }
}

test.use({ serviceWorkers: 'allow' })

test('after one visit the app starts without network: no screen stays blank, and no old day passes for today', async ({
  page,
  context,
  server,
  signIn,
}) => {
  test.slow() // it opens every screen
  // An init script runs again on every page load, so the router is still within reach after the
  // reload.
  await page.addInitScript(() => {
    Object.defineProperty(window, 'appRouter', {
      // A getter, because the app isn't mounted yet when the script runs; the lookup happens at
      // each access.
      get: () =>
        document.querySelector<
          Element & { __vue_app__?: { config: { globalProperties: { $router: Router } } } }
        >('#app')?.__vue_app__?.config.globalProperties.$router,
    })
  })
  await signIn('owner', '/heute')
  const firstTask = page.getByRole('region', { name: 'Jetzt dran' }).getByRole('listitem').first()
  const seen = await firstTask.innerText()
  await expect(page.getByRole('region', { name: 'Termine heute' })).toBeVisible()
  // Until a worker controls the page, a reload without network would only bring the browser's
  // error page.
  await page.waitForFunction(() => navigator.serviceWorker.controller)

  await server.stop()
  await context.setOffline(true)
  await page.reload()
  await expect(firstTask).toHaveText(seen, { useInnerText: true })

  // Collects the failing addresses instead of stopping at the first, so that one run names them
  // all.
  const blank: string[] = []
  for (const address of await addressesOn(page)) {
    await page.evaluate((path) => window.appRouter.push(path), address)
    const isFilled = await page.waitForFunction(saysSomething).catch(() => false)
    if (!isFilled) blank.push(address)
  }
  expect(blank).toEqual([])

  // The clock has to be set before the page loads, or the app would start with the real day.
  await page.clock.install({ time: Date.now() + 24 * 3_600_000 })
  await page.goto('/heute')
  await expect(page.getByText(/^Zuletzt gespeicherter Stand von gestern/)).toBeVisible()
  await expect(page.getByRole('region', { name: 'Termine heute' })).toBeHidden()
})

/** Every screen and every settings page, each once; a record that the device doesn't know for those that need one. */
const addressesOn = (page: Page) =>
  page.evaluate(() =>
    window.appRouter
      .getRoutes()
      .filter(({ components }) => components)
      .flatMap(({ path }) => {
        // A parameter with fixed choices becomes one address per choice: `/x/:tab(a|b)` gives
        // `/x/a` and `/x/b`. Without a match, `choice` is undefined and the path stays as it is.
        const [choice, values = ''] = /:\w+\(([\w|-]+)\)/.exec(path) ?? []
        return choice ? values.split('|').map((value) => path.replace(choice, value)) : path
      })
      .map((path) => path.replace(/:\w+\??/, 'unbekannt')),
  )

/** Runs in the page: nothing loads any more, and there is more to read than the screen's title. */
function saysSomething() {
  // The function is sent to the page as text, so it can use nothing that is declared outside it.
  const busy = '.e-skeleton, .e-spinner, .e-loader, .e-icon--spin, [aria-busy=true]'
  const screen = document.querySelector<HTMLElement>('.settings__page, main') ?? document.body
  if ([...document.querySelectorAll(busy)].some((element) => element.checkVisibility())) return false
  const titles = [...screen.querySelectorAll<HTMLElement>('.e-top, .settings__head')]
  const length = (element: HTMLElement) => element.innerText.replace(/\s/g, '').length
  // Titles lie inside the screen's text and are subtracted: 18 characters with a title of 8 leave
  // 10, which is still too few; 19 pass.
  return length(screen) - titles.reduce((sum, title) => sum + length(title), 0) > 10
}
