/*
 * Mounts a small component around useProjectGuestReaders and checks its sentence, first for one
 * project, then for two. The folder tree, the members and the folder rights are mocked, so the way
 * from project to folder to guest runs through the real code.
 */
import type { FolderRights } from '@vandrel/shared/wire/folders'
import type { SessionUser } from '@vandrel/shared/wire/session'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { h, ref } from 'vue'
import { ablageApi } from '@/api/tables/ablageApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { membersApi } from '@/api/tables/membersApi'
import { useAuthStore } from '@/stores/auth'
import { useProjectGuestReaders } from './guestReaders'

it('names the guests of each project that a notebook is shared with', async () => {
  // Each name is also the user id and the folder id, so the folder "Hofer" lets in only Hofer, and
  // its project is "of Hofer".
  const people = ['Hofer', 'Lindner', 'Ott'].map((name) => ({ userId: name, name, role: 'guest' }))
  const items = people.map(({ name }) => ({ id: name, kind: 'project', caseId: `of ${name}`, children: [] }))
  vi.spyOn(ablageApi.folders, 'tree').mockResolvedValue({ items } as never)
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items: people } as never)
  vi.spyOn(folderRightsApi, 'folder').mockImplementation((folderId) => {
    const members = people.filter(({ userId }) => userId === folderId)
    return Promise.resolve({
      effective: 'members',
      project: { folderId, members },
    } as unknown as FolderRights)
  })
  const pinia = createPinia()
  // Someone who may write is needed, as the names aren't loaded for others.
  useAuthStore(pinia).user = { role: 'member' } as SessionUser

  const shared = ref(['of Hofer'])
  const sheet = mount(
    {
      setup() {
        const guestReaders = useProjectGuestReaders(() => shared.value)
        return () => h('p', guestReaders.value)
      },
    },
    { global: { plugins: [pinia] } },
  )
  await flushPromises()
  expect(sheet.text()).toBe('Gäste lesen mit: Hofer.')
  // The changed ids give useAsyncLoad a new key, which loads the rights again. Ott is a guest too
  // but stays unnamed, since that project isn't shared.
  shared.value = ['of Hofer', 'of Lindner']
  await flushPromises()
  expect(sheet.text()).toBe('Gäste lesen mit: Hofer, Lindner.')
})
