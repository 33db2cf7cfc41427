/*
 * Follows a question from the composer to the stored answer, through streaming, taking back, cut
 * lines, lost network, proposals and a second device. chatOn supplies the locators, and aria-busy
 * on an answer tells whether it is still being written. server.holdAnswers stops an answer halfway
 * until the function it returns is called, which gives a scene time to act in between. What the
 * screen shows is then compared with what the API returns.
 */
import type { APIRequestContext, Page } from '@playwright/test'
import type { Conversation, ConversationDetail } from '@vandrel/shared/wire/conversations'
import { startCuttingProxy } from '../testing/cuttingProxy'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'
import { enterPassword } from '../testing/signInForm'
import { chatOn } from './chatPage'
import { demoPeople } from '@vandrel/local-server'

/**
 * Serves both as the label of the suggestion and as the text that comes back into the field when
 * the question is taken back.
 */
const SEARCH = 'Finde alles zu Küche Hofer'
const UNKNOWN = 'Wie wird das Wetter?'
/**
 * These words arrive although the answer is held, so seeing them means that the answer has begun
 * but not ended.
 */
const UNKNOWN_BEGINS = 'Auf diesem Rechner'

const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
)

/** The messages of all the user's conversations, as the server keeps them. */
async function storedMessages(api: APIRequestContext) {
  // The list is fetched first, then each conversation by its id for the messages. Promise.all
  // keeps the order of the list, so the last entry of the result is the end of the conversation
  // listed last, which is what callers get with at(-1).
  const conversations: Conversation[] = await (await api.get('/api/conversations')).json()
  const details: ConversationDetail[] = await Promise.all(
    conversations.map(async ({ id }) => (await api.get(`/api/conversations/${id}`)).json()),
  )
  return details.flatMap(({ messages }) => messages)
}

