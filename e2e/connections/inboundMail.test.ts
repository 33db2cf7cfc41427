/*
 * Checks the ways by which mail comes in: held mails that someone has to decide on, the firm's
 * address, an address for a single zone, and a mailbox that is collected from. The decisions and
 * addresses run against the server, with single failures put in by routes. The mailbox is played
 * after a first real try, because the server answers that it doesn't collect any. The helpers
 * limit a search to a status message or a named region, so the same words elsewhere on the page
 * don't count.
 */
import type { Page, Route } from '@playwright/test'
import { expect, test } from '../testing/fixtures'

const PAGE = '/einstellungen/mail-eingang'
const toast = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text })
const region = (page: Page, name: string) => page.getByRole('region', { name })

test('a held mail is accepted: it lies in the archive, and its sender needs no question any more', async ({
  page,
  signIn,
  openAs,
}) => {
  // Opened before the owner decides, while the mail is still held: a member sees the question, but
  // gets no button to answer it.
  const member = await openAs('member', PAGE)
  await expect(region(member, 'Rückfragen')).toContainText('Inhaber oder Verwaltung entscheiden')
  await expect(member.getByRole('button', { name: 'Annehmen und merken' })).toHaveCount(0)

  await signIn('owner', PAGE)
  // Gives the last check of this test its meaning: the sender isn't listed yet, so only the
  // accepting can have put it there.
  await expect(region(page, 'Eingangsadresse')).not.toContainText('werkzeug-huber')
  await region(page, 'Rückfragen').getByRole('button', { name: 'Ablehnen' }).click()
  // Backing out must leave the mail held, or the next step would find nothing to accept.
  await page
    .getByRole('dialog', { name: 'Mail ablehnen?' })
    .getByRole('button', { name: 'Abbrechen' })
    .click()
  // The second click of the pair must do nothing: the count below allows one message, not two.
  await region(page, 'Rückfragen').getByRole('button', { name: 'Annehmen und merken' }).dblclick()
  await expect(toast(page, 'Diesen Absender nehme ich künftig direkt an.')).toHaveCount(1)
  await expect(region(page, 'Rückfragen')).toHaveCount(0)

  await region(page, 'Zuletzt angekommen')
    .getByRole('link', { name: /Rechnung 20561/ })
    .click()
  await expect(page.getByRole('heading', { name: 'Rechnung 20561, Oberfräse' })).toBeVisible()
  await page.goto('/ablage?q=20561')
  // Limited to the main content, and to the first hit, as the word may occur there more than once.
  await expect(page.locator('#main').getByText('Oberfräse').first()).toBeVisible()
  await page.goto(PAGE)
  await expect(region(page, 'Eingangsadresse')).toContainText('rechnung@werkzeug-huber.example')
})

test('the firm’s address is renewed after a question, and a failed load doesn’t offer a zone’s button', async ({
  page,
  signIn,
  apiAs,
}) => {
  // Fails the first load only. The box must then offer the retry and no other button, which the
  // array with one text makes sure of.
  await page.route('**/api/mail/address', (route) => route.fulfill({ status: 500 }), { times: 1 })
  await signIn('owner', PAGE)
  const box = region(page, 'Eingangsadresse')
  await expect(box.getByRole('button')).toHaveText(['Nochmal versuchen'])
  await box.getByRole('button').click()

  const address = box.getByRole('group', { name: /^E-Mail-Adresse/ })
  async function renew() {
    // The old address is the yardstick: the wait ends once another one is shown, so the caller
    // doesn't read the outdated text.
    const before = await address.innerText()
    await box.getByRole('button', { name: 'Neue Adresse erzeugen' }).click()
    await box.getByRole('button', { name: 'Ja, neue Adresse' }).click()
    await expect(address).not.toHaveText(before)
  }
  await renew()
  await expect(toast(page, 'die alte nimmt keine Mails mehr an')).toBeVisible()
  // A colleague may have passed on the one that they have just made.
  const theirs = await (await apiAs('admin')).post('/api/mail/address/rotate', { data: {} })
  // The page still shows the address from before the colleague's change. Renewing from there must
  // end on the colleague's address and not replace it with yet another.
  await renew()
  await expect(address).toHaveText((await theirs.json()).address)
  const loseAnswer = async (route: Route) => {
    // The fetch lets the server carry out the change, and the abort then withholds its answer.
    // Aborting at once would test something else, as the server would never have heard of the
    // request.
    await route.fetch()
    await route.abort()
  }
  await page.route('**/api/mail/address/rotate', loseAnswer, { times: 1 })
  // Passes only if the page finds the new address by itself, since the answer that carried it was
  // lost.
  await renew()

  await box.getByRole('button', { name: 'Absender festlegen' }).click()
  await box.getByLabel('Erlaubte Absender').fill('huber')
  await box.getByLabel('Erlaubte Absender').press('Enter')
  await expect(page.getByText('„huber“ ist weder eine Adresse noch eine Domain')).toBeVisible()
  // Separators with nothing between them count as an empty list, and an empty list means that
  // everyone may write.
  await box.getByLabel('Erlaubte Absender').fill(' ; ,')
  await box.getByRole('button', { name: 'Speichern' }).click()
  await expect(box).toContainText('Jeder darf schreiben.')
})

