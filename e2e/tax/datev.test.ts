/*
 * Covers the hand-over of bookings to the tax adviser, from the first missing number to the
 * downloaded archive. The tests mix real and made-up answers: bookings come from the server, while
 * batches and export times are given by the test so that the texts on the page are known. Each
 * route therefore has to be set before the step that triggers its request. The last test checks
 * that a member gets an explanation where the others get the button.
 */
import { addMonths, todayIso } from '@vandrel/shared'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'

test('shows a month’s bookings, and makes the batch once the adviser’s numbers are there', async ({
  page,
  signIn,
}) => {
  // Listing and making batches share one address, so the method decides: a POST gets the made-up
  // batch, and anything else goes on to the server.
  await page.route('**/api/datev/exports', (route) =>
    route.request().method() === 'POST'
      ? route.fulfill({
          json: {
            id: 'e1',
            period: '2026-11',
            periodLabel: 'November 2026',
            count: 1,
            total: 119,
            createdAt: '2026-12-27T09:05:00+01:00',
            createdVia: 'workflow',
            fileName: 'EXTF_Buchungsstapel.csv',
          },
        })
      : route.continue(),
  )
  await page.route('**/api/datev/exports/e1/zip', (route) => route.fulfill({ body: 'PK' }))
  await signIn('owner', '/einstellungen/steuerberater')
  const batch = page.getByRole('button', { name: 'Buchungsstapel erzeugen' })
  // Waits for the bookings first, so that the disabled button below can't be put down to a list
  // that is still loading.
  await expect(page.getByRole('list', { name: 'Buchungen' }).getByRole('listitem').first()).toBeVisible()
  await expect(batch).toBeDisabled()

  const numbers = page.getByRole('form', { name: 'Angaben für DATEV' })
  // Three digits are one too few for the allowed 4 to 7; the second attempt uses seven.
  await numbers.getByLabel('Beraternummer').fill('999')
  await numbers.getByLabel('Mandantennummer').fill('10001')
  await numbers.getByRole('button', { name: 'Speichern' }).click()
  await expect(numbers.getByText('Die Beraternummer hat 4 bis 7 Ziffern')).toBeVisible()
  await numbers.getByLabel('Beraternummer').fill('1234567')
  // Saving fetches the preview again. Waiting until that answer has arrived in full keeps it clear
  // of the route set next, which is meant for the later request.
  const preview = page.waitForResponse('**/api/datev/preview?*')
  await numbers.getByRole('button', { name: 'Speichern' }).click()
  await (await preview).finished()

  await page.route('**/api/datev/preview?*', async (route) => {
    const answer = await route.fetch()
    // Keeps the real preview and changes just the time of the last export, as if someone else had
    // exported at 09:04.
    await route.fulfill({ json: { ...(await answer.json()), lastExportAt: '2026-12-27T09:04:00+01:00' } })
  })
  await comeBack(page) // above the long list, the page tells of it unseen
  await expect(page.getByText('Zuletzt exportiert am 27.12.2026, 09:04 Uhr')).toBeVisible()
  // The first click brings a notice that the month has been exported in the meantime; it takes the
  // second to make the batch.
  await batch.click()
  await expect(page.getByText('inzwischen schon exportiert, am 27.12.2026, 09:04 Uhr.')).toBeVisible()
  await batch.click()
  await expect(page.getByText('Buchungsstapel für November 2026 erzeugt: 1 Beleg.')).toBeVisible()
  await expect(page.getByText('1 Beleg · 119,00 € · 27.12.2026, 09:05 Uhr · automatisch')).toBeVisible()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'ZIP mit Belegen' }).click()
  // The made-up answer carries no file name, so this one is put together by the page from the
  // period 2026-11.
  expect((await download).suggestedFilename()).toBe('DATEV_2026-11.zip')
})

test('says where the next month is made what has come since its own month’s batch, and which month had none', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  // Goes back one and three months and cuts to year and month. On 2026-12-27 that gives 2026-11
  // and 2026-09, leaving 2026-10 without a batch.
  const [last, first] = [1, 3].map((back) => addMonths(todayIso(), -back).slice(0, 7))
  const batch = async (period: string, day: string, missing: number) => {
    const { bookings } = await (await api.get(`/api/datev/preview?month=${period}`)).json()
    const made = { period, periodLabel: period, total: 0, createdVia: 'user', fileName: 'a.csv' }
    // Counts from the real bookings, so the difference is exact: with five bookings and `missing`
    // 1, the batch claims four and one is left over.
    return { ...made, id: day, count: bookings.length - missing, createdAt: `${day}T09:05:00+01:00` }
  }
  const items = [
    await batch(last!, '2026-12-27', 1),
    await batch(last!, '2026-12-20', 2),
    await batch(first!, '2026-12-01', 1),
  ]
  await page.route('**/api/datev/exports', (route) => route.fulfill({ json: { items } }))
  await signIn('owner', '/einstellungen/steuerberater')
  const missing = page.getByText('Fehlt noch beim Steuerberater').locator('..').getByRole('listitem')
  const told = [/: 1 Beleg seit 27.12.2026$/, /: \d+ Belege? ohne Export$/, /: 1 Beleg seit 01.12.2026$/]
  // A list of patterns checks number and order too: last month, the month without a batch, then
  // the oldest.
  await expect(missing).toHaveText(told)

  await page.getByLabel('Monat', { exact: true }).click()
  await page.getByRole('option').first().click() // this month, whose batch comes next
  await expect(page.getByText('Zuletzt exportiert')).toBeHidden()
  await expect(missing).toHaveText(told)
})

test('keeps the hand-over to the adviser from members', async ({ page, signIn }) => {
  await signIn('member', '/einstellungen/steuerberater')
  await expect(page.getByText('Den DATEV-Export verwalten nur Inhaber und Verwaltung.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Buchungsstapel erzeugen' })).toBeHidden()
})
