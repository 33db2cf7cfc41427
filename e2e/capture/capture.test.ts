/*
 * Tests how files get into the app: by camera, gallery, file picker, drop or a share from another
 * app, with and without network. The page is worked like a user would, and the result is then read
 * back through the API, since a card on the screen does not prove what the server holds. Small
 * helpers build text files, choose them and look up documents by title. Two camera tests end in
 * joinAndOpen, which turns two photos into one document and returns the pages of its PDF.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import type { APIRequestContext, Page } from '@playwright/test'
import { holdFileOver } from '../testing/fileDrag'
import { expect, test } from '../testing/fixtures'
import { filmCamera } from './filmCamera'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const card = (page: Page, fileName: string) => page.getByRole('article', { name: fileName })
/**
 * The content comes from the name, so files with different names also differ in their bytes.
 */
const note = (name: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(`Inhalt von ${name}`) })

async function choose(page: Page, buttonName: string, files: ReturnType<typeof note>[]) {
  // The wait for the file chooser starts together with the click; begun afterwards, it could miss
  // the event.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, buttonName).click()])
  await chooser.setFiles(files)
}

async function documentsLike(api: APIRequestContext, title: RegExp) {
  // Looks at no more than 200 documents, so an empty result means "not there" only while the store
  // holds fewer than that.
  const { items } = await (await api.get('/api/documents?limit=200')).json()
  return (items as { title: string }[]).filter((document) => title.test(document.title))
}

