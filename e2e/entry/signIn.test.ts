/*
 * Covers the sign-in form from the first key to the first screen: wrong and impossible names, the
 * second factor, a start code, the place it leads to, and the renewal of the token. Most tests use
 * only what a user sees. The last group also reaches into the running app, because ten calls at
 * the same moment can't be made by hand.
 */
import { demoPeople, totpCode } from '@vandrel/local-server'
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { enterPassword, signInByForm } from '../testing/signInForm'

const { owner, secondFactor, newcomer } = demoPeople

test('a user signs in, stays signed in after a reload, and signs out', async ({ page }) => {
  await signInByForm(page)
  await expect(page).toHaveTitle('Pendro – Vandrel')
  await page.reload()
  const profile = page.getByRole('button', { name: owner.name })
  await expect(profile).toBeVisible()

  await profile.click()
  await page.getByRole('menuitem', { name: 'Abmelden' }).click()
  await expect(page).toHaveURL('/login')
  // Looks for the keys and not their values, so an entry left behind empty would be found, too.
  const left = await page.evaluate(() =>
    ['zandro.token', 'zandro.session'].filter((key) => key in localStorage),
  )
  expect(left).toEqual([])

  await page.goto('/heute')
  await expect(page).toHaveURL('/login?redirect=/heute')
})

test('on a slow line, the form stays busy until the first screen has come', async ({ page }) => {
  await page.goto('/login')
  // The form's own files have to be there before the route below holds everything under assets
  // back. What waits then is only what the first screen needs.
  await page.waitForLoadState('networkidle')
  let deliver = () => {}
  const delivery = new Promise<void>((resolve) => (deliver = resolve))
  await page.route('**/assets/**', async (route) => {
    await delivery
    await route.continue()
  })
  const signedIn = page.waitForResponse('**/api/auth/login')
  await enterPassword(page, owner.login)
  await signedIn
  // The server has already agreed, but the screen can't come yet. The password is gone from the
  // field and the form stays locked until the files are let through.
  await expect(page.getByLabel('Passwort', { exact: true })).toHaveValue('')
  await expect(page.getByLabel('Benutzername')).toBeDisabled()
  deliver()
  await expect(page.getByRole('button', { name: owner.name })).toBeVisible()
})

test('a wrong password is said, and the name stays', async ({ page }) => {
  await page.goto('/login')
  await enterPassword(page, owner.login, 'falsch')
  await expect(page.getByRole('alert')).toHaveText('E-Mail oder Passwort stimmt nicht.')
  await expect(page.getByLabel('Benutzername')).toHaveValue(owner.login)
})

test('a name that can be none is explained without asking the server', async ({ page }) => {
  // Listens from before the first load, so that no request to sign in could slip by.
  const requests: string[] = []
  page.on('request', (request) => requests.push(request.url()))
  await page.goto('/login')
  await enterPassword(page, 'miriam kessler', 'egal')
  await expect(page.getByRole('alert')).toContainText('So sieht Dein Benutzername aus:')
  expect(requests.filter((url) => url.endsWith('/api/auth/login'))).toEqual([])
  // Moves to the end of the name and types a real key, as a change by the user is what has to take
  // the message away.
  await page.getByLabel('Benutzername').press('End')
  await page.getByLabel('Benutzername').pressSequentially('x')
  await expect(page.getByRole('alert')).toBeHidden()
})

test('the second factor is asked for, and a wrong code can be typed again', async ({ page }) => {
  await page.goto('/login')
  await enterPassword(page, secondFactor.login)
  const code = page.getByLabel('Code', { exact: true })
  await expect(code).toBeFocused()
  await code.fill('000 000')
  await code.press('Enter')
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(code).toHaveValue('')
  await expect(code).toBeFocused()

  const right = totpCode(secondFactor.totpSecret)
  // Typed in two groups as authenticator apps show it, so 123456 goes in as "123 456" and must be
  // accepted.
  await code.fill(`${right.slice(0, 3)} ${right.slice(3)}`)
  await code.press('Enter')
  await expect(page.getByRole('button', { name: secondFactor.name })).toBeVisible()
})

