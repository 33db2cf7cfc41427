import type { FolderRights } from '@vandrel/shared/wire/folders'
import { computed, watch } from 'vue'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useAuthStore } from '@/stores/auth'
import { useFoldersStore } from '@/stores/folders'
import { guestReadersText, guestsAmong, letIn } from './guests'

type OneOrMore<T> = T | readonly T[] | null | undefined

/**
 * A sentence for whoever writes something down that a customer or the tax adviser reads. Takes the id of each folder, or
 * its rights where they are known, and who else was let in. Guests aren't told of each other.
 */
export function useGuestReaders(
  folder: () => OneOrMore<FolderRights | string>,
  others: () => readonly string[] = () => [],
) {
  const auth = useAuthStore()
  const { data: guests } = useAsyncLoad(
    async (signal) => {
      if (!auth.canWrite) return []
      const rights = await Promise.all(
        [folder() || []]
          .flat()
          .map((one) => (typeof one === 'string' ? folderRightsApi.folder(one, signal) : one)),
      )
      return guestsAmong([...rights.flatMap(letIn), ...others()], signal)
    },
    { key: () => [folder(), others()] },
  )
  return computed(() => guestReadersText(guests.value))
}

/** The same for what belongs to a project without being a paper. */
export function useProjectGuestReaders(caseId: () => OneOrMore<string>, others?: () => readonly string[]) {
  const folders = useFoldersStore()
  watch(caseId, (id) => id?.length && void folders.loadTree(), { immediate: true })
  return useGuestReaders(
    () => [caseId() ?? []].flat().flatMap((id) => folders.projectFolder(id)?.id ?? []),
    others,
  )
}
