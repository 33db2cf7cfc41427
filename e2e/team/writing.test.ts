import type { Page, WebSocketRoute } from '@playwright/test'
import type { TeamChannel, TeamMessagePage } from '@vandrel/shared/wire/team'
import { expect, test } from '../testing/fixtures'
import { WITH_MICROPHONE } from '../voice/devices'

const PHOTO = {
  name: 'lieferschein.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

const writerOn = (page: Page) => {
  const button = (name: string) => page.getByRole('button', { name })
  return {
    button,
    field: page.getByRole('textbox', { name: 'Nachricht' }),
    messages: page.getByRole('article'),
    openChannel: () =>
      page
        .getByRole('button', { name: /Küche Hofer/ })
        .first()
        .click(),
  }
}

test.describe('with a microphone', () => {
  test.use(WITH_MICROPHONE)

  test('a voice message is recorded, heard before it is sent, and played by a colleague', async ({
    page,
    signIn,
    openAs,
  }) => {
    await signIn('owner', '/team')
    const { button, openChannel, messages } = writerOn(page)
    await openChannel()

    await test.step('a short press begins a recording that can be reviewed', async () => {
      await button('Sprachnachricht: gedrückt halten oder antippen').click()
      await expect(page.getByRole('timer')).toHaveText('0:01')
      await button('Aufnahme beenden und ansehen').click()
      const staged = page.getByRole('list', { name: 'Anhänge' })
      await staged.getByRole('button', { name: 'Sprachnachricht abspielen' }).click()
      await expect(staged.getByRole('slider', { name: 'Position' })).toBeVisible()
      await button('Senden').click()
      await expect(staged).toBeHidden()
    })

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
})

test('messages come by polling while the socket is cut', async ({ page, signIn, apiAs }) => {
  let isCut = false
  const open = new Set<WebSocketRoute>()
  await page.routeWebSocket(/\/rt$/, (socket) => {
    if (isCut) return void socket.close({ code: 1011 })
    socket.connectToServer()
    open.add(socket)
  })
  await page.clock.install()
  await signIn('owner', '/team')
  const { openChannel, messages } = writerOn(page)
  await openChannel()

  const colleague = await apiAs('member')
  const { channels }: { channels: TeamChannel[] } = await (await colleague.get('/api/team/channels')).json()
  const { id } = channels.find(({ name }) => name === 'Küche Hofer')!
  const say = (text: string) =>
    colleague.post(`/api/team/channels/${id}/messages`, { data: { text, clientId: text } })

  await say('Über den Socket')
  await expect(messages.last()).toContainText('Über den Socket')

  isCut = true
  for (const socket of open) await socket.close({ code: 1011 })
  await expect(page.getByText('Verbinde neu …')).toBeVisible()
  await say('Ohne Socket')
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
    await page.evaluate(() => navigator.serviceWorker.ready)
    await page.reload()
    const { button, field, openChannel, messages } = writerOn(page)
    await openChannel()
    await expect(field).toBeVisible()
    const channelId = new URL(page.url()).pathname.split('/').at(-1)!

    await context.setOffline(true)
    const choosing = page.waitForEvent('filechooser')
    await button('Foto oder Datei anhängen').click()
    await page.getByRole('menuitem', { name: 'Fotos aus der Galerie' }).click()
    await (await choosing).setFiles(PHOTO)
    await field.fill('Ware ist da')
    await field.press('Enter')
    await expect(messages.last()).toContainText('Wartet auf Netz')
    await expect(field).toHaveValue('')

    await page.reload()
    await context.setOffline(false)

    const api = await apiAs('owner')
    const arrived = async () => {
      const answer = await api.get(`/api/team/channels/${channelId}/messages`)
      const { items }: TeamMessagePage = await answer.json()
      return items
        .filter(({ text }) => text === 'Ware ist da')
        .map(({ attachments }) => attachments.map(({ fileName }) => fileName))
    }
    await expect.poll(arrived).toEqual([['lieferschein.jpg']])
    await expect(messages.filter({ hasText: 'Ware ist da' })).toHaveCount(1)
    await expect(page.getByText('Wartet auf Netz')).toBeHidden()
  })
})
