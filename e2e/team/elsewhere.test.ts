/*
 * Follows people whose access to a channel has changed under them, either because a colleague
 * removed them or because they switched to their private space. Changes by others go through the
 * API while the page stays open. What was not yet sent must remain within reach, and an address
 * that belongs to the firm must offer a way back to it.
 */
import { demoPeople } from '@vandrel/local-server'
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { TeamChannel } from '@vandrel/shared/wire/team'
import { expect, test } from '../testing/fixtures'
import { teamOn } from './teamPage'

test('photos for a channel can be saved when their writer was taken out of it before sending them', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { user } = await signIn('member', '/team')
  const colleague = await apiAs()
  const data = { kind: 'team', name: 'Umbau', memberIds: [user.id] }
  const { channel } = await (await colleague.post('/api/team/channels', { data })).json()
  await page.goto(`/team/${channel.id}`)
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Foto oder Datei anhängen' }).click()
  await page.getByRole('menuitem', { name: 'Fotos aus der Galerie' }).click()
  // The content is merely the name as bytes; the checks below look at file names alone.
  const photo = (name: string) => ({ name, mimeType: 'image/heic', buffer: Buffer.from(name) })
  await (await choosing).setFiles([photo('tuer.heic'), photo('wand.heic')])
  await expect(page.getByRole('list', { name: 'Anhänge' })).toContainText('wand.heic')

  const taken = { removeMemberIds: [user.id] }
  // The photos are attached but not sent at this point, so the browser is the place they have to
  // be saved from.
  await expect(await colleague.patch(`/api/team/channels/${channel.id}`, { data: taken })).toBeOK()
  // Each photo has its own offer, found by its file name, and each download is awaited before the
  // next begins.
  for (const name of ['tuer.heic', 'wand.heic']) {
    const offer = page.getByRole('status').filter({ hasText: `„${name}“ war noch nicht gesendet.` })
    const saving = page.waitForEvent('download')
    await offer.getByRole('button', { name: 'Speichern' }).click()
    expect((await saving).suggestedFilename()).toBe(name)
  }
})

test('a firm’s message that is tapped in “Privat” leads to the firm', async ({ page, signIn, apiAs }) => {
  // The ids are read while the firm is still the current space. In the private one the same
  // addresses lead to nothing, which is what the three visits below rely on.
  const api = await apiAs('owner')
  const { channels }: { channels: TeamChannel[] } = await (await api.get('/api/team/channels')).json()
  const [project]: CaseRecord[] = await (await api.get('/api/cases')).json()
  await expect(await api.post('/api/spaces/personal', { data: {} })).toBeOK()
  await signIn('owner', '/heute')
  await page.getByRole('button', { name: demoPeople.owner.name }).click()
  const isThere = page.waitForEvent('load') // the page loads anew, which would end the next call
  await page.getByRole('menuitemradio', { name: 'Privat' }).click()
  await isThere

  const toFirm = page.getByRole('button', { name: /^In „.+“ nachsehen$/ })
  await page.goto(`/projekte/${project!.id}?tab=fristen`)
  await expect(page.getByText('Dieses Projekt gibt es nicht.')).toBeVisible()
  await expect(toFirm).toBeVisible()
  await page.goto(`/c/${project!.id}`)
  // Stricter than being visible: the sentence has to be on screen without scrolling.
  await expect(page.getByText('Dieses Gespräch gibt es nicht mehr.')).toBeInViewport()
  await expect(toFirm).toBeVisible()
  await page.goto(`/team/${channels[0]!.id}`)
  await expect(page.getByText('Diesen Kanal gibt es hier nicht')).toBeVisible()
  // Followed from the channel's address, the button must end in an open conversation, not just
  // somewhere in the firm.
  await toFirm.click()
  await expect(teamOn(page).field).toBeVisible()
})
