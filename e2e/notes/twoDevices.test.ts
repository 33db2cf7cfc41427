import { expect, test } from '../testing/fixtures'
import { notesOn } from './notesPage'

test('a page that is open on two devices is written on in turn, and nothing is displaced', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/notizen')
  const laptop = notesOn(page)
  const id = await laptop.newPage()
  await laptop.text.pressSequentially('Einkauf')
  await expect(laptop.saved).toBeVisible()

  const phonePage = await openAs('owner', `/notizen/${id}`)
  const phone = notesOn(phonePage)
  await phone.text.click()
  await phonePage.keyboard.press('Control+End')
  await phonePage.keyboard.type('\nLeim\nSchrauben')
  await expect(phone.saved).toBeVisible()

  await expect(laptop.text).toHaveText('EinkaufLeimSchrauben', { timeout: 15_000 })
  await page.keyboard.type(' für Hofer') // the caret has stayed behind the first word
  await expect(laptop.saved).toBeVisible()
  await expect(phone.text).toHaveText('Einkauf für HoferLeimSchrauben', { timeout: 15_000 })

  await laptop.button('Verlauf').click()
  const history = page.getByRole('dialog', { name: 'Verlauf' })
  await expect(history).toBeVisible()
  await expect(history).not.toContainText('Konflikt')
})
