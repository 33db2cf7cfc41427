/*
 * Takes to-dos through a real browser: made from the assistant's proposal, chased up, ticked with
 * and without network, taken back, and kept through a failed request or a closed page. Controls
 * are found by their German labels, so a changed label breaks a test as surely as changed
 * behaviour does. Network trouble is staged with page.route and context.setOffline, and a route
 * has to stand before the press that sends the request it is to catch. Within a test the titles
 * typed in one step are what the next steps look for, so the steps can't be reordered.
 */
import type { Route } from '@playwright/test'
import { todayIso } from '@vandrel/shared'
import type { Todo } from '@vandrel/shared/wire/notes'
import { samples } from '../../packages/web/src/pendro/cards/samples/todoDraft'
import { chatOn } from '../chat/chatPage'
import { expect, test } from '../testing/fixtures'
import { playAnswer } from '../testing/playedAnswer'
import { nowRow, showAll } from '../today/todayPage'
import { notesOn } from './notesPage'

test('the assistant proposes to-dos, and they are made as I have edited them', async ({ page, signIn }) => {
  const { button, text } = notesOn(page)
  await signIn('owner', '/')
  // The played answer is set before the question is asked, so the card that comes up holds the
  // sample's known points and not whatever a model would say.
  await playAnswer(page, { text: 'Das steht an.', cards: [samples.proposed.card] })
  await chatOn(page).ask('Was ist aus dem Protokoll zu tun?')

  // "Punkt 2" names a place, not a text: the second point is removed, a blank one is added, and
  // the new one then answers to the same name. One point less and one more leave two, which is the
  // count the message has to give.
  await button('Punkt 2 entfernen').click()
  await button('Punkt').click()
  await page.getByRole('textbox', { name: 'Punkt 2' }).fill('Garderoben aufmessen')
  await page.getByRole('checkbox', { name: 'als Notiz-Seite' }).check()
  await button('Ja, anlegen').click()
  await expect(page.getByText('2 To-dos angelegt.')).toBeVisible()

  // The tick is made on the card and looked for in the note. Checking the untouched
  // "Brandschutznachweis anfordern" as well shows that the tick lands on its own line and doesn't
  // spread to the others.
  await button('„Garderoben aufmessen“ abhaken').click()
  await expect(button('„Garderoben aufmessen“ wieder öffnen')).toBeVisible()
  await button('Notiz öffnen').click()
  await expect(text.getByRole('checkbox', { name: 'Garderoben aufmessen' })).toBeChecked()
  await expect(text.getByRole('checkbox', { name: 'Brandschutznachweis anfordern' })).not.toBeChecked()
})

