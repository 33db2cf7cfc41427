import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'

test('who comes back to the company data sees what a colleague has changed, beside what they have typed', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/einstellungen/firma')
  await page.getByLabel('Geschäftsführer/in').fill('Miriam Kessler')
  const colleague = await apiAs('admin')
  expect(await colleague.patch('/api/settings/company', { data: { phone: '0221 999' } })).toBeOK()
  await comeBack(page)
  await expect(page.getByLabel('Telefon')).toHaveValue('0221 999')
  await expect(page.getByLabel('Geschäftsführer/in')).toHaveValue('Miriam Kessler')
})
