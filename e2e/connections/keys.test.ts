/*
 * Checks the settings where keys and secrets are handed out: API keys, webhooks and access for AI
 * programs. In each test an entry is made, its secret appears in a card of its own, and the entry
 * is withdrawn or removed at the end. Two of the tests use keptOnDevice to make sure that the
 * secret gets neither into the browser's storage nor into the address. Failures of a webhook's
 * probe are partly played by a route.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const region = (page: Page, name: string | RegExp) => page.getByRole('region', { name })
/** What a secret must not get into: it would outlive the page. */
const keptOnDevice = (page: Page) =>
  page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }) + location.href)

test('a key is made, seen once and withdrawn', async ({ page, signIn, openAs }) => {
  const asked: string[] = []
  const member = await openAs('member', '/heute')
  // Listening starts before the settings page is opened, so its requests are all seen. A member
  // gets the explanation, and the page mustn't even ask for keys or webhooks.
  member.on('request', (request) => asked.push(request.url()))
  await member.goto('/einstellungen/schnittstellen')
  await expect(member.getByText('Schnittstellen richten Inhaber und Admins ein.')).toBeVisible()
  expect(asked.filter((url) => /api-keys|webhooks/.test(url))).toEqual([])

  await signIn('owner', '/einstellungen/schnittstellen')
  const keys = region(page, 'API-Schlüssel')
  const create = keys.getByRole('button', { name: 'Anlegen' })
  // Blanks alone are no name. Around a real one they are cut off, as the title of the card below
  // shows.
  await keys.getByLabel('Name').fill('  ')
  await expect(create).toBeDisabled()
  await keys.getByLabel('Name').fill(' Warenwirtschaft ')
  await keys.getByRole('radio', { name: 'Lesen + hochladen' }).click()
  // The double click must make a single key; the count after the reload confirms it.
  await create.dblclick()
  const card = region(page, 'API-Schlüssel „Warenwirtschaft“')
  const secret = await card.getByRole('textbox').inputValue()
  expect(secret).toMatch(/^vandrel_.{20}/)
  const row = keys.getByRole('listitem')
  // The row keeps only the beginning of the key: the prefix and six more characters.
  await expect(row).toHaveText(/^Warenwirtschaftvandrel_.{6}… · lesen \+ hochladen · zuletzt –/)

  await card.getByRole('button', { name: 'Fertig' }).click()
  await expect(card).toHaveCount(0)
  expect((await keptOnDevice(page)).includes(secret)).toBe(false)
  await page.reload()
  await expect(row).toHaveCount(1)
  // Searches the whole markup, so a copy in a hidden element would be found too.
  expect((await page.content()).includes(secret)).toBe(false)

  // The question opens by keyboard, so the focus must not land on the yes, or a key pressed twice
  // would withdraw the key unasked. The click that follows needs the first button to be back.
  await row.getByRole('button', { name: 'Zurückziehen' }).press('Enter')
  await page.keyboard.press('Enter') // the same key again means no
  await row.getByRole('button', { name: 'Zurückziehen' }).click()
  await row.getByRole('button', { name: 'Ja, zurückziehen' }).click()
  await expect(row).toContainText('zurückgezogen')
  await expect(row.getByRole('button')).toHaveCount(0)
})

test('a webhook shows its secret, and says why a probe doesn’t arrive', async ({ page, signIn }) => {
  await signIn('admin', '/einstellungen/schnittstellen')
  const hooks = region(page, 'Webhooks')
  await hooks.getByLabel('Adresse').fill('https://erp.example/hook')
  const event = hooks.getByRole('button', { name: 'Dokument abgelegt' })
  // This event is the only one chosen at the start. Taking it off leaves none, which blocks the
  // button, and the second click puts it back.
  await event.click()
  await expect(hooks.getByRole('button', { name: 'Webhook anlegen' })).toBeDisabled()
  await event.click()
  await hooks.getByRole('button', { name: 'Webhook anlegen' }).click()
  const card = region(page, 'Signatur-Geheimnis des Webhooks')
  // The check doesn't scroll by itself, so the page has to bring the new card into view.
  await expect(card.getByRole('textbox')).toBeInViewport()

  const row = hooks.getByRole('listitem')
  await row.getByRole('button', { name: 'Probe' }).click()
  await expect(page.getByText('schickt nichts nach außen')).toBeVisible()
  // The real server sends nothing out, so a failed delivery has to be played. The answer gives no
  // reason, and the page then says unbekannt.
  await page.route('**/api/webhooks/*/test', (route) => route.fulfill({ json: { ok: false } }))
  await row.getByRole('button', { name: 'Probe' }).click()
  await expect(page.getByText('Probe kam nicht an: unbekannt')).toBeVisible()

  await row.getByRole('button', { name: 'Pausieren' }).click()
  await expect(row).toContainText('pausiert')
  await row.getByRole('button', { name: /entfernen$/ }).click()
  await row.getByRole('button', { name: 'Ja, entfernen' }).click()
  await expect(row).toHaveCount(0)
  await expect(card).toHaveCount(0) // it would be copied for nothing
})

test('an AI program gets a key of its person, with the setting to copy', async ({
  page,
  signIn,
  context,
}) => {
  // Chromium asks for permission before a page may read the clipboard, which the test does below.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await signIn('member', '/einstellungen/ki-zugang')
  const programs = region(page, 'Andere KI-Programme')
  await programs.getByLabel('Name').fill('Claude Desktop')
  await programs.getByLabel('Name').press('Enter')
  const card = region(page, 'Zugang „Claude Desktop“')
  const secret = await card.getByRole('textbox').inputValue()
  await card.getByRole('button', { name: 'Einstellung kopieren' }).click()
  const copied = JSON.parse(await page.evaluate(() => navigator.clipboard.readText()))
  // The first argument is skipped and stays unchecked. The others must work as copied: this
  // server's own address, and the header with the full secret that the card shows.
  expect(copied.mcpServers.zandro.args.slice(1)).toEqual([
    new URL('/api/mcp', page.url()).href,
    '--header',
    `Authorization: Bearer ${secret}`,
  ])
  await expect(programs.getByRole('listitem')).toContainText('zuletzt noch nie')
  expect((await keptOnDevice(page)).includes(secret)).toBe(false)

  await programs.getByRole('button', { name: 'Zurückziehen' }).click()
  await programs.getByRole('button', { name: 'Ja, zurückziehen' }).click()
  // The card was still open until now; withdrawing the key has to close it, as its secret is no
  // longer of use.
  await expect(card).toHaveCount(0)
})
