/*
 * Plays both sides of a letter to parents: staff send a round and follow its ticks, and parents
 * answer through a link without signing in. Further tests cover the mails, links that fail or end,
 * and a calendar file that becomes deadlines. The link is read from the child's record through the
 * API and then opened like a parent would. Answers that are lost, refused or made up are staged on
 * the page, and have to be set before the press or return that asks for them.
 */
import type { APIRequestContext, Page } from '@playwright/test'
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

const ROUNDS = '/akten?reiter=ruecklauf'

/**
 * Searches first, then fetches the first hit by its id, as the callers need the full record with
 * its parentLink and its entries. The name has to lead to the right child at the top of the hits;
 * with no hit, items[0] is undefined and reading its id throws.
 */
async function childNamed(api: APIRequestContext, name: string) {
  const { items } = await (await api.get('/api/akten', { params: { q: name } })).json()
  const answer = await api.get(`/api/akten/${items[0].id}`)
  return answer.json()
}

/**
 * A round is a region named by its title. A check on it fails if two match, so a round that was
 * made twice doesn't go unnoticed.
 */
const roundOf = (page: Page, title: string) => page.getByRole('region', { name: title })

test('a round goes out, a parent answers it signed out, and the child gets its tick', async ({
  page,
  signIn,
  apiAs,
  browser,
  baseURL,
}) => {
  await signIn('staff', ROUNDS)
  await page.getByRole('button', { name: 'Neuer Rücklauf' }).click()
  const sheet = page.getByRole('dialog', { name: 'Neuer Rücklauf' })
  await sheet.getByLabel('Titel').fill('Fotos vom Sommerfest')
  await sheet.getByLabel('Brief an die Eltern').fill('Dürfen wir Fotos aushängen?')
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  // After the reload the letter can come only from what was stored, since the memory of the page
  // is gone.
  await page.reload()
  await page.getByRole('button', { name: 'Neuer Rücklauf' }).click()
  await expect(sheet.getByLabel('Brief an die Eltern')).toHaveValue('Dürfen wir Fotos aushängen?')
  await sheet.getByLabel('Für').click()
  await page.getByRole('option', { name: 'Igelgruppe' }).click()
  // The draft is put aside once more, now with its group chosen, while a search is made on another
  // tab. The search must not narrow the round: it still has to reach the three children of the
  // group, hence 0/3 below.
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: 'Akten' }).click()
  await page.getByRole('searchbox', { name: 'Name oder Pseudonym' }).fill('Wiese') // nobody of the group
  await expect(page.getByText('Hannelore Wiese')).toBeVisible()
  await page.getByRole('tab', { name: 'Rückläufe' }).click()
  await page.getByRole('button', { name: 'Neuer Rücklauf' }).click()
  const sent = await loseAnswer(page, '**/api/akten/ruecklaeufe')
  await sheet.getByRole('button', { name: 'Anlegen' }).click()
  await expect(page.getByText('Keine Verbindung zum Server')).toBeVisible()
  // Pressed again with the same draft after the first try ended in a connection error. The user
  // can't tell whether the round was made, so a second press must end in one round, not two.
  await sheet.getByRole('button', { name: 'Anlegen' }).click()
  const photos = roundOf(page, 'Fotos vom Sommerfest')
  await expect(photos).toContainText('Einverständnis · 0/3')
  expect(sent()).toBe(1)
  const elif = photos.getByRole('button', { name: 'Elif Aksoy' })
  await expect(elif).toHaveAttribute('aria-pressed', 'false')

  const { parentLink } = await childNamed(await apiAs('staff'), 'Elif Aksoy')
  // A fresh context carries no cookies of the staff, so the parent is truly signed out. The test
  // opens it itself and closes it when the parent is done.
  const parent = await (await browser.newContext({ baseURL, locale: 'de-DE' })).newPage()
  await parent.goto(parentLink)
  await expect(parent.getByRole('heading', { level: 1 })).toHaveText('Stiftung Lindenhof · für Elif Aksoy')
  const letter = parent.getByRole('article').filter({ hasText: 'Dürfen wir Fotos aushängen?' })
  // The first press comes without a name and must be refused with a hint. The name is then typed
  // with blanks around it, as can happen on a phone, and has to show up with the answer on the
  // staff's side.
  await letter.getByRole('button', { name: 'Ich stimme zu' }).click()
  await expect(parent.getByRole('alert')).toHaveText('Bitte gib oben Deinen Namen ein.')
  await parent.getByLabel('Dein Name').fill(' Derya Aksoy ')
  await letter.getByRole('button', { name: 'Ich stimme zu' }).click()
  await expect(letter).toContainText('Zugestimmt – danke!')
  // Once the answer is given, the letter has no button left, so it can't be answered twice from
  // this page.
  await expect(letter.getByRole('button')).toHaveCount(0)

  await parent.getByRole('button', { name: 'Krank melden' }).click()
  await expect(parent.getByText('Gemeldet. Gute Besserung!')).toBeVisible()
  await parent.clock.install({ time: Date.now() + 24 * 3_600_000 }) // the page stays open overnight
  // Moving the clock alone tells the page nothing; the event stands for someone looking at it
  // again. "Von" must then show tomorrow's date and not the day on which the page was loaded. The
  // sick note was sent before the clock moved, so it still bears today.
  await parent.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(parent.getByLabel('Von')).toHaveValue(formatIsoDate(addDays(todayIso(), 1)))
  await parent.context().close()

  await page.reload()
  await expect(elif).toHaveAttribute('aria-pressed', 'true')
  await expect(elif).toHaveAccessibleDescription('Derya Aksoy (Link)')
  await expect(photos).toContainText('1/3')
  // An answer from the parents is not simply switched off: the press opens a question that names
  // who gave it, and "Abbrechen" leaves it as it was. A tick by staff goes back at once, as the
  // next test shows.
  await elif.click() // on a phone, the way to see who has answered
  const question = page.getByRole('dialog', { name: 'Antwort der Eltern zurücknehmen?' })
  await expect(question).toContainText('Derya Aksoy')
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  await expect(elif).toHaveAttribute('aria-pressed', 'true')
  const { items } = await childNamed(await apiAs('staff'), 'Elif Aksoy')
  // No day was picked for the sick note, so it has to begin and end today.
  expect(items[0]).toMatchObject({ kind: 'fehlzeit', date: todayIso(), validUntil: todayIso() })
})

