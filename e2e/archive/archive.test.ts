/*
 * Uses the document archive as people do at a desk, as a guest and on a phone: moving papers,
 * correcting cells, searching, dropping files and working without network. The helpers return
 * Playwright locators, which look the page up anew at each use, so one `row` stays valid after a
 * reload or a new sort order. Many tests follow the single paper named in `NEWEST`. Where
 * something has to change behind the page's back, a second user does it through the API, or the
 * test holds back or cuts off the requests.
 */
import type { Page } from '@playwright/test'
import { holdFileOver } from '../testing/fileDrag'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'

/**
 * Two tests tick rows by number and then expect this paper among those moved, so it has to be one
 * of the first two rows in „Rechnungen“.
 */
const NEWEST = 'Brandner 40-1187'

const tree = (page: Page) => page.getByRole('complementary', { name: 'Ordner und Ablagezonen' })
/**
 * Keeps only rows with something titled „… öffnen“, which leaves out a header row.
 */
const rowsOf = (page: Page, folder: string) =>
  page
    .getByRole('region', { name: `Dokumente in ${folder}` })
    .getByRole('row')
    .filter({ has: page.getByTitle(/ öffnen$/) })

/**
 * Waits for the heading and a first row, so that callers may count and tick at once. An empty
 * folder therefore fails here.
 */
async function openFolder(page: Page, name: string) {
  await tree(page).getByText(name, { exact: true }).first().click()
  await expect(page.getByRole('heading', { name, exact: true })).toBeVisible()
  await expect(rowsOf(page, name).first()).toBeVisible()
  return rowsOf(page, name)
}

