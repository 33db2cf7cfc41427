/*
 * Visits actions, a form and a note while the server answers, then lets the API fail and opens the
 * same places again. What the second round shows can't come from a fresh API answer, so the first
 * round has to touch each place beforehand.
 */
import { notesOn } from '../notes/notesPage'
import { expect, test } from '../testing/fixtures'

test.use({ serviceWorkers: 'allow' })

test('while the server restarts, notes, forms, actions and conversations come from the device', async ({
  page,
  context,
  signIn,
}) => {
  const report = page.getByRole('button', { name: 'Mangel melden' })
  const notes = notesOn(page)
  const action = page.getByRole('button', { name: /^Rechnung schreiben/ })
  const conversation = page.getByRole('link', { name: /Rechnungslauf/ })

  await signIn('owner', '/aktionen')
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  // This load has the worker in control from its start, which the very first one had not.
  await page.reload()
  await expect(action).toBeVisible()
  await page.goto('/formulare')
  await page.getByRole('link', { name: /^Mängelanzeige/ }).click()
  await expect(report).toBeVisible()
  // The form's address holds an id that the test can't know ahead, so it is read off the page.
  const formPath = new URL(page.url()).pathname
  await page.goto('/notizen')
  await notes.book('Baustellen').click()
  await notes.button('Aufmaß Küche Hofer').click()
  await expect(notes.text).toContainText('Fensterwand')

  // Unlike a dead network, this is an answer that arrives, with an error status and HTML where the
  // app expects data.
  const badGateway = { status: 502, contentType: 'text/html', body: '<h1>502 Bad Gateway</h1>' }
  await context.route('**/api/**', (route) => route.fulfill(badGateway))
  await page.reload()
  await expect(notes.text).toContainText('Fensterwand')
  await page.goto(formPath)
  await expect(report).toBeVisible()
  await page.goto('/aktionen')
  await expect(action).toBeVisible()
  await expect(conversation).toBeVisible()
})
