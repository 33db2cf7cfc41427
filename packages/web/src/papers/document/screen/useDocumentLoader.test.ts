/*
 * Runs the loader inside a real router, store and mounted component, with only the network calls
 * replaced. `openScreen` visits an address and hands back the loader's state along with `get`, the
 * spy on the detail request, which tests then turn to failures or delays. The cases cover what
 * stays on screen after a failed refresh, what leaves the device, and how the state of one
 * document is kept from the next.
 */
import type { DocumentProtection } from '@vandrel/shared/wire/documentRecord'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { DocumentStamp } from '@vandrel/shared/wire/documentTools'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { noteNews } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { savingsApi } from '@/api/tables/savingsApi'
import * as copies from '@/offline/documents'
import { searchOffline } from '@/offline/searchOffline'
import * as clipboard from '@/platform/clipboard'
import { useDocumentsStore } from '@/stores/documents'
import { useToast } from '@/stores/toasts'
import { documentDetail } from '@/testing/documents'
import { useDocumentLoader } from './useDocumentLoader'
import { useEvidenceFocus } from './useEvidenceFocus'

// The spies sit on shared api objects, so without this a refusal set up in one test would answer
// in the next.
afterEach(() => vi.restoreAllMocks())

async function openScreen(address: string, detail: Partial<DocumentDetail> = {}) {
  const get = vi.spyOn(api.documents, 'get').mockImplementation(async (id) => documentDetail(id, detail))
  const summarize = vi.spyOn(savingsApi, 'summaryOnOpen').mockResolvedValue({ generated: false })
  vi.spyOn(api.cases, 'list').mockResolvedValue([])
  vi.spyOn(docRecordApi, 'loadProtection').mockResolvedValue({} as DocumentProtection)

  // Filled in by the component's setup, which has run by the time `mount` returns.
  let screen!: ReturnType<typeof useDocumentLoader> & ReturnType<typeof useEvidenceFocus>
  const component = defineComponent(() => {
    const loader = useDocumentLoader()
    screen = { ...loader, ...useEvidenceFocus(loader.id, loader.doc) }
    // The field leaves the page once the document is missing. Typed text is still found because
    // the loader asks for its rescue in the same tick, before Vue renders again.
    return () => (loader.missing.value ? null : h('textarea'))
  })
  const routes = [
    { path: '/dokument/:id', component },
    { path: '/projekte/:id', component: { render: () => null } },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  const go = (to: string) => router.push(to).then(flushPromises)
  // The address is settled before mounting, so the loader's immediate watchers find the id in the
  // route at setup.
  await go(address)
  const pinia = createPinia()
  // Lets the tests call `useDocumentsStore()` and `useToast()` outside a component and get the
  // stores that the screen uses.
  setActivePinia(pinia)
  const app = mount(RouterView, { global: { plugins: [router, pinia] }, attachTo: document.body })
  onTestFinished(() => app.unmount())
  await flushPromises()
  return { screen, get, summarize, go, router }
}

it.each([
  [500, 'a', false],
  [404, undefined, true],
])('keeps a shown document when its refresh answers %i, unless it is gone', async (status, kept, missing) => {
  const { screen, get } = await openScreen('/dokument/a')
  get.mockRejectedValue(new ApiError(status, 'x', 'Das ging nicht.'))
  const loading = screen.load()
  // A request is running, but `loading` is true only while there is no document to show.
  expect(screen.loading.value).toBe(false)
  await loading
  // With a document on screen the 500 leaves even `loadError` null. The 404 forgets the document
  // and sets `missing`.
  expect([screen.doc.value?.id, screen.loadError.value, screen.missing.value]).toEqual([kept, null, missing])
})

it('shows a hidden document again when its reader comes back after its folder was opened to them', async () => {
  const { screen, get } = await openScreen('/dokument/a')
  // Refused only once: later requests get the usual answer again. While the document is missing,
  // the news makes the loader ask quietly first and load only if it is there.
  get.mockRejectedValueOnce(new ApiError(404, 'not_found', 'Das gibt es nicht.'))
  await screen.load()
  noteNews()
  await vi.waitFor(() => expect([screen.doc.value?.id, screen.missing.value]).toEqual(['a', false]))
})

it('does not ask for a missing document for ever on a line that is slow to refuse it', async () => {
  const { screen, get } = await openScreen('/dokument/slow')
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The reset also drops the calls made while opening, so the count below starts with `load`.
  get.mockReset().mockImplementation(async () => {
    await new Promise((answered) => setTimeout(answered, 6000))
    throw new ApiError(404, 'not_found', 'Das gibt es nicht.')
  })
  void screen.load()
  // A minute has room for ten refusals of six seconds each, one after the other. Two calls in all
  // show that the asking comes to an end.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([screen.missing.value, get.mock.calls.length]).toEqual([true, 2])
})

it('offers the note that was being typed when a colleague moves the paper out of sight', async () => {
  const { screen, get } = await openScreen('/dokument/a')
  const field = document.querySelector('textarea')!
  field.value = 'Zahlt bis Freitag'
  field.dispatchEvent(new Event('input', { bubbles: true }))
  get.mockRejectedValue(new ApiError(404, 'not_found', 'Das gibt es nicht.'))
  await screen.load()
  await flushPromises()
  const copy = vi.spyOn(clipboard, 'copyText').mockResolvedValue(true)
  void useToast().toasts.at(-1)?.action?.onClick()
  expect(copy).toHaveBeenCalledWith('Zahlt bis Freitag')
})

// Either 404 makes the screen show the document as missing, since that goes by the status. The
// device's copy and the entry in the offline search go only with the code `not_found`.
it.each([
  ['not_found', true],
  ['http_404', false],
])('takes a document from the device after a 404 with the code %s: %s', async (code, isForgotten) => {
  const drop = vi.spyOn(copies, 'dropOfflineCopy').mockResolvedValue()
  const { screen, get } = await openScreen('/dokument/a', { title: 'Grundriss' })
  get.mockRejectedValue(new ApiError(404, code, 'Das gibt es nicht.'))
  await screen.load()
  expect(drop.mock.calls).toEqual(isForgotten ? [['a']] : [])
  expect(searchOffline('Grundriss')).toHaveLength(isForgotten ? 0 : 1)
})

it('leaves nothing of a purged document on the device', async () => {
  const drop = vi.spyOn(copies, 'dropOfflineCopy').mockResolvedValue()
  const { screen } = await openScreen('/dokument/a', { title: 'Grundriss' })
  // Set by hand in place of an answer. The loader watches this ref and forgets the document that
  // the record itself names.
  screen.protection.value = { documentId: 'a', purged: true } as DocumentProtection
  await flushPromises()
  expect([drop.mock.calls, searchOffline('Grundriss')]).toEqual([[['a']], []])
})

it('takes the text out of the offline search once the document turns out to be confidential', async () => {
  await openScreen('/dokument/a', { summary: 'Bandscheibe' })
  // Shows that the text was in the index at first; otherwise the empty result at the end would
  // prove nothing.
  expect(searchOffline('Bandscheibe')).toHaveLength(1)
  useDocumentsStore().applyDetail(documentDetail('a', { summary: 'Bandscheibe', dataClass: 'health' }))
  await flushPromises()
  expect(searchOffline('Bandscheibe')).toEqual([])
})

it('lets no late failure, stamp or marker of one document show at the next', async () => {
  const { screen, get, go } = await openScreen('/dokument/a?page=1')
  screen.stamps.value = [{ id: 'paid' } as DocumentStamp]
  let refuse!: (failure: unknown) => void
  // Takes up the next request only, so the one for `b` is answered as usual while this one for `a`
  // hangs.
  get.mockReturnValueOnce(new Promise((_resolve, reject) => (refuse = reject)))
  void screen.load()

  await go('/dokument/b')
  // The refusal for `a` arrives when `b` is on screen. The load of `b` has started a newer run, so
  // `isCurrent` is false for the old one. Without that check `b` would be marked as missing and
  // forgotten.
  refuse(new ApiError(404, 'not_found', 'Das gibt es nicht.'))
  await flushPromises()
  expect([screen.missing.value, screen.stamps.value, screen.highlight.value]).toEqual([false, [], null])
})

it('asks for one summary of each document, and not while it is read', async () => {
  const { summarize, go } = await openScreen('/dokument/a', { status: 'processing' })
  expect(summarize).not.toHaveBeenCalled()
  // Each return to `a` loads it as `processing` again, so `filed` is a new change of status on the
  // second round too. The loader's set of requested ids then stops a second request. `b1` and `b2`
  // stay in `processing` and never ask.
  for (const visit of [1, 2]) {
    useDocumentsStore().applyDetail(documentDetail('a', { status: 'filed' }))
    await flushPromises()
    await go(`/dokument/b${visit}`)
    await go('/dokument/a')
  }
  expect(summarize.mock.calls).toEqual([['a']])
})

it('holds only the last documents, but always the one that is shown', async () => {
  const { screen, go } = await openScreen('/dokument/first')
  const documents = useDocumentsStore()
  await go('/dokument/second')
  // With the two visited ones this makes 42 details. Old ones are cleared when the id changes, and
  // 20 remain after the next visit.
  for (let at = 0; at < 40; at++) documents.applyDetail(documentDetail(`upload-${at}`))
  expect(screen.doc.value?.id).toBe('second')
  await go('/dokument/first')
  expect([screen.doc.value?.id, Object.keys(documents.details).length]).toEqual(['first', 20])
})

// Both routes call their parameter `id`. A loader that still reacted while being left would ask
// for a document `p`.
it("doesn't take the id of the next screen for a document's", async () => {
  const { get, go } = await openScreen('/dokument/a')
  await go('/projekte/p')
  expect(get.mock.calls.map(([id]) => id)).not.toContain('p')
})

// Of a repeated `page` the first counts, and a number past the end becomes the last page. Zero,
// fractions and words mark nothing. In each case `page` leaves the address and `von` stays.
it.each([
  ['3&page=4', 3],
  ['99', 5],
  ['0', undefined],
  ['2.5', undefined],
  ['drei', undefined],
])('opens page=%s of five at %s, and takes it from the address', async (page, shown) => {
  const { screen, router } = await openScreen(`/dokument/a?page=${page}&von=mail`, { pageCount: 5 })
  expect(screen.highlight.value?.page).toBe(shown)
  expect(router.currentRoute.value.fullPath).toBe('/dokument/a?von=mail')
})
