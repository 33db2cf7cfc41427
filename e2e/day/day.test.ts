/*
 * Follows one invoice through the whole app in a single browser test: uploaded, filed, searched,
 * seen as a deadline, approved, paid by a bank statement and cited in the chat. The steps share
 * the owner's page and build on each other, so a step cannot run alone or change places. `invoice`
 * and `statement` carry the same number and the same sum, which lets the payment find its paper,
 * and `TITLE` is what the steps look for on the screens. For the approval a second signed-in page
 * stands beside the first.
 */
import { formatIsoDate, todayIso } from '@vandrel/shared'
import { samplePdf } from '@vandrel/local-server/testing/sampleFiles'
import type { Page } from '@playwright/test'
import { chatOn } from '../chat/chatPage'
import { teamOn } from '../team/teamPage'
import { expect, test } from '../testing/fixtures'
import { nowRow, showAll } from '../today/todayPage'

/**
 * Goes into the paper, the bank entry, the search field and the question in the chat. The expected
 * title is the sender's name followed by this number, so a new sender in `invoice` needs a new
 * `TITLE` too.
 */
const NUMBER = 'GW-48213'
const TITLE = `Glaserei Winter GmbH ${NUMBER}`

/**
 * It is payable today, which puts its payment among today's rows and on today's page of the
 * calendar. The sums agree with each other: 19 % of 400,00 is 76,00, and together they make
 * 476,00.
 */
const invoice = () =>
  samplePdf(
    [
      'Glaserei Winter GmbH',
      'Rechnung',
      `Rechnungsnummer: ${NUMBER}`,
      `Rechnungsdatum: ${formatIsoDate(todayIso())}`,
      'Isolierglas für die Haustür Lindner',
      'Netto: 400,00 €',
      'Umsatzsteuer 19 %: 76,00 €',
      'Gesamtbetrag: 476,00 €',
      `Zahlbar bis ${formatIsoDate(todayIso())}`,
    ].join('\n'),
  )

/**
 * One booked debit of 476.00, the gross sum of `invoice`. The payee stands here without "GmbH", so
 * the match has to come from the rest: the sum, the number in the payment text and a similar name.
 */
const statement = () => `<Document><BkToCstmrStmt><Stmt><Ntry>
  <NtryRef>1</NtryRef><Amt Ccy="EUR">476.00</Amt><CdtDbtInd>DBIT</CdtDbtInd>
  <Sts>BOOK</Sts><BookgDt><Dt>${todayIso()}</Dt></BookgDt><NtryDtls><TxDtls>
  <RltdPties><Cdtr><Nm>Glaserei Winter</Nm></Cdtr></RltdPties><RmtInf><Ustrd>Rechnung ${NUMBER}</Ustrd></RmtInf>
  </TxDtls></NtryDtls></Ntry></Stmt></BkToCstmrStmt></Document>`

async function choose(page: Page, button: string, name: string, mimeType: string, buffer: Buffer) {
  // The wait starts before the click, because the file chooser may open during it and the event
  // would be missed. It is awaited after the click, otherwise the two would block each other.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: button, exact: true }).click()
  await (await chooser).setFiles({ name, mimeType, buffer })
}

