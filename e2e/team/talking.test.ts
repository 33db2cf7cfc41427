/*
 * Plays conversations in the messenger with up to two browser windows open at once, one for each
 * person. What one window does is checked in the other without a reload, so many expectations here
 * prove live delivery as well as the text itself. Steps within a test build on each other:
 * messages are found again by their wording, and once a message is edited the later steps use its
 * new words. Several tests also cut or delay requests, or withdraw access over the API, to see
 * that nothing typed is lost and nothing closed stays on screen.
 */
import type { Page } from '@playwright/test'
import { comeBack } from '../testing/comeBack'
import { holdFileOver } from '../testing/fileDrag'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { teamOn } from './teamPage'

const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('two people talk: typing, read marks, reactions, replies, edits and deletions arrive at once', async ({
  page,
  signIn,
  openAs,
}) => {
  // Can be set up before signing in, because locators look for their elements only when they are
  // used.
  const miriam = teamOn(page)
  await signIn('owner', '/team')
  await page.getByRole('button', { name: 'Neu', exact: true }).click()
  await page.getByRole('searchbox', { name: 'Person suchen' }).fill('jonas')
  await page.getByRole('dialog').getByRole('button', { name: 'Jonas Brand' }).click()
  await expect(miriam.field).toHaveAttribute('placeholder', 'Nachricht an Jonas Brand')

  const jonasPage = await openAs('member', '/team')
  const jonas = teamOn(jonasPage)
  // Waits until his channel list stands, so that the message sent next reaches a page that is
  // already open.
  await expect(jonas.channel(/^Kanal/).first()).toBeVisible()
  await miriam.write('Kommst Du um acht?')
  // The unread count is part of the button's name, so finding the button also proves the count.
  // Opening the conversation is what sets the read mark checked next.
  await jonas.channel('Direktnachricht mit Miriam Kessler, 1 ungelesene Nachricht').click()
  await expect(miriam.message('Kommst Du um acht?')).toContainText('Gelesen')

  // Sends one key after another, as a person would. The text stays unsent, so the typing notice
  // can be seen; `write` later replaces it as a whole.
  await jonas.field.pressSequentially('Ja,')
  await expect(page.getByText('Jonas tippt …')).toBeVisible()
  await jonas.message('Kommst Du').hover()
  await jonas.message('Kommst Du').getByRole('button', { name: 'Antworten' }).click()
  await jonas.write('Ja, bis gleich')
  // The reply carries the question as a quotation. From here on the question's text is found in
  // two messages, and `message` takes the first, which is the question itself.
  await expect(miriam.message('bis gleich')).toContainText('Kommst Du um acht?')

  await miriam.message('bis gleich').hover()
  await miriam.message('bis gleich').getByRole('button', { name: 'Mit 👍 reagieren' }).click()
  await expect(jonas.message('bis gleich').getByRole('button', { name: '👍 1' })).toBeVisible()

  await miriam.choose('Kommst Du um acht?', 'Bearbeiten')
  await expect(page.getByRole('dialog')).toContainText('Schon beantwortet von Jonas Brand.')
  await page.getByRole('dialog').getByRole('textbox').fill('Kommst Du um neun?')
  await page.waitForTimeout(1000) // the device writes down what was typed
  await page.reload()
  // The edit was not saved before the reload, so the message is still found by its old words while
  // the dialog already offers the new ones.
  await miriam.choose('Kommst Du um acht?', 'Bearbeiten')
  await expect(page.getByRole('dialog').getByRole('textbox')).toHaveValue('Kommst Du um neun?')
  await page.getByRole('button', { name: 'Speichern' }).click()
  await expect(jonas.message('Kommst Du um neun?')).toContainText('bearbeitet')
  // The quotation inside the reply has to follow the edit as well.
  await expect(jonas.message('bis gleich')).toContainText('Kommst Du um neun?')

  await jonas.choose('bis gleich', 'Löschen')
  await jonasPage.getByRole('dialog').getByRole('button', { name: 'Löschen' }).click()
  // A deleted message leaves a note in its place, so both are checked: the note is there and the
  // words are gone.
  await expect(miriam.message('Nachricht gelöscht')).toBeVisible()
  await expect(miriam.message('bis gleich')).toBeHidden()
})

