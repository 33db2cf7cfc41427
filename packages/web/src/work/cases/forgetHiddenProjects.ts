import { sessionOwner } from '@/api/session'
import { loadCache } from '@/offline/listCache'
import { useCasesStore } from '@/stores/cases'

/**
 * Who may no longer see a project would else find it without network, with its sums, defects and diary, for as long as
 * they don't look at the list.
 */
export async function forgetHiddenProjects() {
  if (await loadCache('cases', sessionOwner()?.userId)) await useCasesStore().fetchList()
}
