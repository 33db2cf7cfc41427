/*
 * Opens the detail panel of one document on a fresh store and reads its text once the requests
 * have settled. The store is filled before mounting, so the panel has something to show at once;
 * the mocked `api.documents.get` and the protection record then decide what it has to say instead.
 * Each test sets up its answer before it calls `openPanel`.
 */
import type { DocumentProtection } from '@vandrel/shared/wire/documentRecord'
import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { useDocumentsStore } from '@/stores/documents'
import { documentDetail } from '@/testing/documents'
import DocDetailPanel from './DocDetailPanel.vue'

function openPanel(protection: Partial<DocumentProtection> = {}) {
  const pinia = createPinia()
  setActivePinia(pinia)
  useDocumentsStore().applyDetail(documentDetail('a', { title: 'Lohnliste' }))
  // An empty `protection` stands for a document without a `trash` entry, hence the cast from a
  // partial record.
  vi.spyOn(docRecordApi, 'loadProtection').mockResolvedValue(protection as DocumentProtection)
  // Shallow mounting stubs the child components; the two chips stay real so that their words can
  // appear in `panel.text()`.
  return shallowMount(DocDetailPanel, {
    props: { docId: 'a' },
    global: { plugins: [pinia], stubs: { StatusChip: false, EChip: false } },
  })
}

it('does not go on showing a document that was hidden from the user since they last looked at it', async () => {
  vi.spyOn(api.documents, 'get').mockRejectedValue(new ApiError(404, 'not_found', 'Das gibt es nicht.'))
  const panel = openPanel()
  // Must be checked before the promises are flushed: the title comes from the store while the 404
  // has yet to arrive.
  expect(panel.text()).toContain('Lohnliste')
  await flushPromises()
  expect(panel.text()).not.toContain('Lohnliste')
})

it('says of a document that a colleague has thrown away that it is in the trash, not that it is filed', async () => {
  vi.spyOn(api.documents, 'get').mockResolvedValue(documentDetail('a'))
  const panel = openPanel({ trash: { deletedAt: '2026-03-10', purgeReviewFrom: '2026-04-09' } })
  await flushPromises()
  expect(panel.text()).toContain('Im Papierkorb')
  expect(panel.text()).not.toContain('Abgelegt')
})
