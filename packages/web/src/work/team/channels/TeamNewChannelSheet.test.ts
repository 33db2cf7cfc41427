/*
 * Checks that the sheet for a new channel reacts to the store while it is open: a name that was
 * free when typed is reported once a channel of that name turns up. The sheet is filled in through
 * DOM events, and the colleague's channel is put straight into the store.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { TeamChannel } from '@vandrel/shared/wire/team'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { teamApi } from '@/api/tables/teamApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useTeamStore } from '../store/teamStore'
import TeamNewChannelSheet from './TeamNewChannelSheet.vue'

it('says that a colleague has made the same channel while it was being entered', async () => {
  vi.spyOn(teamApi, 'people').mockResolvedValue([])
  vi.spyOn(api.cases, 'list').mockResolvedValue([])
  const sheet = mount(TeamNewChannelSheet, {
    props: { modelValue: true },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  onTestFinished(() => sheet.unmount())
  await flushPromises()
  // The last kind is chosen first, and only then is the name field looked up.
  document.querySelector<HTMLElement>('[role=radio]:last-of-type')!.click()
  await flushPromises()
  const name = document.querySelector<HTMLInputElement>('[placeholder^="z. B. Baustelle"]')!
  name.value = 'Sommerfest'
  name.dispatchEvent(new Event('input'))
  await flushPromises()
  // Shows that the hint below comes from the new channel and not from the typing.
  expect(document.body.textContent).not.toContain('gibt es schon')

  // Installing Pinia with the mount has made it the active one, so this is the store that the
  // sheet reads.
  useTeamStore().channels = [{ id: 'c', name: 'Sommerfest' } as TeamChannel]
  await flushPromises()
  expect(document.body.textContent).toContain('„Sommerfest“ gibt es schon.')
})
