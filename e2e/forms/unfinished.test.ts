/*
 * Runs one scenario over several entry sheets: what was typed must survive closing the sheet and
 * reloading the page, and must be gone once it was sent, even if no answer came back. The table
 * supplies the place, the buttons, the address and the texts; the loop turns each row into a test
 * of its own.
 */
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

/**
 * The keys of texts are the beginnings of field labels, and action and address must belong to the
 * same sheet, or the wrong request gets lost.
 */
const forms = [
  {
    title: 'Neuer Handwerkerauftrag',
    at: '/mieter',
    opener: 'Auftrag',
    action: 'Auftrag anlegen',
    address: '/api/hv/auftraege',
    texts: { Objekt: 'Lindenhof 3', Handwerker: 'Dachdecker Stolz', Schätzung: '250,00' },
  },
  {
    title: 'Neue Akte',
    at: '/akten',
    opener: 'Neue Akte',
    action: 'Anlegen',
    address: '/api/akten',
    texts: { Gruppe: 'Igelgruppe', Name: 'Nuria Castell' },
  },
  {
    title: 'Neuer Rücklauf',
    at: '/akten?reiter=ruecklauf',
    opener: 'Neuer Rücklauf',
    action: 'Anlegen',
    address: '/api/akten/ruecklaeufe',
    texts: { Titel: 'Fotos vom Sommerfest', 'Brief an die Eltern': 'Dürfen wir Fotos aushängen?' },
  },
]

for (const { title, at, opener, action, address, texts } of forms) {
  test(`„${title}“ outlasts the page until it is saved, also when the answer gets lost`, async ({
    page,
    signIn,
  }) => {
    await signIn('staff', at)
    const sheet = page.getByRole('dialog', { name: title })
    // The label alone could also match other elements, so only inputs and text areas count.
    const field = (label: string) =>
      sheet.locator('input, textarea').and(sheet.getByLabel(new RegExp(`^${label}`)))
    const open = () => page.getByRole('button', { name: opener, exact: true }).click()
    // Waits for the sheet to close before reloading, so both ways of losing it are tried.
    async function closeAndReload() {
      await page.keyboard.press('Escape')
      await expect(sheet).toBeHidden()
      await page.reload()
      await open()
    }

    await open()
    for (const [label, text] of Object.entries(texts)) await field(label).fill(text)
    await closeAndReload()
    for (const [label, text] of Object.entries(texts)) await expect(field(label)).toHaveValue(text)

    // Must be in place before the click that sends.
    await loseAnswer(page, `**${address}`)
    await sheet.getByRole('button', { name: action }).click()
    await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
    await closeAndReload()
    await page.waitForTimeout(1000) // a page loaded anew takes over what the former one left within that time
    for (const label of Object.keys(texts)) await expect(field(label)).toHaveValue('')
  })
}
