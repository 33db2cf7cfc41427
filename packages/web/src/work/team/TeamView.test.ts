/*
 * Follows a photo that was staged in a channel when that channel is removed: the view has to offer
 * it in a toast once. Messages in another channel, before and during the saving, must not bring up
 * a second offer. The store is driven by hand through `handleEvent` and `applyMessage`, and the
 * share dialog is held open to test the time in between.
 */
import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ApiError } from '@/api/errors'
import { teamApi } from '@/api/tables/teamApi'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { makeChannel, makeMessage } from '@/testing/teamMessages'
import { useStagedFiles } from './composer/useStagedFiles'
import { useTeamStore } from './store/teamStore'
import TeamView from './TeamView.vue'

it('offers a photo for a closed channel once, whatever arrives in others until it is saved', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  await useAuthStore().finishLogin(sessionOf('me'))
  const channels = ['umbau', 'werkstatt'].map((id) => makeChannel({ id }))
  vi.spyOn(teamApi, 'channels').mockResolvedValue({ channels })
  // Asking for a single channel finds nothing, as it would once the channel is gone.
  vi.spyOn(teamApi, 'channel').mockRejectedValue(new ApiError(404, 'not_found', 'Fehlt'))
  vi.spyOn(teamApi, 'messages').mockResolvedValue({ items: [], lastRev: 0, nextCursor: null })
  const team = useTeamStore()
  // Without realtime and watching, what arrives comes from the calls below, so the order of events
  // is fixed.
  await team.start({ realtime: false, watch: false })
  onTestFinished(() => team.reset())

  const render = () => null
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/team', name: 'team', component: { render } },
      { path: '/team/:channelId', name: 'team-kanal', component: { render } },
    ],
  })
  await router.push('/team/umbau')
  await team.openChannel('umbau')
  // Staged through the composable, as the shallow mount renders no real composer that could take
  // the file.
  useStagedFiles(() => 'umbau').stage([new File(['x'], 'tuer.jpg')])
  const screen = shallowMount(TeamView, { global: { plugins: [router, pinia] } })
  onTestFinished(() => screen.unmount())
  await flushPromises()

  team.handleEvent({ type: 'channel_removed', channelId: 'umbau' })
  await flushPromises()
  await team.openChannel('werkstatt')
  // A message elsewhere changes the store after the offer was made, and must not repeat it.
  team.applyMessage('werkstatt', makeMessage(1))
  await flushPromises()
  const offers = () => useToast().toasts.filter(({ text }) => text.includes('tuer.jpg'))
  expect(offers()).toHaveLength(1)

  const sharing = lateAnswer<void>()
  // The share promise stays open until `give`, which keeps the saving under way while the next
  // message arrives.
  vi.stubGlobal('navigator', { share: () => sharing.promise, canShare: () => true })
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  onTestFinished(() => void vi.unstubAllGlobals())
  const [offer] = offers()
  useToast().dismiss(offer!.id) // as its button does
  // Not awaited, since it can't end before `sharing.give()` below.
  void offer!.action!.onClick()
  team.applyMessage('werkstatt', makeMessage(2))
  await flushPromises()
  sharing.give()
  await flushPromises()
  // Neither the message during the saving nor its end may bring the offer back.
  expect(offers()).toEqual([])
})
