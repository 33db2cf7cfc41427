/*
 * Refiles a paper that a colleague has moved since it was loaded, then takes it back through the
 * toast. The store and the mocked calls share one Pinia, and the order of the mocked answers plays
 * the colleague's move.
 */
import type { DocumentFiling, FolderRights } from '@vandrel/shared/wire/folders'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ablageApi } from '@/api/tables/ablageApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { useFoldersStore } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import { useRefiling } from './useRefiling'

it('brings a paper back to where a colleague had put it before it was filed anew', async () => {
  setActivePinia(createPinia())
  const folders = useFoldersStore()
  const liesIn = (id: string) => ({ folder: { id }, values: {}, columns: [] }) as unknown as DocumentFiling
  vi.spyOn(folderRightsApi, 'folder').mockResolvedValue({
    effective: 'company',
    people: [],
  } as never as FolderRights)
  // The first answer, "shown", is used up by `loadDocAblage`; every later one says "theirs".
  vi.spyOn(ablageApi.documents, 'ablage')
    .mockResolvedValueOnce(liesIn('shown'))
    .mockResolvedValue(liesIn('theirs'))
  vi.spyOn(ablageApi.documents, 'organize').mockResolvedValue({ folder: { id: 'new', name: 'Neu' } } as never)
  const undo = vi.spyOn(folders, 'undoMove').mockResolvedValue([])
  await folders.loadDocAblage('paper')

  await useRefiling().refile('paper')
  // The undo must name "theirs", since going back to "shown" would override the colleague's move.
  await useToast().toasts.at(-1)!.action!.onClick()
  expect(undo).toHaveBeenCalledWith({ paper: 'theirs' }, 'new')
})