test('in a new channel a photo goes to the archive, a message becomes a task, and the assistant answers', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  const miriam = teamOn(page)
  await signIn('owner', '/team')
  await miriam.createChannel('Baustelle Halle 3')
  await expect(page.getByText('Kanal „Baustelle Halle 3“ ist da.')).toBeVisible()

  await test.step('a photo and a dropped file are sent, and filed', async () => {
    const choosing = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Foto oder Datei anhängen' }).click()
    await page.getByRole('menuitem', { name: 'Fotos aus der Galerie' }).click()
    await (await choosing).setFiles({ name: 'halle.png', mimeType: 'image/png', buffer: PHOTO })
    // The file is held over the field first and dropped by calling the returned function. In
    // between, the page has to show where it can be let go.
    const drop = await holdFileOver(miriam.field, 'aufmass.txt')
    await expect(page.getByText('Loslassen zum Anhängen')).toBeVisible()
    await drop()
    // One message takes both attachments along, the chosen photo and the dropped file.
    await miriam.write('So sieht es aus')
    const message = miriam.message('So sieht es aus')
    await expect(message.getByRole('button', { name: 'aufmass.txt laden' })).toBeVisible()

    await message.getByRole('button', { name: 'halle.png' }).click()
    await page.emulateMedia({ media: 'print' })
    await expect(page.getByRole('dialog', { name: 'halle.png' })).toBeVisible()
    await expect(message).toBeHidden() // the photo alone goes onto paper
    // Returns to the normal screen. Under print rules the message would remain hidden and the
    // steps below could not reach it.
    await page.emulateMedia({ media: null })
    await page.keyboard.press('Escape')

    await miriam.choose('So sieht es aus', 'In die Ablage')
    await page.getByRole('button', { name: 'Ablegen' }).click()
    await message.getByRole('link', { name: 'halle.png in der Ablage öffnen' }).click()
    await expect(page).toHaveURL(/\/dokument\//)
    // Back to the channel, since later steps go on using this window there.
    await page.goBack()
  })

  const jonasPage = await openAs('member', '/team')
  const jonas = teamOn(jonasPage)
  await test.step('a colleague makes a task of it', async () => {
    // Nobody has added him by hand; a channel made this way is in his list all the same.
    await jonas.channel(/Baustelle Halle 3/).click()
    await jonas.choose('So sieht es aus', 'Aufgabe daraus')
    const title = jonasPage.getByRole('textbox', { name: 'Aufgabe' })
    await title.fill('Aufmaß prüfen')
    await jonasPage.waitForTimeout(1000) // the device writes down what was typed
    await jonasPage.reload()
    // The dialog is opened a second time after the reload and has to bring back the title he
    // typed, not the message's own words.
    await jonas.choose('So sieht es aus', 'Aufgabe daraus')
    await expect(title).toHaveValue('Aufmaß prüfen')
    // Holds the answer back until the new task has shown up in the channel. In that gap his dialog
    // is still open and must not warn him about a task that he is making himself.
    await jonasPage.route('**/api/team/messages/*/actions', async (route) => {
      const response = await route.fetch()
      await expect(jonasPage.getByText('Aufgabe „Aufmaß prüfen“ angelegt.').first()).toBeVisible()
      await expect(jonasPage.getByRole('dialog'), 'his own, just made').not.toContainText('Steht schon')
      await route.fulfill({ response })
    })
    await jonasPage.getByRole('button', { name: 'Aufgabe anlegen' }).click()
    await expect(jonasPage.getByRole('dialog')).toBeHidden()
    const tasks = await (await apiAs('member')).get('/api/tasks')
    // Asks the server with a separate session and searches the whole answer as text, so the check
    // doesn't depend on the shape of the task list.
    expect(JSON.stringify(await tasks.json())).toContain('Aufmaß prüfen')

    await miriam.choose('So sieht es aus', 'Aufgabe daraus')
    await page.getByRole('textbox', { name: 'Aufgabe' }).fill('Aufmaß prüfen')
    // For anyone else the same title does bring the warning, with the name of the person who made
    // the task.
    await expect(page.getByRole('dialog')).toContainText('Steht schon im Kanal: Jonas Brand')
    await page.getByRole('textbox', { name: 'Aufgabe' }).fill('So sieht es aus') // nothing is unsaved
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toBeHidden()
  })

  await test.step('a task that nobody has put in other words follows a correction', async () => {
    await miriam.write('Sechs Glasplatten bestellen')
    await jonas.choose('Sechs Glasplatten', 'Aufgabe daraus')
    await miriam.choose('Sechs Glasplatten', 'Bearbeiten')
    await page.getByRole('dialog').getByRole('textbox').fill('Acht Glasplatten bestellen')
    await page.getByRole('button', { name: 'Speichern' }).click()
    // His dialog was open during the correction and its title still untouched, so it changes from
    // six to eight by itself.
    await expect(jonasPage.getByRole('textbox', { name: 'Aufgabe' })).toHaveValue(
      'Acht Glasplatten bestellen',
    )
    await jonasPage.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toBeHidden()
  })

  await test.step('a task that was put in other words after its answer got lost stands there twice, and says so', async () => {
    await jonas.choose('Acht Glasplatten', 'Aufgabe daraus')
    // The first attempt is stored on the server, yet his page reports no connection. He can't know
    // at this point whether the task exists.
    await loseAnswer(jonasPage, '**/actions')
    const make = jonasPage.getByRole('button', { name: 'Aufgabe anlegen' })
    await make.click()
    await expect(jonasPage.getByText('Keine Verbindung zum Server').first()).toBeVisible()
    // Lets another change to the same message come in between the two attempts.
    await miriam.choose('Acht Glasplatten', 'Mit 👍 reagieren')
    // With new words the second attempt is no repetition of the first. Both tasks remain, eight
    // and nine sheets, and the page has to tell him so.
    await jonasPage.getByRole('textbox', { name: 'Aufgabe' }).fill('Neun Glasplatten bestellen')
    await make.click()
    await expect(jonasPage.getByText('Auch Dein erster Versuch wurde gespeichert').first()).toBeVisible()
  })

  await test.step('the assistant proposes something, and only who has asked may say yes', async () => {
    await miriam.write('@vandrel leg eine Aufgabe an: Leim bestellen')
    // Takes the window as a parameter because the same answer is looked at from both sides: he
    // sees whom it is waiting for, she gets the button.
    const answerOn = (screen: Page) => screen.getByRole('article', { name: /^Vandrel, / })
    await expect(answerOn(jonasPage)).toContainText('Wartet auf Miriam')
    await expect(answerOn(jonasPage).getByRole('button', { name: 'Bestätigen' })).toBeHidden()
    await answerOn(page).getByRole('button', { name: 'Ja, mach das' }).click()
    await expect(answerOn(page)).toContainText('Ich habe die Aufgabe „Leim bestellen“ angelegt.')
    // Once agreed to, the proposal can't be confirmed a second time.
    await expect(answerOn(page).getByRole('button', { name: 'Ja, mach das' })).toBeHidden()
  })
})

