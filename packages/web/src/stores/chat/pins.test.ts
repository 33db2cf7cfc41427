/*
 * Checks against a fake IndexedDB that a user's pins outlast the sign-out, do not lie readable in
 * localStorage, stay hidden from the next user and return when their owner signs in again.
 */
import 'fake-indexeddb/auto'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { setStoredJson } from '@/platform/storage'
import { useAuthStore } from '@/stores/auth'
import { sessionOf } from '@/testing/sessions'
import { PINS_KEY } from './keptPins'
import { createPins } from './pins'

it('keeps pinned answers for their user over a sign-out, where nobody else can read them', async () => {
  setActivePinia(createPinia())
  const auth = useAuthStore()
  await auth.finishLogin(sessionOf('anna'))
  const pin = { id: '1', conversationId: null, question: '', text: 'Jonas bekommt 3.150 Euro', at: '' }
  await setStoredJson(PINS_KEY, [pin])
  const { pins, loadPins } = createPins(ref(null))
  // Creating the pins starts the first load without a promise to await, so the test polls until
  // the list is filled.
  await vi.waitFor(() => expect(pins.value).toEqual([pin]))

  await auth.logout()
  expect(Object.values(localStorage).join()).not.toContain('Jonas')
  await auth.finishLogin(sessionOf('bert'))
  await loadPins()
  expect(pins.value).toEqual([])
  await auth.finishLogin(sessionOf('anna'))
  await vi.waitFor(() => expect(pins.value).toEqual([pin]))
})
