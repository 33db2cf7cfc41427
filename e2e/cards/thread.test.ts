/*
 * Plays conversations in which cards are confirmed, corrected, sent, enlarged or broken, and
 * checks what the user sees against what reaches the server. Some answers come from the app's test
 * server, others are laid down with `playAnswer` before the question is asked, built from the same
 * samples as the design page. Request listeners record which mail calls and which card scripts the
 * browser really asks for.
 */
import { CARD_KINDS, type Card } from '@vandrel/shared'
import type { Task } from '@vandrel/shared/wire/tasks'
import { readdirSync } from 'node:fs'
import { samples as custom } from '../../packages/web/src/pendro/cards/samples/custom'
import { samples as form } from '../../packages/web/src/pendro/cards/samples/form'
import { samples as mailDraft } from '../../packages/web/src/pendro/cards/samples/mailDraft'
import { samples as notice } from '../../packages/web/src/pendro/cards/samples/notice'
import { samples as plan } from '../../packages/web/src/pendro/cards/samples/plan'
import { chatOn } from '../chat/chatPage'
import { expect, test } from '../testing/fixtures'
import { playAnswer } from '../testing/playedAnswer'

const CARDS_ROOM = new URL('../../packages/web/src/pendro/cards', import.meta.url)
/**
 * Bare file names from all subfolders, such as "PlanCard.vue". They serve to tell the scripts of
 * cards from other scripts.
 */
const KIND_FILES = readdirSync(CARDS_ROOM, { recursive: true, withFileTypes: true })
  .map(({ name }) => name)
  .filter((name) => /Card(View)?\.vue$/.test(name))

test('a step is confirmed without one of its items, and another with a corrected input', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('member')
  const chat = chatOn(page)
  const api = await apiAs('member')
  // Asks the server anew on each call, so it shows what was really created and not what the card
  // claims.
  const taskTitles = async () =>
    ((await (await api.get('/api/tasks')).json()) as Task[]).map(({ title }) => title)

  await chat.ask('Leg Aufgaben an: Holz bestellen; Leim kaufen; Säge schärfen')
  await chat.answer.getByRole('checkbox', { name: 'Leim kaufen' }).uncheck()
  await expect(chat.answer).toContainText('2 von 3 gewählt')
  // Choosing items on the card must not create anything yet; only the confirmation does.
  expect(await taskTitles()).not.toContain('Holz bestellen')

  await page.getByRole('button', { name: '2 übernehmen' }).click()
  await expect(page.getByText('Mit Deinem OK')).toBeVisible()
  // Other tasks may exist already, so the list only has to contain these two. The unchecked one
  // needs a check of its own.
  expect(await taskTitles()).toEqual(expect.arrayContaining(['Holz bestellen', 'Säge schärfen']))
  expect(await taskTitles()).not.toContain('Leim kaufen')

  await chat.ask('Leg eine Aufgabe an: Lack holen, bis morgen')
  const title = page.getByRole('group', { name: 'Angaben ändern' }).getByRole('textbox').first()
  await title.fill('Klarlack holen')
  await title.press('Enter')
  // Enter only takes over the corrected title into the card. The task is created by the button
  // further down, and the focus stays in the field so that typing can go on.
  await expect(page.getByRole('definition').filter({ hasText: 'Klarlack holen' })).toBeVisible()
  await expect(title).toBeFocused()
  await page.getByRole('button', { name: 'Ja, mach das' }).click()
  // The first confirmation is still in the thread, so the second makes two.
  await expect(page.getByText('Mit Deinem OK')).toHaveCount(2)
  expect(await taskTitles()).toContain('Klarlack holen')
})

test('a mail goes out only after "Ja, senden", and never without a mailbox', async ({ page, signIn }) => {
  await signIn('member')
  const chat = chatOn(page)
  const mailCalls: string[] = []
  // Keeps only the paths of calls about drafts, in the order they were sent. An empty list proves
  // that nothing went out.
  page.on('request', (request) => {
    const { pathname } = new URL(request.url())
    if (pathname.startsWith('/api/mail/drafts')) mailCalls.push(pathname)
  })
  const press = (name: string) => chat.answer.getByRole('button', { name }).click()

  // This answer is a bare card with no attachments, and sending it ends in the request to connect
  // a mailbox. The later answer plays the complete sample, with which sending succeeds.
  await playAnswer(page, { cards: [{ ...mailDraft.ready.card, id: 'first', attachmentIds: [] }] })
  await chat.ask('Schreib Frau Hofer')
  await press('Senden …')
  await press('Ja, senden')
  await expect(chat.answer.getByRole('alert')).toContainText('Microsoft 365 verbinden')
  await expect(page.getByText('Gesendet', { exact: true })).toHaveCount(0)

  // Emptied in place, because the listener goes on writing into this same array.
  mailCalls.length = 0
  await playAnswer(page, { text: 'Jetzt mit Postfach.', samples: [mailDraft.ready] })
  await chat.ask('Schreib ihr noch einmal')
  // Waits for the new answer before filling anything in, so that the fields of the first draft
  // aren't meant by mistake.
  await expect(chat.answer).toContainText('Jetzt mit Postfach.')
  await chat.answer.getByRole('textbox', { name: 'An', exact: true }).fill('hofer@post.example')
  // Even a double press only asks.
  await chat.answer.getByRole('button', { name: 'Senden …' }).dblclick()
  const question = chat.answer.getByRole('alertdialog', { name: 'Mail wirklich senden?' })
  await expect(question).toContainText('Wirklich an hofer@post.example senden?')
  await press('Abbrechen')
  await expect(chat.answer.getByRole('button', { name: 'Senden …' })).toBeFocused()
  // Neither the double press nor the cancelled question may have saved a draft or sent a mail.
  expect(mailCalls).toEqual([])

  await press('Senden …')
  await press('Ja, senden')
  await expect(chat.answer.getByText('Gesendet', { exact: true })).toBeVisible()
  await expect(chat.answer.getByRole('textbox', { name: 'Text der Mail' })).not.toBeEditable()
  // One confirmation gives exactly two calls: the draft is stored first, then sent under the id it
  // was given.
  expect(mailCalls).toEqual(['/api/mail/drafts', '/api/mail/drafts/draft-1/send'])
})

