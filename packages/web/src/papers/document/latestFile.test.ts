import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { acceptConfirm, confirmState } from '@/stores/confirm'
import { documentDetail } from '@/testing/documents'
import { mayUploadOver } from './latestFile'
import { useDocumentActions } from './screen/useDocumentActions'

vi.mock('@/api/tables/docRecordApi')
vi.mock('@/offline/documentFiles', () => ({ loadDocumentFile: async () => new Blob(['%PDF']) }))

it.each(['download', 'share'] as const)('asks before a file covers what came after its %s', async (way) => {
  setActivePinia(createPinia())
  const version = (sha256: string) => documentDetail('a', { sha256 })
  const get = vi.spyOn(api.documents, 'get').mockResolvedValue(version('1'))
  await useDocumentActions(ref(version('1')))[way].run()

  get.mockResolvedValue(version('2'))
  const newest = { versionNo: 2, createdBy: 'Leyla', current: true }
  vi.mocked(docRecordApi.loadVersions).mockResolvedValue({ items: [newest] } as never)
  const mayUpload = mayUploadOver(version('2')) // the page has looked again
  await vi.waitFor(() => expect(confirmState.current?.request.title).toBe('Neuere Version ablösen?'))
  await acceptConfirm()
  expect(await mayUpload).toBe(true)
  localStorage.clear()
})
