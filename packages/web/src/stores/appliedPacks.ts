import { defineStore, storeToRefs } from 'pinia'
import { shallowRef, watch, type Ref } from 'vue'
import { packsApi } from '@/api/tables/packsApi'
import { useAuthStore } from './auth'

const useAppliedPacksStore = defineStore('appliedPacks', () => {
  const auth = useAuthStore()
  const ids = shallowRef<readonly string[]>([])
  let isLoaded = false
  let newest = 0

  async function load() {
    const own = ++newest
    isLoaded = true
    try {
      const { applied } = await packsApi.list()
      if (own === newest) ids.value = [...applied] // fails when something else than the server answers
    } catch {
      if (own === newest) isLoaded = false // the next one who asks tries again
    }
  }

  // Another firm has other packs. Who shows the list already gets the new one without asking.
  watch(
    () => auth.tenant?.id,
    (tenantId) => {
      const isWanted = newest > 0
      newest += 1
      ids.value = []
      isLoaded = false
      if (isWanted && tenantId) void load()
    },
  )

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