test('a start code leads to a password of one’s own', async ({ page }) => {
  await page.goto('/login')
  await enterPassword(page, newcomer.login, newcomer.startCode)
  await expect(page.getByText('Willkommen, Emma!')).toBeVisible()

  const first = page.getByLabel('Neues Passwort')
  const second = page.getByLabel('Noch einmal')
  await first.fill('kurz')
  await second.fill('kurz')
  await second.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('Das Passwort braucht mindestens 10 Zeichen.')
  // Long enough even without the spaces, with 12 characters where 10 are needed, so only the
  // comparison can fail. The spaces at both ends belong to the password: the second entry lacks
  // them and is refused.
  await first.fill(' Eiche, geölt ')
  await second.fill('Eiche, geölt')
  await second.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('Die beiden Passwörter sind nicht gleich.')
  await second.fill(' Eiche, geölt ')
  await second.press('Enter')
  await expect(page.getByRole('button', { name: newcomer.name })).toBeVisible()
})

test.describe('where a sign-in leads', () => {
  // Only a path within the app is followed. Browsers read two slashes at the start as another
  // host, and a backslash like a slash, so the second and the fourth also lead outside although
  // they begin like a path.
  for (const [redirect, target] of [
    ['/ablage?sort=date', '/ablage?sort=date'],
    ['//boese.example/', '/'],
    ['https://boese.example/', '/'],
    ['/\\boese.example', '/'],
  ] as const) {
    test(`from ${redirect} to ${target}`, async ({ page }) => {
      await signInByForm(page, 'member', `/login?redirect=${encodeURIComponent(redirect)}`)
      await expect(page).toHaveURL(target)
    })
  }
})

test.describe('ten calls at once refresh the token only once', () => {
  /** What the server answers to ten calls that begin together. */
  async function answersToTenCalls(page: Page) {
    const answers: string[] = []
    page.on('response', (response) =>
      answers.push(`${response.status()} ${new URL(response.url()).pathname}`),
    )
    // Gets the store from the mounted Vue app and starts all ten calls before any answer can come,
    // so they all meet the same old token.
    await page.evaluate(async () => {
      const root = document.querySelector('#app') as unknown as {
        __vue_app__: {
          config: { globalProperties: { $pinia: { _s: Map<string, { refreshMe: () => Promise<void> }> } } }
        }
      }
      const auth = root.__vue_app__.config.globalProperties.$pinia._s.get('auth')!
      await Promise.all(Array.from({ length: 10 }, () => auth.refreshMe()))
    })
    // Compares status and path together, so a refused request for the user is not counted as
    // answered.
    const count = (wanted: string) => answers.filter((answer) => answer === wanted).length
    return { refreshed: count('200 /api/auth/refresh'), answered: count('200 /api/auth/me') }
  }

  test('when it is running out', async ({ page }) => {
    await signInByForm(page)
    const expiresAt = await page.evaluate(() => {
      // The claims are the middle part of the token. They are in the URL form of Base64, which
      // atob doesn't know, so two characters are changed back; "exp" is in seconds and becomes
      // milliseconds.
      const [, claims = ''] = localStorage['zandro.token'].split('.')
      return JSON.parse(atob(claims.replace(/-/g, '+').replace(/_/g, '/'))).exp * 1000
    })
    await page.waitForTimeout(1_100) // the next token ends at least a second later

    const SIX_HOURS = 6 * 3_600_000
    // Sets the page's clock so that the token has 21,599,999 ms left, one less than six hours. It
    // is still valid, but close enough to its end to be renewed.
    await page.clock.setFixedTime(expiresAt - SIX_HOURS + 1)
    expect(await answersToTenCalls(page)).toEqual({ refreshed: 1, answered: 10 })
  })

  test('when it has expired', async ({ page }) => {
    await signInByForm(page)
    const expired = `Bearer ${await page.evaluate(() => localStorage['zandro.token'])}`
    await page.waitForTimeout(1_100) // a token of the same second would be the same
    // Refuses only the old token. Each of the ten calls may fail once, but they have to share one
    // renewal and then succeed with the new token.
    await page.route('**/api/auth/me', (route) =>
      route.request().headers().authorization === expired ? route.fulfill({ status: 401 }) : route.continue(),
    )
    expect(await answersToTenCalls(page)).toEqual({ refreshed: 1, answered: 10 })
    // The refusals must not have been taken for the end of the session, which would have led to
    // the sign-in screen.
    await expect(page).toHaveURL('/')
  })
})
