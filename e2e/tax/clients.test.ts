/*
 * Walks through the tax office's client page at /mandanten, with each test signing in for itself.
 * The first test is one long chain: the look saved at the start greets the guest near its end, and
 * the receipt link taken from the new client has to survive an edit before that guest opens it. A
 * second session over the API changes data while the page is open, so the page has to cope with
 * entries it did not make. The deadline test works on what the server holds, whereas the
 * comparison test answers its two requests itself and so knows the exact figures to expect.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { TaxClient } from '@vandrel/shared/wire/taxClients'
import { expect, test } from '../testing/fixtures'

test('gives a new client a file, and a link in the office’s colours that files what the client sends', async ({
  page,
  signIn,
  browser,
  baseURL,
  apiAs,
}) => {
  await signIn('director', '/mandanten')
  const look = page.getByRole('region', { name: 'Aussehen für Mandanten' })
  await look.getByLabel('Name auf Gast-Seiten').fill('Steuerbüro Lindenhof')
  const accent = look.getByRole('textbox', { name: 'Akzentfarbe als #RRGGBB' })
  // Green is refused while it is being typed, before anything is saved, and the valid colour then
  // replaces it in the same field.
  await accent.fill('#00AA00')
  await expect(look.getByText('Grün passt nicht')).toBeVisible()
  await accent.fill('#2B4C9B')
  await look.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Gast-Seiten zeigen jetzt Dein Aussehen')).toBeVisible()

  await test.step('a look that couldn’t be read is not taken for an empty one', async () => {
    // Has to be in place before the reload. With `times: 1` it fails a single request, so the save
    // and the second reload reach the server again.
    await page.route('**/api/branding', (call) => call.fulfill({ status: 500 }), { times: 1 })
    await page.reload()
    await expect(accent).toBeEnabled()
    await expect(accent).toHaveValue('')
    // Fills in the name alone and leaves the colour empty. The save must not send that emptiness
    // as a wish, or the stored colour would be lost.
    await look.getByLabel('Name auf Gast-Seiten').fill('Steuerbüro Lindenhof')
    await look.getByRole('button', { name: 'Speichern' }).click()
    await expect(page.getByText('Gast-Seiten zeigen jetzt Dein Aussehen')).toBeVisible()
    await page.reload()
    // After a reload with a working answer, the colour saved before the failure is back, although
    // the field was empty during the last save.
    await expect(accent).toHaveValue('#2B4C9B')
  })

  const colleague = await apiAs('director')
  const rhythms = { ustRhythmus: 'monat', lohnRhythmus: 'monat', dauerfrist: false, erklaerungen: [] }
  const entered = { name: 'Metzgerei Voss', kind: 'firma', ...rhythms }
  // Made over the API after the page was loaded, so the warning about a name already in use has to
  // cover a client that was not entered in this window.
  await expect(await colleague.post('/api/stb/mandanten', { data: entered })).toBeOK()
  await page.getByRole('button', { name: 'Mandant', exact: true }).click()
  const sheet = page.getByRole('dialog', { name: 'Neuer Mandant' })
  // Saving with an empty name keeps the sheet open and asks for one, so the same sheet can be
  // filled in below.
  await sheet.getByRole('button', { name: 'Speichern' }).click()
  await expect(sheet.getByText('Bitte gib einen Namen ein.')).toBeVisible()
  await sheet.getByLabel('Name', { exact: true }).fill('Metzgerei Voss')
  await expect(sheet.getByText('„Metzgerei Voss“ gibt es schon.')).toBeVisible()
  await sheet.getByLabel('Name', { exact: true }).fill('Bäckerei Krumm')
  await sheet.getByRole('button', { name: 'Speichern' }).click()
  const client = page.getByRole('region', { name: 'Bäckerei Krumm' })
  await client.getByRole('button', { name: 'Beleg-Link' }).click()
  // Kept for two later checks: the edit must leave the link as it is, and the guest opens the page
  // behind it.
  const link = await client.getByRole('textbox', { name: /Beleg-Link/ }).inputValue()

  await client.getByRole('button', { name: 'Bearbeiten' }).click()
  const edit = page.getByRole('dialog', { name: 'Mandant bearbeiten' })
  await edit.getByLabel('E-Mail').fill('krumm@baeckerei.example')
  // Asks the server anew on each call, so it can be used before and after the edit. It finds the
  // client by name, which therefore has to stay the same throughout.
  const stored = async (): Promise<TaxClient> =>
    (await (await colleague.get('/api/stb/mandanten')).json()).items.find(
      ({ name }: TaxClient) => name === 'Bäckerei Krumm',
    )
  // The id belongs in the address and the remaining fields go back unchanged, so the tax number is
  // the one thing this request alters. The e-mail typed into the open dialog isn't stored yet.
  const { id, ...details } = await stored()
  const data = { ...details, steuernummer: '21/815/08150' }
  await expect(await colleague.put(`/api/stb/mandanten/${id}`, { data })).toBeOK()
  // The dialog was opened before the tax number was stored. Both values must be there afterwards,
  // which fails if the save writes back every field as it stood on opening.
  await edit.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Gespeichert.', { exact: true })).toBeVisible()
  expect(await stored()).toMatchObject({ steuernummer: data.steuernummer, email: 'krumm@baeckerei.example' })
  await expect(client.getByRole('textbox', { name: /Beleg-Link/ })).toHaveValue(link)

  // A page opened from the browser gets a context of its own, so the guest doesn't share the
  // director's session.
  const guest = await browser.newPage({ baseURL })
  // Keeps just the path, so that the guest visits the server under test whatever host the link
  // names.
  await guest.goto(new URL(link).pathname)
  await expect(guest.getByText('Steuerbüro Lindenhof')).toBeVisible()
  // Starts listening before the click, since an event that fires earlier than the wait would be
  // lost. The missing `await` is intended: the promise is awaited further down.
  const chooser = guest.waitForEvent('filechooser')
  await guest.getByRole('button', { name: /Dateien auswählen/ }).click()
  const buffer = Buffer.from('Quittung über Mehl, 12,50 €')
  await (await chooser).setFiles({ name: 'mehl.txt', mimeType: 'text/plain', buffer })
  await expect(guest.getByText(/angekommen|hochgeladen/i).first()).toBeVisible()
  await guest.close()

  await client.getByRole('link', { name: 'Akte' }).click()
  await expect(page.getByRole('heading', { level: 1, name: 'Bäckerei Krumm' })).toBeVisible()
})

