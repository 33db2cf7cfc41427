/*
 * Checks the sentence shown when a document moves between projects: who can read it there and
 * could not before. Folder tree, folder rights and members are replaced by spies, so the real
 * folders store and the real text functions run on fixed answers.
 */
import type { FolderNode, FolderRights } from '@vandrel/shared/wire/folders'
import type { FirmMember } from '@vandrel/shared/wire/people'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ablageApi } from '@/api/tables/ablageApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { membersApi } from '@/api/tables/membersApi'
import { newReadersText } from './newReaders'

/**
 * The project member has an empty name here; the name in the expected sentence comes from the list
 * of members, where the same user is a guest.
 */
const rightsOf: Record<string, object> = {
  open: { effective: 'company' },
  closed: { effective: 'admins' },
  shared: {
    effective: 'members',
    project: { folderId: 'shared', members: [{ userId: 'engineer', name: '' }] },
  },
}

// Each row is the former project, the next one and the sentence. Null means no project, and an
// empty sentence means there is nothing to tell.
it.each([
  ['closed', 'open', ' Dort sehen es andere: Ganze Firma.'],
  ['closed', null, expect.stringContaining('Es gehört zu keinem Projekt')],
  ['open', 'closed', ''],
  ['open', null, ''],
  [null, 'open', ''],
  [null, 'shared', ' Dort lesen Gäste mit: Dr. Wieland.'],
  ['shared', 'open', ' Dort sehen es andere: Ganze Firma.'],
])('says who else reads a document that goes from the project %s to %s', async (formerId, caseId, told) => {
  // A fresh store for each row, so that no folder tree loaded by an earlier one is reused.
  setActivePinia(createPinia())
  const items = ['open', 'closed', 'shared'].map((id) => ({ id, kind: 'project', caseId: id, children: [] }))
  vi.spyOn(ablageApi.folders, 'tree').mockResolvedValue({ items: items as unknown as FolderNode[] } as never)
  vi.spyOn(folderRightsApi, 'folder').mockImplementation(
    async (id) => ({ ...rightsOf[id], people: [] }) as never as FolderRights,
  )
  vi.spyOn(membersApi, 'members').mockResolvedValue({
    items: [{ userId: 'engineer', name: 'Dr. Wieland', role: 'guest' }] as FirmMember[],
    canManage: true,
  })
  expect(await newReadersText(formerId, caseId)).toEqual(told)
})
