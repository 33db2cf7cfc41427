import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { beginNextSession } from '@/api/session'
import { iconPlugin } from '@/design/icons/iconPlugin'
import CardRenderer from '@/pendro/cards/CardRenderer.vue'
import { CARD_ACTIONS, DEFAULT_CARD_ACTIONS, type CardActions } from '@/pendro/cards/context'
import { preloadCard } from '@/pendro/cards/registry'
import { sampleFetch, type CardSample } from '@/pendro/cards/sampleKit'
import { useToast } from '@/stores/toasts'

// The first test of a kind compiles its code, which takes its time on a busy machine.
vi.setConfig({ testTimeout: 60_000 })

/** Draws a sample as a screen would, with its answers in the server's place and spies as the host's operations. */
export async function mountCard({ card, flags, host, answers }: CardSample, own: Partial<CardActions> = {}) {
  const actions = {
    ask: vi.fn(),
    answerChoice: vi.fn(DEFAULT_CARD_ACTIONS.answerChoice),
    confirm: vi.fn(DEFAULT_CARD_ACTIONS.confirm),
    openCanvas: vi.fn(),
    startAction: vi.fn(),
    navigate: vi.fn(),
    celebrate: vi.fn(),
    isBusy: () => host?.isBusy ?? false,
    canWrite: () => host?.canWrite ?? true,
    ...own,
  }

  /** What the server says from now on; a test may change it. */
  const server = { ...answers }
  const requests: { call: string; body?: unknown }[] = []
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation((url, request) => {
    const { pathname, search } = new URL(String(url), 'http://samples')
    const body = typeof request?.body === 'string' ? JSON.parse(request.body) : undefined
    requests.push({ call: `${request?.method ?? 'GET'} ${pathname}${decodeURIComponent(search)}`, body })
    return sampleFetch(server)(url, request)
  })

  const pinia = createPinia()
  setActivePinia(pinia)
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:rest(.*)*', component: { render: () => null } }],
  })
  await preloadCard(card?.kind)
  const wrapper = mount(CardRenderer, {
    props: { card, messageKey: 'message', ...flags },
    attachTo: document.body,
    global: {
      plugins: [pinia, router, iconPlugin],
      directives: { press: {} },
      provide: { [CARD_ACTIONS as symbol]: actions },
    },
  })
  onTestFinished(() => {
    beginNextSession() // what was typed doesn't come back in the next test
    wrapper.unmount()
    fetch.mockRestore()
    for (const { id } of [...useToast().toasts]) useToast().dismiss(id)
  })

  async function settle() {
    await vi.dynamicImportSettled()
    await flushPromises()
  }
  await settle()

  const plain = (text: string) => text.replace(/\s+/g, ' ').trim()
  /** The first button or link with this label, or with this in its text. */
  const button = (name: string) =>
    wrapper
      .findAll<HTMLButtonElement>('button, a')
      .find((one) => one.attributes('aria-label') === name || plain(one.text()).includes(name))

  async function press(name: string) {
    const found = button(name)
    if (!found) throw new Error(`The card has no button "${name}": ${wrapper.text()}`)
    found.element.click()
    await settle()
  }

  return {
    wrapper,
    actions,
    server,
    requests,
    fetch,
    settle,
    button,
    press,
    text: () => plain(wrapper.text()),
    toasts: () => useToast().toasts.map(({ text }) => text),
  }
}