test('a question from a card’s form keeps the comma of a typed number', async ({ page, signIn }) => {
  await signIn('member')
  const chat = chatOn(page)
  await playAnswer(page, { text: 'Hier.', samples: [custom.tabsPinned] })
  await chat.ask('Was fehlt?')
  await chat.answer.getByLabel('Was fehlt').fill('Liter Leim')
  // Typed key by key, so the field passes through the unfinished "2,". Filling it in one go would
  // skip the moment in which the comma could be lost.
  await chat.answer.getByLabel('Menge').pressSequentially('2,5')
  await chat.answer.getByRole('button', { name: 'Bestellung entwerfen' }).click()
  await expect(page.getByText('Bestell 2,5 Liter Leim')).toBeVisible()
})

test('a form that was enlarged and handed in stands as handed in on its card, too', async ({
  page,
  signIn,
}) => {
  await signIn('member')
  const chat = chatOn(page)
  await playAnswer(page, { text: 'Hier.', samples: [form.saved] })
  await chat.ask('Ich will Urlaub')
  await chat.answer.getByLabel('Vertretung').fill('Leyla')
  await chat.answer.getByRole('button', { name: 'Groß ansehen' }).click()
  const large = page.getByRole('region', { name: /^Arbeitsfläche/ })
  // Handed in on the large view only; the small card in the thread has to follow without a press
  // of its own.
  await large.getByRole('button', { name: 'Antrag senden' }).click()
  await expect(large.getByText('Die Freigabe ist angefragt')).toBeVisible()
  await expect(chat.answer.getByText('Die Freigabe ist angefragt')).toBeVisible()
})

test('a thread loads only the kinds that it shows, and outlives any card', async ({ page, signIn }) => {
  // Collected from before the sign-in, so scripts loaded with the first screen are seen as well.
  const loadedKinds = new Set<string>()
  page.on('request', (request) => {
    // Takes the name in front of the hash: "/assets/PlanCard-a1b2.js" gives "PlanCard". It counts
    // only if a "PlanCard.vue" exists among the cards.
    const file = /\/(\w+)-[\w-]+\.js$/.exec(request.url())?.[1]
    if (file && KIND_FILES.includes(`${file}.vue`)) loadedKinds.add(file)
  })
  await signIn('member')
  const chat = chatOn(page)

  await playAnswer(page, { samples: [plan.underWay] })
  await chat.ask('Mach den Monatsabschluss')
  // The text shows that the card is drawn, so its script has been requested by the time the set is
  // read.
  await expect(chat.answer).toContainText('2 von 5')
  // The empty chat has cards of its own.
  expect([...loadedKinds].filter((kind) => !['BriefingCard', 'SuggestionsCard'].includes(kind))).toEqual([
    'PlanCard',
  ])

  // Four ways to have no known kind. "constructor" is there because a plain object inherits a
  // property of that name, so a careless lookup would find something.
  const unknown = [
    { id: 'a', kind: 'hologram' },
    { id: 'b', kind: 'constructor' },
    {},
    null,
  ] as unknown as Card[]
  // Each known kind with nothing but its id, so all of its data is missing.
  const empty = CARD_KINDS.map((kind) => ({ id: `empty-${kind}`, kind }))
  // Fields that are present but of the wrong type: a number where a list belongs, or a list
  // holding null. They pass a check for mere presence and fail only when used.
  const wrong = {
    title: {},
    items: 7,
    rows: [null],
    steps: 'x',
    signals: [null],
    documentIds: 3,
    spec: 1,
    series: [1],
  }
  const malformed = CARD_KINDS.map((kind) => ({ id: `malformed-${kind}`, kind, ...wrong }))
  // The sound notice comes last, so its text appears only if none of the cards before it has
  // stopped the thread.
  await playAnswer(page, {
    text: 'Das ist alles.',
    cards: [...unknown, ...empty, ...malformed, notice.success.card],
  })
  await chat.ask('Zeig mir alles')
  await expect(chat.answer).toContainText('Das ist alles.')
  await expect(chat.answer).toContainText('Die Frist steht im Kalender.')
  // The malformed cards follow the empty ones, so the last plan is the malformed one. It has to be
  // replaced by the message, not left out.
  await expect(chat.answer.locator('[data-card-kind=plan]').last()).toHaveText(
    'Diese Karte kann ich nicht anzeigen.',
  )
  await expect(chat.answer.locator('[data-card-kind=hologram], [data-card-kind=constructor]')).toHaveCount(0)
  // The earlier answer must still stand, unharmed by the broken cards below it.
  await expect(chat.answers.first()).toContainText('2 von 5')

  // A further question shows that the thread still takes input and draws new answers after all
  // this.
  await chat.ask('Was ist diese Woche fällig?')
  await expect(chat.answer).toContainText('Ich habe Deine Fristen durchgesehen')
})