/** Takes the scanner's two pages as one document and opens it. Gives its PDF's pages. */
async function joinAndOpen(page: Page, api: APIRequestContext) {
  await button(page, 'Übernehmen').click()
  await expect(page.getByText('2 Fotos – gehören sie zusammen?')).toBeVisible()
  await expect(page.getByRole('dialog').getByRole('listitem')).toHaveText(['Seite 1', 'Seite 2'])
  await button(page, 'Als ein Dokument').click()
  await expect(page.getByText('2 Fotos sind jetzt ein Dokument')).toBeVisible()
  await button(page, 'Öffnen').click()
  await page.waitForURL(/\/dokument\//)
  await page.getByRole('radio', { name: 'Beleg' }).click()
  await expect(page.locator('.evidence__pages > *')).toHaveCount(2)
  await expect(page.locator('.evidence__pages canvas').first()).toBeVisible()

  // The id is the last part of the address, which works as long as no query or trailing slash
  // follows it.
  const file = await api.get(`/api/documents/${page.url().split('/').at(-1)}/file`)
  return (await PDFDocument.load(await file.body())).getPages()
}

// The share test depends on a service worker, which takes in the posted form.
test.use({ serviceWorkers: 'allow' })

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true })

  test('says which of two projects a photo goes to, though only the ends of their names differ', async ({
    page,
    signIn,
    apiAs,
  }) => {
    const api = await apiAs()
    const nameOf = (house: number) => `Wohnanlage Birkenallee, Einbauschränke Haus ${house}`
    for (const house of [1, 2]) await api.post('/api/cases', { data: { name: nameOf(house) } })
    await signIn('owner', '/erfassen')
    const project = page.getByRole('combobox', { name: 'Projekt zuordnen (optional)' })
    await project.click()
    await page.getByRole('option', { name: nameOf(2) }).click()

    // Compares the full size of the name with the visible one, across and down. A text check would
    // pass even if the end were cut off, and the end is where the names differ: "Haus 1", "Haus
    // 2".
    const hidden = await project
      .getByText(nameOf(2))
      .evaluate((name) => [name.scrollWidth - name.clientWidth, name.scrollHeight - name.clientHeight])
    expect(hidden).toEqual([0, 0])

    // The next morning, the choice may stand below the fold.
    await expect(page.getByText(`Was Du hier erfasst, kommt zu „${nameOf(2)}“.`)).toBeVisible()
    await button(page, 'Kein Projekt').click()
    await expect(project).toContainText('Kein Projekt')
  })

  test('two pages under the camera become one PDF, one of them cropped by hand', async ({
    page,
    signIn,
    apiAs,
  }) => {
    const film = await filmCamera(page)
    await signIn('member', '/erfassen')
    // The lock lasts a second: it is watched in the page, where no frame is missed.
    const locked = page.waitForFunction(() => document.querySelector('.outline.is-lock polygon') !== null)
    await button(page, 'Mehrere Seiten').click()
    await locked
    // Page 1 has to be taken before the camera shows the next one. No shutter is pressed for
    // either page.
    await expect(button(page, /Seite 1 bearbeiten/)).toBeVisible()
    await film.show(2)
    await button(page, /Seite 2 bearbeiten/).click()
    await film.show(null)

    const corner = button(page, 'Ecke unten rechts')
    await corner.hover()
    const { x, y } = (await corner.boundingBox())!
    await page.mouse.down()
    // The steps make the browser report positions along the way, as in a real drag, instead of one
    // jump. Moving the bottom right corner up by over a hundred pixels gives the second page
    // another shape.
    await page.mouse.move(x + 22, y - 120, { steps: 4 })
    await page.mouse.up()
    await button(page, 'Übernehmen').click()
    await expect(corner).toBeHidden()

    const [whole, cropped] = await joinAndOpen(page, await apiAs('member'))
    // The difference may go either way; the margin of 5 keeps small deviations between two photos
    // from passing as a crop.
    expect(Math.abs(cropped!.getWidth() - whole!.getWidth())).toBeGreaterThan(5)
    // By now the document is open, so the camera must have been let go.
    expect(await film.isRunning()).toBe(false)
  })

  test('with the camera refused, pictures from the gallery do the same', async ({ page, signIn, apiAs }) => {
    const film = await filmCamera(page, { refused: true })
    await signIn('member', '/erfassen')
    await button(page, 'Mehrere Seiten').click()
    await expect(page.getByText('Kamera-Vorschau geht hier nicht')).toBeVisible()
    const photos = [await film.photo(1), await film.photo(2)]
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      button(page, 'Aus der Galerie').first().click(),
    ])
    // Both photos go in at once, and page 2 must appear as it does under the camera.
    await chooser.setFiles(photos)
    await expect(button(page, /Seite 2 bearbeiten/)).toBeVisible()
    expect(await joinAndOpen(page, await apiAs('member'))).toHaveLength(2)
  })

  test('who captured for a project captures for none after "Erfassen" in the menu', async ({
    page,
    signIn,
    apiAs,
  }) => {
    const projects: { id: string; name: string }[] = await (await (await apiAs()).get('/api/cases')).json()
    // The address chooses the project beforehand. Opening the same page from the menu has to drop
    // that choice, not carry it along.
    await signIn('owner', `/erfassen?caseId=${projects.find(({ name }) => name === 'Küche Hofer')!.id}`)
    const project = page.getByRole('combobox', { name: 'Projekt zuordnen' })
    await expect(project).toContainText('Küche Hofer')
    await button(page, 'Ansichten').click()
    await page.getByRole('dialog').getByRole('button', { name: 'Erfassen' }).click()
    await expect(project).toContainText('Kein Projekt')
  })

  test('a share waits for "Hochladen", and is then filed from its card', async ({ page, signIn, apiAs }) => {
    const api = await apiAs()
    await signIn('owner', '/erfassen')
    await page.evaluate(() => navigator.serviceWorker.ready)
    // A page loaded before the worker was active need not be under its control; the reload settles
    // that.
    await page.reload()
    // Builds the multipart form post with which a system hands shared files to an installed web
    // app, as a test cannot open the system's share menu.
    await page.evaluate(() => {
      const form = document.createElement('form')
      form.innerHTML = '<input name="files" type="file" id="shared">'
      document.body.append(
        Object.assign(form, { method: 'post', action: '/erfassen', enctype: 'multipart/form-data' }),
      )
    })
    await page.setInputFiles('#shared', note('geteilt.txt'))
    await page.evaluate(() => document.querySelector<HTMLInputElement>('#shared')!.form!.submit())

    await expect(page.getByRole('region', { name: '1 Datei geteilt – hochladen?' })).toContainText(
      'geteilt.txt',
    )
    // Until the user agrees, the shared file must not reach the server.
    expect(await documentsLike(api, /geteilt/)).toEqual([])
    await button(page, 'Hochladen').click()
    await button(page, 'Ablegen').click()
    await expect(page.getByText('Abgelegt.', { exact: true })).toBeVisible()
    // The list must hold exactly one document, so a share uploaded twice would fail as well.
    expect(await documentsLike(api, /geteilt/)).toMatchObject([{ source: 'share', status: 'filed' }])
    // An empty cache shows that the shared file was cleared away; left there, it could be offered
    // again.
    expect(
      await page.evaluate(async () => (await (await caches.open('zandro-share-target')).keys()).length),
    ).toBe(0)
  })
})

