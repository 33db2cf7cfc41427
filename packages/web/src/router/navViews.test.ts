/*
 * Runs the real view table through visibleViews with invented packs and roles, and checks which
 * labels come out. A route predicate that accepts every path keeps routing out of most cases, so
 * packs, administrator and guest decide there. The last cases check the path matchers and the two
 * small lookups.
 */
import { expect, it } from 'vitest'
import { caseKindLabel, isChatPath, NAV_VIEWS, visibleViews } from './navViews'

const labels = (packs: string[], isAdmin = false) =>
  visibleViews(() => true, NAV_VIEWS, packs, isAdmin).map((view) => view.label)

it('turns a firm into a household in the private space alone', () => {
  expect(labels(['privat'])).toEqual(expect.arrayContaining(['Lebensbereiche', 'Kontakte']))
  expect(labels(['privat'])).not.toContain('Team')
  // A second pack ends the private space, so the names for a firm and the team come back.
  expect(labels(['privat', 'bau'])).toEqual(expect.arrayContaining(['Projekte', 'Stammdaten', 'Team']))
})

it('shows views of applied packs, and the administration to administrators', () => {
  expect(labels([])).not.toContain('Akten')
  expect(labels(['pflege'])).toContain('Akten')
  expect(labels([])).not.toContain('Verwaltung')
  expect(labels([], true)).toContain('Verwaltung')
  const forGuests = visibleViews(() => true, NAV_VIEWS, ['pflege'], false, true).map((view) => view.label)
  expect(forGuests).toContain('Ablage')
  const forStaff = ['Akten', 'Bank & Zahlungen', 'Erfassen', 'Inventar', 'Postfach', 'Stammdaten']
  // The applied pack would bring Akten, so only the guest rule can hide it here.
  expect(forGuests.filter((label) => forStaff.includes(label))).toEqual([])
  expect(visibleViews((path) => path === '/heute').map((view) => view.key)).toEqual(['heute'])
})

it.each([
  ['/dokument/1', 'ablage'],
  ['/dokumente/1', 'dokumente'],
  ['/dokumentation', undefined],
  ['/aufgaben', 'notizen'],
])('marks the view of %s', (path, key) => {
  expect(NAV_VIEWS.find((view) => view.match(path))?.key).toBe(key)
})

it('knows the chat by its paths and a kind by its own name only', () => {
  expect(['/', '/c', '/c/1', '/chat'].map(isChatPath)).toEqual([true, true, true, false])
  expect(['tax_year', 'toString'].map(caseKindLabel)).toEqual(['Steuerjahr', 'Ordner'])
})
