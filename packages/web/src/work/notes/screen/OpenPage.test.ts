import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { ApiError } from '@/api/errors'
import { notesApi } from '@/api/tables/notesApi'
import { lateAnswer } from '@/testing/lateAnswer'
import { droppedNoteOps } from '../sync/noteSync'
import OpenPage from './OpenPage.vue'

vi.mock('../editor/NoteEditor.vue', () => ({ default: { render: () => null } }))

it.each([
  ['makes way for its text once a colleague has closed it', 'closed', ['closed']],
  ['leaves the page alone that was opened after it', 'next', []],
])('%s', async (_, shownId, loaded) => {
  const notes = reactive({ note: { id: 'closed' }, loadNotebooks: vi.fn(), loadNote: vi.fn() })
  const answer = lateAnswer<never>()
  vi.spyOn(notesApi, 'get').mockReturnValue(answer.promise)
  const page = shallowMount(OpenPage, {
    props: { notes: notes as never, noteId: 'closed', userId: 'mia' },
    global: { plugins: [createPinia()], directives: { press: {} } },
  })
  droppedNoteOps.value = ['Das wurde nicht gefunden.']
  await flushPromises()
  notes.note = { id: shownId }
  if (shownId !== 'closed') page.unmount()
  answer.refuse(new ApiError(404, 'not_found', ''))
  await flushPromises()
  expect(notes.loadNote.mock.calls.flat()).toEqual(loaded)
})
