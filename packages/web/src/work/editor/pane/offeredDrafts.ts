import { computed, shallowRef } from 'vue'
import {
  loadLocalDraft,
  removeLocalDraft,
  saveLocalDraft,
  type DraftSlot,
  type LocalDraft,
} from '../model/localDraft'

export interface StoredDraft {
  draft: LocalDraft
  slot: DraftSlot
}

/** Somebody may leave an offer undecided, write on without a connection, and come back to find two. */
const OFFER_SLOTS: DraftSlot[] = ['offered', 'offered-2', 'offered-3', 'offered-4', 'offered-5']

/** All that this device keeps of a document for a user, the newest first. */
export async function loadStoredDrafts(docId: string, userId: string | null): Promise<StoredDraft[]> {
  const slots: DraftSlot[] = ['latest', ...OFFER_SLOTS]
  const drafts = await Promise.all(slots.map((slot) => loadLocalDraft(docId, userId, slot)))
  return drafts
    .flatMap((draft, index) => (draft ? [{ draft, slot: slots[index]! }] : []))
    .sort((one, other) => other.draft.savedAt - one.draft.savedAt)
}

export const removeStoredDraft = ({ draft, slot }: StoredDraft) =>
  removeLocalDraft(draft.docId, draft.userId, slot)

/** The backups of former visits that wait for the user's decision. They are offered one by one, the newest first. */
export function useOfferedDrafts() {
  const offers = shallowRef<StoredDraft[]>([])

  async function offer(stored: StoredDraft[], isWorthOffering: (draft: LocalDraft) => boolean) {
    offers.value = stored.filter(({ draft }) => isWorthOffering(draft))
    await Promise.all(stored.filter((one) => !offers.value.includes(one)).map(removeStoredDraft))
    await moveLatestAside()
  }

  const freeSlot = () =>
    OFFER_SLOTS.find((slot) => !offers.value.some((one) => one.slot === slot)) ?? offers.value.at(-1)!.slot

  /** Offers what was written in this visit, even when the device has no room for it. True when it has. */
  function add(draft: LocalDraft): Promise<boolean> {
    const slot = freeSlot()
    offers.value = [{ draft, slot }, ...offers.value]
    return saveLocalDraft(draft, slot)
  }

  /** The backups of this visit go to `latest`, and would overwrite what is offered from there. */
  async function moveLatestAside() {
    const latest = offers.value.find(({ slot }) => slot === 'latest')
    if (!latest) return
    const slot = freeSlot()
    if (!(await saveLocalDraft(latest.draft, slot))) return
    await removeStoredDraft(latest)
    latest.slot = slot
  }

  return {
    current: computed(() => offers.value[0] ?? null),
    offer,
    add,
    /** Ends the current offer. Its draft stays on the device until it is removed. */
    next: () => void (offers.value = offers.value.slice(1)),
    clear: () => void (offers.value = []),
  }
}