// Registers the test twice. In the first run the writer is looking at the channel when access
// ends; in the second he is on another page and learns of it on his return.
for (const [place, isShown] of [
  ['there', true],
  ['elsewhere', false],
] as const)
  test(`what was being typed is offered when a colleague takes the writer out of the channel while ${place}`, async ({
    page,
    signIn,
    apiAs,
  }) => {
    const { user } = await signIn('member', '/team')
    const colleague = await apiAs()
    const data = { kind: 'team', name: 'Küche Hofer', memberIds: [user.id] }
    const { channel } = await (await colleague.post('/api/team/channels', { data })).json()
    await page.goto(`/team/${channel.id}`)
    await teamOn(page).field.fill('Die Platte kommt erst am 14.')

    if (!isShown) {
      await page.waitForTimeout(1000) // the device writes down what was typed
      // Leaves only after the draft has been written down, as a full page load clears whatever was
      // held in memory alone.
      await page.goto('/heute')
    }
    const taken = { removeMemberIds: [user.id] }
    await expect(await colleague.patch(`/api/team/channels/${channel.id}`, { data: taken })).toBeOK()
    // Returns to the messenger in general and not to the channel's own address, so the offer has
    // to appear without the channel being opened.
    if (!isShown) await page.goto('/team')
    await expect(page.getByText(/^Du bist nicht mehr in .* Was Du gerade getippt/)).toBeVisible()
    await page.getByRole('button', { name: 'Kopieren' }).click()
    await page.getByRole('button', { name: 'Kanal Allgemein' }).click()
    // Pastes with the real shortcut, which proves that the text reached the clipboard. The key is
    // Meta on macOS and Control elsewhere.
    await teamOn(page).field.press('ControlOrMeta+V')
    await expect(teamOn(page).field).toHaveValue('Die Platte kommt erst am 14.')
  })

