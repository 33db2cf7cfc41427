import type { FolderNode, FolderRights } from '@vandrel/shared/wire/folders'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ablageApi } from '@/api/tables/ablageApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { newReadersText } from './newReaders'

it.each([
  ['closed', 'open', ' Dort sehen es andere: Ganze Firma.'],
  ['closed', null, expect.stringContaining('Es gehört zu keinem Projekt')],
  ['open', 'closed', ''],
  ['open', null, ''],
  [null, 'open', ''],
])('says who else reads a document that goes from the project %s to %s', async (formerId, caseId, told) => {
  setActivePinia(createPinia())
  const items = ['open', 'closed'].map((id) => ({ id, kind: 'project', caseId: id, children: [] }))
  vi.spyOn(ablageApi.folders, 'tree').mockResolvedValue({ items: items as unknown as FolderNode[] } as never)
  vi.spyOn(folderRightsApi, 'folder').mockImplementation(
    async (id) => ({ effective: id === 'open' ? 'company' : 'admins', people: [] }) as never as FolderRights,
  )
  expect(await newReadersText(formerId, caseId)).toEqual(told)
})
