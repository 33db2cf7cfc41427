/*
 * Checks that deleting a notebook while its pages still load brings up the question after a wait,
 * and that none comes once the screen has been left.
 */
import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { confirmState } from '@/stores/confirm'
import NotesOverview from './NotesOverview.vue'

it('asks on a slow line, too, whether a notebook is to go, but never over another screen', async () => {
  setActivePinia(createPinia())
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const notebook = {
    id: 'halle',
    name: 'Halle 3',
    isOwner: true,
    visibility: 'private',
    shares: [],
    sections: [],
  }
  const notes = {
    notebook,
    notebooks: [notebook, { ...notebook, id: 'privat' }],
    pages: [{ openTodos: 5 }], // of the notebook that was open before
    arePagesLoading: true,
    trash: false,
    arePagesUnknown: false,
    visiblePages: [],
    // Never settles, so the question can't come from a finished load; the faked clock has to bring
    // it.
    loadPages: () => new Promise(() => {}),
  }
  async function press() {
    const screen = shallowMount(NotesOverview, {
      props: { notes: notes as never, userId: 'u', search: '' },
    })
    await screen.get('[label="Notizbuch löschen"]').trigger('click')
    await flushPromises()
    return screen
  }

  // Left right after the click: five seconds later no question may stand.
  const left = await press()
  left.unmount()
  await vi.advanceTimersByTimeAsync(5000)
  expect(confirmState.current).toBeNull()

  await press()
  await vi.advanceTimersByTimeAsync(5000)
  // The pattern ends at the question mark, so no count of the former notebook's 5 to-dos may
  // follow it.
  expect(confirmState.current?.request.text).toMatch(/„Halle 3“ mit allen Seiten in den Papierkorb legen\?$/)
})
