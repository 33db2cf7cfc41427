/*
 * Checks that messages get through when the connection doesn't. One test closes the page's socket
 * and lets page time run until the message comes without it. The others write while the browser
 * context is offline: one message must go out once the network is back, the other is refused and
 * must stay readable. Colleagues act through `apiAs`, whose own request context stays online
 * throughout.
 */
import type { WebSocketRoute } from '@playwright/test'
import type { TeamChannel, TeamMessagePage } from '@vandrel/shared/wire/team'
import { expect, test } from '../testing/fixtures'
import { writerOn } from './writerOn'

const PHOTO = {
  name: 'lieferschein.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

test('messages come by polling while the socket is cut', async ({ page, signIn, apiAs }) => {
  let isCut = false
  const open = new Set<WebSocketRoute>()
  await page.routeWebSocket(/\/rt$/, (socket) => {
    // Once the flag is set, each new attempt is closed at once and never reaches the server.
    // Sockets opened earlier are kept in `open`, to be closed by hand.
    if (isCut) return void socket.close({ code: 1011 })
    socket.connectToServer()
    open.add(socket)
  })
  // Installed before the app loads, so that the timers it sets are the ones `runFor` moves below.
  await page.clock.install()
  await signIn('owner', '/team')
  const { openChannel, messages } = writerOn(page)
  await openChannel()

  const colleague = await apiAs('member')
  const { channels }: { channels: TeamChannel[] } = await (await colleague.get('/api/team/channels')).json()
  const { id } = channels.find(({ name }) => name === 'Küche Hofer')!
  // The text doubles as `clientId`, so each call needs a text of its own.
  const say = (text: string) =>
    colleague.post(`/api/team/channels/${id}/messages`, { data: { text, clientId: text } })

  await say('Über den Socket')
  await expect(messages.last()).toContainText('Über den Socket')

  // The flag comes before the closing; otherwise a quick reconnect could still get through.
  isCut = true
  for (const socket of open) await socket.close({ code: 1011 })
  await expect(page.getByText('Verbinde neu …')).toBeVisible()
  await say('Ohne Socket')
  // Lets 26 seconds pass for the page and fires the timers due in them, without the test waiting
  // that long.
  await page.clock.runFor(26_000)
  await expect(messages.last()).toContainText('Ohne Socket')
})

test.describe('without network', () => {
  test.use({ serviceWorkers: 'allow' })

  test('a message with a photo survives a reload and arrives once', async ({
    page,
    context,
    signIn,
    apiAs,
  }) => {
    await signIn('member', '/team')
    // A page loaded before its service worker was active may not be controlled by it. The reload
    // after this gives the worker the page, which the reload without network further down depends
    // on.
    await page.evaluate(() => navigator.serviceWorker.ready)
    await page.reload()
    const { button, field, openChannel, messages } = writerOn(page)
    await openChannel()
    // The last part of the path is the channel's id: `/team/abc` gives `abc`.
    const channelId = new URL(page.url()).pathname.split('/').at(-1)!

    await context.setOffline(true)
    await expect(page.getByText('Du bist offline')).toBeVisible()
    await expect(field).toBeInViewport({ ratio: 1 })
    const choosing = page.waitForEvent('filechooser')
    await button('Foto oder Datei anhängen').click()
    await page.getByRole('menuitem', { name: 'Fotos aus der Galerie' }).click()
    await (await choosing).setFiles(PHOTO)
    await field.fill('Ware ist da')
    await field.press('Enter')
    await expect(messages.last()).toContainText('Wartet auf Netz')
    await expect(field).toHaveValue('')

    await page.reload()
    await expect(messages.last()).toContainText('Ware ist da')
    await expect(messages.last()).toContainText('Wartet') // some browsers call a page online that was loaded anew
    await page.goto('/notizen') // it goes out from any screen
    await context.setOffline(false)

    const api = await apiAs('owner')
    // Gives one list of file names for each message with this text. Arrived once with its photo,
    // that is `[['lieferschein.png']]`; sent twice there would be two inner lists, and without the
    // photo an empty one.
    const arrived = async () => {
      const answer = await api.get(`/api/team/channels/${channelId}/messages`)
      const { items }: TeamMessagePage = await answer.json()
      return items
        .filter(({ text }) => text === 'Ware ist da')
        .map(({ attachments }) => attachments.map(({ fileName }) => fileName))
    }
    await expect.poll(arrived).toEqual([['lieferschein.png']])
    await page.goto(`/team/${channelId}`)
    // The poll ends at its first match, so the count is looked at again on the screen.
    await expect(messages.filter({ hasText: 'Ware ist da' })).toHaveCount(1)
    await expect(page.getByText('Wartet auf Netz')).toBeHidden()
  })

  test('a message to a channel that its writer was taken out of meanwhile stays in sight', async ({
    page,
    context,
    signIn,
    apiAs,
  }) => {
    const { user } = await signIn('member', '/team')
    const api = await apiAs('owner')
    const made = await api.post('/api/team/channels', { data: { name: 'Umbau', memberIds: [user.id] } })
    const path = `/api/team/channels/${(await made.json()).channel.id}`
    const { field } = writerOn(page)
    await page.getByRole('button', { name: 'Kanal Umbau' }).click()
    await expect(field).toHaveAttribute('placeholder', /Umbau/)

    await context.setOffline(true)
    await field.fill('Die Tür misst 86,5 cm')
    await field.press('Enter')
    // The writer is in another channel and still offline when the owner removes them, so the
    // refusal can only come after the network is back.
    await page.getByRole('button', { name: 'Kanal Allgemein' }).click()
    await api.patch(path, { data: { removeMemberIds: [user.id] } })
    await context.setOffline(false)

    const unsent = page.getByRole('article', { name: 'Deine Nachricht: Nicht gesendet' })
    await expect(unsent).toContainText('Die Tür misst 86,5 cm')
    await expect(unsent).toContainText('Diesen Kanal gibt es nicht (mehr)')
  })
})
