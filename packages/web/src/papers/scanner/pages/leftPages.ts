import { sessionOwner } from '@/api/session'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { pageDraftStore } from './draftStore'
import { newPageId } from './pageDraft'

/** What the user has photographed in this firm or space, and not handed over yet. */
export async function leftPages() {
  const owner = sessionOwner()
  if (!owner) return []
  const pages = await pageDraftStore().all(owner.userId).catch(ignoring(isStorageFailure))
  return (pages ?? []).filter(({ tenantId }) => !tenantId || tenantId === owner.tenantId)
}

/** Photos that were taken over already go back to the scanner, which shows them again in this place. */
export async function leavePages(photos: readonly File[], place?: string) {
  const owner = sessionOwner()
  const before = (await leftPages()).length
  const keep = (original: File, index: number) =>
    pageDraftStore().put({
      id: newPageId(),
      original,
      width: 0,
      height: 0,
      quad: null,
      autoQuad: false,
      rotation: 0,
      enhance: false,
      hints: [],
      createdAt: Date.now(),
      ownerId: owner?.userId ?? null,
      tenantId: owner?.tenantId,
      place,
      order: before + index,
    })
  await Promise.all(photos.map(keep))
}
