import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { signalUnauthorized } from '@/api/client'
import { addBeforeLogout, useAuthStore } from '@/stores/auth'
import { sessionOf } from '@/testing/sessions'
import { installSessionHandlers } from './sessionHandlers'

const component = { render: () => null }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/login', name: 'login', component },
    { path: '/ablage', component },
  ],
})

beforeEach(async () => {
  setActivePinia(createPinia())
  installSessionHandlers(router)
  await useAuthStore().setSession(sessionOf('anna'))
  await router.push('/ablage')
})

it('leads to the sign-in, and back afterwards, when the server refuses the session', async () => {
  signalUnauthorized()
  await flushPromises()
  expect(router.currentRoute.value.fullPath).toBe('/login?redirect=/ablage')
})

it('leaves alone who has signed in while the former user was being signed out', async () => {
  onTestFinished(addBeforeLogout(() => useAuthStore().setSession(sessionOf('ben'))))
  signalUnauthorized()
  await flushPromises()
  expect([useAuthStore().user?.id, router.currentRoute.value.path]).toEqual(['ben', '/ablage'])
})
