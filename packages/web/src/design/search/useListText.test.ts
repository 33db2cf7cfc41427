/*
 * Checks that a list's text is kept in the browser's history entry under a key with the user's id,
 * so that going back restores it but another user begins empty.
 */
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { setSessionOwner } from '@/api/session'
import { useListText } from './useListText'

it('finds a list as it was left on the way back, and begins anew elsewhere', async () => {
  const text = useListText()
  text.value = 'Säge'
  // The watcher writes to history.state only when Vue flushes; without this wait pushState would
  // leave an entry that lacks the text.
  await nextTick()
  history.pushState({}, '', '/inventar/1')
  expect(useListText().value).toBe('')
  const isBack = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
  history.back()
  await isBack
  expect(useListText().value).toBe('Säge')

  setSessionOwner({ userId: 'jonas', tenantId: 'kessler' }) // on a shared PC, right after her
  expect(useListText().value).toBe('')
})
