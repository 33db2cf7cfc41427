/*
 * Follows tools through the inventory in the browser: handing out and taking back, labels and
 * scanning, purchases from invoices, editing, and a long search. Most steps run against the real
 * API. Routes are put in between where an answer has to be lost, held back or shortened. Several
 * tests first read an id or a token through the API and then open the page at that address. Steps
 * within one test build on each other, since they share the page and the state that earlier steps
 * saved, so their order matters.
 */
import jsqr from 'jsqr'
import type { Locator, Page } from '@playwright/test'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

const DRILL = 'Bohrhammer Ott BH 26'

/**
 * The filter matches part of an entry's text, so it still finds the item when the entry also names
 * a holder. The locator is evaluated at each use and follows a list that changes.
 */
const itemNamed = (page: Page, name: string) =>
  page.getByRole('list', { name: 'Gegenstände' }).getByRole('listitem').filter({ hasText: name })

/** What a camera reads from a piece of the page. */
async function readQrCode(page: Page, code: Locator) {
  // With the scale "css" the picture has one pixel per CSS pixel, whatever the density of the
  // screen. Base64 turns it into a string that can be passed into the page.
  const picture = (await code.screenshot({ scale: 'css' })).toString('base64')
  const { width, height, pixels } = await page.evaluate(async (base64) => {
    // atob gives one character per byte, so the character codes are the bytes of the PNG.
    const bytes = Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0))
    const bitmap = await createImageBitmap(new Blob([bytes], { type: 'image/png' }))
    const canvas = new OffscreenCanvas(bitmap.width, bitmap.height)
    const context = canvas.getContext('2d')!
    context.drawImage(bitmap, 0, 0)
    const { data } = context.getImageData(0, 0, bitmap.width, bitmap.height)
    // What evaluate returns is serialised, so the pixels travel as a plain array of four numbers
    // each (red, green, blue, alpha) and become a clamped array again for jsqr. A picture of 100 ×
    // 100 pixels makes 40,000 numbers.
    return { width: bitmap.width, height: bitmap.height, pixels: [...data] }
  }, picture)
  // jsqr returns null when it finds no code, and the result is then undefined.
  return jsqr(new Uint8ClampedArray(pixels), width, height)?.data
}

async function sign(page: Page, sheet: Locator) {
  // The mouse works in coordinates of the viewport and doesn't scroll, so callers bring the field
  // into view first. The box is null for a field that isn't visible.
  const box = (await sheet.getByRole('img', { name: 'Hier unterschreiben' }).boundingBox())!
  await page.mouse.move(box.x + 40, box.y + 80)
  await page.mouse.down()
  // The steps send moves in between, so the field receives a stroke of many points instead of one
  // jump.
  await page.mouse.move(box.x + 160, box.y + 50, { steps: 6 })
  await page.mouse.move(box.x + 220, box.y + 90, { steps: 6 })
  await page.mouse.up()
}

