import { computed, shallowRef } from 'vue'
import { newClientId } from '@/offline/clientId'
import { removeLocalDrafts, saveLocalDraft, type LocalDraft } from '../model/localDraft'

/** Another window may have written on in its backup since: that one stays. */
export const removeStoredDraft = ({ docId, userId, visit, savedAt }: LocalDraft) =>
  removeLocalDrafts(docId, userId, (kept) => kept.visit === visit && kept.savedAt === savedAt)

/** The backups of other visits that wait for the user's decision. They are offered one by one, the newest first. */
export function useOfferedDrafts() {
  const offers = shallowRef<LocalDraft[]>([])

  async function offer(stored: LocalDraft[], isWorthOffering: (draft: LocalDraft) => boolean) {
    offers.value = stored.filter(isWorthOffering)
    await Promise.all(stored.filter((one) => !offers.value.includes(one)).map(removeStoredDraft))
  }

  /** Offers what was written in this visit, even when the device has no room for it. True when it has. */
  function add(written: LocalDraft): Promise<boolean> {
    const draft = { ...written, visit: newClientId() } // or the next backup would replace it
    offers.value = [draft, ...offers.value]
    return saveLocalDraft(draft)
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
