/*
 * Mounts the page screen shallowly on a hand-made notes state, with the API mocked. The first
 * cases hold back the server's refusal until it is settled which page is shown, then look at
 * whether that page is loaded again. The last test checks which names appear as reading guests.
 */
import type { SessionUser } from '@vandrel/shared/wire/session'
import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { ApiError } from '@/api/errors'
import { membersApi } from '@/api/tables/membersApi'
import { notesApi } from '@/api/tables/notesApi'
import { useAuthStore } from '@/stores/auth'
import { lateAnswer } from '@/testing/lateAnswer'
import { droppedNoteOps } from '../sync/noteSync'
import OpenPage from './OpenPage.vue'

// An empty component, so that no real editor is loaded or mounted here.
vi.mock('../editor/NoteEditor.vue', () => ({ default: { render: () => null } }))

it.each([
  ['makes way for its text once a colleague has closed it', 'closed', ['closed']],
  ['leaves the page alone that was opened after it', 'next', []],
])('%s', async (_, shownId, loaded) => {
  // Reactive, so that the mounted page notices when `note` is replaced.
  const notes = reactive({ note: { id: 'closed' }, loadNotebooks: vi.fn(), loadNote: vi.fn() })
  const answer = lateAnswer<never>()
  vi.spyOn(notesApi, 'get').mockReturnValue(answer.promise)
  const page = shallowMount(OpenPage, {
    props: { notes: notes as never, noteId: 'closed', userId: 'mia' },
    global: { plugins: [createPinia()], directives: { press: {} } },
  })
  // Set only after mounting: the page has to react to the change, not to a value it started with.
  droppedNoteOps.value = ['Das wurde nicht gefunden.']
  await flushPromises()
  // In the second case another page has taken over before the refusal arrives.
  notes.note = { id: shownId }
  if (shownId !== 'closed') page.unmount()
  answer.refuse(new ApiError(404, 'not_found', ''))
  await flushPromises()
  expect(notes.loadNote.mock.calls.flat()).toEqual(loaded)
})

it('names a guest whom its notebook was shared with to the others who write there', async () => {
  const people = [
    { userId: 'ott', name: 'Sabine Ott', role: 'guest' },
    { userId: 'seidel', name: 'Ralf Seidel', role: 'guest' },
    { userId: 'mia', name: 'Mia Kern', role: 'member' },
  ]
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items: people } as never)
  // `seidel` is a guest without a share and `mia` has a share but is no guest, so only one name is
  // left.
  const shares = ['ott', 'mia'].map((id) => ({ kind: 'user', id, canWrite: true }))
  const notes = { note: { id: 'page', canWrite: true }, notebook: { visibility: 'shared', shares } }
  const pinia = createPinia()
  useAuthStore(pinia).user = { role: 'member' } as SessionUser
  const page = shallowMount(OpenPage, {
    props: { notes: notes as never, noteId: 'page', userId: 'mia' },
    global: { plugins: [pinia], directives: { press: {} } },
  })
  await flushPromises()
  expect(page.html()).toContain('Gäste lesen mit: Sabine Ott.')
})
