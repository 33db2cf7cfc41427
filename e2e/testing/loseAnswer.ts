import type { Page } from '@playwright/test'

/** The next such call to the address reaches the server, and its answer gets lost. Tells how many were sent. */
export async function loseAnswer(page: Page, address: string | RegExp, method = 'POST') {
  let sent = 0
  await page.route(address, async (route) => {
    if (route.request().method() !== method) return route.fallback()
    sent += 1
    if (sent > 1) return route.continue()
    await route.fetch()
    await route.abort()
  })
  return () => sent
}
