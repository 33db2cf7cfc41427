import { shallowMount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { useAuthStore } from '@/stores/auth'
import { sessionOf } from '@/testing/sessions'
import { makeChannel } from '@/testing/teamMessages'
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
    const members = (['member', 'guest'] as const).map((one) => ({ id: one, name: `Anna ${one}`, role: one }))
    const channel = makeChannel({ kind, members: members as never })
    const wrapper = shallowMount(TeamConversation, { props: { channel }, global: { plugins: [pinia] } })
    expect(wrapper.text().includes('Gäste lesen mit: Anna guest.')).toBe(isTold)
    wrapper.unmount()
  },
)