test('an invoice on its way through the day: read, found, approved, paid and cited', async ({
  page,
  signIn,
  openAs,
}) => {
  const views = page.getByRole('navigation', { name: 'Ansichten' })
  // The patterns are anchored at the front alone, so a link still matches when more text follows
  // the view's name.
  const goTo = (view: RegExp) => views.getByRole('link', { name: view }).click()
  const invoiceHeading = page.getByRole('heading', { level: 1, name: TITLE })
  test.slow() // it crosses nine screens on two devices
  await signIn('owner', '/erfassen')

  await test.step('Miriam uploads it, and confirms what was read', async () => {
    await choose(page, 'Datei wählen', 'scan.pdf', 'application/pdf', invoice())
    await page.getByRole('article').getByRole('link', { name: 'Öffnen' }).click()
    await expect(invoiceHeading).toBeVisible()
    const read = page.getByRole('region', { name: 'Automatisch erkannt' })
    await expect(read).toContainText('zum Prüfen')
    await expect(read.getByRole('button', { name: 'Brutto 476,00 €' })).toBeVisible()
    await page.getByRole('region', { name: 'Ablegen' }).getByRole('button', { name: 'Ablegen' }).click()
    await expect(page.getByText('Abgelegt.', { exact: true })).toBeVisible()
    // The count hangs on what is recognised in the text of `invoice`; a line more or less there
    // can change it.
    await expect(read).toContainText('7 erkannt · abgelegt')
  })

  await test.step('the search finds it', async () => {
    await goTo(/^Suche/)
    await page.getByRole('combobox', { name: 'Suche' }).fill(NUMBER)
    await page.getByRole('listbox', { name: 'Treffer' }).getByRole('option', { name: TITLE }).click()
    await expect(invoiceHeading).toBeVisible()
  })

  await test.step('its deadline stands in today and in the calendar', async () => {
    await goTo(/^Heute/)
    await showAll(page)
    // The row is named after what has to be done, followed by the title.
    await expect(nowRow(page, `Bezahlen: ${TITLE}`)).toBeVisible()
    await goTo(/^Kalender/)
    await page
      .getByRole('group', { name: 'Ganztägig' })
      .getByRole('button', { name: `Bezahlen: ${TITLE}` })
      .click()
    // The click in the calendar leads back to the paper. The next step needs that, since it starts
    // in the paper's approval section without navigating.
    await expect(invoiceHeading).toBeVisible()
  })

  await test.step('Jonas is asked for his approval, gives it, and says so', async () => {
    const approval = page.getByRole('region', { name: 'Freigabe' })
    await approval.getByRole('button', { name: 'Zur Freigabe schicken' }).click()
    const sheet = page.getByRole('dialog', { name: 'Zur Freigabe schicken' })
    await sheet.getByRole('combobox', { name: 'An wen?' }).click()
    await page.getByRole('option', { name: 'Jonas Brand' }).click()
    await sheet.getByRole('button', { name: 'Schicken' }).click()
    await expect(approval).toContainText('Jonas Brand')

    // The owner's page stays open on the paper while Jonas decides on a page of his own.
    const phone = await openAs('member', '/heute')
    await nowRow(phone, TITLE).getByRole('button', { name: 'Freigeben', exact: true }).click()
    await expect(phone.getByText('Freigegeben.')).toBeVisible()
    // Nothing reloads the owner's page in between, so the decision has to arrive there by itself.
    await expect(approval).toContainText('Jonas Brand · freigegeben')

    await phone.getByRole('navigation', { name: 'Ansichten' }).getByRole('link', { name: /^Team/ }).click()
    const jonas = teamOn(phone)
    await phone.getByRole('button', { name: 'Neu', exact: true }).click()
    await phone.getByRole('searchbox', { name: 'Person suchen' }).fill('miriam')
    await phone.getByRole('dialog').getByRole('button', { name: 'Miriam Kessler' }).click()
    // The name in the placeholder shows that the right conversation is open before anything is
    // written into it.
    await expect(jonas.field).toHaveAttribute('placeholder', 'Nachricht an Miriam Kessler')
    await jonas.write('Die Rechnung vom Glaser ist freigegeben.')

    await goTo(/^Team/)
    await teamOn(page)
      .channel(/^Direktnachricht mit Jonas Brand/)
      .click()
    await expect(teamOn(page).message('Die Rechnung vom Glaser ist freigegeben.')).toBeVisible()
  })

  await test.step('the bank statement pays it', async () => {
    await goTo(/^Bank/)
    await choose(page, 'Auszug hochladen', 'auszug.xml', 'text/xml', Buffer.from(statement()))
    const safe = page.getByRole('region', { name: 'Rechnungen sind bezahlt' })
    // The match is ticked from the start, so confirming takes a single button.
    await expect(safe.getByRole('checkbox', { name: 'Glaserei Winter' })).toBeChecked()
    await safe.getByRole('button', { name: 'Ja, übernehmen' }).click()
    await expect(page.getByText('als bezahlt markiert')).toBeVisible()
    await goTo(/^Heute/)
    await showAll(page)
    // `showAll` comes first, as in the earlier look that did find the row; the two looks differ in
    // the payment alone.
    await expect(nowRow(page, TITLE)).toHaveCount(0)
  })

  await test.step('Pendro finds it, and shows it as the source', async () => {
    await page.getByRole('button', { name: 'Neuer Pendro' }).click()
    const { ask, answer } = chatOn(page)
    await ask(`Finde die Rechnung ${NUMBER}`)
    // The answer is complete once it is no longer busy; the sources are pressed after that.
    await expect(answer).toHaveAttribute('aria-busy', 'false')
    await answer.getByRole('button', { name: 'Quelle 1' }).first().click()
    const beside = page.getByRole('region', { name: 'Arbeitsfläche: Dokument' })
    await expect(beside.getByRole('heading', { name: TITLE })).toBeVisible()
    await beside.getByRole('button', { name: 'Ganz öffnen' }).first().click()
    // The mark set by the bank step shows on the paper that the chat's source leads to.
    await expect(page.getByRole('checkbox', { name: 'Bezahlt: ja' })).toBeChecked()
  })
})
