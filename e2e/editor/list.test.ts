import { expect, test } from '../testing/fixtures'
import { addLetter, fileForGuest } from './openLetter'

test('starts documents from a template and from a sentence, and finds them again', async ({
  page,
  signIn,
}) => {
  const scripts: string[] = []
  page.on('request', (request) => scripts.push(request.url()))
  await signIn('member', '/dokumente')
  const recent = page.getByRole('region', { name: 'Zuletzt bearbeitet' })
  await expect(recent.getByRole('link').first()).toBeVisible()
  expect(scripts.filter((address) => address.includes('tiptap'))).toEqual([])

  await page
    .getByRole('region', { name: 'Neues Dokument' })
    .getByRole('button', { name: /^Protokoll/ })
    .dblclick()
  await expect(page).toHaveURL(/\/dokumente\/[\w-]+$/)
  await page.goBack()
  await expect(recent.getByRole('link', { name: /Protokoll vom .*Teilnehmer Ergebnisse/ })).toHaveCount(1)

  const request = page.getByRole('textbox', { name: 'Auftrag an die Schreibhilfe' })
  await request.fill('kostenvoranschlag für den Zaun')
  await page.getByRole('link', { name: 'Kalender' }).click()
  await expect(page).toHaveURL(/\/kalender/)
  await page.goBack()
  await expect(request).toHaveValue('kostenvoranschlag für den Zaun')
  await request.press('Enter')
  await expect(page).toHaveURL(/\/dokumente\/[\w-]+/)
  await page.goBack()
  await expect(request).toHaveValue('')

  await recent.getByRole('searchbox', { name: 'Dokumente durchsuchen' }).fill('ZAUN')
  await expect(recent.getByRole('link')).toHaveText([/^Kostenvoranschlag für den Zaun.*Leer.*Angebot/])
  await recent.getByRole('button', { name: 'Briefe' }).click()
  await expect(recent.getByText('Nichts gefunden')).toBeVisible()
})

test('shows a guest only what was filed for them, once it can be loaded', async ({ page, signIn, apiAs }) => {
  const api = await apiAs()
  await fileForGuest(api, await addLetter(api, 'Theke aus Eiche'))
  await page.route('**/api/editor-docs', (route) => route.abort())
  await signIn('guest', '/dokumente')
  const retry = page.getByRole('button', { name: 'Noch einmal versuchen' })
  await expect(retry).toBeVisible()
  await page.unroute('**/api/editor-docs')
  await retry.click()

  await expect(page.getByRole('region', { name: 'Zuletzt bearbeitet' }).getByRole('link')).toHaveText([
    /Brief an Hofer/,
  ])
  await expect(page.getByRole('form', { name: 'Mit der Schreibhilfe anfangen' })).toHaveCount(0)
  await expect(page.getByRole('region', { name: 'Neues Dokument' })).toHaveCount(0)
})

test('names a letter after its subject, also the next one’s, as long as it has no name of its own', async ({
  page,
  signIn,
}) => {
  await signIn('member', '/dokumente')
  await page
    .getByRole('region', { name: 'Neues Dokument' })
    .getByRole('button', { name: /^Brief/ })
    .click()
  const [title, subject] = [page.getByLabel('Titel'), page.getByLabel('Betreff')]
  const write = async (text: string) => {
    await subject.fill(text)
    await subject.press('Tab')
  }
  for (const text of ['Mahnung Ahlers', 'Widerspruch Brandt']) {
    await write('') // many empty the whole head first
    await write(text)
    await expect(title).toHaveValue(text)
    await title.fill(`Kopie von ${text}`)
  }
  await title.fill('Widerspruch gegen den Bescheid')
  await write('Widerspruch vom 2. Januar')
  await expect(title).toHaveValue('Widerspruch gegen den Bescheid')
  await page.goBack()
  const recent = page.getByRole('region', { name: 'Zuletzt bearbeitet' })
  await recent.getByRole('link', { name: /^Widerspruch gegen den Bescheid/ }).click()

  await title.fill('Widerspruch vom 2. Januar')
  await subject.fill('Kündigung Ahlers')
  await page.goBack() // with the caret still in the field
  await expect(recent.getByRole('link', { name: /^Kündigung Ahlers/ })).toBeVisible()
})
