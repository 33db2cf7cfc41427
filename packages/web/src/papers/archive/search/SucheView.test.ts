/*
 * Mounts the search view in a small router and uses it as a user would, by typing, pressing keys
 * and clicking. Both searches are spies and time is faked, so each test decides how long the view
 * waits and what it gets. Results are read from the text, the field and the address.
 */
import type { DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { notesApi } from '@/api/tables/notesApi'
import { documentSummary } from '@/testing/documents'
import SucheView from './SucheView.vue'

/**
 * With 0 it only lets settled promises and due timers run; a test that needs a typing pause passes
 * its length.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
/**
 * The snippet mixes the highlighting tag with markup from a document, which has to appear as plain
 * text.
 */
const found: DocumentSearchResponse = {
  items: [{ document: documentSummary('eiche'), page: 3, snippet: '<mark>Eiche</mark> <img src=x>' }],
  nextCursor: null,
  total: 1,
  tookMs: 4,
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {} })) // a phone
  vi.spyOn(api.search, 'query').mockResolvedValue(found)
  vi.spyOn(notesApi, 'search').mockResolvedValue({ items: [] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

async function openSearch(q: string) {
  const elsewhere = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/suche', name: 'suche', component: SucheView },
      { path: '/dokument/:id', name: 'dokument', component: elsewhere },
      { path: '/:rest(.*)', component: elsewhere },
    ],
  })
  // Pushed before mounting, so the view finds its query in the address from the start.
  await router.push({ name: 'suche', query: { q } })
  const screen = mount(RouterView, {
    global: { plugins: [router, createPinia()], stubs: { DocThumb: true } },
  })
  onTestFinished(() => screen.unmount())
  await pass()
  return { screen, field: screen.get('input'), address: () => router.currentRoute.value.fullPath }
}

it('on a phone, Enter searches at once and opens only a hit that was chosen, at its page', async () => {
  const { screen, field, address } = await openSearch('')
  await field.setValue('Eiche')
  await field.trigger('keydown', { key: 'Enter' })
  // No time passes here, so the hit below shows that Enter did not wait for the typing pause.
  await pass()
  expect(screen.text()).toContain('S. 3 · Eiche <img src=x>')

  // No hit has been chosen yet, so a second Enter must leave the address as it is.
  await field.trigger('keydown', { key: 'Enter' })
  await pass()
  expect(address()).toBe('/suche?q=Eiche')

  await field.trigger('keydown', { key: 'ArrowDown' })
  await field.trigger('keydown', { key: 'Enter' })
  await pass()
  expect(address()).toBe('/dokument/eiche?page=3')
})

it('lets the user read a year as the fiscal one', async () => {
  const labels = { calendar: { label: 'Kalenderjahr 2025' }, fiscal: { label: 'Geschäftsjahr 2025/26' } }
  const yearChoice = { year: 2025, active: 'calendar' as const, ...labels }
  vi.mocked(api.search.query).mockResolvedValue({ ...found, parsed: { yearChoice } })
  const { screen, field } = await openSearch('Belege 2025')

  // The calendar reading is active, so the button that is not pressed is the fiscal one.
  await screen.get('[aria-label="Jahr lesen als"] [aria-pressed=false]').trigger('click')
  // The word goes in front of the typed year; the label's "2025/26" is not copied into the field.
  expect(field.element.value).toBe('Belege Geschäftsjahr 2025')
})

it('shows five notes until all are asked for, and none after their search has failed', async () => {
  // Six notes, one more than are shown at first.
  const items = [...'abcdef'].map((id) => ({ id, title: id, notebookName: 'Werkstatt' }))
  // Only the first call succeeds. That 'Ei' gets its answer shows that the single letter 'E' asked
  // for no notes.
  vi.mocked(notesApi.search)
    .mockResolvedValueOnce({ items })
    .mockRejectedValue(new ApiError(500, 'broken', ''))
  const { screen, field } = await openSearch('E')
  const notes = () => screen.findAll('[aria-label="Treffer in Notizen"] a')

  for (const [text, shown] of [
    ['E', 0],
    ['Ei', 5],
    ['Eiche', 0],
  ] as const) {
    await field.setValue(text)
    await pass(250)
    expect(notes()).toHaveLength(shown)
    if (shown === 0) continue
    // The sixth note came with the same answer, so it is there right after the click.
    await screen.get('[aria-label="Treffer in Notizen"] button').trigger('click')
    expect(notes()).toHaveLength(6)
  }
})
