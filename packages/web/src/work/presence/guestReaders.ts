import type { FolderRights } from '@vandrel/shared/wire/folders'
import { computed, watch } from 'vue'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { membersApi } from '@/api/tables/membersApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useAuthStore } from '@/stores/auth'
import { useFoldersStore } from '@/stores/folders'

/** By name: guests see no other folders. */
export const letIn = ({ effective, people, project }: FolderRights) =>
  (effective === 'members' ? (project?.members ?? []) : people).map(({ userId }) => userId)

/** The guests among them: customers, or the tax adviser. */
export async function guestsAmong(userIds: readonly string[], signal?: AbortSignal): Promise<string[]> {
  if (userIds.length === 0) return []
  const { items } = await membersApi.members(signal)
  return items.flatMap(({ role, userId, name }) => (role === 'guest' && userIds.includes(userId) ? name : []))
}

type OneOrMore<T> = T | readonly T[] | null | undefined

/**
 * A sentence for whoever writes something down that a customer or the tax adviser reads. Takes the id of each folder, or
 * its rights where they are known. Guests aren't told of each other.
 */
export function useGuestReaders(folder: () => OneOrMore<FolderRights | string>) {
  const auth = useAuthStore()
  const { data: guests } = useAsyncLoad(
    async (signal) => {
      const asked = auth.canWrite ? [folder() || []].flat() : []
      const rights = await Promise.all(
        asked.map((one) => (typeof one === 'string' ? folderRightsApi.folder(one, signal) : one)),
      )
      return guestsAmong(rights.flatMap(letIn), signal)
    },
    { key: folder },
  )
  return computed(() => (guests.value?.length ? `Gäste lesen mit: ${guests.value.join(', ')}.` : ''))
}

/** The same for what belongs to a project without being a paper. */
export function useProjectGuestReaders(caseId: () => OneOrMore<string>) {
  const folders = useFoldersStore()
  watch(caseId, (id) => id?.length && void folders.loadTree(), { immediate: true })
  return useGuestReaders(() => [caseId() ?? []].flat().flatMap((id) => folders.projectFolder(id)?.id ?? []))
}
