import type { FolderRights } from '@vandrel/shared/wire/folders'
import { computed } from 'vue'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { guestsAmong, letIn } from './mayBeSeenThere'

/**
 * A sentence for whoever writes something down that a customer or the tax adviser reads. Takes the id of the folder, or
 * its rights where they are known.
 */
export function useGuestReaders(folder: () => FolderRights | string | null | undefined) {
  const { data: guests } = useAsyncLoad(
    async (signal) => {
      const asked = folder()
      const rights = typeof asked === 'string' ? await folderRightsApi.folder(asked, signal) : asked
      return rights ? guestsAmong(letIn(rights), signal) : []
    },
    { key: folder },
  )
  return computed(() => (guests.value?.length ? `Gäste lesen mit: ${guests.value.join(', ')}.` : ''))
}
