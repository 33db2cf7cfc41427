/*
 * Checks that the day store never shows an answer that no longer fits: one loaded for the user
 * before, one asked for in another workspace, or one overtaken by a newer request. The answers are
 * held back by hand, so the order of arrival is fixed and not left to chance.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { api } from '@/api/tables/api'
import { holdNextAnswer, sessionOf } from '@/testing/sessions'
import { useAuthStore } from './auth'
import { useTodayStore } from './today'

afterEach(() => vi.restoreAllMocks())

it('shows nobody the day of the user before them, also without a logout between', async () => {
  setActivePinia(createPinia())
  vi.spyOn(api.today, 'get').mockResolvedValue({ needsYou: [{}], stats: { needsYou: 1 } } as never)
  const auth = useAuthStore()
  const today = useTodayStore()

  await auth.finishLogin(sessionOf('anna'))
  await today.load()
  expect(today.tasks).toHaveLength(1)

  await auth.finishLogin(sessionOf('ben'))
  await nextTick()
  expect(today.tasks).toEqual([])
})

it('neither shows nor keeps the private day that arrives in the firm', async () => {
  setActivePinia(createPinia())
  const auth = useAuthStore()
  const today = useTodayStore()
  await auth.finishLogin(sessionOf('anna', 'private'))
  const late = holdNextAnswer()
  const loading = today.load()
  await late.asked

  await auth.finishLogin(sessionOf('anna', 'firm'))
  // Arrives after the login has reset the store, so it must reach neither the screen nor the
  // cache, and must not leave `loading` on.
  late.answer({ needsYou: [{}], stats: { needsYou: 1 } })
  await loading
  expect(today).toMatchObject({ data: null, error: null, loading: false })
  expect(localStorage.getItem('zandro.cache.today')).toBeNull()
})

it('keeps the newer day when an older answer comes last', async () => {
  setActivePinia(createPinia())
  const today = useTodayStore()
  const older = holdNextAnswer()
  const first = today.refresh()
  await older.asked
  vi.spyOn(api.today, 'get').mockResolvedValue({ needsYou: [], stats: { needsYou: 0 } } as never)
  await today.refresh()
  // The older answer holds one task, the newer none, so a list of length 1 would betray that the
  // late one had won.
  older.answer({ needsYou: [{}], stats: { needsYou: 1 } })
  await first
  expect(today.tasks).toEqual([])
})
