/*
 * Checks that figures on cards agree wherever they turn up: in the table, in its CSV and Excel
 * files, and on the today screen after the data has changed. The first test reads the sorted table
 * once and measures both downloads against that reading. The second pins a card, changes an
 * invoice through the API and follows the tiles through reloads; its steps build on each other, as
 * each one takes its tile off before the next adds more.
 */
import { readFile } from 'node:fs/promises'
import type { Locator } from '@playwright/test'
import { strFromU8, unzipSync } from 'fflate'
import { chatOn } from '../chat/chatPage'
import { expect, test } from '../testing/fixtures'

/**
 * Reads a German amount: "1.234,50 €" loses its point, blank and sign to become "1234,50", then
 * 1234.5. A missing cell or a lone dash "–" gives 0, since only the hyphen counts as a minus.
 */
const amountOf = (text = '') => Number(text.replace(/[^\d,-]/g, '').replace(',', '.'))

/**
 * Reads all rows in a single call into the page, so the cells come from one moment of the table.
 */
const cellsOf = (card: Locator) =>
  card
    .locator('tbody tr')
    .evaluateAll((rows) => rows.map((row) => [...row.children].map((cell) => cell.textContent.trim())))

test('a table is sorted, and both of its files hold what it shows', async ({ page, signIn }) => {
  await signIn('member', '/')
  await chatOn(page).ask('Offene Rechnungen')
  const card = page.locator('[data-card-kind="table"]')
  const amountHead = card.getByRole('columnheader', { name: 'Betrag' })

  await amountHead.getByRole('button').click()
  await expect(amountHead).toHaveAttribute('aria-sort', 'descending')
  const shown = await cellsOf(card)
  const amounts = shown.map((cells) => amountOf(cells[2]))
  // With fewer than three different amounts, the order could be right by accident.
  expect(new Set(amounts).size).toBeGreaterThan(2)
  // `sort` works in place, so it gets a copy; otherwise the list would be compared with itself.
  expect(amounts).toEqual([...amounts].sort((a, b) => b - a))

  async function save(name: string) {
    const [file] = await Promise.all([
      page.waitForEvent('download'),
      card.getByRole('button', { name, exact: true }).click(),
    ])
    return { name: file.suggestedFilename(), bytes: await readFile(await file.path()) }
  }
  // The head and the rows as shown, except that the dash for a missing value is an empty cell in
  // the files.
  const expected = [['Rechnung', 'Fällig', 'Betrag'], ...shown].map((cells) =>
    cells.map((cell) => (cell === '–' ? '' : cell)),
  )

  const csv = await save('CSV')
  expect(csv.name).toBe('offene-eingangsrechnungen.csv')
  // `trim` takes off the last line break, which would otherwise give an extra empty row, and a
  // byte order mark if there is one.
  const lines = csv.bytes.toString().trim().split('\r\n')
  expect(lines.map((line) => line.replaceAll('"', '').split(';'))).toEqual(
    // Only with a plain blank before its euro sign does a spreadsheet take an amount for a number.
    expected.map((cells) => cells.map((cell) => cell.replace('\u00a0€', ' €'))),
  )

  const xlsx = await save('Excel')
  expect(xlsx.name).toBe('Offene Eingangsrechnungen.xlsx')
  // The sheet is parsed in the page because Node has no `DOMParser`. A cell with a `v` element is
  // read as a number, any other as text.
  const sheet = await page.evaluate(
    (xml) =>
      [...new DOMParser().parseFromString(xml, 'text/xml').querySelectorAll('row')].map((row) =>
        [...row.children].map((cell) =>
          cell.querySelector('v') ? Number(cell.textContent) : cell.textContent,
        ),
      ),
    strFromU8(unzipSync(xlsx.bytes)['xl/worksheets/sheet1.xml']!),
  )
  // The sheet has no cell at all for an empty value, so empty ones are dropped here. Amounts must
  // be real numbers: "1.234,50 €" on the card is 1234.5 in the file.
  expect(sheet).toEqual(
    expected.map((cells) =>
      cells.filter(Boolean).map((cell) => (cell.endsWith('€') ? amountOf(cell) : cell)),
    ),
  )
})

test('a pinned card lies on the today screen, reckoned anew, until it is taken off', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('member', '/')
  await chatOn(page).ask('Offene Rechnungen als Karte')
  const card = page.locator('[data-card-kind="custom"]')
  await card.getByRole('button', { name: 'Auf „Heute“ anheften' }).click()
  await expect(card.getByRole('button', { name: 'Von „Heute“ lösen' })).toBeEnabled()
  const openBefore = await card.getByRole('listitem').count()

  const api = await apiAs('member')
  const { tiles } = await (await api.get('/api/cards/tiles')).json()
  // The first two invoices on the pinned card: one is about to be paid, the other should then move
  // up to first place.
  const [paid, next] = tiles[0].card.data.openInvoices.documentIds
  await expect(
    await api.post('/api/documents/tags', { data: { documentIds: [paid], add: ['bezahlt'] } }),
  ).toBeOK()

  await page.goto('/heute')
  const section = page.getByRole('region', { name: 'Deine Karten' })
  await expect(section.getByRole('heading', { name: 'Offene Rechnungen' })).toBeVisible()
  // One fewer than when it was pinned, so the tile shows the present state and not a stored
  // picture.
  await expect(section.getByRole('listitem')).toHaveCount(openBefore - 1)

  await section.getByRole('listitem').first().getByRole('button').click()
  await expect(page).toHaveURL(`/dokument/${next}`)
  await page.goBack()

  await section.getByRole('button', { name: 'Von „Heute“ lösen' }).click()
  await expect(section).toBeHidden()

  // A tile that can't be drawn leaves the screen standing, and can be taken off.
  await api.post('/api/cards/tiles', {
    data: { spec: { title: 'Kaputt', layout: 'tabs', tabs: 7, blocks: [] } },
  })
  await page.reload()
  await expect(section).toContainText('Diese Karte kann ich nicht anzeigen.')
  await section.getByRole('button', { name: 'Von „Heute“ lösen' }).click()
  await expect(section).toBeHidden()

  // Beyond two, tiles wait behind a toggle; a tile's question is asked in the chat.
  const blocks = [{ type: 'buttons', items: [{ kind: 'ask', label: 'Nachsehen', text: 'Meine Aufgaben' }] }]
  // Posted one after another, since the order of the tiles is checked below.
  for (const title of ['Eins', 'Zwei', 'Drei'])
    await api.post('/api/cards/tiles', { data: { spec: { title, blocks } } })
  await page.reload()
  const titles = section.getByRole('heading', { level: 3 })
  await expect(titles).toHaveText(['Eins', 'Zwei'])
  await section.getByRole('button', { name: 'Mehr anzeigen (1)' }).click()
  await expect(titles).toHaveText(['Eins', 'Zwei', 'Drei'])
  // The last of these buttons belongs to "Drei", the tile that was behind the toggle.
  await section.getByRole('button', { name: 'Nachsehen' }).last().click()
  await expect(chatOn(page).questions.last()).toContainText('Meine Aufgaben')
})