test('I follow up a task, add and edit to-dos, and tick one without network', async ({
  page,
  context,
  signIn,
}) => {
  const { button } = notesOn(page)
  await signIn('owner', '/aufgaben?vergeben=1')
  // A locator is looked up afresh at each use, so first() has to go on meaning the same row after
  // the press on "Nachfassen". The checks that follow rely on that row keeping its place in the
  // list.
  const given = page.getByRole('listitem').filter({ hasText: 'bei Henrik' }).first()
  await given.getByRole('button', { name: 'Nachfassen' }).click()
  await expect(page.getByText('Nachgefragt – Henrik Vogel bekommt einen Hinweis.')).toBeVisible()
  await expect(given.getByRole('button', { name: 'Nachgefragt' })).toBeDisabled()
  await given.getByRole('combobox', { name: 'Eskalation' }).click()
  await page.getByRole('option', { name: '1 Woche nach der Frist' }).click()
  await expect(given.getByRole('combobox')).toHaveText('1 Woche nach der Frist')

  await page.getByRole('radio', { name: 'Offen' }).click()
  const weekly = page.getByRole('listitem').filter({ hasText: 'Stundenzettel einsammeln' })
  // A weekly to-do stays among the open ones when it is ticked, and only its text moves on to the
  // next turn. The old text has to be read before the tick, because it is the one measure for both
  // checks: different after ticking, the same again after "Rückgängig".
  const thisTurn = (await weekly.textContent())!
  await button('„Stundenzettel einsammeln“ abhaken').click()
  await expect(page.getByText(/„Stundenzettel einsammeln“ kommt am \d\d\.\d\d\. wieder\./)).toBeVisible()
  await expect(weekly).not.toHaveText(thisTurn)
  await button('Rückgängig').click()
  await expect(weekly).toHaveText(thisTurn)

  await page.getByRole('textbox', { name: 'Neues To-do' }).fill('Leim bestellen')
  await page.keyboard.press('Enter')
  // A to-do entered with Enter alone has no date, so it is looked for under "Ohne Datum". Pressing
  // its text opens the dialog in which it is renamed, and the offline part below goes by the new
  // name.
  await page.getByRole('region', { name: 'Ohne Datum' }).getByText('Leim bestellen').click()
  await page.getByLabel('Was ist zu tun?').fill('Leim abholen')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog')).toBeHidden()

  await context.setOffline(true)
  // The tick has to be accepted while offline, with a notice that it will be sent. The network
  // returns before "Erledigt" is opened, and the button for opening the to-do again shows there
  // that the tick has held.
  await button('„Leim abholen“ abhaken').click()
  await expect(page.getByText('Offline – wird gesendet, sobald Netz da ist.')).toBeVisible()
  await context.setOffline(false)
  await page.getByRole('radio', { name: 'Erledigt' }).click()
  await expect(button('„Leim abholen“ wieder öffnen')).toBeVisible()
})

test('this week’s turn comes back after a slip on Heute, and after one beside its note', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  const { items }: { items: Todo[] } = await (await api.get('/api/todos?status=open')).json()
  // The second half works beside a note, so only a to-do with a noteId will do. If the owner has
  // none that is open, find gives undefined and taking it apart throws here, before anything has
  // been changed.
  const { id, title, noteId } = items.find((todo) => todo.noteId)!
  // 3,600,000 ms is one hour, so the reminder still lies ahead. Together with today as the due
  // date and a weekly repeat, a tick moves the to-do on to another day instead of finishing it.
  const remindAt = new Date(Date.now() + 3_600_000).toISOString()
  const weekly = { dueDate: todayIso(), remindAt, recurrence: 'weekly' }
  await expect(await api.patch(`/api/todos/${id}`, { data: weekly })).toBeOK()
  // Undo is pressed only once the message with the next date is up, which shows that the to-do
  // really had moved on. Both halves of the test use this, as the message reads alike on Heute and
  // beside the note.
  const takesBack = async () => {
    await expect(page.getByText(/kommt am \d\d\.\d\d\. wieder\./)).toBeVisible()
    await page.getByRole('button', { name: 'Rückgängig' }).click()
  }

  await signIn('owner', '/heute')
  await showAll(page)
  await nowRow(page, title).getByRole('button', { name: 'Erledigt' }).click()
  await expect(nowRow(page, title)).toBeHidden()
  await takesBack()
  await expect(nowRow(page, title)).toBeVisible()

  await page.goto(`/notizen/${noteId}`)
  await page.getByRole('button', { name: /offen von \d/ }).click()
  const row = page.getByRole('region', { name: 'To-dos' }).getByRole('listitem').filter({ hasText: title })
  // "Heute" is checked before the tick as well as after the undo. The first check shows that the
  // undo on the other screen has brought back the date and not just the row; without it the last
  // check would have no known start.
  await expect(row).toContainText('Heute')
  await row.getByRole('button', { name: /abhaken$/ }).click()
  await takesBack()
  await expect(row).toContainText('Heute')
})

