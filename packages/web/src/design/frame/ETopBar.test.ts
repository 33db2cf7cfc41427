/*
 * Clicks the back button of the top bar with a small router of its own that notes where it is
 * sent: back in the history if there is an entry before, else to the page in `back`, else to the
 * start.
 */
import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { routerKey } from 'vue-router'
import ETopBar from './ETopBar.vue'

it.each([
  ['back where the user came from', '/heute', '/inventar', { back: 1 }],
  ['to the given page when it was opened by a link', null, '/inventar', { push: '/inventar' }],
  ['to the start without one', null, true, { push: '/' }],
])('leads %s', async (_case, before, back, expected) => {
  const went: Record<string, unknown> = {}
  const router = {
    options: { history: { state: { back: before } } },
    back: () => (went.back = 1),
    push: (path: string) => (went.push = path),
  }
  // Checks at the moment of the event that the router has not been called yet.
  const onBack = vi.fn(() => expect(went).toEqual({}))
  const bar = mount(ETopBar, {
    props: { title: 'Inventar', back, onBack },
    global: { plugins: [createPinia()], provide: { [routerKey as symbol]: router } },
  })
  await bar.get('[aria-label=Zurück]').trigger('click')
  expect(onBack).toHaveBeenCalledOnce()
  expect(went).toEqual(expected)
})
