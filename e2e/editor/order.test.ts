/*
 * Follows one order from offer to reminder and compares its amounts on screen with the text of the
 * filed PDFs. The helpers from deskOf work on whichever document the page shows: derive opens the
 * next one as a draft, finalize closes it, and expectFiled then reads its PDF through the API. The
 * steps must run in order, because each document is made from an earlier one and the open amount
 * depends on all the deductions before it.
 */
import type { APIRequestContext, Locator, Page } from '@playwright/test'
import { pagesIn } from '@vandrel/local-server/testing/sampleFiles'
import { addDays, todayIso } from '@vandrel/shared'
import type { BankOverview } from '@vandrel/shared/wire/bank'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { expect as expectSoon, test } from '../testing/fixtures'

// The server draws its PDFs in a process of their own, which is slow to start on a busy machine.
const expect = expectSoon.configure({ timeout: 60_000 })
test.slow()

/**
 * Text taken from a PDF may break or space words differently from the screen, so both sides are
 * compared without blanks. In JavaScript \s also covers the no-break space that may stand before a
 * euro sign.
 */
const withoutBlanks = (text: string) => text.replace(/\s/g, '')

/**
 * The amounts test rounding by line: 1500 × 0.014 = 21.00 and 0.29 × 7.5 = 2.175, which counts as
 * 2.18. With 2500.00 and 19.90 the net is 2543.08. Tax is 19 % of 2523.18 = 479.40 and 7 % of
 * 19.90 = 1.39, so the total is 3023.87.
 */
const META = {
  recipient: 'Ayşe Yıldırım\nRebenweg 18\n74348 Lauffen am Neckar',
  vatRate: 19,
  positions: [
    { description: 'Einbauschrank Eiche', quantity: 1, unit: 'Stk', unitPrice: 2500 },
    { description: 'Schrauben', quantity: 1500, unit: 'Stk', unitPrice: 0.014 },
    { description: 'Furnier', quantity: 0.29, unit: 'm²', unitPrice: 7.5 },
    { description: 'Pflegebuch', quantity: 2, unit: 'Stk', unitPrice: 9.95, vatRate: 7 },
  ],
}

function deskOf(page: Page, api: APIRequestContext) {
  const billing = page.getByRole('region', { name: 'Beleg', exact: true })
  const sums = page.locator('.positions__sums')
  const press = (name: string) => billing.getByRole('button', { name, exact: true }).click()

  /** The PDF that was filed says what the screen says. */
  async function expectFiled(...amounts: string[]) {
    // The document is taken from the address bar, so the page must still show the one just
    // finalized, whose billing names its PDF.
    const id = page.url().split('/').at(-1)!
    const doc: EditorDoc = await (await api.get(`/api/editor-docs/${id}`)).json()
    const file = await api.get(`/api/documents/${doc.billing!.pdfDocumentId}/file`)
    const filed = withoutBlanks((await pagesIn(await file.body())).map(({ text }) => text).join(''))
    for (const amount of amounts) {
      await expect(sums).toContainText(amount)
      expect(filed).toContain(withoutBlanks(amount))
    }
    // Beyond the listed amounts, the whole block of sums must appear in the PDF in the same order.
    // The name after it shows that letters such as ş and ı survive the drawing.
    expect(filed).toContain(withoutBlanks(await sums.innerText()))
    expect(filed).toContain('AyşeYıldırım')
    return filed
  }

  async function finalize() {
    await press('Abschließen')
    await page
      .getByRole('dialog', { name: /abschließen\?/ })
      .getByRole('button', { name: 'Abschließen' })
      .click()
    // Waiting for this text keeps callers from asking for the PDF before the document is closed.
    await expect(billing).toContainText(/Abgeschlossen · /)
  }

  /** Makes the next document, which opens with its details. */
  async function derive(type: string, subject = type) {
    await press(type)
    // Waits until the new document has replaced its predecessor. isHidden below answers at once
    // without waiting, so it must not run against the old page.
    await expect(page.getByLabel('Betreff', { exact: true })).toHaveValue(subject)
    if (await billing.isHidden()) await page.getByRole('button', { name: 'Details', exact: true }).click()
    await expect(billing).toContainText('ENTWURF')
  }
  return { billing, sums, press, expectFiled, finalize, derive }
}

