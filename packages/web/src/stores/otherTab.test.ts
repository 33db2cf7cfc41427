/*
 * Checks, for five kinds of state kept in local storage, that a change in this tab builds on what
 * another tab has stored since, and does not write back its own older copy. Each row gives a
 * title, the storage key, a function that opens the state and returns the change, the other tab's
 * value and the expected result. The one test body opens first, then stores the other value, then
 * makes the change; in another order this tab would hold no outdated copy.
 */
import 'fake-indexeddb/auto'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { ref } from 'vue'
import { forgetOffline, rememberOffline } from '@/offline/searchIndex'
import { readLocalJson, writeLocalJson } from '@/platform/localText'
import { sessionOf } from '@/testing/sessions'
import { useProfileStore } from './account/profile'
import { useAuthStore } from './auth'
import { createPins } from './chat/pins'
import { createPreferences } from './chat/preferences'
import { loadVoicePrefs, setVoicePrefs } from './speech/voicePrefs'

const paper = (id: string) => ({ kind: 'document', id, title: id, text: '' })
const answer = (id: string) => ({ id, key: id, text: '', question: '' }) as never

it.each<[string, string, () => () => unknown, unknown, unknown]>([
  [
    'a position that may not be noted',
    'zandro.profile',
    () => {
      const profile = useProfileStore()
      return () => profile.set('view', 'list')
    },
    { v: 2, userId: 'anna', geo: false },
    { geo: false, view: 'list' },
  ],
  [
    'how fast is read aloud',
    'zandro.voice',
    () => {
      void loadVoicePrefs()
      return () => setVoicePrefs({ handsFree: true })
    },
    { rate: 1.5 },
    { rate: 1.5, handsFree: true },
  ],
  [
    'that questions stay on this device',
    'zandro.chat.prefs',
    () => {
      const { setHandsFree } = createPreferences(() => {})
      return () => setHandsFree(true)
    },
    { model: 'local', handsFree: false },
    { model: 'local', handsFree: true },
  ],
  [
    'a pinned answer',
    'zandro.pins',
    () => {
      const { togglePin } = createPins(ref(null))
      return () => togglePin(answer('here'))
    },
    [{ id: 'there' }],
    [{ id: 'here' }, { id: 'there' }],
  ],
  [
    'a paper that was hidden',
    'zandro.offline-index.v1',
    () => {
      rememberOffline([paper('hidden')])
      // Neither side holds 'other', so the change itself has nothing to remove; `toMatchObject`
      // compares array lengths, so a 'hidden' that was written back would fail.
      return () => forgetOffline('document', 'other')
    },
    [paper('shown')],
    [{ id: 'shown' }],
  ],
])('a change here leaves alone what another tab has stored: %s', async (_what, key, open, there, both) => {
  setActivePinia(createPinia())
  await useAuthStore().finishLogin(sessionOf('anna'))
  const change = open()
  await flushPromises()

  writeLocalJson(key, there)
  // Browsers fire this event only in the other tabs, not in the one that wrote, so it is sent by
  // hand.
  dispatchEvent(new StorageEvent('storage', { key }))
  await flushPromises()
  await change()
  await flushPromises()
  expect(readLocalJson(key)).toMatchObject(both as object)
})
