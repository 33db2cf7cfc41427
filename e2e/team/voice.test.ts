/*
 * Records voice messages with the microphone setup from the voice tests and follows them through
 * the list of attachments. One is reviewed, sent and played by a second person in a browser
 * context of their own; the other is never finished, and must lie in that list after a reload.
 */
import { expect, test } from '../testing/fixtures'
import { WITH_MICROPHONE } from '../voice/devices'
import { writerOn } from './writerOn'

test.use({ ...WITH_MICROPHONE, hasTouch: true })

test('a voice message is recorded, heard before it is sent, and played by a colleague', async ({
  page,
  signIn,
  openAs,
}) => {
  await signIn('owner', '/team')
  const { button, openChannel, messages } = writerOn(page)
  await openChannel()

  await test.step("a finger's tap begins a recording that can be reviewed", async () => {
    // A tap needs `hasTouch` from the setup above. The other test starts its recording with a
    // mouse click on the same button.
    await button('Sprachnachricht: gedrückt halten oder antippen').tap()
    await expect(page.getByRole('timer')).toHaveText('0:01')
    await button('Aufnahme beenden und ansehen').click()
    const staged = page.getByRole('list', { name: 'Anhänge' })
    await staged.getByRole('button', { name: 'Sprachnachricht abspielen' }).click()
    await expect(staged.getByRole('slider', { name: 'Position' })).toBeVisible()
    await button('Senden').click()
    await expect(staged).toBeHidden()
  })

  // Locators are looked up anew at each use, so this means the last message after sending, not the
  // one that was last when the channel opened.
  const sent = messages.last().getByRole('button', { name: 'Sprachnachricht abspielen' })
  await expect(sent).toBeVisible()

  const colleague = await openAs('member', '/team')
  const theirs = writerOn(colleague)
  await theirs.openChannel()
  const voice = theirs.messages.last()
  await voice.getByRole('button', { name: 'Sprachnachricht abspielen' }).click()
  await expect(voice.getByRole('button', { name: 'Pause' })).toBeVisible()
  await expect(voice.getByRole('alert')).toBeHidden()
})

test('what is still being recorded lies beside the message once the page was closed', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/team')
  const { button, openChannel } = writerOn(page)
  await openChannel()
  await button('Sprachnachricht: gedrückt halten oder antippen').click()
  // Matches 0:04 to 0:59 but not 0:03. The open range lets a slow machine miss the fourth second
  // and still pass.
  await expect(page.getByRole('timer')).toHaveText(/^0:(0[4-9]|[1-5])/)
  await page.waitForTimeout(1000) // the device writes down what was said
  await page.reload()
  const staged = page.getByRole('list', { name: 'Anhänge' })
  await expect(staged.getByRole('button', { name: 'Sprachnachricht abspielen' })).toBeVisible()
})
