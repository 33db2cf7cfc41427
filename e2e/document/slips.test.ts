/*
 * Checks that sheets with unsaved changes ask before they close, and that untouched ones don't. A
 * table describes how to open, change and restore each sheet, and a loop turns each entry into a
 * test with the same course. A new sheet therefore needs just an entry, provided that its
 * changeBack exactly undoes its change.
 */
import type { Locator, Page } from '@playwright/test'
import { samplePdf } from '@vandrel/local-server/testing/sampleFiles'
import { expect, test } from '../testing/fixtures'

/**
 * Some openers are plain buttons and others are entries of a menu, so either role will do. Taking
 * the first match keeps the click from failing when both are there.
 */
const press = (scope: Page | Locator, name: string | RegExp) =>
  scope.getByRole('button', { name, exact: true }).or(scope.getByRole('menuitem', { name })).first().click()

interface Slip {
  /** Where the sheet is opened; without an address, on a paper of five pages. */
  at?: string
  /** The buttons that lead to the sheet. */
  openers: (string | RegExp)[]
  title: string
  /** The last thing that the sheet loads. */
  ready: (sheet: Locator) => Locator
  change: (sheet: Locator) => Promise<unknown>
  changeBack: (sheet: Locator) => Promise<unknown>
}

const SLIPS: Record<string, Slip> = {
  'a drawn signature': {
    openers: ['Unterschreiben'],
    title: 'Unterschreiben',
    ready: (sheet) => sheet.getByRole('img', { name: 'Hier unterschreiben' }),
    change: (sheet) => sheet.getByRole('img', { name: 'Hier unterschreiben' }).click(),
    changeBack: (sheet) => press(sheet, 'Letzten Strich zurücknehmen'),
  },
  'pages in another order': {
    openers: ['Seiten bearbeiten'],
    title: 'Seiten bearbeiten',
    ready: (sheet) => sheet.getByRole('img', { name: 'Seite 5' }),
    // The group is found by the page's own number, not by its position, so the same locator works
    // after the move: 1 2 3 5 4, then back to 1 2 3 4 5.
    change: (sheet) => press(sheet.getByRole('group', { name: 'Seite 5' }), 'Nach oben'),
    changeBack: (sheet) => press(sheet.getByRole('group', { name: 'Seite 5' }), 'Nach unten'),
  },
  'a cut': {
    openers: ['Stapel trennen'],
    title: 'Stapel trennen',
    ready: (sheet) => sheet.getByRole('img', { name: 'Seite 5' }),
    change: (sheet) => press(sheet, 'Vor Seite 2 trennen'),
    changeBack: (sheet) => press(sheet, 'Trennung vor Seite 2 entfernen'),
  },
  'a chosen option': {
    openers: ['Weitere Aktionen', /Link nach außen/],
    title: 'Link nach außen',
    ready: (sheet) => sheet.getByRole('button', { name: 'Link erstellen' }),
    change: (sheet) => press(sheet.getByRole('group', { name: 'Gültig für' }), '30 Tage'),
    changeBack: (sheet) => press(sheet.getByRole('group', { name: 'Gültig für' }), '7 Tage'),
  },
  'a switch': {
    at: '/kalender',
    openers: ['Neuer Termin'],
    title: 'Neuer Termin',
    ready: (sheet) => sheet.getByLabel('Ganztägig'),
    change: (sheet) => sheet.getByLabel('Ganztägig').click(),
    changeBack: (sheet) => sheet.getByLabel('Ganztägig').click(),
  },
}

for (const [name, { at, openers, title, ready, change, changeBack }] of Object.entries(SLIPS)) {
  test(`Escape asks before it costs ${name}, and only then`, async ({ page, signIn, apiAs }) => {
    const file = {
      name: 'Stapel.pdf',
      mimeType: 'application/pdf',
      buffer: samplePdf('eins', 'zwei', 'drei', 'vier', 'fünf'),
    }
    const api = await apiAs()
    const { document } = await (await api.post('/api/documents', { multipart: { file } })).json()
    // The paper is uploaded in every case, but an entry with its own address opens that instead.
    await signIn('owner', at ?? `/dokument/${document.id}`)
    const sheet = page.getByRole('dialog', { name: title })
    const question = page.getByRole('dialog', { name: 'Nicht gespeichert' })

    /** A tooltip under the mouse would take the key for itself. */
    async function pressEscape() {
      await page.mouse.move(20, 400)
      await expect(page.getByRole('tooltip')).toBeHidden()
      await page.keyboard.press('Escape')
    }

    async function open() {
      for (const opener of openers) await press(page, opener)
      await expect(ready(sheet)).toBeVisible()
    }

    await test.step('looked at, or changed back, it closes', async () => {
      // The first round takes no steps, the second changes something and takes it back. Both must
      // end with the sheet closed, or the next opening would find it in the way.
      for (const steps of [[], [change, changeBack]]) {
        await open()
        for (const step of steps) await step(sheet)
        await pressEscape()
        await expect(sheet).toBeHidden()
      }
    })

    await open()
    await change(sheet)
    await pressEscape()
    await press(question, 'Hierbleiben')
    await expect(sheet).toBeVisible()
    // A click beside the sheet has to ask just as Escape does, and this time the change is given
    // up.
    await page.mouse.click(20, 400)
    await press(question, 'Trotzdem verlassen')
    await expect(sheet).toBeHidden()
  })
}