/**
 * Without exact, a name would also match as part of a longer one, and a click fails when it finds
 * two buttons.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

// Lets the app register a service worker in these scenes. Requests that a service worker handles
// can pass by page.route, which matters when a new scene wants to intercept something.
test.use({ serviceWorkers: 'allow' })

test('an answer streams in and leads to its source; the question is taken back, and the undo undoes that', async ({
  page,
  server,
  signIn,
}) => {
  const { field, answer, answers, questions } = chatOn(page)
  await signIn('owner')
  // Held before the click: otherwise the answer could be finished before the busy state is looked
  // at.
  const release = server.holdAnswers()
  await page.getByRole('group', { name: 'Vorschläge' }).getByRole('button', { name: SEARCH }).click()

  await expect(answer).toContainText('Ich habe in der Ablage')
  await expect(answer).toHaveAttribute('aria-busy', 'true')
  // The conversation has its own address while the answer is still streaming.
  await expect(page).toHaveURL(/\/c\/[\w-]+$/)
  release()
  await expect(answer).toHaveAttribute('aria-busy', 'false')

  const source = answer.getByRole('group', { name: 'Quellen' }).getByRole('button').first()
  // The title is read from the list of sources and has to match the heading of the document that
  // the marker 'Quelle 1' in the text opens.
  const title = await source.locator('span').first().innerText()
  await answer.getByRole('button', { name: 'Quelle 1' }).first().click()
  const beside = page.getByRole('region', { name: 'Arbeitsfläche: Dokument' })
  await expect(beside.getByRole('heading', { name: title })).toBeVisible()
  await expect(field).toBeInViewport()

  // On a narrow screen the same work area turns from a region beside the chat into a dialog above
  // it, and has to take the focus.
  await page.setViewportSize({ width: 390, height: 844 })
  const over = page.getByRole('dialog', { name: 'Arbeitsfläche: Dokument' })
  await expect(over).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(over).toBeHidden()
  await answer.getByRole('button', { name: 'Quelle 1' }).first().click()
  await expect(over).toBeVisible()
  // Going back closes the dialog but must not leave the conversation, so the answer is checked
  // again afterwards.
  await page.goBack()
  await expect(over).toBeHidden()
  await expect(answer).toContainText('Ich habe in der Ablage')

  await field.fill('Und was kostet der Leim?')
  await questions.hover()
  await button(page, 'Zurück zu hier').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Zurück zu hier' }).click()
  // The question taken back goes in front of the draft, with a line break between them, so neither
  // text is lost.
  await expect(field).toHaveValue(`${SEARCH}\nUnd was kostet der Leim?`)
  await expect(answers).toHaveCount(0)

  await button(page, 'Rückgängig').click()
  await expect(answer).toContainText('Ich habe in der Ablage')
  // The undo also removes the question from the field again and leaves the draft as it was before.
  await expect(field).toHaveValue('Und was kostet der Leim?')

  await questions.hover()
  await button(page, 'Zurück zu hier').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Zurück zu hier' }).click()
  await expect(answers).toHaveCount(0)
  await field.fill('Etwas ganz Neues')
  await button(page, 'Rückgängig').click()
  await expect(answer).toContainText('Ich habe in der Ablage')
  // This time the field was edited after the taking back. The undo brings back the answer but must
  // leave the newer text alone.
  await expect(field).toHaveValue('Etwas ganz Neues')
})

test('an answer survives a cut line and a reload, whole and once, and ends when it is stopped', async ({
  page,
  server,
  apiAs,
}) => {
  const { ask, answer, answers } = chatOn(page)
  const api = await apiAs('member')
  // The proxy's callback reads this flag at each call, so the scene can break and mend the line
  // while it is in use.
  let cutsAnswers = false
  const line = await startCuttingProxy(server.url, (direction) =>
    cutsAnswers && direction === 'down' ? 'cut' : null,
  )
  // Signs in by hand at the proxy's address, so that what the page loads from its own origin runs
  // over the line that gets cut.
  await page.goto(`${line.url}/login`)
  await enterPassword(page, demoPeople.member.login)

  // Asks with the answer held and returns the function that lets it go on. count is the number of
  // answers in the thread including the new one, hence 1, 2 and 3 below.
  async function askAndHold(count: number) {
    const release = server.holdAnswers()
    await ask(UNKNOWN)
    await expect(answers).toHaveCount(count)
    await expect(answer).toContainText(UNKNOWN_BEGINS)
    return release
  }
  // The stored text is read once, so the wait for the end of the answer has to come first.
  // Comparing whole texts finds a missing piece as well as a doubled one.
  async function expectWhole() {
    await expect(answer).toHaveAttribute('aria-busy', 'false')
    await expect(answer.locator('.answer__text')).toHaveText((await storedMessages(api)).at(-1)!.content)
    await expect(answer.getByRole('alert')).toHaveCount(0)
  }

  let release = await askAndHold(1)
  // Listens before the line is cut, as an event that fires earlier would be missed.
  const broken = page.waitForEvent('requestfailed', (request) => request.url().endsWith('/api/ask'))
  // The cut has to be on before the release, so that the rest of the answer runs into it. The line
  // is mended after the request has failed for certain.
  cutsAnswers = true
  release()
  await broken
  cutsAnswers = false
  await expectWhole()

  release = await askAndHold(2)
  // Reloads in the middle of an answer. The page has to pick up the running one: still two
  // answers, the last one still busy.
  await page.reload()
  await expect(answers).toHaveCount(2)
  await expect(answer).toContainText(UNKNOWN_BEGINS)
  await expect(answer).toHaveAttribute('aria-busy', 'true')
  release()
  await expectWhole()

  // The release function is dropped here: the answer stays held, so that only the stop can end it.
  await askAndHold(3)
  await button(page, 'Stopp').click()
  await expect(answer).toContainText('Gestoppt.')
  // Polled, because the server may store the status a little later than the page shows the stop.
  await expect.poll(async () => (await storedMessages(api)).at(-1)?.status).toBe('stopped')
  await line.stop()
})

test('a question with a photo, asked without network in a tab that is then closed, goes out once', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('member')
  // Counts one page of at most 200 documents. With more than that in the seed data, the comparison
  // with before + 1 could no longer hold.
  const countDocuments = async () => (await (await api.get('/api/documents?limit=200')).json()).items.length
  const before = await countDocuments()
  await signIn('member')

  await button(page, 'Hinzufügen').click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('menuitem', { name: /Datei/ }).first().click()
  await (await chooser).setFiles({ name: 'lieferschein.png', mimeType: 'image/png', buffer: PHOTO })
  // The network goes after the photo was chosen and before the question is sent.
  await context.setOffline(true)
  await chatOn(page).ask('Was steht da?')
  await expect(chatOn(page).questions).toContainText('wartet auf Netz')
  // Closing the tab takes its memory along, so question and photo have to be kept in the browser's
  // storage.
  await page.close()

  await context.setOffline(false)
  // A new tab in the same context shares the storage of the closed one. Opening the start page has
  // to be enough to send the question.
  const nextTab = await context.newPage()
  await nextTab.goto('/')
  await expect(chatOn(nextTab).answer).toHaveAttribute('aria-busy', 'false')
  await expect(chatOn(nextTab).questions).toHaveCount(1)

  const questions = (await storedMessages(api)).filter(({ role }) => role === 'user')
  // The whole list is compared, so a question that was sent twice would fail here.
  expect(questions.map(({ content }) => content)).toEqual(['Was steht da?'])
  expect(await countDocuments()).toBe(before + 1)
})

test('of two proposed steps, only the one that gets a yes is carried out', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { ask, answers } = chatOn(page)
  const api = await apiAs('member')
  // The raw text is enough, as the scene just asks whether a title occurs in it. status=all leaves
  // finished entries in.
  const listed = async (subject: string) => (await api.get(`/api/${subject}?status=all&limit=500`)).text()
  await signIn('member')
  await ask(
    'Leg eine Aufgabe an: Zwingen nachkaufen, bis morgen. Trag eine Frist ein: Kranprüfung am 3.5.2071',
  )

  const proposals = answers.locator('[data-card-kind="confirm"]')
  await expect(proposals).toHaveCount(2)
  // Two proposals are on screen and nothing is stored yet: a proposal alone must not write.
  expect(await listed('tasks')).not.toContain('Zwingen nachkaufen')

  // The cards stand in the order of the sentence: the task first, the deadline last. So the
  // deadline gets the no and the task the yes.
  await proposals.last().getByRole('button', { name: 'Nein' }).click()
  await proposals.first().getByRole('button', { name: 'Ja, mach das' }).click()
  await expect.poll(() => listed('tasks')).toContain('Zwingen nachkaufen')
  await expect(proposals.getByRole('button', { name: 'Ja, mach das' })).toHaveCount(0)
  // Looked at after the task has arrived, so that a deadline created by mistake has had time to
  // show up.
  expect(await listed('deadlines')).not.toContain('Kranprüfung')
})

test('a proposal that is answered anew waits once, and a yes makes one task, also when its answer gets lost', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { ask, answer, answers, questions } = chatOn(page)
  const api = await apiAs('member')
  const waiting = async () => (await (await api.get('/api/approvals')).json()).length
  await signIn('member')
  await ask('Leg eine Aufgabe an: Hobelmesser schärfen, bis morgen')
  await expect.poll(waiting).toBe(1)

  const askedAnew = page.waitForResponse('**/api/ask')
  await button(page, 'Neu beantworten').click()
  // Without this wait, the old answer, which is already finished, would satisfy the next check at
  // once.
  await askedAnew
  await expect(answer).toHaveAttribute('aria-busy', 'false')
  // The new proposal has to replace the first one; if both stayed, this would count two.
  await expect.poll(waiting).toBe(1)
  await page.reload()
  await expect(questions).toHaveCount(1)
  await expect(answers).toHaveCount(1)

  // The yes has to take effect although its response doesn't reach the page. The page has to find
  // out the result without leaving a connection error on screen.
  await loseAnswer(page, '**/api/ask/*/confirm')
  await button(page, 'Ja, mach das').click()
  await expect(answers.filter({ hasText: 'angelegt' }).first()).toBeVisible()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeHidden()
  expect(await waiting()).toBe(0)
  const tasks: { title: string }[] = await (await api.get('/api/tasks?status=all&limit=500')).json()
  // A yes that is sent again after the lost response must not create the task twice.
  expect(tasks.filter(({ title }) => title === 'Hobelmesser schärfen')).toHaveLength(1)

  await questions.hover()
  await button(page, 'Zurück zu hier').click()
  // Taking a question back doesn't undo what was entered because of it, and the dialog has to say
  // so.
  await expect(page.getByRole('dialog')).toContainText('Was ich schon eingetragen habe, bleibt.')
})