test('a tool is handed out with a signature, found again by its printed label, and taken back', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/inventar')
  await itemNamed(page, DRILL).getByRole('link').click()
  await expect(page.getByRole('heading', { name: DRILL })).toBeVisible()
  const holder = page.getByRole('region', { name: 'Wer hat es?' })
  await expect(holder).toContainText('im Lager')

  await test.step('hand out', async () => {
    await holder.getByRole('button', { name: 'Ausgeben' }).click()
    const sheet = page.getByRole('dialog', { name: /geben$/ }) // "Weitergeben", once the page has looked again
    await sheet.getByRole('combobox', { name: 'An wen?' }).click()
    await page.getByRole('option', { name: 'Jonas Brand' }).click()
    await sheet.getByLabel('Notiz').fill('mit Koffer')
    await sheet.getByRole('img', { name: 'Hier unterschreiben' }).scrollIntoViewIfNeeded()
    await sign(page, sheet)
    // The first press ends in the message about the connection and the second one succeeds. The
    // count is read only after both, and must still be 1.
    const sent = await loseAnswer(page, '**/api/inventory/*/hand')
    await sheet.getByRole('button', { name: 'Ausgeben' }).click()
    await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
    await sheet.getByRole('button', { name: 'Ausgeben' }).click()
    await expect(page.getByText('Ausgegeben. Steht im Verlauf.')).toBeVisible()
    await expect(holder).toContainText('Jonas Brand')
    expect(sent()).toBe(1)

    // The signature opens in a window of its own, and waiting for it has to begin before the click
    // that opens it.
    const window = page.waitForEvent('popup')
    await page.getByRole('button', { name: /^Unterschrift vom .* ansehen$/ }).click()
    await expect((await window).locator('img')).toBeVisible()
    await (await window).close()
  })

  const itemAddress = page.url()
  // Declared outside the step because the next one opens the address that is read from the printed
  // code here.
  let labelLink = ''
  await test.step('print the labels of what the search has found', async () => {
    await page.goto('/inventar')
    // The tool's own name has no "jonas" in it, so this finds it only if the search also covers
    // the current holder.
    await page.getByRole('searchbox', { name: 'Inventar durchsuchen' }).fill('jonas')
    await expect(itemNamed(page, DRILL)).toContainText('bei Jonas Brand')
    await page.getByRole('button', { name: 'QR-Etiketten drucken' }).click()
    await expect(page.getByText('2 Etiketten')).toBeVisible()

    // The code is read under print styles, as it would appear on paper.
    await page.emulateMedia({ media: 'print' })
    await expect(page.getByRole('button', { name: 'Drucken' })).toBeHidden()
    const label = page.getByRole('listitem').filter({ hasText: DRILL })
    labelLink = (await readQrCode(page, label.getByRole('img', { name: /^QR-Code INV-/ }))) ?? ''
    // The label has to lead to the origin the page itself was loaded from, followed by a token of
    // word characters.
    expect(labelLink).toMatch(new RegExp(`^${new URL(page.url()).origin}/inventar/s/\\w+$`))
    // Without this reset the following steps would run under print styles, where buttons such as
    // "Drucken" are hidden.
    await page.emulateMedia({ media: null })
  })

  await test.step('whoever finds it opens it by its label, and going back doesn’t open it again', async () => {
    // This puts the list into the history right before the label. If the label's address stayed in
    // the history as well, going back would land there and open the item again, so the last check
    // expects the list.
    await page.goto('/inventar')
    await page.goto(labelLink)
    await expect(page).toHaveURL(itemAddress)
    await page.goBack()
    await expect(page).toHaveURL(/\/inventar$/)
  })

  await test.step('take back by its number', async () => {
    await page.getByRole('button', { name: 'Scannen' }).click()
    const scanner = page.getByRole('dialog', { name: 'Etikett scannen' })
    // A bare number is refused with a hint, while "inv-1" below is accepted despite its small
    // letters and missing zeros.
    await scanner.getByLabel('Inventarnummer').fill('7')
    await scanner.getByRole('button', { name: 'Öffnen' }).click()
    await expect(scanner.getByText('Bitte die Nummer vom Etikett, z. B. INV-0007.')).toBeVisible()
    await scanner.getByLabel('Inventarnummer').fill('inv-1')
    await scanner.getByRole('button', { name: 'Öffnen' }).click()
    await expect(page).toHaveURL(itemAddress)

    await holder.getByRole('button', { name: 'Zurücknehmen' }).click()
    const sheet = page.getByRole('dialog', { name: 'Zurücknehmen' })
    await sheet.getByLabel('Notiz').fill('Meißel fehlt')
    await sheet.getByRole('button', { name: 'Zurück ins Lager' }).click()
    await expect(page.getByText('Zurück im Lager.')).toBeVisible()
    await expect(holder).toContainText('im Lager')
    await expect(page.getByRole('listitem').filter({ hasText: 'Zurück von Jonas Brand' })).toContainText(
      'Meißel fehlt',
    )
  })

  await test.step('a guest sees none of it, and adds nothing', async () => {
    const guest = await openAs('guest', '/inventar')
    // The empty state is awaited first, because a count of 0 would also hold on a page that has
    // not loaded yet.
    await expect(guest.getByText('Noch kein Inventar')).toBeVisible()
    await expect(guest.getByRole('button', { name: /Gegenstand/ })).toHaveCount(0)
  })
})

