/*
 * Mounts the channel's info sheet with one state of the channel while the API holds another, and
 * checks what is saved and said. In the first test a colleague's edit lies between opening and
 * saving; in the second the only member is about to leave. Fields and buttons are looked up in
 * `document`, not in the wrapper, so each test unmounts its sheet to keep it out of the next one's
 * queries.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { TeamChannel } from '@vandrel/shared/wire/team'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { teamApi } from '@/api/tables/teamApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useToast } from '@/stores/toasts'
import TeamChannelInfo from './TeamChannelInfo.vue'

it('tells the topic that a colleague has written meanwhile, and leaves them the new name', async () => {
  const channel = { id: 'c', kind: 'group', name: 'Büro', topic: '', canManage: true, members: [] }
  // Lays changes over the channel as it was opened; the cast is needed as it has only some of the
  // fields.
  const answer = (changes: object) => ({ channel: { ...channel, ...changes } as unknown as TeamChannel })
  // What the channel list gives by now, while the sheet still gets the older state as its prop.
  const theirs = answer({ name: 'Buchhaltung', topic: 'Belege bis 5.' })
  vi.spyOn(teamApi, 'people').mockResolvedValue([])
  vi.spyOn(teamApi, 'channels').mockResolvedValue({ channels: [theirs.channel] })
  const patch = vi.spyOn(teamApi, 'patchChannel').mockResolvedValue(answer({ topic: 'Mahnungen' }))
  const info = mount(TeamChannelInfo, {
    props: { modelValue: true, channel: answer({}).channel },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  onTestFinished(() => info.unmount())
  await flushPromises()

  const topic = document.querySelector<HTMLInputElement>('[placeholder^="Worum"]')!
  // Setting `value` alone tells Vue nothing; the input event carries it into the model.
  topic.value = 'Mahnungen'
  topic.dispatchEvent(new Event('input'))
  await flushPromises()
  document.querySelector('form')!.dispatchEvent(new Event('submit'))
  await flushPromises()
  // The name was not touched here, so the colleague's goes along. Sending 'Büro' would undo their
  // change.
  expect(patch).toHaveBeenCalledWith('c', { name: 'Buchhaltung', topic: 'Mahnungen' })
  // The topic was changed by both; the user's own wins, and the toast keeps the overwritten words
  // readable.
  expect(useToast().toasts.map(({ text }) => text)).toContain('Inzwischen stand hier „Belege bis 5.“.')
})

it('warns the last one who leaves that nobody will read the channel any more', async () => {
  // A single member makes this the last one who could leave.
  const members = [{ id: 'a', name: 'Jonas', role: 'member' }]
  const channel = { id: 'c', kind: 'team', name: 'Messe', topic: '', canManage: true, members }
  vi.spyOn(teamApi, 'people').mockResolvedValue([])
  const info = mount(TeamChannelInfo, {
    props: { modelValue: true, channel: channel as unknown as TeamChannel },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  onTestFinished(() => info.unmount())
  await flushPromises()
  // One press must be enough to bring the warning into the footer.
  document.querySelector<HTMLButtonElement>('footer .e-button')!.click()
  await flushPromises()
  expect(document.querySelector('footer')!.textContent).toContain('kann danach keiner mehr lesen')
})
