/*
 * Follows actions through the browser, from finding one in the library to its question standing in
 * the chat. The tests cover a ready-made action with a photo, one that its owner writes and
 * shares, the library as opened from the chat, and an action run without network. What the page
 * shows is checked together with the body sent to `/api/ask`. The steps of a test build on each
 * other: text typed early is expected again much later, so they can't be reordered.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { chatOn } from '../chat/chatPage'
import { loseAnswer } from '../testing/loseAnswer'

const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
)

/**
 * Exact, because names are otherwise matched as parts and regardless of case: „Löschen“ would also
 * find „Wirklich löschen?“.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Anchored at the start only, since a tile's name may go on after its title. The title becomes
 * part of a pattern, so a caller has to escape characters such as the question mark.
 */
const tileOf = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title}`) })

test('an action is found, given a photo and a period, and the chat asks what it makes of them', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/aktionen')
  await page.getByRole('searchbox', { name: 'Aktion suchen' }).fill('reisekosten')
  await tileOf(page, 'Reisekosten abrechnen').click()
  const sheet = page.getByRole('dialog', { name: 'Reisekosten abrechnen' })
  await sheet.getByRole('button', { name: 'Ausführen' }).click()

  // The first click led from the description to the form. This one comes with the required field
  // still empty, so the sheet stays and names what is missing.
  await sheet.getByRole('button', { name: 'Ausführen' }).click()
  await expect(sheet.getByText('Es fehlt noch: Welche Reise?')).toBeVisible()
  await sheet.getByRole('textbox', { name: 'Welche Reise?' }).fill('Köln, Messe')
  await sheet.getByRole('radio', { name: 'Letzte Woche' }).press(' ')
  // Nothing is filled in again after this, yet the preview below expects both the trip and the
  // period. Going back must therefore keep the entries.
  await sheet.getByRole('button', { name: 'Zurück' }).click() // to read once more what it does
  await sheet.getByRole('button', { name: 'Ausführen' }).click()
  // The wait starts before the click, or the event could pass unnoticed. The same goes for the
  // requests awaited further down.
  const chooser = page.waitForEvent('filechooser')
  await sheet.getByRole('button', { name: 'Aus Galerie' }).click()
  await (await chooser).setFiles({ name: 'beleg.png', mimeType: 'image/png', buffer: PHOTO })
  const preview = sheet.getByRole('region', { name: 'So geht der Auftrag an Vandrel' })
  await expect(preview).toContainText(
    /Reise ab: Köln, Messe. Sie war in der letzten Woche .* Nimm das angehängte Foto dazu/,
  )

  const asking = page.waitForRequest('**/api/ask')
  await sheet.getByRole('button', { name: 'Ausführen' }).click()
  const asked = (await asking).postDataJSON()
  // An array has to match in length too, so exactly one attachment with a non-empty id is
  // expected.
  expect(asked).toMatchObject({ actionId: 'reisekosten', attachments: [expect.stringMatching(/./)] })
  expect(asked.question).toMatch(/^Rechne diese Reise ab: Köln, Messe. Sie war in der letzten Woche/)
  await expect(chatOn(page).questions).toContainText('Reisekosten abrechnen')
  await expect(sheet).toBeHidden()
})

test('an own action with an input is written, shared, used by a colleague and deleted', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  await signIn('owner', '/aktionen')
  await page.getByRole('searchbox', { name: 'Aktion suchen' }).fill('Leimvorrat')
  await button(page, 'Eigene Aktion bauen').click()
  // What was searched for in vain becomes the title of the new action.
  await expect(page.getByRole('textbox', { name: 'Titel' })).toHaveValue('Leimvorrat')

  const request = page.getByRole('textbox', { name: 'Auftrag' })
  await request.fill('Wie viel Leim brauchen wir für')
  await button(page, 'Eingabe').click()
  await expect(request).toHaveValue('Wie viel Leim brauchen wir für {text}')
  // No input belongs to `{kunde}`. The form says so while it is being written, and refuses to save
  // for the same reason further down.
  await request.fill('Wie viel Leim brauchen wir für {text} {kunde}')
  await expect(page.getByText('Ohne Eingabe: {kunde}')).toBeVisible()
  await page.getByRole('link', { name: /^Heute/ }).click()
  await page
    .getByRole('dialog', { name: 'Nicht gespeichert' })
    .getByRole('button', { name: 'Hierbleiben' })
    .click()
  await button(page, 'Aktion anlegen').click()
  await expect(page.getByRole('alert').getByText('Platzhalter {kunde} ohne Eingabe')).toBeVisible()
  await request.fill('Wie viel Leim brauchen wir für {text}')
  // The first attempt to save ends in the message about the connection, and the form stays open to
  // be changed and sent again. Should both attempts leave an action behind, the last line of this
  // test would find the second one.
  await loseAnswer(page, '**/api/actions')
  await button(page, 'Aktion anlegen').click()
  await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  await page.getByRole('textbox', { name: 'Beschriftung (Text)' }).fill('Wofür?')
  await button(page, 'Aktion anlegen').click()

  const sheet = page.getByRole('dialog', { name: 'Leimvorrat' })
  // Opened before the action is shared, to show that the colleague sees no own actions until then.
  const colleague = await openAs('member', '/aktionen')
  await expect(colleague.getByRole('heading', { name: 'Eigene Aktionen' })).toBeHidden()
  await sheet.getByRole('switch', { name: 'Mit dem Team teilen' }).press(' ')
  await expect(page.getByText('Geteilt – alle in der Firma sehen die Aktion jetzt.')).toBeVisible()

  await colleague.goto(page.url())
  const shared = colleague.getByRole('dialog', { name: 'Leimvorrat' })
  await expect(shared.getByText('Angelegt von Miriam Kessler')).toBeVisible()
  await expect(shared.getByRole('button', { name: 'Bearbeiten' })).toHaveCount(0)
  await shared.getByRole('button', { name: 'Ausführen' }).click()
  await shared.getByRole('textbox', { name: 'Wofür?' }).fill('die Küche Hofer')
  // What its owner asks for since comes into the open form.
  const owner = await apiAs('owner')
  // The last part of the page's address is the action's id, which the API and the schedule below
  // need as well.
  const address = `/api/actions/${page.url().split('/').at(-1)}`
  const { prompt, inputs, ...action } = await (await owner.get(address)).json()
  // A second input is made from the first with another key and label. The prompt then ends in „für
  // {text} bis {bis}“, and each placeholder has its input.
  const more = [...inputs, { ...inputs[0], key: 'bis', label: 'Bis wann?' }]
  const changed = { ...action, schedulable: true, inputs: more, prompt: `${prompt} bis {bis}` }
  await expect(await owner.put(address, { data: changed })).toBeOK()
  // The colleague's form is older than the change. This click doesn't send yet but brings up the
  // new field, and the next one asks.
  await shared.getByRole('button', { name: 'Ausführen' }).click()
  await shared.getByRole('textbox', { name: 'Bis wann?' }).fill('4.1.')
  await shared.getByRole('button', { name: 'Ausführen' }).click()
  await expect(chatOn(colleague).questions).toContainText('Leimvorrat')

  const job = {
    ...{
      name: 'Leim am Montag',
      actionId: address.split('/').at(-1),
      inputs: { text: 'alle', bis: 'Freitag' },
    },
    ...{ cadence: { kind: 'weekly', time: '07:00', weekday: 1 }, enabled: true, readAloud: false },
  }
  // The schedule is the member's, while the action is the owner's. Deleting the action has to name
  // it all the same.
  await expect(await (await apiAs('member')).post('/api/schedules', { data: job })).toBeOK()
  await sheet.getByRole('button', { name: 'Bearbeiten' }).click()
  await button(page, 'Löschen').click()
  await expect(page.getByText('Im Zeitplan endet damit: „Leim am Montag“.')).toBeVisible()
  await button(page, 'Wirklich löschen?').click()
  await expect(page).toHaveURL(/\/aktionen$/)
  await page.reload()
  await tileOf(page, 'Eigene Aktionen').click()
  // A tile that stays is awaited first, because a count of 0 would also hold while the list is
  // still empty.
  await expect(tileOf(page, 'Holzpreise vergleichen')).toBeVisible()
  await expect(tileOf(page, 'Leimvorrat')).toHaveCount(0)
})

test('the chat browses the library: an action is switched off, brought back by its star, and started', async ({
  page,
  signIn,
}) => {
  await signIn('owner')
  await button(page, 'Alle Aktionen durchsuchen').click()
  const sheet = page.getByRole('dialog', { name: 'Alle Aktionen' })
  await sheet.getByRole('searchbox').fill('was braucht mich')
  await sheet.getByRole('switch', { name: '„Was braucht mich?“ aktiv' }).press(' ')
  await expect(page.getByRole('group', { name: 'Vorschläge' }).getByText('Was braucht mich?')).toHaveCount(0)
  await sheet.getByRole('radio', { name: /^Ausgeblendet/ }).click()
  await button(page, '„Was braucht mich?“ als Favorit merken').click()
  // The star switched the action on again, so the filter for hidden ones has nothing left to show.
  await expect(sheet.getByText('Keine passende Aktion')).toBeVisible()
  await sheet.getByRole('radio', { name: /^Alle/ }).click()
  // The star's name opens with a quotation mark and doesn't match. If several buttons do, `last()`
  // takes the one latest in the document, where a plain click would fail.
  await tileOf(page, 'Was braucht mich\\?').last().click()
  await expect(sheet).toBeHidden()
  await expect(chatOn(page).questions).toContainText('Was braucht mich?')
})

test.describe('on the road', () => {
  test.use({ serviceWorkers: 'allow' })

  test('an action that works offline is opened and run without network, and asked with its photo later', async ({
    page,
    signIn,
    context,
  }) => {
    await signIn('owner', '/aktionen')
    // Without an active service worker the page couldn't be relied on once the network is gone.
    await page.evaluate(() => navigator.serviceWorker.ready)
    await page.getByRole('searchbox', { name: 'Aktion suchen' }).fill('Foto oder Scan ablegen')
    await expect(tileOf(page, 'Foto oder Scan ablegen')).toContainText('offline')

    await context.setOffline(true)
    await tileOf(page, 'Foto oder Scan ablegen').click()
    const sheet = page.getByRole('dialog', { name: 'Foto oder Scan ablegen' })
    await sheet.getByRole('button', { name: 'Ausführen' }).click()
    const chooser = page.waitForEvent('filechooser')
    await sheet.getByRole('button', { name: 'Aus Galerie' }).click()
    await (await chooser).setFiles({ name: 'palette.png', mimeType: 'image/png', buffer: PHOTO })
    await sheet.getByRole('button', { name: 'Ausführen' }).click()
    await expect(chatOn(page).questions).toContainText('palette.png')

    // Awaited before the network returns, as the question is then sent without another click.
    const asking = page.waitForRequest('**/api/ask')
    await context.setOffline(false)
    expect((await asking).postDataJSON()).toMatchObject({
      label: 'Foto oder Scan ablegen',
      attachments: [expect.stringMatching(/./)],
    })
  })
})
