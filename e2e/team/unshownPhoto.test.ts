/*
 * Attaches a file named as a HEIC photo whose whole content is four letters, so there is no
 * picture to draw. The sent message must then offer the file by its name, and the download must
 * keep that name.
 */
import { expect, test } from '../testing/fixtures'
import { writerOn } from './writerOn'

test('a photo that a device can’t show stands there by its name, and can be saved', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/team')
  const { openChannel, messages } = writerOn(page)
  await openChannel()
  // Waiting begins before the click, because an event that fires earlier would be missed; the
  // download below is caught likewise.
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Foto oder Datei anhängen' }).click()
  await page.getByRole('menuitem', { name: 'Fotos aus der Galerie' }).click()
  await (await choosing).setFiles({ name: 'dach.heic', mimeType: 'image/heic', buffer: Buffer.from('HEIC') })
  await expect(page.getByRole('list', { name: 'Anhänge' })).toContainText('dach.heic')
  await page.getByRole('button', { name: 'Senden' }).click()
  const saving = page.waitForEvent('download')
  await messages.last().getByRole('button', { name: 'dach.heic laden' }).click()
  expect((await saving).suggestedFilename()).toBe('dach.heic')
})