test('staff tick off money, and see the mails before any goes out', async ({ page, signIn }) => {
  await signIn('staff', ROUNDS)
  const theatre = roundOf(page, 'Theaterbesuch')
  const mila = theatre.getByRole('button', { name: 'Mila Hartung' })
  await mila.click()
  await expect(mila).toHaveAttribute('aria-pressed', 'true')
  // The description tells who made the tick, and returns to "offen" when it is taken back. A
  // colleague can thus tell a tick by staff from one that came through the link.
  await expect(mila).toHaveAccessibleDescription('Tobias Reuter')
  await mila.click()
  await expect(mila).toHaveAccessibleDescription('offen')

  await roundOf(page, 'Ausflug').getByRole('button', { name: 'An Eltern mailen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Mail an Eltern' })
  // Theo Lindner comes on top of the five children: there is no address for him, so he is named
  // for paper and not silently left out.
  await expect(sheet).toContainText(
    '5 Mails an Eltern von 5 Kindern. Ohne Mail: Theo Lindner – bitte auf Papier.',
  )
  await expect(sheet).toContainText('jede Familie bekommt ihren eigenen')
  await expect(sheet, 'Theo’s parents could get the link of another child').not.toContainText('/eltern/')
  await sheet.getByRole('button', { name: 'Jetzt senden' }).click()
  await expect(page.getByText('Dieser Server verschickt keine Mails.')).toBeVisible()

  // They may be on their way all the same: nothing may ask to send them once more.
  await page.route('**/mails', (route) => route.abort('connectionreset'), { times: 1 })
  await sheet.getByRole('button', { name: 'Jetzt senden' }).click()
  await expect(page.getByText('Sende sie nicht gleich noch einmal.')).toBeVisible()

  let sent = 0
  // The route before this one was used up by its single request, so from here the answers come
  // from this handler. It counts the requests and checks what they ask for: confirmed, and not
  // limited to those still open.
  await page.route('**/mails', async (route) => {
    sent += 1
    expect(route.request().postDataJSON()).toEqual({ confirm: true, onlyOpen: false })
    await route.fulfill({ json: { sent: 5 } })
  })
  await sheet.getByRole('button', { name: 'Jetzt senden' }).dblclick()
  await expect(
    page.getByText('5 Mails verschickt. Ohne Mail: Theo Lindner – bitte auf Papier.'),
  ).toBeVisible()
  await expect(sheet).toBeHidden()
  // The double press must send one request. The count is read only after the sheet has closed,
  // when the first answer has been dealt with.
  expect(sent).toBe(1)
})

