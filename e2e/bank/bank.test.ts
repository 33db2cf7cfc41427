/*
 * Follows bookings from the bank statement to the paid invoice, with statements built in memory as
 * XML or as a table. Most of the work is done by the server; where a test needs a special case, a
 * route changes the server's overview on its way to the page or answers in its place. Such routes
 * share variables with their test, so setting one decides what the next request brings. Several
 * tests lose an answer on purpose and check that the page still ends up showing what the server
 * did.
 */
import { todayIso } from '@vandrel/shared'
import type { BankOverview } from '@vandrel/shared/wire/bank'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

/**
 * One outgoing booking, marked so by DBIT and not by a minus sign. `cents` is a whole number: 320
 * becomes '3.20'. Name and purpose go into the XML as they are, so they mustn't contain `&` or
 * `<`.
 */
const entry = (number: number, cents: number, name: string, purpose: string) => `<Ntry>
  <NtryRef>${number}</NtryRef><Amt Ccy="EUR">${(cents / 100).toFixed(2)}</Amt><CdtDbtInd>DBIT</CdtDbtInd>
  <Sts>BOOK</Sts><BookgDt><Dt>${todayIso()}</Dt></BookgDt><NtryDtls><TxDtls>
  <RltdPties><Cdtr><Nm>${name}</Nm></Cdtr></RltdPties><RmtInf><Ustrd>${purpose}</Ustrd></RmtInf>
  </TxDtls></NtryDtls></Ntry>`
/**
 * XML and table get the same 'text/plain', so the type says nothing about which of the two it is.
 */
const fileOf = (name: string, text: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })

test('reads in a statement once, and its safe matches pay the invoices in the archive', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/bank')
  const api = await apiAs()
  const { openItems }: BankOverview = await (await api.get('/api/bank')).json()
  // The demo data must hold 77120 as an open item; without it the next line fails.
  const invoice = openItems.find(({ invoiceNumber }) => invoiceNumber === '77120')!
  // Rounding keeps the cents whole, as 19.99 * 100 gives 1998.9999999999998 in floating point.
  const cents = Math.round(invoice.openAmount * 100)
  // The first booking has the number and the exact sum of the open invoice, the second fits none.
  // That is why two bookings give one suggestion.
  const statement = fileOf(
    'auszug.xml',
    `<Document><BkToCstmrStmt><Stmt>${entry(1, cents, 'Lackwerk Süd', 'RE 77120')}${entry(2, 320, 'Café', 'Kaffee')}</Stmt></BkToCstmrStmt></Document>`,
  )
  const upload = async () => {
    // Not awaited yet: the listener has to stand before the click, and the result is fetched after
    // it.
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Auszug hochladen' }).click()
    await (await chooser).setFiles(statement)
  }

  await upload()
  await expect(page.getByText('2 Buchungen eingelesen · 1 Vorschlag')).toBeVisible()
  // The very same file again. Both bookings are recognised, so nothing is added and no sum counts
  // twice.
  await upload()
  await expect(page.getByText('0 Buchungen eingelesen · 2 schon bekannt')).toBeVisible()

  const safe = page.getByRole('region', { name: 'Rechnungen sind bezahlt' })
  await expect(safe.getByRole('checkbox', { name: 'Lackwerk Süd' })).toBeChecked()
  await safe.getByRole('button', { name: 'Ja, übernehmen' }).click()
  await expect(page.getByText('Rechnungen als bezahlt markiert')).toBeVisible()
  await expect(safe).toBeHidden()
  // Looks at the document itself, since the bank page alone would only show that the suggestion is
  // gone.
  await page.goto(`/dokument/${invoice.documentId}`)
  await expect(page.getByRole('checkbox', { name: 'Bezahlt: ja' })).toBeChecked()
})

// Builds on matches that are in the demo data from the start. How many there are is left open, so
// the pattern takes both 'Rechnung' and 'Rechnungen'.
test('says that the bills are paid also when the answer got lost', async ({ page, signIn }) => {
  await signIn('owner', '/bank')
  await loseAnswer(page, '**/bank/matches/confirm')
  const safe = page.getByRole('region', { name: 'Rechnungen sind bezahlt' })
  await safe.getByRole('button', { name: 'Ja, übernehmen' }).click()
  await expect(page.getByText(/Rechnungen? als bezahlt markiert$/)).toBeVisible()
  await expect(safe).toBeHidden()
})