test('what was written for a new channel stays there while the device knows only an older list', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('member', '/team')
  const member = await apiAs('member')
  // Read before the channel is made, so the new channel is certain not to be in it.
  const olderList = await (await member.get('/api/team/channels')).json()
  const data = { kind: 'team', name: 'Küche Hofer', memberIds: [] }
  const { channel } = await (await member.post('/api/team/channels', { data })).json()
  await page.goto(`/team/${channel.id}`)
  await teamOn(page).field.fill('Die Platte kommt erst am 14.')
  await page.waitForTimeout(1000) // the device writes down what was typed

  await page.route('**/api/team/**', (route) => route.abort())
  // Must come after the broad rule, because the route set last is tried first. The list gets its
  // old answer, while other calls to the messenger fail.
  await page.route('**/api/team/channels', (route) => route.fulfill({ json: olderList }))
  // Not finding the channel in the old list, the page asks for it by id. That request is aborted,
  // and no answer must not count as proof that the channel is gone.
  const asked = page.waitForRequest(`**/api/team/channels/${channel.id}`)
  await page.goto('/team')
  await asked
  // Lifts the routes so that the channel opens from the server again, with the draft still to be
  // found.
  await page.unrouteAll()
  await page.goto(`/team/${channel.id}`)
  await expect(teamOn(page).field).toHaveValue('Die Platte kommt erst am 14.')
})

test('the talk of a project leaves the screen of those from whom the project was closed', async ({
  page,
  signIn,
  apiAs,
}) => {
  const owner = await apiAs('owner')
  const project = await (await owner.post('/api/cases', { data: { name: 'Umbau Seitz' } })).json()
  const folders: { id: string; name: string }[] = await (await owner.get('/api/folders')).json()
  // Rights hang on the folder and not on the project, so the folder is looked up by the name it
  // shares with the project.
  const folder = folders.find(({ name }) => name === 'Umbau Seitz')!
  const data = { kind: 'project', name: 'Umbau Seitz', caseId: project.id }
  const { channel } = await (await owner.post('/api/team/channels', { data })).json()
  await signIn('member', `/team/${channel.id}`)
  // Shows that the member had access at first; otherwise the refusal at the end would prove
  // nothing.
  await expect(page.getByText('Noch keine Nachrichten.')).toBeVisible()

  await expect(await owner.put(`/api/folders/${folder.id}/rights`, { data: { mode: 'admins' } })).toBeOK()
  await comeBack(page)
  await expect(page.getByText('Diesen Kanal gibt es nicht (mehr)')).toBeVisible()
})

test('nobody writes to a colleague who has left the firm', async ({ page, signIn, apiAs }) => {
  // Has to be signed in before leaving, since this session itself starts the direct conversation.
  const leaver = await apiAs('developer')
  const { user } = await signIn('member', '/team')
  const { channel } = await (await leaver.post('/api/team/direct', { data: { userId: user.id } })).json()
  const owner = await apiAs('owner')
  const { items } = await (await owner.get('/api/members')).json()
  const { userId } = items.find((one: { name: string }) => one.name === 'Robin Falk')
  await page.goto(`/team/${channel.id}`)
  // The field can be used beforehand and is closed further down without a reload, so the page has
  // to hear of the departure while it is open.
  await expect(teamOn(page).field).toBeEnabled()

  await expect(await owner.delete(`/api/members/${userId}`)).toBeOK()
  await expect(teamOn(page).field).toBeDisabled()
  await expect(teamOn(page).field).toHaveAttribute('placeholder', 'Robin Falk liest hier nicht mehr mit.')
})

test('a guest only reads', async ({ page, signIn, openAs }) => {
  const miriam = teamOn(page)
  await signIn('owner', '/team')
  await miriam.createChannel('Jahresabschluss')
  await miriam.write('Die Unterlagen liegen bereit.')
  await page.getByRole('button', { name: 'Kanal-Infos und Mitglieder' }).click()
  await page.getByRole('button', { name: 'Personen hinzufügen' }).click()
  const guest = page.getByRole('dialog').getByRole('listitem').filter({ hasText: 'Sabine' })
  await guest.getByRole('button', { name: 'Hinzufügen' }).click()
  await expect(guest.getByText('Gast')).toBeVisible()

  const guestPage = await openAs('guest', '/team')
  const sabine = teamOn(guestPage)
  await sabine.channel(/Jahresabschluss/).click()
  await expect(sabine.field).toBeDisabled()
  await expect(guestPage.getByRole('button', { name: 'Neu', exact: true })).toBeHidden()
  const message = sabine.message('Die Unterlagen')
  await message.hover()
  // After hovering, a guest finds one button where others can also reply and react. The exact list
  // below then shows that its menu holds nothing but copying.
  await expect(message.getByRole('button')).toHaveCount(1)
  await message.getByRole('button', { name: 'Mehr zu dieser Nachricht' }).click()
  await expect(guestPage.getByRole('dialog').getByRole('listitem')).toHaveText(['Text kopieren'])
})