test('the next letter to parents takes nothing of the last one along', async ({ page, signIn }) => {
  await signIn('staff', ROUNDS)
  const sheet = page.getByRole('dialog', { name: 'Neuer Rücklauf' })
  const translation = sheet.getByLabel('Übersetzter Brief (freiwillig)')
  await page.getByRole('button', { name: 'Neuer Rücklauf' }).click()
  await sheet.getByLabel('Titel').fill('Fasching')
  await sheet.getByLabel('Für').click()
  await page.getByRole('option', { name: 'Igelgruppe' }).click()
  await translation.fill('5 € lütfen.')
  await sheet.getByRole('button', { name: 'Anlegen' }).click()
  // The round has to be finished before the next sheet is opened. A draft that is merely closed is
  // kept, as the first test shows, so only a completed round may empty the fields.
  await expect(sheet).toBeHidden()
  await page.getByRole('button', { name: 'Neuer Rücklauf' }).click()
  await expect(translation).toHaveValue('')
  // The group must fall back too, from "Igelgruppe" to the default; a leftover group would send
  // the next letter to too few.
  await expect(sheet.getByLabel('Für')).toHaveText('Alle Kinder')
})

test('a link that is not quite right opens no page, and signs nobody out', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('staff')
  const { parentLink } = await childNamed(await apiAs('staff'), 'Ben Kurz')
  await page.route('**/api/eltern/*', (route) => route.abort(), { times: 1 })
  // The last two characters are swapped for "xx": a link ending in "ab12" would end in "abxx". It
  // keeps its length and form and is wrong only in its end. The first request fails on the line,
  // and only the repeated one brings the server's verdict on the link.
  await page.goto(`${parentLink.slice(0, -2)}xx`)
  await expect(page.getByRole('alert')).not.toContainText('gilt nicht mehr') // a bad line says nothing about the link
  await page.getByRole('button', { name: 'Nochmal versuchen' }).click()
  await expect(page.getByRole('alert')).toContainText('Dieser Link gilt nicht mehr')
  await expect(page.getByLabel('Dein Name')).toHaveCount(0)
  await page.goto('/akten') // the refusal has signed nobody out
  await expect(page.getByRole('heading', { level: 1, name: 'Akten' })).toBeVisible()
})

