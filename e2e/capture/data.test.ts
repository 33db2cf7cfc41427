/*
 * Walks a folder of old documents through the settings page for data: choosing, checking,
 * confirming, importing and exporting as a ZIP. The first test is one long chain in which each
 * step needs the state left by the one before. What it wrote to disk at the start is compared with
 * what it unpacks at the end. The second test checks what a member sees there and which requests
 * the page sends.
 */
import { strFromU8, unzipSync } from 'fflate'
import { mkdir, readFile, truncate, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test } from '../testing/fixtures'

/**
 * The two leases hold the same text under different names, so one of them counts as a duplicate.
 * The empty PDF gets its size only after it has been written.
 */
const OLD_ARCHIVE = {
  'Miete/Halle.txt': 'Mietvertrag über die Halle',
  'Miete/Halle (Kopie).txt': 'Mietvertrag über die Halle',
  'Post/Gruß.txt': 'Frohe Ostern',
  'Post/Rundgang.mov': 'kein Papier',
  'Post/Ordner.pdf': '',
}

test('an old folder is looked at, imported after the yes, and comes out again in the ZIP', async ({
  page,
  signIn,
}, testInfo) => {
  const folder = testInfo.outputPath('Alt')
  for (const [path, text] of Object.entries(OLD_ARCHIVE)) {
    await mkdir(dirname(join(folder, path)), { recursive: true })
    await writeFile(join(folder, path), text)
  }
  // Lengthens the empty file with zero bytes to 52 * 1,048,576 = 54,525,952 bytes, without
  // building that much text in memory.
  await truncate(join(folder, 'Post/Ordner.pdf'), 52 * 2 ** 20) // turned away, and the others come all the same
  const press = (name: string) => page.getByRole('button', { name }).click()
  await signIn('owner', '/einstellungen/daten')

  async function chooseFolder() {
    // The wait has to begin before the press, or the chooser could open unnoticed.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Ordner wählen')])
    await chooser.setFiles(folder)
  }
  // Only the first matching request is aborted. The first choice of the folder therefore stops at
  // 0 of 5, and the second gets through.
  await page.route('**/api/imports/*/files', (route) => route.abort(), { times: 1 })
  await chooseFolder()
  await expect(page.getByText('Erst 0 von 5 Dateien geprüft.')).toBeVisible()
  await chooseFolder()
  await expect(page.getByText('Erst 0 von 5 Dateien geprüft.')).toBeHidden()
  // Of five files, two are refused and three remain. One of those is the second lease, which
  // leaves the two that the later button offers to import.
  await expect(
    page.getByText('3 Dateien, davon 1 schon in der Ablage oder doppelt, 2 nicht annehmbar.'),
  ).toBeVisible()
  await press('Nicht annehmbar (2)')
  await expect(page.getByText('Alt/Post/Ordner.pdf – Die Datei ist zu groß')).toBeVisible()
  await expect(page.getByText('Alt/Post/Rundgang.mov – Dieses Dateiformat')).toBeVisible()
  await page.getByRole('combobox', { name: 'Ziel für Miete' }).click()
  await page.getByRole('option', { name: 'Baustellen / Küche Hofer' }).click()

  // The target chosen for the folder has to outlive a reload before the import starts.
  await page.reload()
  await expect(page.getByRole('combobox', { name: 'Ziel für Miete' })).toContainText('Küche Hofer')

  await press('Ja, als Massen-Import starten')
  await expect(page.getByText('Dafür braucht der Server eine KI.')).toBeVisible()
  await press('Ja, 2 Dateien importieren')
  await expect(page.getByText('Import läuft im Hintergrund.')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Fertig: 2 abgelegt, 1 Dublette übersprungen.')).toBeVisible()
  await press('Nicht annehmbar (2)') // they are still to be seen to before the old folder goes
  await expect(page.getByText('Alt/Post/Ordner.pdf – Die Datei ist zu groß')).toBeVisible()
  await expect(page.getByText('Alt/Post/Rundgang.mov – Dieses Dateiformat')).toBeVisible()

  await press('Export starten')
  await expect(page.getByText(/Fertig: \d+ Dateien/)).toBeVisible()
  const [download] = await Promise.all([page.waitForEvent('download'), press('Herunterladen')])
  const files = unzipSync(await readFile(await download.path()))
  // The prefix fits both "Halle.txt" and "Halle (Kopie).txt", so a list of exactly one text proves
  // that the duplicate was not stored as well.
  const lease = Object.keys(files).filter((name) => name.startsWith('Dokumente/Baustellen/Küche Hofer/Halle'))
  expect(lease.map((name) => strFromU8(files[name]!))).toEqual([OLD_ARCHIVE['Miete/Halle.txt']])
  expect(strFromU8(files['Verzeichnis.csv']!)).toContain('Gruß.txt')
})

test('a member can import, and never asks for exports', async ({ page, signIn }) => {
  const asked: string[] = []
  // Listens from before the sign-in, so that requests made while the page loads are counted too.
  page.on('request', (request) => asked.push(request.url()))
  await signIn('member', '/einstellungen/daten')
  await expect(page.getByRole('button', { name: 'ZIP wählen' })).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Alles exportieren' })).toBeHidden()
  expect(asked.filter((url) => url.includes('/api/exports'))).toEqual([])
})
