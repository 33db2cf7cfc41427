/*
 * Checks the settings for chat channels and for sending invoices over Peppol. Routes play the
 * server where a test needs a linked chat account or a network that accepts invoices; the channel
 * form and the check of ids use the real endpoints. In the invoice test the routes share one
 * counter, which decides both how a sending ends and whether the lists show the invoice as sent,
 * so they tell one consistent story.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const region = (page: Page, name: string) => page.getByRole('region', { name })

test('a channel with only a command gets its address, and a person links their own account (played)', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/einstellungen/teams-slack')
  const form = region(page, 'Kanal verbinden')
  const connect = form.getByRole('button', { name: 'Verbinden' })
  await form.getByRole('radio', { name: 'Microsoft Teams' }).click()
  await form.getByLabel('Name').fill('Büro')
  // A name alone isn't enough for Teams, the key is needed too. An address for messages isn't, and
  // without one the row says that it gets no messages and offers no probe.
  await expect(connect).toBeDisabled()
  await form.getByLabel('Sicherheitsschlüssel').fill('geheim')
  await connect.click()
  const row = region(page, 'Verbundene Kanäle').getByRole('listitem')
  // Bürokeine is no typing error: the text of neighbouring elements is joined without a space.
  await expect(row).toContainText('Teams · Bürokeine Meldungen · aktiv')
  // A path that starts with a slash replaces the whole path of the page's URL, which leaves the
  // server's own origin in front.
  await expect(row).toContainText(`Befehls-Adresse: ${new URL('/api/chatops/commands/', page.url()).href}`)
  await expect(row.getByRole('button', { name: 'Probe' })).toHaveCount(0)

  const account = region(page, 'Mein Konto verbinden')
  // This first click still reaches the server, where no chat is connected; the route that plays
  // one is set only afterwards.
  await account.getByRole('button', { name: 'Code für Slack' }).click()
  await expect(page.getByText('ist mit keinem Chat verbunden')).toBeVisible()
  // One address serves two uses: a POST gets the command to type, any other method the list of
  // linked accounts.
  await page.route('**/api/chatops/link', (route) =>
    route.fulfill({
      json:
        route.request().method() === 'POST'
          ? { command: '/zandro verbinden 4711' }
          : { items: [{ kind: 'slack', externalName: 'miri' }] },
    }),
  )
  await account.getByRole('button', { name: 'Code für Slack' }).click()
  await expect(account).toContainText('Im Chat eingeben: /zandro verbinden 4711')
  await expect(account.getByRole('listitem')).toContainText('verbunden als miri')

  const guest = await openAs('guest', '/einstellungen/teams-slack')
  await expect(guest.getByText('Teams und Slack richten Inhaber und Admins ein.')).toBeVisible()
  await expect(region(guest, 'Mein Konto verbinden')).toHaveCount(0)
})

