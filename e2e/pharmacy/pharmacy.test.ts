/*
 * Drives the pharmacy screen through a browser: the fridge log and the batch recall, a second
 * user's reading that turns up later, and the hint shown to a firm that lacks the pack. The tests
 * sign in through `signIn`, and `apiAs` plays a colleague who writes to the server behind the open
 * page.
 */
import { todayIso } from '@vandrel/shared'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'

test('checks the cold chain of the last month, and finds a recalled batch in its delivery', async ({
  page,
  signIn,
}) => {
  await signIn('director', '/apotheke')
  const cold = page.getByRole('region', { name: 'Kühlkette' })
  await expect(cold.getByRole('heading', { name: 'Arzneimittelkühlschrank' })).toBeVisible()
  await expect(cold.getByRole('listitem')).toContainText(/bis 9,5 °C · Maßnahme fehlt/)

  const recall = page.getByRole('region', { name: 'Chargenrückruf' })
  await recall.getByLabel('Charge(n)').fill('X7K22A')
  await recall.getByLabel('PZN').fill('2013218')
  // The check digit is wrong on purpose: the first six digits times 2 to 7 add up to 42, and 42
  // modulo 11 is 9, but the number ends in 8.
  await recall.getByLabel('PZN').press('Enter')
  await expect(recall.getByText('falsche Prüfziffer')).toBeVisible()
  const delivery = recall.getByRole('link', { name: 'Pharmahandel Neckar 55871' })
  await recall.getByLabel('Charge(n)').fill('Z99') // what was found for one batch says nothing about the next
  await expect(delivery).toBeHidden()
  await recall.getByLabel('Charge(n)').fill('X7K22A')
  await recall.getByRole('button', { name: 'Suchen' }).click()
  await delivery.click()
  await expect(page.getByRole('heading', { level: 1, name: 'Pharmahandel Neckar 55871' })).toBeVisible()
})

test('a screen left open learns of a colleague’s warm fridge when one comes back to it', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('director', '/apotheke')
  const found = page.getByRole('region', { name: 'Kühlkette' }).getByRole('listitem')
  // Pins the starting point before the colleague writes; without it, the count of two at the end
  // would prove nothing new.
  await expect(found).toHaveCount(1)
  const colleague = await apiAs('staff')
  const forms: { id: string; name: string }[] = await (await colleague.get('/api/forms')).json()
  const { id } = forms.find(({ name }) => name === 'Temperaturprotokoll')!
  const reading = {
    bereich: 'Arzneimittelkühlschrank',
    datum: todayIso(),
    t_min: 3,
    t_max: 14,
    mitarbeiter: 'T',
  }
  await colleague.post(`/api/forms/${id}/submissions`, { data: { data: reading, clientId: 'warm' } })
  await comeBack(page)
  await expect(found).toHaveCount(2)
})

test('tells a firm without the pharmacy’s pack where to get it', async ({ page, signIn }) => {
  await signIn('owner', '/apotheke')
  await expect(page.getByText('Das gibt es mit dem Paket Apotheke')).toBeVisible()
  // Checked after the hint has appeared, because `toBeHidden` also passes on a page that has not
  // drawn anything yet.
  await expect(page.getByRole('region', { name: 'Chargenrückruf' })).toBeHidden()
})
