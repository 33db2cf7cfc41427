import { defineStore, storeToRefs } from 'pinia'
import { shallowRef, watch, type Ref } from 'vue'
import { isApiError } from '@/api/errors'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { packsApi } from '@/api/tables/packsApi'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'

const useAppliedPacksStore = defineStore('appliedPacks', () => {
  const ids = shallowRef<readonly string[]>([])
  const loads = latest()
  let isLoaded = false
  let wasAskedFor = false

  async function load() {
    const run = loads.start()
    isLoaded = wasAskedFor = true
    const answer = await packsApi.list().catch((error) => reportUnless(error, isApiError))
    if (!run.isCurrent()) return
    if (answer && Array.isArray(answer.applied)) ids.value = answer.applied
    else isLoaded = false // the next one who asks tries again
  }

  onSessionEnd(() => {
    loads.cancel()
    ids.value = []
    isLoaded = false
  })
  // Who shows the list already gets that of the next firm without asking.
  watch(sessionOwner, (owner) => owner && wasAskedFor && !isLoaded && void load())

  return { ids, load, ensure: () => void (isLoaded || load()) }
})

/** The packs that the firm has applied, loaded the first time; empty until the server has answered. */
export function useAppliedPacks(): Readonly<Ref<readonly string[]>> {
  const store = useAppliedPacksStore()
  store.ensure()
  return storeToRefs(store).ids
}

/** What is known so far, without asking the server. */
export const currentAppliedPacks = () => useAppliedPacksStore().ids

/** After a pack has been applied. */
export function reloadAppliedPacks() {
  void useAppliedPacksStore().load()
}