test('a signed handover outlasts a page that the phone closes, until it is saved', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  // The id comes from the API, so the test can open the item directly without relying on the order
  // of the list.
  const { items } = await (await (await apiAs()).get('/api/inventory')).json()
  const { id } = items.find(({ name }: { name: string }) => name === DRILL)
  await signIn('member', `/inventar/${id}`)
  await page.getByRole('button', { name: 'Ausgeben' }).click()
  await page.getByRole('combobox', { name: 'An wen?' }).click()
  await page.getByRole('option', { name: 'Emma Roth' }).click()
  await page.getByRole('img', { name: 'Hier unterschreiben' }).scrollIntoViewIfNeeded()
  await sign(page, page.getByRole('dialog'))
  await page.waitForTimeout(1500) // the writer pauses
  await page.close()

  // A page in the same context shares cookies, localStorage and IndexedDB with the closed one, but
  // not its memory or sessionStorage. The draft has to be found somewhere that outlives the page.
  const later = await context.newPage()
  await later.goto(`/inventar/${id}`)
  await later.getByRole('button', { name: 'Ausgeben' }).click()
  const sheet = later.getByRole('dialog')
  await expect(sheet.getByRole('combobox', { name: 'An wen?' })).toContainText('Emma Roth')
  const sent = await loseAnswer(later, '**/api/inventory/*/hand')
  // Nobody signs again here: the signature offered for viewing further down has to come from the
  // draft.
  await sheet.getByRole('button', { name: 'Ausgeben' }).click()
  await expect(later.getByText('Keine Verbindung zum Server')).toBeVisible()
  await sheet.getByRole('button', { name: 'Ausgeben' }).click()
  await expect(later.getByText('Ausgegeben. Steht im Verlauf.')).toBeVisible()
  expect(sent()).toBe(1)
  await expect(later.getByRole('button', { name: /^Unterschrift vom .* ansehen$/ })).toBeVisible()
  // Once saved, the draft must be gone. The sheet's locator is evaluated anew and now means the
  // dialog that this click opens.
  await later.getByRole('button', { name: 'Weitergeben' }).click()
  await expect(sheet.getByRole('combobox', { name: 'An wen?' })).not.toContainText('Emma Roth')
})

test('of two people who take the same tool, the second one hears who has it', async ({
  page,
  context,
  signIn,
  openAs,
  apiAs,
}) => {
  const { items } = await (await (await apiAs()).get('/api/inventory')).json()
  const { id } = items.find(({ name }: { name: string }) => name === DRILL)
  // Takes the page as an argument because two people look at the same item in this test.
  const holder = (shown: Page) => shown.getByRole('region', { name: 'Wer hat es?' })
  async function handTo(shown: Page, person: string) {
    await holder(shown).getByRole('button', { name: 'Ausgeben' }).click()
    await shown.getByRole('combobox', { name: 'An wen?' }).click()
    await shown.getByRole('option', { name: person }).click()
    await shown.getByRole('dialog').getByRole('button', { name: 'Ausgeben' }).click()
  }
  await signIn('member', `/inventar/${id}`)
  // Waiting for this text makes sure the page has loaded the old state before the office changes
  // it. The list below is awaited for the same reason.
  await expect(holder(page)).toContainText('im Lager')
  const list = await context.newPage()
  await list.goto('/inventar')
  await expect(itemNamed(list, DRILL)).toBeVisible()
  const office = await openAs('admin', `/inventar/${id}`)
  await handTo(office, 'Emma Roth')
  await expect(holder(office)).toContainText('Emma Roth')
  // This page still offers "Ausgeben", which handTo needs; an item that is out offers
  // "Weitergeben" instead. The server's refusal is what brings the new holder here.
  await handTo(page, 'Jonas Brand')
  await expect(page.getByText('Jemand war schneller – gerade: Emma Roth.')).toBeVisible()
  await expect(page.getByRole('dialog', { name: 'Weitergeben' })).toBeVisible()
  await expect(holder(page)).toContainText('Emma Roth')
  await expect(page.getByText('Weitergegeben an')).toBeHidden()

  // The open list has not heard of the handover yet. Only after comeBack is it expected to show
  // the new holder.
  await expect(itemNamed(list, DRILL)).not.toContainText('Emma')
  await comeBack(list)
  await expect(itemNamed(list, DRILL)).toContainText('Emma')
})