test('leaves nothing to assign once more when the answer got lost, only the rest of a larger sum', async ({
  page,
  signIn,
  apiAs,
}) => {
  // 20_000 cents are 200,00 €, chosen larger than the invoice so that a rest remains.
  const statement = `<Document><BkToCstmrStmt><Stmt>${entry(1, 20_000, 'Café', 'Zu viel')}</Stmt></BkToCstmrStmt></Document>`
  const contentBase64 = Buffer.from(statement).toString('base64')
  await (await apiAs()).post('/api/bank/import', { data: { fileName: 'auszug.xml', contentBase64 } })
  await signIn('owner', '/bank')
  // The pattern ends at '/api/bank', so only the overview is slowed down, not the calls below it.
  await page.route('**/api/bank', async (route) => {
    await new Promise((waited) => setTimeout(waited, 400)) // so long that all screens look again meanwhile
    await route.continue()
  })
  const sheet = page.getByRole('dialog', { name: 'Buchung zuordnen' })
  // Returns the booking, because the two callers expect opposite things of it. The same entry is
  // picked both times, so something must still be open there after the first.
  const assign = async (name: string) => {
    const booking = page.getByRole('listitem').filter({ hasText: name })
    await booking.getByRole('button', { name: 'Zuordnen' }).click()
    await sheet.getByRole('combobox').click()
    await page.getByRole('option', { name: /Entsorgung Neckartal/ }).click()
    // Set up anew in each round, right before the click that sends the assignment.
    await loseAnswer(page, '**/assign')
    await sheet.getByRole('button', { name: 'Zuordnen' }).click()
    await expect(sheet).toBeHidden()
    return booking
  }
  // This booking is used up and leaves the list, while the larger one stays with its rest.
  await expect(await assign('Tankstelle am Neckar')).toBeHidden()
  await expect(await assign('Café')).toContainText('Rest von 200,00 €')
})

test('reads a table after its columns are explained, and pays an invoice with a booking chosen by hand', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/bank')
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Auszug hochladen' }).click()
  // The headings are unusual on purpose, so that the page has to ask. The amount has a decimal
  // comma, and its minus marks money going out.
  await (await chooser).setFiles(fileOf('UMSATZ.TXT', 'Wann;Wer;Wieviel\n10.03.2026;Baustoffe Ried;-107,10'))

  const sheet = page.getByRole('dialog', { name: 'Spalten zuordnen' })
  const read = sheet.getByRole('button', { name: 'Einlesen' })
  // Nothing can be read in as long as no column is explained; the loop below then assigns all
  // three.
  await expect(read).toBeDisabled()
  for (const [column, field] of [
    ['Wann', 'Buchungstag'],
    ['Wer', 'Name Gegenseite'],
    ['Wieviel', 'Betrag (+/−)'],
  ] as const) {
    await sheet.getByRole('combobox', { name: column, exact: true }).click()
    // Searched on the whole page and not within `sheet`, and tied to its column by name.
    await page
      .getByRole('listbox', { name: column, exact: true })
      .getByRole('option', { name: field })
      .click()
  }
  await read.click()
  await expect(sheet).toBeHidden()

  const booking = page.getByRole('listitem').filter({ hasText: 'Baustoffe Ried' })
  await booking.getByRole('button', { name: 'Zuordnen' }).click()
  const assign = page.getByRole('dialog', { name: 'Buchung zuordnen' })
  await assign.getByRole('combobox').click()
  await page.getByRole('option', { name: /Entsorgung Neckartal/ }).click()
  await assign.getByRole('button', { name: 'Zuordnen' }).click()
  await expect(page.getByText('1 Rechnung als bezahlt markiert')).toBeVisible()
  // The whole booking went into the invoice, so there is no rest to keep it in the list.
  await expect(booking).toBeHidden()
})

