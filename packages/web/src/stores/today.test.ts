import type { AuthSession } from '@vandrel/shared/wire/session'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { api } from '@/api/tables/api'
import { useAuthStore } from './auth'
import { useTodayStore } from './today'

afterEach(() => vi.restoreAllMocks())

const sessionOf = (id: string) =>
  ({ token: `token of ${id}`, user: { id, name: id }, tenant: { id: 't1' } }) as AuthSession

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
