/*
 * Mounts a chat screen in the document with a router in memory, fresh stores and answers from a
 * table instead of a server. The order matters: `fetch` is replaced first, then the route is
 * resolved and the session set, and only then is the screen mounted. Tests then act through
 * `press`, which waits for the page to settle, and read the results from the page text, the chat
 * store or the toasts.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { defineComponent, type VNodeChild } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { sampleFetch, type CardSample } from '@/pendro/cards/sampleKit'
import { useAuthStore } from '@/stores/auth'
import { useChatStore } from '@/stores/chat'
import { useToast } from '@/stores/toasts'
import { sessionOf } from './sessions'

/**
 * Without an `address` the screen starts at "/", the chat without an id; "/c/7" would start it
 * with the route parameter `id` "7".
 */
interface Scene {
  address?: string
  /** What the server says, by "METHOD /path". */
  answers?: CardSample['answers']
}

/** Runs `setup` as the screen of the chat's two routes, for a signed-in member with fresh stores. */
export async function mountInChat(
  setup: () => () => VNodeChild,
  { address = '/', answers = {} }: Scene = {},
) {
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(sampleFetch(answers))
  const component = defineComponent(setup)
  // Both chat routes share one component, so moving between them reuses the instance and `setup`
  // doesn't run again.
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'chat', component, meta: { chat: true } },
      { path: '/c/:id', name: 'chat-c', component, meta: { chat: true } },
      { path: '/aktionen/neu', name: 'aktion-neu', component: { render: () => null } },
    ],
  })
  await router.push(address)

  const pinia = createPinia()
  // Makes the stores reachable outside components too: the session is set before anything is
  // mounted.
  setActivePinia(pinia)
  await useAuthStore().setSession(sessionOf('jonas'))
  const wrapper = mount(RouterView, {
    attachTo: document.body,
    global: { plugins: [router, pinia, iconPlugin] },
  })
  onTestFinished(() => {
    wrapper.unmount()
    fetch.mockRestore()
    // Loops over a copy, so that dismissing a toast can't disturb the iteration.
    for (const { id } of [...useToast().toasts]) useToast().dismiss(id)
  })

  // Lazily imported modules come first, since their arrival can start further promises and
  // renders, which the flush then waits for.
  async function settle() {
    await vi.dynamicImportSettled()
    await flushPromises()
  }
  await settle()

  /** Sheets lie outside the screen, so this looks at the whole page. */
  const control = (name: string) =>
    [...document.querySelectorAll<HTMLButtonElement>('button, a, label')].find(
      (one) =>
        one.getAttribute('aria-label') === name || one.textContent.replace(/\s+/g, ' ').trim() === name,
    )

  // Throws when nothing matches, with the page text in the message. The name must equal the whole
  // label or text; a part of it isn't enough.
  async function press(name: string) {
    const found = control(name)
    if (!found) throw new Error(`Nothing to press is called "${name}": ${document.body.textContent}`)
    found.click()
    await settle()
  }

  return {
    chat: useChatStore(),
    router,
    fetch,
    settle,
    control,
    press,
    text: () => document.body.textContent.replace(/\s+/g, ' '),
    toasts: () => useToast().toasts.map(({ text }) => text),
  }
}
