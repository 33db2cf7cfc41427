import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { nextTick, shallowRef, watch, type Ref } from 'vue'
import { wasFileReplaced } from '../latestFile'

/**
 * The file as the user of a sheet has last been asked to look at it. A newer one may come beneath the sheet at any time,
 * and must not take away what is marked there, nor be changed unseen.
 */
export function useSeenFile(open: Ref<boolean>, doc: () => DocumentDetail) {
  const seen = shallowRef(doc())
  watch([open, () => doc().id], () => (seen.value = doc()), { flush: 'sync' })

  /** To be asked before anything is sent. Tells the user of a newer file, and shows it from then on. */
  async function wasReplaced() {
    const isOld = await wasFileReplaced(seen.value)
    await nextTick()
    seen.value = doc()
    return isOld
  }
  return { seen, wasReplaced }
}