async function fill(field: Locator, text: string) {
  await field.fill(text)
  await field.blur()
}

test('an order keeps its sums from the offer to the reminder, on screen, in the PDFs and among what is open', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const data = { title: 'Angebot Yıldırım', kind: 'offer', meta: META }
  const offer: EditorDoc = await (await api.post('/api/editor-docs', { data })).json()
  await signIn('owner', `/dokumente/${offer.id}`)
  const { billing, press, expectFiled, finalize, derive } = deskOf(page, api)

  await test.step('the offer and its confirmation', async () => {
    await page.getByRole('button', { name: 'Details', exact: true }).click()
    await finalize()
    await expectFiled('2.543,08 €', '479,40 €', '1,39 €', '3.023,87 €')
    await derive('Auftragsbestätigung')
    await finalize()
    await expectFiled('3.023,87 €')
  })

  await test.step('a partial invoice over 30 %', async () => {
    await derive('Abschlagsrechnung')
    await finalize()
    // 30 % of 3023.87 is 907.161, rounded to 907.16.
    await expectFiled('907,16 €')
  })

  await test.step('the final invoice takes it off, names its tax and grants a discount', async () => {
    await derive('Schlussrechnung')
    await fill(billing.getByLabel('Skonto %'), '2')
    await fill(billing.getByLabel('in Tagen'), '10')
    // A due date 20 days back makes the invoice overdue, which the dunning run below relies on.
    // The ISO date is turned round into the German form, as 2027-01-30 becomes 30.01.2027.
    await fill(page.getByLabel('Fällig am'), addDays(todayIso(), -20).split('-').reverse().join('.'))
    await finalize()
    // 3023.87 − 907.16 leaves 2116.71, and 2 % of that is 42.33. The net and tax checked next
    // belong to the partial invoice: 762.92 + 144.24 = 907.16.
    const filed = await expectFiled('-907,16 €', '2.116,71 €', '2 % Skonto (42,33 €)')
    expect(filed).toContain('762,92€nettound144,24€USt.')
  })

  // Kept before the credit note changes the address; the cancellation below returns to this
  // invoice.
  const invoiceUrl = page.url()
  await test.step('a credit note gives a part back, and asks for nothing', async () => {
    await derive('Gutschrift')
    // Deleting from the end keeps the numbers of the remaining rows unchanged. What stays is the
    // cupboard: 0.2 × 2500 = 500 net, 595 with 19 % tax.
    for (const number of [4, 3, 2])
      await page.getByRole('button', { name: `Position ${number} löschen` }).click()
    await page.getByLabel('Menge Position 1').fill('0,2')
    await finalize()
    expect(await expectFiled('595,00 €')).not.toContain('Nochzuzahlen')
  })

  await test.step('the reminder and the bank ask for what is left', async () => {
    const { openItems }: BankOverview = await (await api.get('/api/bank')).json()
    // 2116.71 − 595.00 = 1521.71, the same amount the reminder has to name.
    expect(openItems.find(({ title }) => title.includes('Schlussrechnung'))?.openAmount).toBe(1521.71)

    await page.goto(invoiceUrl)
    await page.getByRole('button', { name: 'Details', exact: true }).click()
    await press('Stornieren')
    const question = page.getByRole('dialog', { name: /stornieren\?/ })
    await question.getByRole('button', { name: 'Stornieren' }).click()
    // The credit note already stands against the invoice, so confirming must bring up this notice
    // in the dialog instead of cancelling.
    await expect(question).toContainText(/Dagegen steht schon die Gutschrift .* über 595,00/)
    await question.getByRole('button', { name: 'Abbrechen' }).click()

    await press('Mahnlauf')
    const overdue = page
      .getByRole('dialog', { name: 'Mahnlauf' })
      .getByRole('listitem')
      .filter({ hasText: 'SR-' })
    await expect(overdue).toContainText(/1\.521,71/)
    await overdue.getByRole('button', { name: 'Zahlungserinnerung als Entwurf' }).click()
    await expect(page.getByRole('textbox', { name: 'Inhalt des Dokuments' })).toContainText(
      'Offen sind 1.521,71',
    )
  })
})
