/*
 * Checks the route table and its redirect helpers as plain functions and through routers with
 * memory history, so no browser address is involved. Helpers get tables of input and expected
 * path; matching is tested with `resolve`, which loads no screen, and redirects with a real `push`
 * on a router whose screens are emptied.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { isRoutable } from './isRoutable'
import { mergeRoutes, newActionRoute, routes, safeRedirect, startPathRedirect } from './routes'

// The guards in the route table call `useAuthStore` outside a component, which needs an active
// Pinia.
setActivePinia(createPinia())
const router = createRouter({ history: createMemoryHistory(), routes })

it.each([
  ['/heute', '/heute'],
  [['/heute', '/ablage'], '/heute'],
  ['//boese.example', '/'],
  ['/\\boese.example', '/'],
  ['/login?redirect=/login', '/'],
  ['https://boese.example', '/'],
  [undefined, '/'],
])('leads a sign-in that asks for %o to %s', (value, path) => {
  expect(safeRedirect(value)).toBe(path)
})

it.each([
  ['the first look', '/', {}, true, '/heute', '/heute'],
  ['a later look', '/', {}, false, '/heute', null],
  ['a question in the address', '/', { kamera: '1' }, true, '/heute', null],
  ['another screen', '/ablage', {}, true, '/heute', null],
  ['the chat as start area', '/', {}, true, '/', null],
])('treats %s', (_case, path, query, isFirst, startPath, expected) => {
  expect(startPathRedirect({ path, query }, isFirst, startPath)).toBe(expected)
})

it.each([
  ['/einstellungen/firma', 'firma'],
  ['/einstellungen/konto', 'einstellungen-seite'],
  ['/aktionen/neu', 'aktion-neu'],
  ['/aktionen/7', 'aktion'],
  ['/inventar/etiketten', 'inventar-etiketten'],
])('opens %s as %s', (path, name) => {
  // A fixed segment outranks a parameter whatever the order of the list, so `/aktionen/neu` is not
  // taken for an action with the id `neu`.
  expect(router.resolve(path).name).toBe(name)
})

it.each([
  ['/fragen/abc?x=1', '/c/abc?x=1'],
  ['/fragen', '/'],
  ['/ablaeufe?filter=alle&id=3', '/automationen?filter=ablaeufe&id=3'],
  ['/einstellungen/beliebig', '/einstellungen'],
  ['/gibt-es-nicht', '/'],
])('leads %s to %s', async (from, to) => {
  // `push` would load the real screen, so each component gives way to an empty one. Redirect
  // records have no component and stay as they are, for they are what is tested.
  const quiet = createRouter({
    history: createMemoryHistory(),
    routes: routes.map((route) =>
      route.component ? { ...route, component: { template: '' } } : route,
    ) as typeof routes,
  })
  await quiet.push(from)
  expect(quiet.currentRoute.value.fullPath).toBe(to)
})

it('knows a real screen from the way back home', () => {
  expect(['/heute', '/gibt-es-nicht'].map((path) => isRoutable(router, path))).toEqual([true, false])
})

it('lets an area take the place of a base route, and no name or path stand twice', () => {
  const at = (path: string, name: string) => ({ path, name, component: {} })
  // Of the base, `a` falls by name and `/b` by path. Of the area, `/z` falls because `y` is taken,
  // and the second `/x` because its path is.
  const merged = mergeRoutes(
    [at('/a', 'a'), at('/b', 'b'), at('/c', 'c')],
    [at('/x', 'a'), at('/b', 'y'), at('/z', 'y'), at('/x', 'z')],
  )
  expect(merged.map(({ path, name }) => `${path} ${String(name)}`)).toEqual(['/c c', '/x a', '/b y'])
})

it('hands a long question over whole, for its end may say what counts', () => {
  // The limit of 70 applies to the title alone, and a title of blanks leaves no `title` key
  // behind.
  const prompt = 'x'.repeat(1900)
  expect(newActionRoute(prompt, '   ')).toEqual({ name: 'aktion-neu', query: { prompt } })
})