test('an invoice is sent once, also when the answer is lost (played)', async ({ page, signIn }) => {
  const invoice = { invoiceId: 'i1', number: 'RE-2026-7', title: 'Rechnung', finalizedAt: '2026-03-05' }
  const message = {
    id: 'p1',
    direction: 'out',
    counterpartId: '0204:991-33333TEST-33',
    createdAt: '2026-03-06T09:00:00Z',
    status: 'sent',
    documentTitle: 'Rechnung Krone',
  }
  // Counts every request to the send route, the aborted one included. From 1 on, the other routes
  // report the invoice as sent, which plays a server that took it although its answer got lost.
  let sendings = 0
  // The pattern has no wildcard at its end, so it doesn't catch the longer addresses below it.
  await page.route('**/api/peppol', (route) =>
    route.fulfill({
      json: {
        enabled: true,
        provider: 'Netzwerk Nord',
        missing: [],
        participantId: null,
        participantStatus: '',
      },
    }),
  )
  await page.route('**/api/peppol/candidates', (route) =>
    route.fulfill({ json: { items: [{ ...invoice, sentAt: sendings ? message.createdAt : null }] } }),
  )
  await page.route('**/api/peppol/messages', (route) =>
    route.fulfill({ json: { items: sendings ? [message] : [] } }),
  )
  await page.route('**/api/peppol/send', (route) => {
    sendings += 1
    // The first sending loses its answer. Later ones get a successful response that reports a
    // failed delivery, so the page has to read the status in the body and not just the HTTP code.
    return sendings === 1
      ? route.abort()
      : route.fulfill({
          json: { ...message, id: 'p2', status: 'failed', error: 'Der Empfänger ist unbekannt.' },
        })
  })

  await signIn('owner', '/einstellungen/peppol')
  await expect(page.getByText('Eingerichtet über Netzwerk Nord.')).toBeVisible()
  const row = region(page, 'Rechnungen senden').getByRole('listitem')
  const receiver = row.getByLabel('Peppol-ID für RE-2026-7')
  await expect(row.getByRole('button', { name: 'Senden …' })).toBeDisabled()
  await receiver.fill(message.counterpartId)
  await row.getByRole('button', { name: 'Senden …' }).click()
  // The first button only opens the question; nothing may go out before the yes.
  expect(sendings).toBe(0)
  await row.getByRole('button', { name: 'Ja, senden' }).click()
  await expect(page.getByText('Keine Verbindung zum Server.')).toBeVisible()
  await expect(receiver).toHaveValue(message.counterpartId)

  // Before it asks again, it looks whether the invoice is under way.
  await row.getByRole('button', { name: 'Senden …' }).click()
  await expect(page.getByText('RE-2026-7 ist über Peppol unterwegs.')).toBeVisible()
  await expect(row.getByRole('button', { name: 'Ja, senden' })).toHaveCount(0)
  await expect(row).toContainText('gesendet 6.3.2026')
  await expect(region(page, 'Verlauf')).toContainText(`Gesendet an ${message.counterpartId}`)
  // Still only the lost try, so the message about the invoice came from looking it up and not from
  // a second sending.
  expect(sendings).toBe(1)

  // An invoice marked as sent can be sent again on purpose. The counter becomes 2 and the refused
  // delivery comes back.
  await row.getByRole('button', { name: 'Senden …' }).click()
  await row.getByRole('button', { name: 'Ja, senden' }).click()
  await expect(
    page.getByText('Die Rechnung wurde nicht zugestellt. Der Empfänger ist unbekannt.'),
  ).toBeVisible()
})

test('the firm’s own id is checked, and not removed because it couldn’t be loaded', async ({
  page,
  signIn,
}) => {
  // Only the first load fails. Saving must stay disabled then, because the empty field doesn't
  // mean that the firm has no id, and saving it could remove one.
  await page.route('**/api/peppol', (route) => route.fulfill({ status: 500 }), { times: 1 })
  await signIn('owner', '/einstellungen/peppol')
  const own = region(page, 'Eure Peppol-ID')
  await expect(page.getByText('schiefgelaufen')).toBeVisible()
  await expect(own.getByRole('button', { name: 'Speichern' })).toBeDisabled()
  await page.reload()
  // The part before the colon decides how the rest is checked: 9930:DE1 is refused as a German VAT
  // number, while the 0088 id below is entered with its proof still open.
  await own.getByLabel('Peppol-ID').fill('9930:DE1')
  await own.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('keine gültige deutsche USt-IdNr.')).toBeVisible()
  await own.getByLabel('Peppol-ID').fill('0088:4012345000009')
  await own.getByRole('button', { name: 'Speichern' }).click()
  await expect(own).toContainText('Eingetragen, Nachweis fehlt noch.')

  const check = region(page, 'Empfänger prüfen')
  // Only the id is given, so the kind named in the result, Leitweg-ID, has to be derived from it.
  await check.getByLabel('Peppol-ID des Kunden').fill('0204:991-33333TEST-33')
  await check.getByRole('button', { name: 'Prüfen' }).click()
  await expect(check).toContainText('Stimmt – Leitweg-ID.')
})
