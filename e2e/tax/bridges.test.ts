/*
 * Tries the two parts of the page /bruecken. The first test previews a file of tenants, discards
 * it, takes it over and picks it again, to show that nothing is stored before the yes and nobody
 * is created twice. The second saves scan protocols one after another on the same open page, so
 * its steps build on what the earlier ones have saved, and later ones add a failing line and a
 * vanished paper.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from '../testing/fixtures'

test('shows what a list of tenants would change, and takes it over after a yes', async ({
  page,
  signIn,
  openAs,
}) => {
  // As most programs of property managers write it: in the one-byte alphabet.
  const buffer = Buffer.from('Objekt;Einheit;Mieter;Fläche\nAm Wehr 9;2. OG;Jürgen Maß;71,5', 'latin1')
  const file = { name: 'mieter.csv', mimeType: 'text/csv', buffer }
  await signIn('director', '/bruecken')
  const card = page.getByRole('region', { name: 'Aus anderer Software übernehmen' })
  // Can be called repeatedly with the same file. The wait for the chooser starts before the click
  // so that the event isn't missed.
  const pick = async () => {
    const chooser = page.waitForEvent('filechooser')
    await card.getByRole('button', { name: 'Datei wählen' }).click()
    await (await chooser).setFiles(file)
  }
  const row = card.getByRole('listitem')

  await pick()
  await expect(card.getByText('Vorschau – noch nichts gespeichert: mieter.csv')).toBeVisible()
  // Jürgen Maß comes out right only if the bytes are read as Latin-1, since its ü and ß are not
  // valid UTF-8 there. The s flag lets the pattern run across line breaks.
  await expect(row).toContainText(/Am Wehr 9 · 2\. OG.*Jürgen Maß · 71,5 m².*wird angelegt/s)
  await card.getByRole('button', { name: 'Verwerfen' }).click()
  // After discarding, the row must still be announced as new; had the preview stored anything, it
  // would say "wird aktualisiert".
  await pick()
  await expect(row).toContainText('wird angelegt')

  await card.getByRole('button', { name: 'Übernehmen' }).click()
  await expect(card.getByText('Übernommen: mieter.csv')).toBeVisible()
  await expect(card.getByRole('button', { name: 'Übernehmen' })).toBeHidden()
  // The same file now meets the tenant it has created, so the row has to be an update and not a
  // second entry.
  await pick()
  await expect(row).toContainText('wird aktualisiert')

  await test.step('a guest may look at the file, and learns nothing of the tenants', async () => {
    const guest = await openAs('auditor', '/bruecken')
    await guest.locator('input[type=file]').first().setInputFiles(file)
    // The tenant exists by now, yet the guest reads "wird angelegt". Seeing "wird aktualisiert"
    // would reveal that this tenant is already known.
    await expect(guest.getByText('wird angelegt')).toBeVisible()
    await expect(guest.getByRole('button', { name: 'Übernehmen' })).toBeDisabled()
    await expect(guest.getByRole('button', { name: 'Protokoll speichern' })).toBeHidden()
  })
})

test('keeps a protocol of scanned papers, and their paper when the two differ', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('staff', '/bruecken')
  const card = page.getByRole('region', { name: 'Scan-Protokoll' })
  const save = card.getByRole('button', { name: 'Protokoll speichern' })
  await card.getByRole('checkbox', { name: /Pharmahandel Neckar 55871/ }).check()
  // The point is a thousands separator: 1.250 is read as 1250, which differs from the one scanned
  // page.
  await card.getByLabel('Seiten im Papierstapel').fill('1.250')
  await expect(card.getByText('Seitenzahl weicht ab: Papier 1250, Scan 1.')).toBeVisible()
  await expect(save).toBeDisabled()
  await card.getByRole('textbox', { name: 'Abweichung' }).fill('Die Rückseite ist leer.')
  await expect(save).toBeEnabled()
  await card.getByRole('combobox', { name: 'Was passiert mit dem Papier?' }).click()
  await page.getByRole('option', { name: 'Papier vernichten' }).click()
  // A reason for the difference is enough to save, but not together with destroying the paper. The
  // button stays locked until both counts agree.
  await expect(save).toBeDisabled()

  await card.getByLabel('Seiten im Papierstapel').fill('1')
  await expect(card.getByText(/^Noch nicht abgehakt: Alle Blätter gescannt, /)).toBeVisible()
  const checks = card.getByRole('group', { name: 'Sichtprüfung' }).getByRole('checkbox')
  // all() takes the boxes present at that moment and doesn't wait, which works because the message
  // above has shown the form to be ready.
  for (const check of await checks.all()) await check.check()
  await save.click()
  await expect(page.getByText('Scan-Protokoll gespeichert.')).toBeVisible()

  const kept = card.getByRole('listitem').filter({ hasText: '1 Dok., 1 S.' })
  const download = page.waitForEvent('download')
  await kept.getByRole('button', { name: 'Protokoll' }).click()
  const protocol = await download
  expect(protocol.suggestedFilename()).toMatch(/^Scan-Protokoll_\d{4}-\d\d-\d\d\.txt$/)
  // The reason was typed while the counts differed. They agree now, so it must not end up in the
  // protocol.
  expect(await readFile(await protocol.path(), 'utf8')).not.toContain('Die Rückseite ist leer.')

  await test.step('the next pile gets its own, though the line fails at first', async () => {
    const piles = card.getByRole('listitem').filter({ hasText: '1 Dok., 1 S.' })
    const before = await piles.count()
    await card.getByRole('group', { name: 'Gescannte Dokumente' }).getByRole('checkbox').nth(1).check()
    await card.getByLabel('Seiten im Papierstapel').fill('1')
    for (const check of await checks.all()) await check.check()
    // Only the first request is cut off, and it never reaches the server. The second press must
    // therefore save, and exactly one protocol may be added.
    await page.route('**/api/scan-protokolle', (route) => route.abort(), { times: 1 })
    await save.click()
    await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
    await save.click()
    await expect(piles).toHaveCount(before + 1)
  })

  await test.step('a chosen paper that a colleague throws away holds up nobody', async () => {
    const papers = card.getByRole('group', { name: 'Gescannte Dokumente' })
    for (const at of [0, 1]) await papers.getByRole('checkbox').nth(at).check()
    await card.getByLabel('Seiten im Papierstapel').fill('2')
    for (const check of await checks.all()) await check.check()
    const colleague = await apiAs('director')
    const { items } = await (await colleague.get('/api/documents?limit=1')).json()
    // Throws away the first paper that the API lists. The step relies on this being one of the two
    // ticked above, which the count of one chosen paper confirms afterwards.
    await expect(await colleague.post(`/api/documents/${items[0].id}/trash`, { data: {} })).toBeOK()
    // This press saves no protocol but drops the vanished paper from the choice. The stack then
    // has to be corrected from 2 pages to 1 before the next press.
    await save.click()
    await expect(papers).toHaveAccessibleName('Gescannte Dokumente (1 gewählt, 1 Seiten)')
    await card.getByLabel('Seiten im Papierstapel').fill('1')
    await save.click()
    await expect(page.getByText('Scan-Protokoll gespeichert.').last()).toBeVisible()
    // The message above could still be that of an earlier pile; the emptied choice shows that this
    // one was saved too.
    await expect(papers).toHaveAccessibleName('Gescannte Dokumente (0 gewählt, 0 Seiten)')
  })
})
