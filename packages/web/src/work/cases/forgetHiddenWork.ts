import { sessionOwner } from '@/api/session'
import { loadCache } from '@/offline/listCache'
import { useCasesStore } from '@/stores/cases'
import { useTodayStore } from '@/stores/tasks/today'

/**
 * Who may no longer see a project would else find it without network, with its sums, defects and diary, for as long as
 * they don't look at the list; and on Heute the bills of a folder that was closed to them.
 */
export async function forgetHiddenWork() {
  const userId = sessionOwner()?.userId
  const [cases, today] = await Promise.all([loadCache('cases', userId), loadCache('today', userId)])
  await Promise.all([cases && useCasesStore().fetchList(), today && useTodayStore().load()])
}
