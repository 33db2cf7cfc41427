/*
 * Checks what a download does when the reservation is refused with a 409: the file comes in each
 * case, but the reserved state and the error shown depend on who holds the document and whether
 * the user may write.
 */
import { DOCX_MIME } from '@vandrel/shared'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { dmsApi } from '@/api/tables/dmsApi'
import { downloadBlob } from '@/platform/share'
import { useToast } from '@/stores/toasts'
import { documentDetail } from '@/testing/documents'
import { useOfficeEditing } from './useOfficeEditing'

vi.mock('@/api/tables/dmsApi')
vi.mock('@/api/tables/docRecordApi')
vi.mock('@/offline/documentFiles')
vi.mock('@/platform/share')

beforeEach(() => {
  // Clears calls and answers alike, so each case has to set its own.
  vi.resetAllMocks()
  setActivePinia(createPinia())
})

it.each([
  { who: 'the user', canWrite: true, mine: true, isReserved: true, errors: [] },
  { who: 'someone else', canWrite: true, mine: false, isReserved: false, errors: [['Besetzt.']] },
  { who: 'anyone, for a guest', canWrite: false, mine: false, isReserved: false, errors: [] },
])('downloads a file that is held by $who', async ({ canWrite, mine, isReserved, errors }) => {
  vi.mocked(dmsApi.checkOut).mockRejectedValue(new ApiError(409, 'checked_out', 'Besetzt.'))
  // `checkOut` tries to reserve, while `checkout` reads who holds the document; the names differ
  // only in case.
  vi.mocked(dmsApi.checkout).mockResolvedValue({ checkout: { mine, userName: '', note: '', expiresAt: '' } })
  const showError = vi.spyOn(useToast(), 'error')
  vi.spyOn(api.documents, 'get').mockResolvedValue(documentDetail('a'))
  const doc = { id: 'a', mime: DOCX_MIME, sha256: '1', fileName: 'Angebot.docx' }
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const editing = scope.run(() =>
    useOfficeEditing(
      () => doc,
      () => canWrite,
      vi.fn(),
    ),
  )!

  // The second call starts while the first is still running, and only one file may come of the
  // two.
  await Promise.all([editing.download(), editing.download()])
  expect(downloadBlob).toHaveBeenCalledOnce()
  expect(editing.isReserved.value).toBe(isReserved)
  // The refusal is told only when someone else holds the document: one's own reservation counts as
  // success, and a guest never tries to reserve.
  expect(showError.mock.calls).toEqual(errors)
})