test('a camera opens the item whose label it sees, and goes on at other codes', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { items } = await (await (await apiAs()).get('/api/inventory')).json()
  const { name, qrToken } = items[0]
  // An init script runs before the page's own scripts, so they find the replaced detector and
  // camera from the start.
  await page.addInitScript(
    ([codes]) => {
      // A copy that is used up code by code, except for the last, which stays. The first two looks
      // see the advertisement, and the third and later ones see the label.
      const left = [...codes!]
      Object.assign(globalThis, {
        BarcodeDetector: class {
          detect = () => Promise.resolve([{ rawValue: left.length > 1 ? left.shift() : left[0] }])
        },
      })
      const canvas = document.createElement('canvas')
      const context = canvas.getContext('2d')!
      setInterval(() => context.fillRect(0, 0, 9, 9), 50) // a still canvas sends no frames
      navigator.mediaDevices.getUserMedia = () => Promise.resolve(canvas.captureStream(10))
    },
    [['https://werbung.example', 'https://werbung.example', `https://buero.example/inventar/s/${qrToken}`]],
  )
  await signIn('member', '/inventar')
  await page.getByRole('button', { name: 'Scannen' }).click()
  await expect(page.getByRole('heading', { name })).toBeVisible()
})

test('a purchase from an invoice becomes an item at the press of its chip', async ({
  page,
  signIn,
  apiAs,
}) => {
  // The suggestion points to a document that exists, because creating the item is not intercepted
  // and the item has to show a link to it at the end.
  const documents = await (await (await apiAs()).get('/api/documents?q=Huber')).json()
  const { id: documentId, title } = documents.items[0]
  const suggestion = { documentId, name: 'Tauchsäge', date: '2026-01-15', amount: 1234.5 }
  await page.route('**/api/inventory/suggestions', (call) => call.fulfill({ json: { items: [suggestion] } }))

  await signIn('member', '/inventar')
  // The same 1234.5 reads "1.234,50" on the chip and "1234,5" in the field, where it stays
  // editable without a thousands separator.
  await page.getByRole('button', { name: /^Tauchsäge · 1\.234,50/ }).click()
  const sheet = page.getByRole('dialog', { name: 'Neuer Gegenstand' })
  await expect(sheet).toContainText('Die Rechnung wird gleich mit verknüpft.')
  await expect(sheet.getByLabel('Kaufpreis (€)')).toHaveValue('1234,5')
  await sheet.getByRole('button', { name: 'Anlegen' }).click()

  await expect(page.getByText(/^Tauchsäge ist als INV-\d{4} angelegt\.$/)).toBeVisible()
  await expect(page.getByRole('link', { name: title })).toBeVisible()

  await test.step('what a colleague changes while the sheet is open stays', async () => {
    await page.getByRole('button', { name: 'Bearbeiten' }).click()
    const edit = page.getByRole('dialog', { name: 'Gegenstand bearbeiten' })
    await edit.getByLabel('Notizen').fill('Blatt gewechselt')
    // Turns the page's path into that of the API: /inventar/5 becomes /api/inventory/5.
    const address = `/api${new URL(page.url()).pathname.replace('inventar', 'inventory')}`
    // This goes past the open page, so the sheet still holds the item as it was before the
    // colleague's change.
    await expect(
      await (await apiAs()).patch(address, { data: { location: 'Transporter', notes: 'Kabel defekt' } }),
    ).toBeOK()
    let isCut = false
    await page.route(`**${address}`, (route) => {
      // Only the first PATCH is cut off, before it reaches the server. Reads and the second
      // attempt pass through.
      if (isCut || route.request().method() !== 'PATCH') return route.fallback()
      isCut = true
      return route.abort()
    })
    await edit.getByRole('button', { name: 'Speichern' }).click()
    await expect(page.getByText('Keine Verbindung')).toBeVisible()
    await edit.getByRole('button', { name: 'Speichern' }).click()
    // Both notes survive, the own one first. The colleague's location stays too, although the
    // sheet was opened before it was set.
    await expect(page.getByText(/^Blatt gewechselt\s+Kabel defekt$/)).toBeVisible()
    await expect(page.getByRole('region', { name: 'Wer hat es?' })).toContainText('Transporter')
  })

  await test.step('an answer that comes late doesn’t show another item', async () => {
    await page.getByRole('button', { name: 'Bearbeiten' }).click()
    const edit = page.getByRole('dialog', { name: 'Gegenstand bearbeiten' })
    await edit.getByLabel('Name').fill('Tauchsäge 2')
    let release = () => {}
    // The executor runs at once, so release already resolves this promise by the time the save is
    // sent.
    const held = new Promise<void>((resolve) => (release = resolve))
    await page.route('**/api/inventory/*', async (call) => {
      // Only the save waits; reading the other item must go on, or its heading could not appear
      // while the answer is held.
      if (call.request().method() === 'PATCH') await held
      await call.continue()
    })
    await edit.getByRole('button', { name: 'Speichern' }).click()
    // Leaving while the save is still pending brings up a question, which the next line answers.
    await page.goBack()
    await page.getByRole('button', { name: 'Trotzdem verlassen' }).click()
    await itemNamed(page, DRILL).getByRole('link').click()
    await expect(page.getByRole('heading', { name: DRILL })).toBeVisible()
    release()
    // The message proves that the late answer has arrived. Only then does the second look at the
    // heading mean anything.
    await expect(page.getByText('Gespeichert.')).toBeVisible()
    await expect(page.getByRole('heading', { name: DRILL })).toBeVisible()
  })

  await test.step('why a tool is retired may be written in the same sheet', async () => {
    await page.getByRole('button', { name: 'Bearbeiten' }).click()
    const edit = page.getByRole('dialog', { name: 'Gegenstand bearbeiten' })
    await edit.getByLabel('Notizen').fill('Motor durchgebrannt')
    // The note has not been saved on its own: retiring has to take it along. The first press only
    // asks, and the second confirms.
    await edit.getByRole('button', { name: 'Ausmustern' }).click()
    await edit.getByRole('button', { name: 'Wirklich ausmustern?' }).click()
    await expect(page.getByText(/^Ausgemustert\./)).toBeVisible()
    await expect(edit).toBeHidden()
    await expect(page.getByText('Motor durchgebrannt')).toBeVisible()
  })
})

