/*
 * Follows a file that leaves the app, by download or share, and comes back after a colleague has
 * saved a version in between. The question must come even though the page already shows the newest
 * file, must come only once, and must not be skipped when the server can't be reached.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { useAuthStore } from '@/stores/auth'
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
  useAuthStore().user = { name: 'Miriam' } as never
  // The versions are dated one second ahead and the clock is moved two, so they are newer than the
  // handing out but older than the confirmation, which renews `since`.
  const createdAt = new Date(Date.now() + 1000).toISOString()
  vi.setSystemTime(Date.now() + 2000)
  const theirs = { versionNo: 2, createdBy: 'Leyla', createdAt }
  // The current version is the user's own and is passed over; Leyla's is found only by its date.
  const own = { versionNo: 3, createdBy: 'Miriam', createdAt, current: true } // made from it on another device
  vi.mocked(docRecordApi.loadVersions).mockResolvedValue({ items: [own, theirs] } as never)
  const mayUpload = mayUploadOver(version('2')) // the page has looked again
  await vi.waitFor(() => expect(confirmState.current?.request.text).toContain('Version 2 da (von Leyla)'))
  await acceptConfirm()
  expect(await mayUpload).toBe(true)
  expect(await mayUploadOver(version('2'))).toBe(true) // it was asked about
  get.mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung'))
  await expect(mayUploadOver(version('2'))).rejects.toThrow() // the next one may be there already
  localStorage.clear()
  vi.useRealTimers()
})
