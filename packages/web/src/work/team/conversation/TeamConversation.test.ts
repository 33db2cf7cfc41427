/*
 * Mounts the conversation with its child components stubbed and checks what it tells the reader.
 * One test looks for the line about guests in the rendered text. The other feeds messages through
 * the store and follows the mark of unread ones in the blocks handed to the message list.
 */
import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { teamApi } from '@/api/tables/teamApi'
import { useAuthStore } from '@/stores/auth'
import { sessionOf } from '@/testing/sessions'
import { makeChannel, makeMessage } from '@/testing/teamMessages'
import TeamMessageList from '../messages/TeamMessageList.vue'
import { useTeamStore } from '../store/teamStore'
import TeamConversation from './TeamConversation.vue'

it.each([
  ['team', 'member', true],
  ['direct', 'member', false],
  ['team', 'guest', false],
] as const)(
  'names the customer who reads along in a %s channel: for a %s, %s',
  async (kind, role, isTold) => {
    const pinia = createPinia()
    setActivePinia(pinia)
    const session = sessionOf('me')
    await useAuthStore().finishLogin({ ...session, user: { ...session.user, role } })
    // A guest is present in every case, so the outcome turns only on the channel's kind and the
    // reader's role.
    const members = (['member', 'guest'] as const).map((one) => ({ id: one, name: `Anna ${one}`, role: one }))
    const channel = makeChannel({ kind, members: members as never })
    const wrapper = shallowMount(TeamConversation, { props: { channel }, global: { plugins: [pinia] } })
    expect(wrapper.text().includes('Gäste lesen mit: Anna guest.')).toBe(isTold)
    wrapper.unmount()
  },
)

it('marks where the messages begin that came while nobody looked, or while the line was gone', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  await useAuthStore().finishLogin(sessionOf('me'))
  vi.spyOn(teamApi, 'channels').mockResolvedValue({ channels: [makeChannel()] })
  vi.spyOn(teamApi, 'messages').mockResolvedValue({ items: [makeMessage(1)], lastRev: 1, nextCursor: null })
  const team = useTeamStore()
  await team.loadChannels()
  const wrapper = shallowMount(TeamConversation, {
    props: { channel: team.channelById('werkstatt')! },
    global: { plugins: [pinia] },
  })
  await flushPromises()
  // Gives the messages to the store first and the changed channel to the component once
  // afterwards, so several numbers arrive as a single step.
  async function hear(...seqs: number[]) {
    for (const seq of seqs) team.applyMessage('werkstatt', makeMessage(seq))
    await wrapper.setProps({ channel: team.channelById('werkstatt')! })
    const blocks = wrapper.getComponent(TeamMessageList).props('dayBlocks')
    const rows = blocks.flatMap(({ groups }) => groups.flatMap((group) => group.rows))
    return rows.find(({ type }) => type === 'unread')?.key
  }
  expect(await hear(2)).toBeUndefined()
  team.setVisible(false)
  // The mark stays at the first message that came unseen; the fourth doesn't move it.
  expect([await hear(3), await hear(4)]).toEqual(['unread-3', 'unread-3'])
  team.setVisible(true)
  await team.markRead('werkstatt')
  // Message 5 comes alone while the user looks on and leaves the old mark standing. 6 and 7 come
  // in one step, as after a lost connection, and the mark moves to 6.
  expect([await hear(5), await hear(6, 7)]).toEqual(['unread-3', 'unread-6'])
  wrapper.unmount()
  vi.restoreAllMocks()
})
