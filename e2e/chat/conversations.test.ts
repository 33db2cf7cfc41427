/*
 * Looks after the list of conversations and the start screen: renaming, pinning, searching and
 * deleting, plus what happens when news or a bad line gets in between. Requests are held or
 * aborted with page.route to bring about moments that would otherwise pass too quickly. The scene
 * on the bad line also runs on an installed clock, so that retries come without real waiting.
 */
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'
import { chatOn } from './chatPage'

test('a conversation is renamed, pinned, found again on a phone and deleted', async ({ page, signIn }) => {
  const { answer, answers } = chatOn(page)
  const list = page.getByRole('navigation', { name: 'Pendro' })
  // The link is looked up without a name, so this works just as long as the list holds exactly one
  // conversation. Hovering comes before the click on its menu button.
  async function choose(entry: string) {
    await list.getByRole('link').hover()
    await list.getByRole('button', { name: /^Mehr zu/ }).click()
    await page.getByRole('menuitem', { name: entry }).click()
  }
  // Waits for the response to any PATCH, so it has to be called before the action that saves.
  const saved = () => page.waitForResponse((response) => response.request().method() === 'PATCH')

  // The question comes from the address: '+' and '%3F' are decoded to 'Was kannst Du?', and it is
  // asked without a click.
  await signIn('member', '/?q=Was+kannst+Du%3F')
  await expect(answer).toHaveAttribute('aria-busy', 'false')
  await expect(page).toHaveURL(/\/c\/[\w-]+$/)
  await expect(list.getByRole('link')).toHaveAttribute('aria-current', 'page')

  await choose('Umbenennen')
  await expect(page.getByRole('textbox', { name: 'Neuer Titel' })).toBeFocused()
  await page.keyboard.type('  Über   Pendro ')
  await Promise.all([saved(), page.keyboard.press('Enter')])
  // After renaming, the focus has to return to the link, so that keyboard users don't lose their
  // place.
  await expect(list.getByRole('link', { name: 'Über Pendro' })).toBeFocused()
  // The pin has to be stored before the page is loaded anew below, or the request could be cut
  // off.
  await Promise.all([saved(), choose('Anheften')])

  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto('/')
  await page.getByRole('button', { name: 'Verlauf öffnen' }).click()
  // 'uber' has to find 'Über Pendro', so the search ignores both case and the umlaut.
  await page.getByRole('searchbox', { name: 'Pendro durchsuchen' }).fill('uber')
  await expect(list.getByRole('heading')).toHaveText('Angeheftet')
  await list.getByRole('link', { name: 'Über Pendro' }).click()
  // On a phone the history lies over the chat and has to close once a conversation is chosen.
  await expect(list).toBeHidden()
  await expect(answers).toHaveCount(1)

  await page.getByRole('button', { name: 'Verlauf öffnen' }).click()
  await choose('Löschen')
  await page.getByRole('dialog', { name: 'Pendro löschen?' }).getByRole('button', { name: 'Löschen' }).click()
  await expect(page.getByText('Noch keine Pendro – frag einfach los.')).toBeVisible()
  // The deleted conversation was the open one, so the page has to leave its address and show an
  // empty start screen.
  await expect(page).toHaveURL('/')
  await expect(answers).toHaveCount(0)
})

test('a question about another conversation stays while a new one gets its address', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/')
  let answerNow = () => {}
  // A promise runs its function at once, so answerNow is the real resolver before the first
  // request arrives.
  const isHeld = new Promise<void>((resolve) => (answerNow = resolve))
  await page.route('**/api/ask', (route) => isHeld.then(() => route.continue()))
  await page.getByRole('textbox', { name: 'Frag oder sag etwas' }).fill('Was kannst Du?')
  await page.keyboard.press('Enter')

  const list = page.getByRole('navigation', { name: 'Pendro' })
  // The new question is still held, so the page has no address of its own for it yet while the
  // other conversation is being deleted.
  await list.getByRole('link', { name: /Rechnungslauf/ }).hover()
  await list.getByRole('button', { name: /^Mehr zu.*Rechnungslauf/ }).click()
  await page.getByRole('menuitem', { name: 'Löschen' }).click()
  const question = page.getByRole('dialog', { name: 'Pendro löschen?' })
  await expect(question).toBeVisible()
  answerNow()
  // The address changes while the dialog is open. The dialog has to survive that and still mean
  // 'Rechnungslauf'.
  await expect(page).toHaveURL(/\/c\/[\w-]+$/)
  await question.getByRole('button', { name: 'Löschen' }).click()
  await expect(list.getByRole('link', { name: /Rechnungslauf/ })).toBeHidden()
})

test('the start screen at the address of a deleted conversation stands still when there is news', async ({
  page,
  signIn,
}) => {
  const overview = page.getByRole('region', { name: 'Überblick' })
  await signIn('owner', '/c/3f0b0c5e-0000-4000-8000-000000000001')
  await expect(page.getByText('Dieses Gespräch gibt es nicht mehr.')).toBeVisible()
  // A handle stays bound to this one element, whereas a locator would also find a rebuilt region
  // and hide the difference.
  const shown = await overview.elementHandle()
  await Promise.all([page.waitForResponse('**/api/chat/start'), comeBack(page)])
  // Would be false if the news had replaced the region instead of updating it.
  expect(await shown!.evaluate((region) => region.isConnected)).toBe(true)
})

test.describe('on a bad line', () => {
  test('overview, actions and an opened conversation come with the network', async ({
    page,
    context,
    signIn,
  }) => {
    const { answer } = chatOn(page)
    const overview = page.getByRole('region', { name: 'Überblick' })
    await page.clock.install()
    // The last part needs an id after /conversations/, so the list itself still loads and can be
    // clicked later.
    await page.route(/\/api\/(chat\/start|actions|conversations\/[\w-]+$)/, (route) => route.abort())
    await signIn('owner', '/')
    await expect(overview).toContainText('sobald der Server wieder erreichbar ist')

    await context.setOffline(true)
    await expect(page.getByText(/^Offline – Fotos/)).toBeVisible()
    await context.setOffline(false) // the line isn't quite there yet
    await expect(page.getByText(/^Offline – Fotos/)).toBeHidden()
    await page.unrouteAll()
    // Runs the timers of the next 20 seconds. The requests can get through again, so a retry has
    // to fill in the overview and the actions.
    await page.clock.runFor(20_000)
    await expect(overview).toContainText('Mehr für heute')
    await expect(page.getByRole('button', { name: 'Was braucht mich?' })).toBeVisible()

    await page.route(/\/api\/conversations\/[\w-]+$/, (route) => route.abort())
    await page.getByRole('link', { name: 'Unsere Ausgaben' }).click()
    await expect(page.getByRole('alert').getByRole('button', { name: 'Nochmal versuchen' })).toBeVisible()
    await context.setOffline(true)
    // The routes are removed while still offline, so the line is whole at the moment the network
    // returns.
    await page.unrouteAll()
    await context.setOffline(false)
    // One second has to be enough, and nobody presses 'Nochmal versuchen': the return of the
    // network itself has to load the conversation.
    await page.clock.runFor(1_000)
    await expect(answer).toBeVisible()
  })
})