test('a conversation that goes on at a second device shows so at the first, and can be taken back there', async ({
  page,
  signIn,
  openAs,
}) => {
  const { ask, answer, answers, questions, field } = chatOn(page)
  // Installed before the app loads, so that its timers run on the clock that is moved forward
  // later.
  await page.clock.install()
  await signIn('member')
  await ask('Was kannst Du?')
  await expect(answer).toHaveAttribute('aria-busy', 'false')
  // The path is read right after this. Before the address has changed, the phone would open the
  // start page instead.
  await expect(page).toHaveURL(/\/c\/[\w-]+$/)

  const phone = chatOn(await openAs('member', new URL(page.url()).pathname))
  await phone.ask(UNKNOWN)
  await expect(phone.answer).toContainText(UNKNOWN_BEGINS)
  await expect(phone.answer).toHaveAttribute('aria-busy', 'false')

  // Jumps half a minute ahead, so the first device notices the news without a real wait.
  await page.clock.fastForward('00:30')
  await expect(answers).toHaveCount(2)
  await expect(questions.last()).toContainText(UNKNOWN)
  await ask('Danke')
  await expect(answers).toHaveCount(3)
  await expect(answer).toHaveAttribute('aria-busy', 'false')
  await questions.last().hover()
  // Searched within the last question, because the earlier ones can offer the same button.
  await questions.last().getByRole('button', { name: 'Zurück zu hier' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Zurück zu hier' }).click()
  await expect(field).toHaveValue('Danke')
  // Of three answers just the last is gone; the one asked on the phone stays.
  await expect(answers).toHaveCount(2)

  await page.reload()
  await expect(field).toHaveValue('Danke')
  // Pressed directly, since ask would fill the field and hide whether the draft survived the
  // reload.
  await page.getByRole('button', { name: 'Senden', exact: true }).click()
  await expect(answers).toHaveCount(3)
  await expect(answer).toHaveAttribute('aria-busy', 'false')
  await page.reload()
  await expect(answers).toHaveCount(3)
  // Once sent, the stored draft has to be gone too, or the reload would bring 'Danke' back.
  await expect(field).toHaveValue('')
})