test('a to-do whose line is lost after the screen was left can be sent again', async ({ page, signIn }) => {
  await signIn('member', '/aufgaben')
  // Holds the request until the page has reached /notizen and only then lets it fail, so the
  // failure arrives when the field it came from is no longer on the screen. With times: 1 the
  // route is used up by that, and the second try gets through to the server.
  const loseLine = (route: Route) => page.waitForURL('**/notizen').then(() => route.abort())
  await page.route('**/api/todos', loseLine, { times: 1 })
  await page.getByRole('textbox', { name: 'Neues To-do' }).fill('Lack holen')
  await page.keyboard.press('Enter')
  await page.getByRole('link', { name: 'Zu den Notizen' }).click()
  await expect(page.getByText('„Lack holen“ ist noch nicht gespeichert.')).toBeVisible()
  await page.getByRole('button', { name: 'Nochmal versuchen' }).click()
  await page.goBack()
  // Exactly one row: none would mean that the second try was lost, two that the failed to-do and
  // the repeated one both stayed.
  await expect(page.getByRole('listitem').filter({ hasText: 'Lack holen' })).toHaveCount(1)
})

test('a begun to-do outlasts a page that the phone closes, until it is saved', async ({
  page,
  context,
  signIn,
}) => {
  await signIn('member', '/aufgaben')
  const line = { name: 'Neues To-do' }
  let loseLine = () => {}
  // The promise runs its function at once, so loseLine is already the real resolver when the route
  // is set; the empty function only fills the variable until then. The test can thus choose the
  // moment of failure, here after the next to-do has been typed.
  const lineIsLost = new Promise<void>((resolve) => (loseLine = resolve))
  await page.route('**/api/todos', (route) => lineIsLost.then(() => route.abort()), { times: 1 })
  await page.getByRole('textbox', line).fill('Lack holen')
  await page.keyboard.press('Enter')
  await expect(page.getByPlaceholder('Speichere „Lack holen“ …')).toBeVisible()
  await page.getByRole('textbox', line).fill('Dübel kaufen')
  loseLine()
  await expect(page.getByText('„Lack holen“ ist noch nicht gespeichert.')).toBeVisible()
  // Three texts are now pending at once: "Lack holen" has failed to send, "Dübel kaufen" stands in
  // the line, and "Gerüst prüfen" stands in the dialog. Each must come back in its own place.
  await page.getByRole('button', { name: 'Mit Datum …' }).click()
  await page.getByLabel('Was ist zu tun?').fill('Gerüst prüfen')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.close()

  // The new page belongs to the same context and so shares its storage, but nothing of the closed
  // page's memory. What it shows must have been written down before the close, or have reached the
  // server since.
  const later = await context.newPage()
  await later.goto('/aufgaben')
  await expect(later.getByRole('textbox', line)).toHaveValue('Dübel kaufen')
  // "Lack holen" is in the list although nobody has pressed "Nochmal versuchen" on either page.
  await expect(later.getByRole('listitem').filter({ hasText: 'Lack holen' })).toHaveCount(1)
  await later.getByRole('button', { name: 'Mit Datum …' }).click()
  const title = later.getByLabel('Was ist zu tun?')
  await expect(title).toHaveValue('Gerüst prüfen')
  await later.keyboard.press('Enter')
  await expect(later.getByRole('dialog')).toBeHidden()
  await later.getByRole('button', { name: 'Mit Datum …' }).click()
  await expect(title).toHaveValue('Dübel kaufen') // what stands in the line goes on here, and is made once
  await title.fill('Dübel für die Halle kaufen')
  await later.keyboard.press('Enter')
  await expect(later.getByRole('listitem').filter({ hasText: 'Dübel für die Halle kaufen' })).toHaveCount(1)
  // The text of the line was carried into the dialog and saved from there under a longer title. An
  // empty line shows that it has been used up and can't be entered a second time.
  await expect(later.getByRole('textbox', line)).toHaveValue('')

  const made = later.getByRole('button', { name: /^Gerüst prüfen/ })
  await made.click()
  await title.fill('Gerüst mit Herrn Groß prüfen')
  await later.waitForTimeout(1000) // as above
  await later.reload()
  // After the reload the row is still found by "Gerüst prüfen", since the new wording was typed
  // but not saved. The dialog must nevertheless open with that wording, so an edit is kept like a
  // new to-do is.
  await made.click()
  await expect(title).toHaveValue('Gerüst mit Herrn Groß prüfen')
})
