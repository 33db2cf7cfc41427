/*
 * Opens two documents whose server answers are held back, and checks that the device's copy stands
 * in `details` after 600 ms. A late answer must then replace the copy, and a late refusal must
 * still reach the caller.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { documentDetail } from '@/testing/documents'
import { lateAnswer } from '@/testing/lateAnswer'
import { useDocumentsStore } from '.'

// Replaces the reading of kept copies and leaves the rest of the module real.
vi.mock('@/offline/documents', async (original) => ({
  ...(await original<object>()),
  readOfflineDetail: (id: string) => Promise.resolve(documentDetail(id, { title: 'Kopie' })),
}))
afterEach(() => vi.useRealTimers())

it('shows the device’s copy while the line stalls, and still tells what the server answers', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const documents = useDocumentsStore()
  async function openSlowly(id: string) {
    const answer = lateAnswer<DocumentDetail>()
    vi.spyOn(api.documents, 'get').mockReturnValue(answer.promise)
    // The catch turns a refusal into a plain value, so `loaded` never rejects and the error itself
    // can be compared below.
    const loaded = documents.loadDetail(id, { force: true }).catch((failure: unknown) => failure)
    await vi.advanceTimersByTimeAsync(600)
    expect(documents.details[id]?.title).toBe('Kopie')
    return { ...answer, loaded }
  }
  const kept = await openSlowly('kept')
  kept.give(documentDetail('kept', { title: 'Neu' }))
  await kept.loaded
  expect(documents.details.kept?.title).toBe('Neu')

  const deleted = await openSlowly('deleted')
  const gone = new ApiError(404, 'not_found', 'Weg.')
  deleted.refuse(gone)
  expect(await deleted.loaded).toBe(gone)
})