test('parents who return to the open page find what is new, and nothing once their link has ended', async ({
  page,
  apiAs,
}) => {
  const api = await apiAs('director')
  const { parentLink } = await childNamed(api, 'Elif Aksoy')
  await page.goto(parentLink)
  await page.getByLabel('Dein Name').fill('Derya Aksoy')
  // Added behind the back of the open page, so the letter can appear there only if the page asks
  // again on return. The name already typed must outlast that refresh.
  await api.post('/api/akten/ruecklaeufe', {
    data: { kind: 'lesebestaetigung', title: 'Hitzefrei', text: 'Ab 11 Uhr.' },
  })
  await comeBack(page)
  await expect(page.getByRole('article').filter({ hasText: 'Hitzefrei' })).toContainText('Ab 11 Uhr.')
  await expect(page.getByLabel('Dein Name')).toHaveValue('Derya Aksoy')

  const refusal = { error: { code: 'not_found', message: 'Das wurde nicht gefunden.' } }
  // The end of the link is played by answering with a 404 from here on, so the child's record
  // stays as it is. The page must then drop what it has already loaded, including the child's
  // name, and not leave it standing beside the alert.
  await page.route('**/api/eltern/*', (route) => route.fulfill({ status: 404, json: refusal }))
  await comeBack(page)
  await expect(page.getByRole('alert')).toContainText('Dieser Link gilt nicht mehr')
  await expect(page.getByText('Elif Aksoy')).toBeHidden()
})

test('the holidays of a calendar file become deadlines, once', async ({ page, signIn }) => {
  // The year in which the current school year began: from July on it is this year, before that the
  // last one. On 10 March 2025 it gives 2024, on 1 September 2025 it gives 2025. Comparing the
  // months as strings works because they always have two digits.
  const year = Number(todayIso().slice(0, 4)) - (todayIso().slice(5, 7) >= '07' ? 0 : 1)
  // The long title is folded as calendar files do it: a line break and one blank are dropped on
  // reading, so "Herbstferien für " and " alle" become "Herbstferien für alle". The second event
  // lies beyond the current school year and must be left out at first.
  const ics = [
    'BEGIN:VCALENDAR',
    'BEGIN:VEVENT',
    `DTSTART;VALUE=DATE:${year}1026`,
    'SUMMARY:Herbstferien für ',
    ' alle',
    'END:VEVENT',
    'BEGIN:VEVENT',
    `DTSTART:${year + 2}0101T080000Z`,
    'SUMMARY:Weit weg',
    'END:VEVENT',
    'END:VCALENDAR',
  ].join('\r\n')
  const file = { name: 'ferien.ics', mimeType: 'text/calendar', buffer: Buffer.from(ics, 'latin1') }
  await signIn('staff', ROUNDS)
  const card = page.getByRole('region', { name: 'Schuljahr' })
  // A function, because the same file is chosen three times: to take the dates over, to find them
  // already there, and to try another span. It sets the file straight on the input, so no chooser
  // has to be awaited.
  const choose = () => card.locator('input[type=file]').setInputFiles(file)
  const takeOver = card.getByRole('button', { name: '2 Termine übernehmen' })

  await choose()
  // The one holiday gives both of the dates offered. That its beginning comes last in the list
  // also shows that "Weit weg" is not among them.
  await expect(card.getByRole('listitem').last()).toHaveText(
    `${formatIsoDate(`${year}-10-26`)} Ferienbeginn: Herbstferien für alle`,
  )
  await takeOver.click()
  await expect(page.getByText('2 Termine übernommen.')).toBeVisible()
  await expect(takeOver).toBeHidden()
  await choose()
  await takeOver.click()
  await expect(page.getByText('Alle Termine stehen schon in den Fristen.')).toBeVisible()

  await choose()
  await expect(takeOver).toBeVisible()
  // With 2024 as the year, the span becomes 01.08.2025 to 31.07.2026. It leaves out the holiday of
  // October 2024 and takes in 1 January 2026. Tab leaves each field, so that the typed date is
  // taken up before the next one is filled in.
  await card.getByLabel('von').fill(`01.08.${year + 1}`)
  await page.keyboard.press('Tab')
  await card.getByLabel('bis').fill(`31.07.${year + 2}`)
  await page.keyboard.press('Tab')
  // The check names no first or last item, so it also fails if more than one date is left in the
  // list.
  await expect(card.getByRole('listitem')).toHaveText(`${formatIsoDate(`${year + 2}-01-01`)} Weit weg`)
})
