import { flushPromises, shallowMount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { useDocumentsStore } from '@/stores/documents'
import { documentDetail } from '@/testing/documents'
import DocDetailPanel from './DocDetailPanel.vue'

it('does not go on showing a document that was hidden from the user since they last looked at it', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  useDocumentsStore().applyDetail(documentDetail('a', { title: 'Lohnliste' }))
  vi.spyOn(api.documents, 'get').mockRejectedValue(new ApiError(404, 'not_found', 'Das gibt es nicht.'))

  const panel = shallowMount(DocDetailPanel, { props: { docId: 'a' }, global: { plugins: [pinia] } })
  expect(panel.text()).toContain('Lohnliste')
  await flushPromises()
  expect(panel.text()).not.toContain('Lohnliste')
})
