/*
 * Opens /lenkzeiten with the check itself answered by the test, so the assertions depend on how
 * the page reads, sends and shows a CSV file. The first test captures the text that was sent and
 * later lays a slower route over the first, to see what becomes of old findings. The second checks
 * that a staff account gets a notice in place of the file button.
 */
import { expect, test } from '../testing/fixtures'

test('shows what a check of driving times found, with the umlauts of an old export', async ({
  page,
  signIn,
}) => {
  let sent = ''
  await page.route('**/api/spedition/lenkzeiten/pruefen', (route) => {
    sent = route.request().postDataJSON().csv
    const finding = {
      severity: 'verstoss',
      at: '2026-03-04T09:36:00Z',
      text: 'Nach 4,5 Stunden fehlt die Pause.',
      law: 'Art. 7',
    }
    const driver = {
      driver: 'Jürgen Maß',
      from: '2026-03-04T05:06:00Z',
      to: '2026-03-04T15:00:00Z',
      drivingHours: 8.125,
      findings: [finding],
    }
    const quiet = { ...driver, driver: 'Ada Lenz', findings: [] }
    return route.fulfill({
      json: { drivers: [driver, quiet], skipped: [{ line: 7, reason: 'kein Beginn' }], source: 'Tacho-CSV' },
    })
  })
  await signIn('director', '/lenkzeiten')
  // The wait has to be registered before the click, or the event could pass unheard.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'CSV-Datei wählen' }).click()
  // In latin1 the ü and the ß are one byte each, which is not valid UTF-8. The check of the sent
  // text therefore fails if the page decodes the file as UTF-8.
  const buffer = Buffer.from('Fahrer;Beginn\nJürgen Maß;', 'latin1')
  await (await chooser).setFiles({ name: 'woche.csv', mimeType: 'text/csv', buffer })

  const driver = page.getByRole('region', { name: 'Jürgen Maß' })
  await expect(driver).toContainText('04.03.2026 05:06 – 04.03.2026 15:00 · 8,125 h gelenkt')
  await expect(driver.getByRole('listitem')).toContainText('Nach 4,5 Stunden fehlt die Pause.')
  await expect(page.getByRole('region', { name: 'Ada Lenz' })).toContainText('Keine Auffälligkeiten.')
  await expect(page.getByText('1 Zeile übersprungen')).toBeVisible()
  expect(sent).toContain('Jürgen Maß')

  await test.step('an empty file doesn’t get what was found in the one before', async () => {
    const pick = page.locator('input[type=file]')
    // Playwright asks the newest route first; fallback then hands the call to the handler above,
    // half a second late.
    await page.route('**/api/spedition/lenkzeiten/pruefen', async (route) => {
      await page.waitForTimeout(500)
      await route.fallback()
    })
    await pick.setInputFiles({ name: 'spät.csv', mimeType: 'text/csv', buffer })
    await expect(driver).toBeHidden()
    await pick.setInputFiles({ name: 'leer.csv', mimeType: 'text/csv', buffer: Buffer.from(' ') })
    await expect(page.getByText('Wähl zuerst eine CSV-Datei.')).toBeVisible()
    // 700 ms outlast the delay of 500 ms, so a late answer for the first file would be showing by
    // now.
    await page.waitForTimeout(700)
    await expect(driver).toBeHidden()
  })
})

test('keeps driving times from everyone but the management', async ({ page, signIn }) => {
  await signIn('staff', '/lenkzeiten')
  await expect(page.getByText('Nur für Inhaber und Verwaltung')).toBeVisible()
  await expect(page.getByRole('button', { name: 'CSV-Datei wählen' })).toBeHidden()
})