// Confirming is answered by the test and pays nothing on the server. The suggestions thus stay the
// same from one look to the next, apart from the one that is held back at first.
test('asks before it takes over a match with a warning or hides a booking, and what was left out stays so', async ({
  page,
  signIn,
}) => {
  const confirmed: unknown[] = []
  let isAllRead = false
  await page.route('**/api/bank', async (route) => {
    const response = await route.fetch()
    const overview: BankOverview = await response.json()
    const { suggestions } = overview
    // The first suggestion outside the bulk gets a warning. It is changed inside `overview`, which
    // is then sent on.
    const doubtful = suggestions.find(({ bulk }) => !bulk)!
    doubtful.warnings = ['Die IBAN weicht von der auf der Rechnung ab.']
    // Holds back the last bulk suggestion until the flag is set. There must be one:
    // `findLastIndex` would otherwise give -1, and `splice` would remove the last suggestion of
    // all.
    if (!isAllRead)
      suggestions.splice(
        suggestions.findLastIndex(({ bulk }) => bulk),
        1,
      )
    await route.fulfill({ response, json: overview })
  })
  await page.route('**/api/bank/matches/confirm', (route) => {
    confirmed.push(route.request().postDataJSON())
    return route.fulfill({ json: { paid: 1, partial: 0, skipped: [] } })
  })
  await signIn('owner', '/bank')
  const matches = page.getByRole('region', { name: 'bezahlt – übernehmen?' }).getByRole('checkbox')
  const safe = matches.first()
  // This choice is what has to last: it is looked at again after a booking is hidden and after new
  // suggestions arrive.
  await safe.uncheck()
  await page.getByRole('button', { name: 'Passt', exact: true }).click()
  const sure = page.getByRole('button', { name: 'Trotzdem übernehmen?' })
  await expect(sure).toBeVisible()
  // The first click on 'Passt' only brings up the question and sends nothing.
  expect(confirmed).toHaveLength(0)
  await sure.click()
  await expect.poll(() => confirmed).toHaveLength(1)
  // One suggestion is sent, along with one accepted warning.
  expect(confirmed[0]).toMatchObject({ ids: [expect.any(String)], acceptWarnings: [expect.any(String)] })

  const fuel = page.getByRole('listitem').filter({ hasText: 'Tankstelle am Neckar' })
  await fuel.getByRole('button', { name: 'Ausblenden' }).click()
  await fuel.getByRole('button', { name: 'Wirklich ausblenden?' }).click()
  await expect(fuel).toBeHidden()
  await expect(safe).not.toBeChecked()

  const known = await matches.count()
  // Must be set before the page looks again, as the route reads it with each request.
  isAllRead = true // a colleague has read in a statement
  await comeBack(page)
  await expect(matches).toHaveCount(known + 1)
  // What is new comes ticked, and the one unticked by hand stays unticked, so the page keeps the
  // choices instead of starting over.
  await expect(matches.last()).toBeChecked()
  await expect(safe).not.toBeChecked()
})

test('comes back from the bank with a connection, and fetches its bookings', async ({ page, signIn }) => {
  const connection = { id: 'k1', institutionName: 'Neckarbank', lastSyncAt: null, validUntil: null }
  // Shared by two routes: refreshing sets it to 'linked', and the overview reports that from then
  // on.
  let status = 'pending'
  await page.route('**/api/bank', async (route) => {
    const response = await route.fetch()
    const aggregator = { available: true, connections: [{ ...connection, status }] }
    await route.fulfill({ response, json: { ...(await response.json()), aggregator } })
  })
  await page.route('**/api/bank/connections/k1/refresh', (route) => {
    status = 'linked'
    return route.fulfill({ json: { status, institutionName: 'Neckarbank' } })
  })
  await page.route('**/api/bank/connections/k1/sync', (route) =>
    route.fulfill({ json: { added: 3, duplicates: 0, suggestions: 0 } }),
  )
  await signIn('owner', '/bank?verbindung=k1')
  await expect(page.getByText('Neckarbank ist verbunden')).toBeVisible()
  // The parameter is gone from the address, so a reload doesn't go through the return from the
  // bank again.
  await expect(page).toHaveURL(/\/bank$/)
  await page.getByRole('button', { name: 'Umsätze abrufen' }).click()
  await expect(page.getByText('3 Buchungen eingelesen')).toBeVisible()
})

test('shows members what is paid, and lets them decide nothing', async ({ page, signIn }) => {
  await signIn('member', '/bank')
  // `toBeHidden` also holds on a page that is still empty, so the test first waits for something
  // members do see.
  await expect(page.getByText('Ohne Zuordnung')).toBeVisible()
  for (const name of ['Auszug hochladen', 'Ja, übernehmen', 'Passt', 'Zuordnen'])
    await expect(page.getByRole('button', { name, exact: true })).toBeHidden()
  await expect(page.getByText('Bis dahin laden Inhaber und Admins die Umsätze als Datei hoch.')).toBeVisible()
})