test('a zone gets an address of its own in its sheet', async ({ page, signIn }) => {
  await signIn('owner', '/ablage')
  await page.getByRole('button', { name: 'Ablagezone „Wareneingang“ bearbeiten' }).first().click()
  // Limited to the first dialog, so the locator stays unambiguous if a second one opens on top.
  const sheet = page.getByRole('dialog').first()
  await sheet.getByRole('button', { name: 'Eigene Adresse für diese Zone' }).click()
  // The address starts with the zone's name in small letters, followed by a dot.
  await expect(sheet.getByRole('group', { name: /^E-Mail-Adresse wareneingang\./ })).toBeVisible()
  await sheet.getByRole('button', { name: 'Absender festlegen' }).click()
  // The two entries differ only in a capital letter. They are stored in small letters and merged,
  // so the sheet names the domain once.
  await sheet.getByLabel('Erlaubte Absender').fill('@Brandner.example, @brandner.example')
  await sheet.getByLabel('Erlaubte Absender').press('Enter')
  await expect(sheet).toContainText('Nur von: @brandner.example. Andere lege ich Dir zur Rückfrage vor.')
  // After a reload the sheet can know of the address only from the server, so this shows that it
  // was stored.
  await page.reload()
  await page.getByRole('button', { name: 'Ablagezone „Wareneingang“ bearbeiten' }).first().click()
  await expect(sheet).toContainText('Mit der Zone endet auch ihre E-Mail-Adresse.')
  await sheet.getByRole('button', { name: 'Adresse entfernen' }).click()
  await page.getByRole('button', { name: 'Ja, entfernen' }).click()
  await expect(sheet).toContainText('Diese Zone hat noch keine eigene E-Mail-Adresse.')
})

test('a mailbox is connected, tried and collected (played)', async ({ page, signIn }) => {
  const mailbox = {
    id: 'm1',
    label: 'Belege bei IONOS',
    username: 'info@kessler.example',
    folder: 'INBOX',
    senderPattern: null,
    enabled: true,
    status: 'ok',
    lastSyncAt: null,
    lastError: null,
    filedCount: 0,
  }
  await signIn('owner', PAGE)
  const section = region(page, 'Eigenes Postfach abrufen')
  await section.getByRole('button', { name: 'Postfach verbinden' }).click()
  // The blanks test two rules: around the user name they are cut off, in the password they are
  // kept, because they may belong to it. The folder emptied below goes out as INBOX.
  await section.getByLabel('Mail-Adresse oder Benutzername').fill(' info@kessler.example ')
  await section.getByLabel('Passwort').fill(' geheim ')
  await section.getByLabel('Ordner').fill('')
  await section.getByRole('button', { name: 'Verbinden', exact: true }).click()
  // This refusal comes from the server itself, as no route is set yet. The form must keep its
  // entries, because the next press sends them without filling them in again.
  await expect(page.getByText('ruft keine Postfächer ab')).toBeVisible()

  const sent: unknown[] = []
  await page.route('**/api/mail/imap', async (route) => {
    // A GET gets the list, here with one mail already filed. Other methods try to connect: the
    // first is turned down with the request to name the server, the second succeeds. Both bodies
    // are kept for the comparison below.
    if (route.request().method() === 'GET') return route.fulfill({ json: [{ ...mailbox, filedCount: 1 }] })
    sent.push(route.request().postDataJSON())
    const message = 'Bitte nenne den IMAP-Server.'
    if (sent.length === 1) return route.fulfill({ status: 422, json: { error: { message } } })
    return route.fulfill({ json: mailbox })
  })
  await section.getByRole('button', { name: 'Verbinden', exact: true }).click()
  await section.getByLabel('IMAP-Server').fill('imap.ionos.de')
  await section.getByRole('button', { name: 'Verbinden', exact: true }).click()
  const row = section.getByRole('listitem').filter({ hasText: 'Belege bei IONOS' })
  await expect(row).toContainText('wird alle 10 Minuten abgerufen')
  // The first body has no host at all, not an empty one; the field is sent only once it has been
  // filled in.
  expect(sent).toEqual([
    { username: 'info@kessler.example', password: ' geheim ', folder: 'INBOX', senderPattern: null },
    {
      username: 'info@kessler.example',
      password: ' geheim ',
      folder: 'INBOX',
      senderPattern: null,
      host: 'imap.ionos.de',
    },
  ])

  // The answer is fixed, so this tests how the row puts it into words: the rule's name in quotes,
  // then the reason.
  await page.route('**/api/mail/imap/m1/test', (route) =>
    route.fulfill({
      json: {
        note: 'Von 2 Mails würde ich 1 ablegen.',
        items: [
          {
            subject: 'Rechnung',
            from: 'a@b.example',
            ruleName: 'Alle Belege',
            isDraftRule: false,
            reason: 'Anhang',
          },
        ],
      },
    }),
  )
  await row.getByRole('button', { name: 'Probelauf' }).click()
  await expect(row).toContainText('„Alle Belege“: Anhang')
  // Nothing filed and an error at the same time: the page must tell both, each in a message of its
  // own.
  await page.route('**/api/mail/imap/m1/sync', (route) =>
    route.fulfill({ json: { filed: 0, errors: ['Ein Anhang war zu groß.'] } }),
  )
  await row.getByRole('button', { name: 'Jetzt abrufen' }).click()
  await expect(toast(page, 'Nichts Neues.')).toBeVisible()
  await expect(page.getByText('Ein Anhang war zu groß.')).toBeVisible()
  // The 1 comes from the list that the GET route returns, not from this collection, which filed 0.
  await expect(row).toContainText('1 abgelegt')
})
