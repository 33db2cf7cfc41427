/*
 * Drives the settings pages for speech, the local AI and the firm's vocabulary through a browser,
 * the way a user clicks them. The first two tests call their helpers and register their routes
 * before signIn opens the page, so that its first load already meets them. Each test is one long
 * path whose later steps lean on what earlier ones left behind, such as a downloaded model or a
 * saved setting, so the steps can't be reordered freely.
 */
import { expect, test } from '../testing/fixtures'
import { playRuntime, watchDevices, WITH_MICROPHONE } from './devices'

test.use(WITH_MICROPHONE)

test('a speech model is loaded, tried and deleted; the voice is heard; the site mode is switched', async ({
  page,
  signIn,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const devices = await watchDevices(page)
  await playRuntime(page)
  await signIn('member', '/einstellungen/sprache')
  await expect(page.getByText('Server: nicht eingerichtet')).toBeVisible()

  await button('Diktat ausprobieren').click()
  await page.getByRole('dialog', { name: '„Schnell“ herunterladen?' }).getByText('Ja, herunterladen').click()
  await expect(page.getByText('„Schnell“ liegt jetzt auf dem Gerät')).toBeVisible()
  await button('Schnell vom Gerät löschen').click()
  await button('Ja, löschen').click()
  await expect(page.getByText('ca. 80 MB · noch nicht geladen')).toBeVisible()

  await button('Erkennung des Browsers').click()
  await button('Diktat ausprobieren').click()
  await expect(page.getByText('Ich höre zu …')).toBeVisible()
  await button('Fertig – erkennen').click()
  await expect(page.getByText('„vom Browser gehört“ (Browser)')).toBeVisible()

  // One key press moves the slider by one step; after the reload below, the page has to show the
  // result as 1,1×.
  await page.getByRole('slider', { name: 'Tempo' }).press('ArrowRight')
  await button('Probe hören').click()
  await expect.poll(devices.spoken).toContain('liegt im Ordner Halle 3.')

  await page.getByRole('switch', { name: 'Baustellen-Modus auf diesem Gerät' }).click()
  await expect(page.getByRole('switch', { name: 'Baustellen-Modus auf diesem Gerät' })).toBeChecked()
  // The reload drops what lives in memory, so the tempo and the site mode can only come back from
  // where they were saved.
  await page.reload()
  await expect(page.getByText('1,1×').first()).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('data-site', 'on')

  await button('Über den Server').click()
  await button('Diktat ausprobieren').click()
  await devices.expectMicrophone('on')
  // Following a link while the dictation still listens has to release the microphone, without a
  // click on the button that ends it.
  await page.getByRole('link', { name: 'Ablage', exact: true }).click()
  await devices.expectMicrophone('off')

  const bar = page.getByRole('navigation', { name: 'Baustellen-Modus' })
  await bar.getByRole('link', { name: 'Mangel' }).click()
  await expect(page.locator('[data-guide=composer]').getByRole('textbox')).toHaveValue('Mangel ')
  await devices.expectMicrophone('on')
  await expect(bar).toBeHidden()
})

test('the local AI runs in the browser or on a computer of the firm', async ({ page, signIn }) => {
  // Without exact, a name matches as a substring in either case: 'Aus' would also find 'Kurz
  // ausprobieren', and 'Herunterladen' would find 'Ja, herunterladen'.
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.addInitScript(() => Object.defineProperty(navigator, 'gpu', { value: {} }))
  await playRuntime(page)
  // The page asks a foreign origin here, so the answer needs the CORS header. The route matches
  // only the full address, which 'werkstatt/' has to become first: scheme and port added, slash
  // dropped.
  await page.route('http://werkstatt:11434/api/tags', (route) =>
    route.fulfill({ json: { models: [{ name: 'klein' }] }, headers: { 'Access-Control-Allow-Origin': '*' } }),
  )
  await signIn('member', '/einstellungen/lokale-ki')

  await button('Im Browser').click()
  await expect(page.getByText('Lade zuerst ein Modell herunter')).toBeVisible()
  await expect(button('Aus')).toHaveAttribute('aria-pressed', 'true')

  await button('Herunterladen').first().click()
  await button('Ja, herunterladen').click()
  // Nobody clicks 'Im Browser' a second time: the choice refused above for want of a model takes
  // effect once the download is done.
  await expect(button('Im Browser')).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByRole('dialog')).toBeHidden()
  await button('Kurz ausprobieren').click()
  await expect(page.getByText(/^„Beim Ablegen\.“ · \d/)).toBeVisible()

  await page.getByLabel('Adresse').fill('werkstatt/')
  await page.getByLabel('Adresse').press('Enter')
  await expect(page.getByText(/Verbunden · 1 Modell in/)).toBeVisible()
  await button('Ollama im Netz').click()
  await expect(button('Ollama im Netz')).toHaveAttribute('aria-pressed', 'true')
  await page.reload()
  await expect(page.getByLabel('Adresse')).toHaveValue('http://werkstatt:11434')
  await expect(page.getByRole('combobox', { name: 'Modell' })).toHaveText('klein')
})

test('the firm keeps its own words, and a guest reads those that name nobody', async ({ page, signIn }) => {
  const terms = page
    .getByRole('main')
    .getByRole('listitem')
    .filter({ hasText: /Fachwort|Lieferant \/|Projekt \// })
  const field = page.getByLabel('Neuer Begriff')
  const wordsOnDevice = () => page.evaluate(() => localStorage['zandro.offline-vocab.v1'])
  await signIn('member', '/einstellungen/wortschatz')
  await expect(terms).toHaveCount(4)

  let save!: () => void
  // Holds back the POST until save is called, so that the test can type on while the first word is
  // still being saved. The executor runs at once, so save is set before its first use.
  const typedOn = new Promise<void>((resolve) => (save = resolve))
  await page.route('**/api/vocabulary', async (route) => {
    if (route.request().method() === 'POST') await typedOn
    return route.fallback()
  })
  await field.fill(' Ästling Furniere ')
  await field.press('Enter')
  await field.pressSequentially('multiplex')
  save()
  await expect(terms).toHaveCount(5)
  await field.press('Enter')
  await expect(field).toHaveValue('')
  await page.getByRole('button', { name: '„Blockrahmenzarge“ entfernen' }).click()
  await page.getByRole('button', { name: 'Ja, entfernen' }).click()
  // Four terms plus the new one less the removed one make four: 'multiplex' differs from the
  // existing entry only in case and adds nothing. The array also checks the order, with Ä sorted
  // as A.
  const left = [/^Alte Mälzerei/, /^Ästling Furniere/, /^Multiplex/, /^Sägewerk/]
  await expect(terms).toHaveText(left)
  expect(await wordsOnDevice()).toMatch(/^\["Alte Mälzerei","Ästling Furniere",.*"Miriam Kessler"/)

  await signIn('guest', '/einstellungen/wortschatz')
  await expect(terms).toHaveText([/^Multiplex/])
  await expect(field).toBeHidden()
  await expect(terms.getByRole('button')).toHaveCount(0)
})
