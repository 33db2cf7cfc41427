import { sessionOwner } from '@/api/session'
import { forgetHiddenPapers } from '@/offline/forgetHiddenPapers'
import { loadCache } from '@/offline/listCache'
import { useCasesStore } from '@/stores/cases'
import { useTodayStore } from '@/stores/tasks/today'
import { forgetHiddenNotes } from '@/work/notes/sync/loadThroughCache'

/**
 * What this user may no longer see leaves the device. They would else find it without network for as long as they
 * don't look at its list: papers, notes, a project with its sums and diary, and on Heute what was due with them.
 */
export async function forgetHidden() {
  await forgetHiddenPapers()
  await forgetHiddenNotes()
  const userId = sessionOwner()?.userId
  if (await loadCache('cases', userId)) await useCasesStore().fetchList()
  if (await loadCache('today', userId)) await useTodayStore().load()
}
