import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { api } from '@/api/api'
import type { AuthSession, TodayOverview } from '@/api/records'
import { useAuthStore } from './auth'
import { useTodayStore } from './today'

const sessionIn = (tenantId: string): AuthSession => ({
  token: `in ${tenantId}`,
  user: { id: 'anna', name: 'Anna', email: '', role: 'owner' },
  tenant: { id: tenantId, name: tenantId, slug: '' },
})

it('keeps nothing of a firm whose answer comes after the user has gone over to another space', async () => {
  localStorage.clear()
  setActivePinia(createPinia())
  const auth = useAuthStore()
  await auth.setSession(sessionIn('firm'))
  vi.spyOn(api.today, 'get').mockImplementation(async () => {
    await auth.setSession(sessionIn('private'))
    return { needsYou: [], stats: { needsYou: 3 } } as unknown as TodayOverview
  })

  const today = useTodayStore()
  await today.refresh()
  expect(today).toMatchObject({ data: null, loading: false, error: null })
  expect(localStorage.getItem('zandro.cache.today')).toBeNull()
})
