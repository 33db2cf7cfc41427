/*
 * Opens the capture view with a case id in its address and checks that a member is told which
 * project the papers go to, while a guest is not.
 */
import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useAuthStore } from '@/stores/auth'
import { useCasesStore } from '@/stores/cases'
import { sessionOf } from '@/testing/sessions'
import ErfassenView from './ErfassenView.vue'

it.each([
  ['member', true],
  ['guest', false],
] as const)('names the project beside the camera of a phone (%s: %s)', async (role, isNamed) => {
  // No media query matches under this stub, which has to be in place before the view is mounted.
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener: () => {} }))
  onTestFinished(() => void vi.unstubAllGlobals())
  const pinia = createPinia()
  setActivePinia(pinia)
  const session = sessionOf('me')
  await useAuthStore().finishLogin({ ...session, user: { ...session.user, role } })
  const cases = useCasesStore()
  // The list is filled by hand on the next line, so fetching is replaced by an answer that changes
  // nothing.
  vi.spyOn(cases, 'fetchList').mockResolvedValue(undefined as never)
  cases.list = [{ id: 'hofer', name: 'Küche Hofer', status: 'active' }] as never
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
  // The address must be reached before mounting, so that the view finds caseId from its first
  // render.
  await router.push('/?caseId=hofer')
  const screen = shallowMount(ErfassenView, {
    global: { plugins: [router, pinia], renderStubDefaultSlot: true },
  })
  onTestFinished(() => screen.unmount())
  await flushPromises()
  expect(screen.text().includes('kommt zu „Küche Hofer“')).toBe(isNamed)
})
