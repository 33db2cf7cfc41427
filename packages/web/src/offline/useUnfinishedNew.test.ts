/*
 * Plays a save whose answer is lost, then a new page on which the kept form comes back and is
 * emptied again once the list proves that the item was made.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { useUnfinishedNew } from './useUnfinishedNew'

afterEach(() => setSessionOwner(null))

function openPage() {
  beginNextSession() // what a page held in memory ends with the session, too
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  const form = shallowRef({ name: '' })
  const list = shallowRef<{ id: string; name: string }[]>([])
  const send = effectScope().run(() =>
    useUnfinishedNew({
      place: () => 'new tool',
      form,
      isBegun: () => !!form.value.name,
      list: () => list.value,
      shown: ({ name }) => ({ name }),
    }),
  )!
  return { form, list, send }
}

it('takes back what was saved unheard once the list shows it, however late that comes', async () => {
  // The form and the list as it was, here empty, are written down before sending, so the rejection
  // leaves them for the next page.
  const closed = openPage()
  closed.form.value = { name: 'Säge' }
  await expect(closed.send(() => Promise.reject(new Error('Keine Verbindung')))).rejects.toThrow()

  const { form, list } = openPage()
  await vi.waitUntil(() => form.value.name === 'Säge')
  // 't1' has the form's name and wasn't in the list before the save, so it counts as the item
  // made, and the form returns to its blank state.
  list.value = [{ id: 't1', name: 'Säge' }]
  await vi.waitUntil(() => form.value.name === '')
})
