/*
 * Checks that papers from a closed folder vanish from the stores of the running app. The stores
 * are filled while the user still sees everything, then the mocked server answers with less, and
 * forgetting must bring them into line.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { documentDetail } from '@/testing/documents'
import { sessionOf } from '@/testing/sessions'
import { useAuthStore } from '@/stores/auth'
import { useDocumentsStore } from '@/stores/documents'
import { emptyFilters } from '@/stores/documents/archiveFilters'
import { useFoldersStore } from '@/stores/folders'
import { forgetHidden } from './forgetHidden'

it('holds no paper in the open app whose folder was closed to its user', async () => {
  setActivePinia(createPinia())
  await useAuthStore().setSession(sessionOf('sabine'))
  const documents = useDocumentsStore()
  const folders = useFoldersStore()
  const pageOf = (...ids: string[]) => ({
    items: ids.map((id) => documentDetail(id)),
    nextCursor: null,
    total: ids.length,
  })
  const list = vi.spyOn(api.documents, 'list').mockResolvedValue(pageOf('bill', 'letter'))
  const rows = { folder: {}, columns: [], items: [{ document: documentDetail('bill') }], total: 1 }
  vi.spyOn(ablageApi.folders, 'table').mockResolvedValue(rows as never)
  // This is the list object a view would hold on to; the check at the end reads the same one, so
  // it has to lose the bill itself.
  const archive = await documents.loadList(emptyFilters)
  await folders.loadTable('bills')
  // "captured" has its details open but appears in no list, neither before nor after.
  for (const id of ['bill', 'letter', 'captured']) documents.applyDetail(documentDetail(id))

  // From here on the server leaves out the bill, and the folder tree comes back empty.
  list.mockResolvedValue(pageOf('letter'))
  vi.spyOn(ablageApi.folders, 'tree').mockResolvedValue({ items: [], inboxId: null } as never)
  vi.spyOn(docRecordApi, 'loadProtection').mockRejectedValue(new ApiError(404, 'not_found', 'Weg.'))
  await new Promise((passed) => setTimeout(passed, 2)) // news count from the next millisecond
  noteNews()
  await forgetHidden()
  // The bill goes because the list no longer has it. "captured" stays, although its absence from
  // the list looks the same and the protection request answers 404.
  expect(Object.keys(documents.details)).toEqual(['letter', 'captured'])
  expect(archive.items.map(({ id }) => id)).toEqual(['letter'])
  expect(folders.tables).toEqual({})
})
