/*
 * Runs a composable inside a real route, so that it can use the router, the stores and lifecycle
 * hooks, and returns what it gave. The component draws nothing.
 */
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished } from 'vitest'
import { defineComponent } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'

/** Runs `setup` as the screen of the named route, with fresh stores, until the test ends. */
export async function mountAt<State>(name: string, query: string, setup: () => State) {
  // Filled while `mount` runs the component, so it is set by the time it is returned.
  let state!: State
  const component = defineComponent(() => {
    state = setup()
    return () => null
  })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: `/${name}`, name, component },
      { path: '/elsewhere', component: { render: () => null } },
    ],
  })
  // Awaited before mounting, because `RouterView` renders the component only once the route is
  // resolved.
  await router.push(`/${name}?${query}`)

  const pinia = createPinia()
  setActivePinia(pinia)
  const screen = mount(RouterView, { global: { plugins: [router, pinia] } })
  onTestFinished(() => screen.unmount())

  // Going to the other route unmounts the component while the router and the stores live on.
  const leave = () => router.replace('/elsewhere')
  return { state, router, query: () => router.currentRoute.value.query, leave }
}
