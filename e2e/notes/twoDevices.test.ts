/*
 * Lets a second device, a colleague or a plain API call change a note while its text is being
 * written, and checks that no words are lost. A test waits for the saved mark before the other
 * side begins, so both start from the same stored text; what overlaps after that is the point of
 * the test. The long timeouts are upper limits for news to travel from one side to the other, and
 * a check ends as soon as it holds. The notes that are tested are made on the spot, so their whole
 * text is known.
 */
import { docPlainText } from '@vandrel/shared'
import type { FullNote } from '@vandrel/shared/wire/notes'
import { expect, test } from '../testing/fixtures'
import { notesOn } from './notesPage'

test('a page that is open on two devices is written on in turn, and nothing is displaced', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/notizen')
  const laptop = notesOn(page)
  const id = await laptop.newPage()
  await laptop.text.pressSequentially('Einkauf')
  await expect(laptop.saved).toBeVisible()

  const phonePage = await openAs('owner', `/notizen/${id}`)
  const phone = notesOn(phonePage)
  await phone.text.click()
  // A click may set the caret anywhere in the text, so Control+End takes it to the end first. Each
  // \n is typed as Enter and begins a new block.
  await phonePage.keyboard.press('Control+End')
  await phonePage.keyboard.type('\nLeim\nSchrauben')
  await expect(phone.saved).toBeVisible()

  // The blocks are joined without a gap, because the text of an element has nothing between its
  // blocks.
  await expect(laptop.text).toHaveText('EinkaufLeimSchrauben', { timeout: 15_000 })
  await page.keyboard.type(' für Hofer') // the caret has stayed behind the first word
  await expect(laptop.saved).toBeVisible()
  // Had the caret jumped when the other device's lines came in, the result would read
  // "EinkaufLeimSchrauben für Hofer". No click comes before the typing on the laptop, as that
  // would set the caret anew and hide such a jump.
  await expect(phone.text).toHaveText('Einkauf für HoferLeimSchrauben', { timeout: 15_000 })

  await laptop.button('Verlauf').click()
  const history = page.getByRole('dialog', { name: 'Verlauf' })
  await expect(history).toBeVisible()
  await expect(history).not.toContainText('Konflikt')
})

test('lines that two people add to one list at the same moment both stay', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/notizen')
  const owner = notesOn(page)
  await owner.book('Baustellen').click()
  const id = await owner.newPage()
  // The dash and the blank turn the line into a list item. The lines typed later continue that
  // list, which is why they can be counted by their role at the end.
  await owner.text.pressSequentially('- Schrauben')
  await expect(owner.saved).toBeVisible()
  const memberPage = await openAs('member', `/notizen/${id}`)
  const member = notesOn(memberPage)
  await member.text.click()
  await memberPage.keyboard.press('Control+End')

  // Neither side waits for the other, so both add to the same saved list. Awaiting them one by one
  // would test taking turns, which the test above does.
  await Promise.all([page.keyboard.type('\nLeim'), memberPage.keyboard.type('\nBohrer')])
  // Three lines on two screens make six checks. A count of 1 rules out a lost line as well as a
  // doubled one; which of the two new lines comes first is left open.
  for (const { text } of [owner, member])
    for (const line of ['Schrauben', 'Leim', 'Bohrer'])
      await expect(text.getByRole('listitem').filter({ hasText: line })).toHaveCount(1, { timeout: 25_000 })
})

test('a page that a colleague trashes says so to whoever writes on it, and comes back with all of it', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('member', '/notizen')
  const notes = notesOn(page)
  await notes.book('Baustellen').click()
  const id = await notes.newPage()
  await notes.text.pressSequentially('Leim')
  await expect(notes.saved).toBeVisible()
  // The page goes to the trash while the member still has it open, and the member types on
  // afterwards. Those last words are the ones at risk, so the card is later searched for the text
  // from before and after together.
  await expect(await (await apiAs('owner')).delete(`/api/notes/${id}`)).toBeOK()
  await notes.text.pressSequentially(' und Schrauben')

  await notes.button('Wiederherstellen').click({ timeout: 15_000 })
  await expect(page.getByText('Diese Seite liegt im Papierkorb.')).toHaveCount(0)
  await notes.back()
  await expect(notes.cards.filter({ hasText: 'Leim und Schrauben' })).toHaveCount(1)
})

test('a text for a page whose notebook a colleague has closed meanwhile can go onto a new one', async ({
  page,
  signIn,
  apiAs,
}) => {
  const owner = await apiAs('owner')
  const notebook = await (await owner.post('/api/notebooks', { data: { name: 'Montage' } })).json()
  // Used twice: "team" lets the member into the notebook, and "private" later shuts them out while
  // their page is still open.
  const share = (visibility: string) => owner.patch(`/api/notebooks/${notebook.id}`, { data: { visibility } })
  await expect(await share('team')).toBeOK()
  await signIn('member', '/notizen')
  const notes = notesOn(page)
  await notes.book('Montage').click()
  await notes.newPage()
  await notes.text.pressSequentially('Leim')
  await expect(notes.saved).toBeVisible()
  await expect(await share('private')).toBeOK()
  await notes.text.pressSequentially(' und Schrauben')

  // The new page has to take over the whole text, both "Leim", which was saved in the closed
  // notebook, and " und Schrauben", which was typed after access had ended.
  await notes.button('Als neue Seite anlegen').click({ timeout: 40_000 })
  await expect(notes.text).toHaveText('Leim und Schrauben')
  await expect(notes.saved).toBeVisible()
})

test('a text that goes out only after its page was left joins what a colleague wrote there, and says that they trashed it', async ({
  page,
  context,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/notizen')
  const notes = notesOn(page)
  await notes.book('Baustellen').click()
  const id = await notes.newPage()
  await notes.title.fill('Anruf Hofer')
  await expect(notes.saved).toBeVisible()
  await context.setOffline(true)
  await notes.text.pressSequentially('Griffe schwarz')
  await expect(notes.waiting).toBeVisible()
  // Closing the page while the text still waits leaves it with the browser context alone. Waiting
  // for that mark first makes sure that the text was noticed before the page went.
  await page.close()

  const colleague = await apiAs('admin')
  const { version, content }: FullNote = await (await colleague.get(`/api/notes/${id}`)).json()
  // The colleague changes the title and sends the content back as it was read, based on the
  // version just fetched. The two edits thus touch different parts, and both can be kept.
  const theirs = { title: 'Anruf Frau Hofer', content, baseVersion: version }
  await expect(await colleague.put(`/api/notes/${id}`, { data: theirs })).toBeOK()
  await expect(await colleague.delete(`/api/notes/${id}`)).toBeOK()
  // The network returns only after the colleague has renamed and trashed the page, so the waiting
  // text meets a newer version. Heute is opened instead of the note, to show that sending doesn't
  // depend on going back to it.
  await context.setOffline(false)
  const later = await context.newPage()
  await later.goto('/heute')
  await expect(later.getByText('„Anruf Frau Hofer“ liegt inzwischen im Papierkorb.')).toBeVisible()
  const joined: FullNote = await (await colleague.get(`/api/notes/${id}`)).json()
  expect([joined.title, docPlainText(joined.content).trim()]).toEqual(['Anruf Frau Hofer', 'Griffe schwarz'])
})