test('a search in a long list loads the rest of it, and says nothing is missing before', async ({
  page,
  signIn,
}) => {
  let giveRest!: () => void
  // Keeps the later answers back until the test has seen what the page says in the meantime.
  const rest = new Promise<void>((resolve) => (giveRest = resolve))
  let isFirst = true
  await page.route('**/api/inventory?*', async (route) => {
    const response = await route.fetch()
    // The real answer is shortened to one item with nextOffset 1, which tells the page that more
    // follows from the second item on. Later answers pass unchanged.
    const list = await response.json()
    if (!isFirst) await rest
    await route.fulfill({
      response,
      json: isFirst ? { ...list, items: list.items.slice(0, 1), nextOffset: 1 } : list,
    })
    isFirst = false
  })
  await signIn('owner', '/inventar?q=Abrichthobel')
  // Nothing matches in the first part, but the wording has to leave open that the rest may still
  // bring something.
  await expect(page.getByText('Noch nichts gefunden für „Abrichthobel“')).toBeVisible()
  giveRest()
  await expect(itemNamed(page, 'Abrichthobel')).toBeVisible()
})

test('a label that is scanned without a connection is not called unknown', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const [row] = (await (await api.get('/api/inventory')).json()).items
  const { name, qrToken } = await (await api.get(`/api/inventory/${row.id}`)).json()
  await page.route('**/api/inventory/scan/*', (route) => route.abort())
  await signIn('owner', `/inventar/s/${qrToken}`)
  const retry = page.getByRole('button', { name: 'Nochmal versuchen' })
  // The button is awaited first, since the text about an unknown label would also be absent on a
  // page still loading.
  await expect(retry).toBeVisible()
  await expect(page.getByText('Etikett nicht gefunden')).toBeHidden()
  // With the route removed, the same button reaches the server and the item opens without a
  // reload.
  await page.unroute('**/api/inventory/scan/*')
  await retry.click()
  await expect(page.getByRole('heading', { name })).toBeVisible()
})
