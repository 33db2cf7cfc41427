import { defineStore, storeToRefs } from 'pinia'
import { onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { lookWhenAnswered } from '@/api/client'
import { isApiError, isUnreached } from '@/api/errors'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { packsApi } from '@/api/tables/packsApi'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { onAppResume, onNetworkChange } from '@/platform/network'

const useAppliedPacksStore = defineStore('appliedPacks', () => {
  const ids = shallowRef<readonly string[]>([])
  const loads = latest()
  let isLoaded = false
  let wasAskedFor = false
  let isKnown = false
  let loading: Promise<void> | undefined

  const ask = () => (loading = fetchIds())

  function load() {
    isKnown = false // a pack may just have been applied
    return ask()
  }

  async function fetchIds() {
    const run = loads.start()
    isLoaded = wasAskedFor = true
    const answer = await packsApi.list().catch((error) => {
      reportUnless(error, isApiError)
      if (isUnreached(error)) lookWhenAnswered('/api/packs')
    })
    if (!run.isCurrent()) return
    if (answer && Array.isArray(answer.applied)) {
      ids.value = answer.applied
      isKnown = true
    } else isLoaded = false // the next one who asks tries again
  }

  const ensure = () => void (isLoaded || load())

  async function whenKnown() {
    if (!isKnown) ensure()
    while (!isKnown && loading) {
      const awaited = loading
      await awaited
      if (awaited === loading) break
    }
    return isKnown
  }

  onSessionEnd(() => {
    loads.cancel()
    ids.value = []
    isLoaded = isKnown = false
  })
  // A menu begun on a dead line would lack the trade's rooms until the app is opened anew. A phone's app stays open for
  // weeks, in which a pack may be applied.
  const look = () => void (sessionOwner() && wasAskedFor && ask())
  const tryAgain = () => isLoaded || look()
  onOvertaken(tryAgain)
  onScopeDispose(onAppResume(look))
  onScopeDispose(onNetworkChange(tryAgain))
  // Who shows the list already gets that of the next firm without asking.
  watch(sessionOwner, (owner) => owner && wasAskedFor && !isLoaded && void load())

  return { ids, load, ensure, whenKnown }
})

/** The packs that the firm has applied, loaded the first time; empty until the server has answered. */
export function useAppliedPacks(): Readonly<Ref<readonly string[]>> {
  const store = useAppliedPacksStore()
  store.ensure()
  return storeToRefs(store).ids
}

/** What is known so far, without asking the server. */
export const currentAppliedPacks = () => useAppliedPacksStore().ids

/** Waits for the list, unless it is there. False when the server didn't tell: an empty list then means nothing. */
export const awaitAppliedPacks = () => useAppliedPacksStore().whenKnown()

/** After a pack has been applied. */
export function reloadAppliedPacks() {
  void useAppliedPacksStore().load()
}
