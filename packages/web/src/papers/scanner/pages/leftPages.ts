import { sessionOwner } from '@/api/session'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { pageDraftStore } from './draftStore'

/** What the user has photographed in this firm or space, and not handed over yet. */
export async function leftPages() {
  const owner = sessionOwner()
  if (!owner) return []
  const pages = await pageDraftStore().all(owner.userId).catch(ignoring(isStorageFailure))
  return (pages ?? []).filter(({ tenantId }) => !tenantId || tenantId === owner.tenantId)
}