test.describe('at the desk', () => {
  // Wide enough for the folder tree to stand beside the list. On the phone the folders are reached
  // through a button instead.
  test.use({ viewport: { width: 1440, height: 920 } })

  test('a range selected with shift moves to another folder, and back', async ({ page, signIn }) => {
    await signIn('owner', '/ablage')
    const rows = await openFolder(page, 'Rechnungen')
    const count = page.getByRole('search').getByText(/Dok\./)
    // `parseInt` stops at the first character that isn't a digit, so „12 Dok.“ gives 12.
    const before = Number.parseInt(await count.innerText())
    const boxes = rows.getByRole('checkbox', { name: / auswählen$/ })

    await boxes.nth(0).click()
    // With Shift, the row between the two clicks is selected as well, which makes three.
    await boxes.nth(2).click({ modifiers: ['Shift'] })
    await page
      .getByRole('toolbar', { name: '3 ausgewählt' })
      .getByRole('button', { name: 'Verschieben' })
      .click()
    const picker = page.getByRole('dialog', { name: '3 Dokumente verschieben nach' })
    await picker.getByText('Verträge').click()

    await expect(page.getByText('3 Dokumente in „Verträge“ verschoben.')).toBeVisible()
    await expect(count).toHaveText(`${before - 3} Dok.`)
    await expect(rows.filter({ hasText: NEWEST })).toBeHidden()
    await page.getByRole('button', { name: 'Rückgängig' }).click()

    await expect(page.getByText('Zurückgelegt.')).toBeVisible()
    // Undoing has to bring back all three papers and also end the selection, since the drag below
    // starts from a fresh one.
    await expect(count).toHaveText(`${before} Dok.`)
    await expect(page.getByRole('toolbar')).toBeHidden()

    await test.step('a row dragged to the tree moves alone', async () => {
      // One row is ticked and another dragged. The count falls by one rather than two, so the
      // ticked row doesn't go along.
      await boxes.nth(1).click()
      await rows
        .filter({ hasText: NEWEST })
        .getByText(NEWEST)
        .dragTo(tree(page).getByText('Verträge', { exact: true }))
      await expect(page.getByText('In „Verträge“ verschoben. Ich merke mir das.')).toBeVisible()
      await expect(count).toHaveText(`${before - 1} Dok.`)
    })
  })

  test('a move is taken back for all but the paper that is gone meanwhile, which is named', async ({
    page,
    signIn,
    apiAs,
  }) => {
    const colleague = await apiAs('admin')
    // The colleague looks the paper up by name, because the page gives the test no id to trash it
    // by.
    const { items } = await (await colleague.get(`/api/documents?q=${encodeURIComponent(NEWEST)}`)).json()
    await signIn('owner', '/ablage')
    const rows = await openFolder(page, 'Rechnungen')
    const boxes = rows.getByRole('checkbox', { name: / auswählen$/ })
    await boxes.nth(0).click()
    await boxes.nth(1).click()
    await page.getByRole('toolbar').getByRole('button', { name: 'Verschieben' }).click()
    await page.getByRole('dialog').getByText('Verträge').click()
    const undo = page.getByRole('button', { name: 'Rückgängig' })
    // The offer to undo shows that the move is done. Only then may the colleague trash the paper,
    // or it would be gone before it was moved.
    await expect(undo).toBeVisible()

    await expect(await colleague.post(`/api/documents/${items[0].id}/trash`)).toBeOK()
    await undo.click()
    await expect(page.getByText(/^1 Dokument blieb liegen: „.*Brandner 40-1187.*“ – /)).toBeVisible()
    // A second row is back in the folder, so one missing paper doesn't stop the other from
    // returning.
    await expect(rows.nth(1)).toBeVisible()
    await expect(rows.filter({ hasText: NEWEST })).toBeHidden()
  })

  test('a cell is corrected in place, and the paper filed from the panel', async ({ page, signIn }) => {
    await signIn('owner', '/ablage')
    const row = (await openFolder(page, 'Rechnungen')).filter({ hasText: NEWEST })

    await row.getByRole('button', { name: /1\.615,19.*ändern/ }).click()
    await row.getByRole('textbox').fill('1.650,00')
    await page.keyboard.press('Enter')
    await expect(page.getByText(/ gespeichert\.$/)).toBeVisible()
    // After a reload the amount can't come from what the page still held in the edited cell.
    await page.reload()
    await expect(row).toContainText('1.650,00')

    await row.getByRole('button', { name: /^Fällig: .*ändern/ }).click()
    // A short date is completed: 28.2.27 becomes 28.02.2027. Enter also gives the focus back to
    // the cell's button, so that keyboard users keep their place.
    await row.getByRole('textbox').fill('28.2.27')
    await page.keyboard.press('Enter')
    await expect(row.getByRole('button', { name: 'Fällig: 28.02.2027 – ändern' })).toBeFocused()

    await row.getByText(NEWEST).click()
    const panel = page.getByRole('region', { name: 'Dokumentdetails' })
    await panel.getByRole('button', { name: /^Fällig: .*ändern/ }).click()
    // There is no 31 February. Filing is refused, the focus stays in the field, and the row keeps
    // its mark.
    await panel.getByRole('textbox').fill('31.2.')
    await panel.getByRole('button', { name: 'Ablegen' }).click()
    await expect(panel.getByRole('textbox')).toBeFocused()
    await expect(row).toContainText('Braucht Dich') // with a day that there isn't, it isn't filed
    // Escape here gives up the unreadable date and leaves the panel open. Pressed again below,
    // with no field open, it closes the panel.
    await page.keyboard.press('Escape')
    await panel.getByRole('button', { name: 'Ablegen' }).click()
    await expect(page.getByText('Abgelegt.')).toBeVisible()
    await expect(row).not.toContainText('Braucht Dich')

    await page.keyboard.press('Escape')
    await expect(panel).toBeHidden()
  })

  test('a row is filled in with Tab, as in any table', async ({ page, signIn }) => {
    await signIn('owner', '/ablage')
    const row = (await openFolder(page, 'Rechnungen')).filter({ hasText: NEWEST })
    await row.getByRole('button', { name: /^Fällig: .*ändern/ }).click()
    // Looked up anew in each round, so it is whichever cell is open. Two open editors would make
    // the checks fail.
    const field = row.locator('.cell-editor input')
    await expect(field).toBeFocused()
    // Typing goes to whatever has the focus. The text appears in the right field only if Tab has
    // saved the last cell and opened the next: due date, then invoice number, then supplier.
    for (const text of ['28.02.2027', 'R 2027/8', 'Holzhandel Nord GmbH']) {
      await page.keyboard.type(text)
      await expect(field).toHaveValue(text)
      await page.keyboard.press('Tab')
    }
    for (const name of ['Fällig: 28.02.2027', 'Rechnungsnr.: R 2027/8', 'Lieferant: Holzhandel Nord GmbH'])
      await expect(row.getByRole('button', { name })).toBeVisible()
  })

  test('a row stays in its place while it is filled in, though the sorted list has come anew', async ({
    page,
    signIn,
  }) => {
    // Installed before the page loads, so that the page's timers run on this clock and minutes can
    // be skipped.
    await page.clock.install()
    await signIn('owner', '/ablage')
    const rows = await openFolder(page, 'Rechnungen')
    const row = rows.filter({ hasText: NEWEST })
    await page.getByRole('button', { name: 'Fällig', exact: true }).click()
    await row.getByRole('button', { name: /^Fällig: .*ändern/ }).click()
    await page.keyboard.type('01.02.2020') // the server has it at another place from now on
    await page.keyboard.press('Tab')
    await expect(page.getByText('Fällig gespeichert.')).toBeVisible()

    await page.keyboard.type('R 2027')
    // Half a number stands in the field when the new list arrives. The wait is set up before
    // `comeBack`, and `finished()` then makes sure that the whole answer is there.
    const news = page.waitForResponse(/\/table\?/)
    await comeBack(page)
    await (await news).finished()
    await page.clock.fastForward('02:00') // a call has come
    // The rest is typed without clicking again. Only if the field kept both its text and its focus
    // does „R 2027/8“ come out.
    await page.keyboard.type('/8')
    await page.keyboard.press('Enter')
    await expect(row.getByRole('button', { name: 'Rechnungsnr.: R 2027/8' })).toBeFocused()

    // The mouse button is held for half a second. If the rows were sorted anew in that time, the
    // press and the release would hit different papers and no panel would open.
    await rows
      .nth(1)
      .getByTitle(/ öffnen$/)
      .click({ delay: 500 })
    await expect(page.getByRole('region', { name: 'Dokumentdetails' })).toBeVisible()
    await page.clock.fastForward('02:00')
    await expect(rows.first()).not.toContainText(NEWEST) // the list has caught up
  })

  test('what a folder doesn’t hold is searched for in all papers, and the way back leads into the folder', async ({
    page,
    signIn,
  }) => {
    await signIn('owner', '/ablage')
    await openFolder(page, 'Rechnungen')
    const field = page.getByRole('searchbox', { name: 'Dokumente durchsuchen' })
    await field.fill('Angebot 8841')
    await page.getByRole('button', { name: 'In allen Dokumenten suchen' }).click()
    await expect(page.getByRole('region', { name: 'Alle Dokumente' })).toContainText('Brandner, Angebot 8841')
    await page.goBack()
    await expect(page.getByRole('heading', { name: 'Rechnungen', exact: true })).toBeVisible()
    // The way back restores the folder together with the text searched for in it.
    await expect(field).toHaveValue('Angebot 8841')
  })

  test('a file dropped on the list shows there, and is followed until it is read', async ({
    page,
    signIn,
  }) => {
    await signIn('owner', '/ablage')
    const list = page.getByRole('region', { name: 'Alle Dokumente' })
    // The file is first held over the list, and let go only when the returned function is called.
    const drop = await holdFileOver(list, 'Pacht.txt')
    await drop()

    // Nothing is reloaded here, so the row has to come to its final state by itself.
    await expect(list.getByRole('button', { name: /Pacht/ })).toContainText('Braucht Dich')
  })

  test('keys alone show a paper, and open it', async ({ page, signIn }) => {
    await signIn('owner', '/ablage')
    const card = page.getByRole('region', { name: 'Alle Dokumente' }).getByRole('button', { name: NEWEST })
    await card.press('Enter')
    await expect(page.getByRole('region', { name: 'Dokumentdetails' })).toContainText(NEWEST)
    // The same key does two things: on a paper not yet shown it opens the details, and on the one
    // shown it opens the document.
    await card.press('Enter')
    await expect(page).toHaveURL(/\/dokument\//)
  })

  test('a guest can look at everything shared and change nothing', async ({ page, signIn }) => {
    await signIn('guest', '/ablage')
    const writes: string[] = []
    // Listening starts after signing in, so that only requests made while looking around are
    // counted.
    page.on('request', (request) => {
      if (request.method() !== 'GET') writes.push(request.url())
    })
    const rows = await openFolder(page, 'Rechnungen')

    // Selecting writes nothing and is open to guests. Together with the panel it brings up the
    // places where changing buttons would stand, so finding none of them means something.
    await rows
      .first()
      .getByRole('checkbox', { name: / auswählen$/ })
      .click()
    await expect(page.getByRole('toolbar', { name: '1 ausgewählt' })).toBeVisible()
    await rows.getByText(NEWEST).click()
    await expect(page.getByRole('region', { name: 'Dokumentdetails' })).toContainText('Automatisch erkannt')

    const changing =
      /^Neu$|Neuer Ordner|Hochladen|Aktionen|Verschieben|Schlagworte|Papierkorb|ändern$|hinzufügen|^Ablegen/
    await expect(page.getByRole('button', { name: changing })).toHaveCount(0)
    await expect(page.locator('#main [draggable=true]')).toHaveCount(0)

    // A `DataTransfer` exists only in the browser, so it is built there and passed on as a handle.
    // The drop is then sent straight to the zone, which must turn it down without any request that
    // writes.
    const dataTransfer = await page.evaluateHandle(() => {
      const files = new DataTransfer()
      files.items.add(new File(['Brief'], 'brief.txt', { type: 'text/plain' }))
      return files
    })
    await tree(page).getByText('Finanzamt', { exact: true }).dispatchEvent('drop', { dataTransfer })
    await expect(page.getByText('Als Gast kannst Du nichts hochladen.')).toBeVisible()
    expect(writes).toEqual([])
  })
})

test.describe('on the phone', () => {
  // `tap()` works only in a context that has touch.
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true })

  test('without network the list of all documents still shows', async ({ page, signIn }) => {
    await signIn('owner', '/ablage')
    const newest = page.getByRole('region', { name: 'Alle Dokumente' }).getByRole('link', { name: NEWEST })
    // The list has to have come once with the network, or there would be nothing to show without
    // it.
    await expect(newest).toBeVisible()

    // Only the API is cut off. The page itself can still be loaded again.
    await page.route('**/api/**', (route) => route.abort('internetdisconnected'))
    await page.reload()
    await expect(page.getByText(/Konnte nicht aktualisieren – Du siehst den Stand von/)).toBeVisible()
    await expect(newest).toBeVisible()

    await page.unrouteAll() // once the server is back, the list comes by itself
    await expect(page.getByText(/Konnte nicht aktualisieren/)).toBeHidden()

    await test.step('a filter narrows it, and its chip takes the filter back', async () => {
      await page.getByRole('button', { name: 'Typ', exact: true }).click()
      await page.getByRole('dialog', { name: 'Dokumenttyp' }).getByRole('button', { name: 'Angebot' }).click()
      await expect(page).toHaveURL(/type=angebot/)
      await expect(newest).toBeHidden()
      await page.getByRole('button', { name: 'Filter Angebot entfernen' }).click()
      await expect(newest).toBeVisible()
    })
  })

  test('the list stays in its place when folders and zones come after it', async ({ page, signIn }) => {
    // A promise runs its function at once, so the variable is set before anyone calls it, which
    // the `!` tells the compiler.
    let letAnswersCome!: () => void
    const answers = new Promise<void>((resolve) => (letAnswersCome = resolve))
    await page.route(/\/api\/(folders\/tree|dropzones)/, (route) => answers.then(() => route.continue()))
    await signIn('owner', '/ablage')
    const list = page.getByRole('region', { name: 'Alle Dokumente' })
    await expect(list).toBeVisible()
    // Measured from the top of the document: adding `scrollY` keeps scrolling from counting as a
    // shift.
    const top = () => list.evaluate((element) => element.getBoundingClientRect().top + window.scrollY)
    const before = await top()

    letAnswersCome()
    await expect(page.getByRole('button', { name: 'Alle Ordner' })).toBeVisible()
    await expect(page.getByRole('button', { name: /^In „Wareneingang“ ablegen/ })).toBeVisible()
    expect(Math.abs((await top()) - before)).toBeLessThan(8)
  })

  test('a long press selects, and a period applies only when its days can be read', async ({
    page,
    signIn,
  }) => {
    await signIn('owner', '/ablage')
    const list = page.getByRole('region', { name: 'Alle Dokumente' })
    const newest = list.getByRole('link', { name: NEWEST })
    // A trial waits until the link could be tapped but doesn't tap. The position read next is then
    // that of a link at rest and in view.
    await newest.tap({ trial: true })
    const { x, y } = (await newest.boundingBox())!
    // `tap()` lifts the finger at once. Through the DevTools protocol it stays down, and the
    // toolbar has to appear before it is lifted.
    const finger = await page.context().newCDPSession(page)
    await finger.send('Input.dispatchTouchEvent', {
      type: 'touchStart',
      touchPoints: [{ x: x + 80, y: y + 80 }],
    })
    await expect(page.getByRole('toolbar', { name: '1 ausgewählt' })).toBeVisible()
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })

    // While something is selected, a plain tap adds to the selection instead of opening the paper.
    await list.getByRole('button').nth(1).tap()
    await page.getByRole('toolbar', { name: '2 ausgewählt' }).getByLabel('Auswahl aufheben').tap()

    await page.getByRole('button', { name: 'Zeitraum', exact: true }).tap()
    const sheet = page.getByRole('dialog', { name: 'Zeitraum' })
    await sheet.getByLabel('Eigener Zeitraum: Von').fill('01.01.2020')
    const end = sheet.getByLabel('Eigener Zeitraum: Bis')
    // February 2020 had 29 days, so this end can't be read. The field is marked and the sheet
    // stays open to be corrected.
    await end.fill('31.02.2020')
    await sheet.getByRole('button', { name: 'Übernehmen' }).tap()
    await expect(end).toHaveAttribute('aria-invalid', 'true')

    await end.fill('28.02.2020')
    await sheet.getByRole('button', { name: 'Übernehmen' }).tap()
    // The address takes the days as year, month, day, and it changes only now that both can be
    // read.
    await expect(page).toHaveURL(/from=2020-01-01&to=2020-02-28/)
    await expect(page.getByText('Nichts gefunden')).toBeVisible()
  })
})
