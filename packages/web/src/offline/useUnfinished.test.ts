/*
 * Checks what becomes of unsaved form text when a page closes, when a form is given up and when a
 * draft is left. A closed page is played by starting a new session for the same user while the old
 * forms' scopes are left running, so what comes back has to come from the faked IndexedDB.
 * Stopping a scope stands for closing the form itself. Restoring is asynchronous, so the tests
 * wait for a text to appear before they compare.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { computed, effectScope, nextTick, ref, shallowRef } from 'vue'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { useUnfinished } from './useUnfinished'

/** What a page held in memory ends with the session, as it does with the page. */
function openPage() {
  beginNextSession()
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
}
afterEach(() => setSessionOwner(null))

/**
 * Closing gives the text up, since the form doesn't keep drafts. A test that means a closed page
 * calls `openPage` instead.
 */
function openForm(place: string) {
  const text = shallowRef('')
  const scope = effectScope()
  scope.run(() =>
    useUnfinished({
      place: () => place,
      entered: () => text.value || null,
      restore: (left) => (text.value = left),
    }),
  )
  return { text, close: () => scope.stop() }
}

it('brings back what stood in a form when the page was closed, and nothing that was given up', async () => {
  openPage()
  const write = vi.spyOn(IDBObjectStore.prototype, 'put')
  openForm('defect two').text.value = 'Fliese lose'
  const { text } = openForm('defect one')
  for (const letter of 'Riss im Putz') {
    text.value += letter
    // Lets the watcher run for each letter. Each run puts the delayed write off again, so only the
    // pause after the last letter lets it happen.
    await nextTick()
  }
  // Longer than the 400 ms by which writing is delayed.
  await new Promise((done) => setTimeout(done, 600))
  expect(write).toHaveBeenCalledTimes(4) // for each its beginning and where its writer paused, not each letter

  openPage()
  const [one, two] = [openForm('defect one'), openForm('defect two')]
  await vi.waitUntil(() => one.text.value && two.text.value)
  expect([one.text.value, two.text.value]).toEqual(['Riss im Putz', 'Fliese lose'])

  one.close()
  openPage()
  const [oneAgain, twoAgain] = [openForm('defect one'), openForm('defect two')]
  // The second text serves as the sign that the kept ones have been read; without that wait, the
  // first would be empty simply because it is early.
  await vi.waitUntil(() => twoAgain.text.value)
  expect(oneAgain.text.value).toBe('')
})

it('has what a closed page left ready for the next time when somebody writes before it is back', async () => {
  openPage()
  openForm('defect').text.value = 'Riss im Putz'
  await nextTick()
  openPage()
  const quick = openForm('defect')
  // Written before the restore has finished. A form that already holds something isn't
  // overwritten, and closing it gives up only the new text.
  quick.text.value = 'Fliese lose'
  await new Promise((done) => setTimeout(done, 100))
  expect(quick.text.value).toBe('Fliese lose')
  quick.close()
  const later = openForm('defect')
  await vi.waitUntil(() => later.text.value)
  expect(later.text.value).toBe('Riss im Putz')
})

it('has a draft again that was left, also for a form whose field is empty as it opens', async () => {
  openPage()
  function openSentence() {
    const text = ref('')
    const scope = effectScope()
    scope.run(() =>
      useUnfinished({
        place: () => 'workflow',
        keepsDraft: true,
        // Gives an empty text rather than null; both count as nothing entered, so opening the form
        // doesn't wipe the draft.
        entered: () => text.value,
        restore: (left) => (text.value = left),
      }),
    )
    return { text, close: () => scope.stop() }
  }
  const form = openSentence()
  form.text.value = 'Rechnungen freigeben'
  await nextTick()
  form.close()
  // A form that keeps drafts writes once more in a microtask after its scope has stopped; this
  // lets that pass before the form opens again.
  await nextTick()
  const again = openSentence()
  await vi.waitUntil(() => again.text.value)
  expect(again.text.value).toBe('Rechnungen freigeben')
})

it('keeps every field of a form that is one object, also those filled in long after the first', async () => {
  function openEvent() {
    const form = ref({ title: '', place: '' })
    const isBegun = computed(() => !!form.value.title)
    effectScope().run(() =>
      useUnfinished({
        place: () => 'event',
        entered: () => (isBegun.value ? form.value : null),
        restore: (left) => (form.value = left),
      }),
    )
    return form
  }
  openPage()
  const form = openEvent()
  form.value.title = 'Montage'
  await new Promise((done) => setTimeout(done, 600))
  // The form was begun already and `entered` gives an object before and after, so nothing is
  // written at once. Only the deep watch notices the field, and only the delayed write stores it.
  form.value.place = 'Werkstatt'
  await new Promise((done) => setTimeout(done, 600))

  openPage()
  const again = openEvent()
  await vi.waitUntil(() => again.value.title)
  expect(again.value).toEqual({ title: 'Montage', place: 'Werkstatt' })
})