test('files dropped on the frame are uploaded; without network all waits, and goes out later', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  await signIn('owner', '/erfassen')
  const side = page.locator('.side')
  const veil = page.getByText('Zum Ablegen loslassen')
  // Holds a file over the target until the veil appears, then lets go. Each try replaces `letGo`,
  // and it is called after the retries, so one file is dropped however many tries it took.
  async function dropOn(target: typeof side, fileName: string) {
    let letGo = async () => {}
    // The frame takes drops once its code has come.
    await expect(async () => {
      letGo = await holdFileOver(target, fileName)
      // Half a second, so that a try made too early is soon repeated.
      await expect(veil).toBeVisible({ timeout: 500 })
    }).toPass()
    await letGo()
    await expect(veil).toBeHidden()
  }

  await dropOn(side, 'ziehen-rahmen.txt')
  await expect(side.getByRole('link', { name: 'Dokument abgelegt aus Datei-Upload' })).toBeVisible()
  await dropOn(page.getByRole('region', { name: 'Neues Dokument' }), 'ziehen-seite.txt')
  await expect(card(page, 'ziehen-seite.txt').getByRole('button', { name: 'Ablegen' })).toBeVisible()
  // A drop on the frame gets its link in the side bar and no card. The other file's card is
  // awaited first, so the page is known to show cards by now.
  await expect(card(page, 'ziehen-rahmen.txt')).toBeHidden()

  async function chooseProject(name: RegExp) {
    await page.getByRole('combobox', { name: 'Projekt zuordnen' }).click()
    await page.getByRole('option', { name }).click()
  }
  await context.setOffline(true)
  await choose(page, 'Datei wählen', [note('keller.txt')])
  await expect(card(page, 'keller.txt')).toContainText('offline gespeichert')
  // Chosen after the first file was captured, the project still applies to it; going back to "Kein
  // Projekt" then takes it from neither file.
  await chooseProject(/Küche Hofer/)
  await choose(page, 'Datei wählen', [note('keller-2.txt')])
  await expect(page.getByText('offline gespeichert')).toHaveCount(2)
  await chooseProject(/Kein Projekt/)
  await expect(page.getByText(/offline gespeichert.* · Küche Hofer/)).toHaveCount(2)
  await choose(page, 'Datei wählen', [note('tanken.txt')])
  await expect(page.getByText('offline gespeichert')).toHaveCount(3)
  await chooseProject(/Praxis Lindner/)
  // Captured while "Kein Projekt" was chosen on purpose, this file keeps to that when another
  // project is picked afterwards.
  await expect(card(page, 'tanken.txt')).toContainText('ohne Projekt')
  await dropOn(side, 'ziehen-keller.txt')
  await expect(side).toContainText('4 Dokumente warten')
  expect(await documentsLike(api, /keller/)).toEqual([])

  await context.setOffline(false)
  await expect(card(page, 'keller.txt').getByRole('link', { name: 'Öffnen' })).toBeVisible()
  // Two files dropped online and the four that waited make six. Waiting for the total here lets
  // the API checks below run once everything has arrived.
  await expect(side).toContainText(/6 Dokumente abgelegt.* nachgereicht/)
  expect(await documentsLike(api, /^ziehen/)).toHaveLength(3)
  const inKitchen = { case: { name: 'Küche Hofer' } }
  // The ^ leaves out "ziehen-keller.txt", which was dropped while another project was chosen.
  expect(await documentsLike(api, /^keller/)).toMatchObject([inKitchen, inKitchen])
  expect(await documentsLike(api, /^tanken/)).toMatchObject([{ case: null }])
})

test('a full device calls no capture saved, and asks to leave the app open', async ({
  page,
  context,
  signIn,
}) => {
  await signIn('owner', '/erfassen')
  // Makes writes to IndexedDB fail as on a full device. The change lives in this page and would be
  // lost on a reload, so it comes after signing in and the test stays on the page.
  await page.evaluate(() => {
    IDBObjectStore.prototype.add = IDBObjectStore.prototype.put = () => {
      throw new DOMException('Full', 'QuotaExceededError')
    }
  })
  await context.setOffline(true)
  await choose(page, 'Datei wählen', [note('voll.txt')])
  await expect(page.getByText('1 Erfassung wartet – lass die App offen')).toBeVisible()
  await expect(card(page, 'voll.txt')).toContainText('Wird übertragen, sobald Netz da ist')
  // The waiting card is checked first, so this absence is not just that of a page that has yet to
  // react.
  await expect(page.getByText(/gespeichert/)).toHaveCount(0)

  await context.setOffline(false)
  // With nothing written to the database, the open page itself has to bring the file to the
  // server.
  await expect(card(page, 'voll.txt').getByRole('link', { name: 'Öffnen' })).toBeVisible()
})
