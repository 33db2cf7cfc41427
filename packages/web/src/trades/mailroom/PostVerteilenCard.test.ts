/*
 * Mounts the card with three letters, files the first one and checks that the list is marked as
 * moving straight afterwards. The API call is mocked to succeed, so the test turns only on how the
 * card passes from one letter to the next.
 */
import type { MailSuggestion } from '@vandrel/shared/wire/mailroom'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { mailRoomApi } from '@/api/tables/mailRoomApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import PostVerteilenCard from './PostVerteilenCard.vue'

it('takes no press while the next letter comes under the finger: it can’t be fetched back', async () => {
  vi.spyOn(mailRoomApi, 'verteilen').mockResolvedValue({})
  const letters = ['permit', 'passport', 'noise'].map((documentId) => ({
    ...{ documentId, title: documentId, createdAt: '2026-03-12T09:00:00Z', groupId: 'town' },
    ...{ groupName: 'Bürgerbüro', grund: 'Art des Dokuments', quote: null, alternativen: [] },
  })) satisfies MailSuggestion[]
  const routes = [{ path: '/dokument/:id', name: 'dokument', component: {} }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  // The card emits what is left and the handler hands it back as a prop; without that the count
  // below would stay at three. The handler may name `card` because it runs only after `mount` has
  // returned.
  const card = mount(PostVerteilenCard, {
    props: {
      ...{ vorschlaege: letters, regeln: [], groups: [], isAdmin: false, canWrite: true },
      'onUpdate:vorschlaege': (left) => card.setProps({ vorschlaege: left }),
    },
    global: { plugins: [createPinia(), iconPlugin, router] },
  })
  onTestFinished(() => card.unmount())
  const list = () => card.get('.e-lines').classes()
  expect(list()).not.toContain('e-moving')

  await card.get('li button').trigger('click')
  await flushPromises()
  expect(card.props('vorschlaege')).toHaveLength(2)
  expect(list()).toContain('e-moving')
})
