/*
 * Drives the chat page in a browser to check what becomes of files added to a question: pasted and
 * dropped ones, ones whose upload is stopped, and scans made while an answer is still running. The
 * tests share the locators and the ask helper that chatOn returns. Waiting states are made by
 * hand, through a route that leaves requests open or answers that the server holds back, so each
 * lasts until the test ends it.
 */
import { filmCamera } from '../capture/filmCamera'
import { holdFileOver } from '../testing/fileDrag'
import { expect, test } from '../testing/fixtures'
import { chatOn } from './chatPage'

test('pasted and dropped files go with the question, and stand in its bubble after a reload', async ({
  page,
  signIn,
}) => {
  const { field, answer, questions, ask } = chatOn(page)
  await signIn('member', '/')

  // The event is built inside the page, because DataTransfer and ClipboardEvent are browser
  // objects. With bubbles set, a handler on an ancestor of the field hears it too.
  await field.evaluate((element) => {
    const clipboardData = new DataTransfer()
    clipboardData.items.add(new File(['Eingefügt'], 'eins.txt', { type: 'text/plain' }))
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
  })
  for (const [target, name, invitation] of [
    [page.getByRole('region', { name: 'Überblick' }), 'zwei.txt', 'Loslassen zum Anhängen'],
    [field, 'drei.txt', 'Loslassen – ich lese die Dateien'],
  ] as const) {
    const drop = await holdFileOver(target, name)
    await expect(page.getByText(/^\s*Loslassen/)).toHaveText(invitation)
    await drop()
  }
  const attached = page.getByRole('list', { name: 'Anhänge' }).getByRole('listitem')
  // An array demands exactly these entries in this order, so each way of adding a file has to
  // append to the list and not replace it.
  await expect(attached).toHaveText(['eins.txt', 'zwei.txt', 'drei.txt'])

  await ask('Was?')
  await expect(answer).toHaveAttribute('aria-busy', 'false')
  await page.reload()
  await expect(questions.getByText('drei', { exact: true })).toBeVisible()
})

test('a question stopped while its files upload comes back into the field, and can then be asked', async ({
  page,
  signIn,
}) => {
  const { field, answer, questions, ask } = chatOn(page)
  await signIn('member', '/')
  let isSlow = true
  // A handler that neither continues, fulfils nor aborts leaves its request pending. The flag is
  // read anew for each request, so setting it to false later lets the next upload through without
  // touching the route.
  await page.route('**/api/documents', (route) => (isSlow ? undefined : route.continue()))
  const drop = await holdFileOver(field, 'brief.txt')
  await drop()
  await ask('Leg das ab')
  await expect(questions).toContainText('Wird gesendet …')

  await field.fill('Bitte gleich')
  await page.getByRole('button', { name: 'Stopp', exact: true }).click()
  await expect(questions).toHaveCount(0)
  // The stopped question goes before what was typed in the meantime, joined by a line break.
  await expect(field).toHaveValue('Leg das ab\nBitte gleich')
  await expect(page.getByRole('list', { name: 'Anhänge' })).toHaveText('brief.txt')

  isSlow = false
  await page.getByRole('button', { name: 'Senden', exact: true }).click()
  await expect(answer).toContainText('brief')
  await expect(questions).toHaveCount(1)
})

test('a scan made during an answer follows it, and is filed also when the app is closed before', async ({
  page,
  server,
  signIn,
  apiAs,
}) => {
  const { answer, answers, ask } = chatOn(page)
  const api = await apiAs('member')
  const documentCount = async () => (await (await api.get('/api/documents?limit=200')).json()).items.length
  const before = await documentCount()
  const film = await filmCamera(page, { refused: true })

  async function scanDuringAnswer(sheet: number) {
    // Holding starts before the question is asked, so the answer can't finish while the scan is
    // made. The caller gets the release function and decides when it may end.
    const release = server.holdAnswers()
    await ask('Such Hofer')
    await expect(answer).toContainText('Ich habe in der')
    await page.getByRole('button', { name: 'Hinzufügen' }).click()
    await page.getByRole('menuitem', { name: 'Kamera' }).click()
    await expect(page.getByText('Kamera-Vorschau geht hier nicht')).toBeVisible()
    // The wait starts together with the click, as the chooser could otherwise open before anyone
    // listens.
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByRole('button', { name: 'Aus der Galerie' }).first().click(),
    ])
    await chooser.setFiles(await film.photo(sheet))
    await page.getByRole('button', { name: '1 Seite senden' }).click()
    await expect(page.getByText('Ich sende das, sobald die Antwort fertig ist.')).toBeVisible()
    return release
  }
  await signIn('member', '/')

  const endFirst = await scanDuringAnswer(1)
  endFirst()
  await expect(answers).toHaveCount(2)
  await expect(answer).toHaveAttribute('aria-busy', 'false')
  expect(await documentCount()).toBe(before + 1)

  await page.goto('/')
  const endSecond = await scanDuringAnswer(2)
  // The reload stands for closing the app. The answer is released only after the count has reached
  // before + 2, so the filing can't depend on its end.
  await page.reload()
  await expect.poll(documentCount).toBe(before + 2)
  endSecond()
})
