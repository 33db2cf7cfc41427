/*
 * Checks how unsaved typing gets on with what a colleague stores through the API: after comeBack,
 * an untouched field takes the stored value and a typed one stays.
 */
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'

test('who comes back to the company data sees what a colleague has changed, beside what they have typed', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/einstellungen/firma')
  await page.getByLabel('Geschäftsführer/in').fill('Miriam Ott-Kessler')
  const colleague = await apiAs('admin')
  expect(await colleague.patch('/api/settings/company', { data: { phone: '0221 999' } })).toBeOK()
  await comeBack(page)
  await expect(page.getByLabel('Telefon')).toHaveValue('0221 999')
  await expect(page.getByLabel('Geschäftsführer/in')).toHaveValue('Miriam Ott-Kessler')

  // Where both have changed the same, the saved value replaces the other one, which is told.
  const theirs = { managingDirector: 'M. Ott', phone: '0221 888' }
  expect(await colleague.patch('/api/settings/company', { data: theirs })).toBeOK()
  await comeBack(page)
  // The phone was never typed here, so it simply follows to the newer number. The director differs
  // on both sides, and that comes out at the save.
  await expect(page.getByLabel('Telefon')).toHaveValue('0221 888')
  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(page.getByText('Inzwischen stand hier „M. Ott“.')).toBeVisible()
})