test('takes the deadlines of the next weeks into the clients’ files after a yes', async ({
  page,
  signIn,
}) => {
  await signIn('director', '/mandanten')
  await page.getByRole('button', { name: 'In Fristen übernehmen' }).click()
  // Worked out from today, as a fixed date would soon be wrong. If today were 1 January 2026,
  // sixty days on would be 2 March 2026.
  const nextTime = formatIsoDate(addDays(todayIso(), 60))
  await expect(page.getByText(`Übernimm sie spätestens am ${nextTime}.`)).toBeVisible()
  await page.getByRole('button', { name: 'Ja, übernehmen' }).click()
  await expect(page.getByText(/\d+ Fristen übernommen\./)).toBeVisible()

  // What was taken over stays as it is when the client is corrected.
  await page.getByRole('button', { name: 'Bearbeiten' }).first().click()
  const sheet = page.getByRole('dialog', { name: 'Mandant bearbeiten' })
  const hint = sheet.getByText('Fristen, die schon in der Akte stehen, ändern sich damit nicht.')
  // The hint appears once a setting that affects deadlines is switched, so it is checked before
  // and after the click.
  await expect(hint).toBeHidden()
  await sheet.getByRole('switch', { name: 'Dauerfristverlängerung' }).click()
  await expect(hint).toBeVisible()
})

test('compares an assessment with its return, and never the same paper with itself', async ({
  page,
  signIn,
}) => {
  // The same paper with id `a` stands in both lists below, which is what makes it possible to pick
  // it on both sides.
  const paper = { id: 'a', title: 'Steuern 2025', createdAt: '2026-12-01T10:00:00Z' }
  await page.route('**/api/stb/bescheide', (route) =>
    route.fulfill({
      json: { bescheide: [paper], erklaerungen: [paper, { ...paper, id: 'b', title: 'Erklärung' }] },
    }),
  )
  // The pattern for the lists must match the whole address, so it doesn't catch this longer one.
  // From this answer come the texts checked below: one deviation, 2027-01-15 shown as 15.01.2027,
  // and -120 shown as -120,00.
  await page.route('**/api/stb/bescheide/abgleich', (route) =>
    route.fulfill({
      json: {
        abweichungen: 1,
        einspruchBis: '2027-01-15',
        hint: 'Ohne Gewähr.',
        rows: [
          {
            key: 'k',
            label: 'Werbungskosten',
            status: 'abweichung',
            diff: -120,
            erklaerung: { value: 1250, page: 2, quote: '1.250' },
            bescheid: null,
          },
        ],
      },
    }),
  )
  await signIn('staff', '/mandanten')
  const card = page.getByRole('region', { name: 'Bescheid prüfen' })
  const pick = async (label: string, name: RegExp) => {
    await card.getByRole('combobox', { name: label }).click()
    // The open list is looked up on the whole page and not inside the card.
    await page.getByRole('listbox', { name: label }).getByRole('option', { name }).click()
  }
  await pick('Bescheid', /Steuern 2025/)
  await pick('Erklärung', /Steuern 2025/)
  // Both sides now hold id `a`, so there is nothing to compare. Picking `b` for the return makes
  // the button usable.
  await expect(card.getByRole('button', { name: 'Abgleichen' })).toBeDisabled()
  await pick('Erklärung', /^Erklärung \(/)
  await card.getByRole('button', { name: 'Abgleichen' }).click()
  await expect(card.getByRole('status')).toHaveText('1 Abweichung · Einspruch bis 15.01.2027')
  await expect(card.getByRole('listitem')).toContainText(/weicht ab \(-120,00/)
  await expect(page.getByRole('button', { name: 'Beleg-Link' })).toBeHidden()
})
