import type { AuthSession } from '@vandrel/shared/wire/session'
import type { SpaceEntry, SpaceList } from '@vandrel/shared/wire/spaces'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { errorMessage, isAbortError, isApiError, unusableAnswer } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { onSessionEnd, watchSession } from '@/api/session'
import { spacesApi } from '@/api/tables/spacesApi'
import { clearAllCaches, loadCache, saveCache } from '@/offline/listCache'
import { reportUnless } from '@/platform/failures'
import { useAuthStore } from '../auth'
import { confirmEndOfSession, confirmWaiting } from '../confirm'
import { runBeforeLogout } from './beforeLogout'

export interface SwitchOptions {
  /** `false` stays on the page; who does that must refresh what it shows. */
  reload?: boolean
  /** Where the page loads anew. */
  path?: string
}

export const spaceLabel = (space: Pick<SpaceEntry, 'kind' | 'name'>) =>
  space.kind === 'personal' ? 'Privat' : space.name || 'Firma'

/** What the screens say there that look after other people. */
export const ONLY_FOR_YOU = 'Dein privater Bereich ist nur für Dich. Niemand anderes kann hinein.'

/** The back button may bring back this page as the browser has kept it: it then loads anew, too. */
function leaveFor(path: string) {
  addEventListener('pageshow', ({ persisted }) => persisted && window.location.reload())
  // The same address keeps its step in the history, which is one of the new space from now on.
  if (new URL(path, location.href).href === location.href)
    history.replaceState({ ...history.state, space: null }, '')
  window.location.assign(path)
}

/** The firms of the user and their private space. Going over to one exchanges the whole session. */
export const useSpacesStore = defineStore('spaces', () => {
  const auth = useAuthStore()

  const items = ref<SpaceEntry[]>([])
  const currentTenantId = ref<string | null>(null)
  const hasPersonal = ref(false)
  const loaded = ref(false)
  const loading = ref(false)
  const error = ref<string | null>(null)
  const switching = ref<string | null>(null)
  const creating = ref(false)

  const current = computed(
    () =>
      items.value.find((space) => space.current) ??
      items.value.find((space) => space.tenantId === currentTenantId.value) ??
      null,
  )
  const companies = computed(() => items.value.filter((space) => space.kind === 'company'))
  const personal = computed(() => items.value.find((space) => space.kind === 'personal') ?? null)
  const inPersonal = computed(() => current.value?.kind === 'personal')
  const homeCompany = computed(
    () => companies.value.find((space) => space.home) ?? companies.value[0] ?? null,
  )

  let running: Promise<void> | undefined

  function take(list: SpaceList) {
    items.value = [...list.items]
    currentTenantId.value = list.currentTenantId
    hasPersonal.value = list.hasPersonal
  }

  /** Without network, too, the screens must say in which space they are. */
  async function takeKept() {
    const isSameSession = watchSession()
    const kept = await loadCache<SpaceList>('spaces', auth.user?.id)
    if (kept && items.value.length === 0 && isSameSession()) take(kept.data)
  }

  async function fetchList() {
    loading.value = true
    error.value = null
    void takeKept()
    try {
      const answer = await spacesApi.list()
      if (!Array.isArray(answer?.items)) throw unusableAnswer()
      take(answer)
      loaded.value = true
      // In a firm, the device keeps no trace of the private space.
      const kept = inPersonal.value ? answer : { ...answer, items: companies.value, hasPersonal: false }
      if (inPersonal.value || current.value?.home === false) void saveCache('spaces', auth.user?.id, kept)
    } catch (failure) {
      reportUnless(failure, isApiError)
      if (!isAbortError(failure)) error.value = errorMessage(failure)
    }
  }

  /** Never fails; `error` tells what went wrong. */
  function load({ force = false } = {}): Promise<void> {
    if (loaded.value && !force) return Promise.resolve()
    if (running) return running
    const own = fetchList().finally(() => {
      if (running !== own) return
      running = undefined
      loading.value = false
    })
    running = own
    return own
  }

  async function ensurePersonal(): Promise<SpaceEntry> {
    if (personal.value) return personal.value
    creating.value = true
    try {
      const { space } = await spacesApi.createPersonal()
      items.value = [...items.value.filter(({ tenantId }) => tenantId !== space.tenantId), space]
      hasPersonal.value = true
      return space
    } finally {
      creating.value = false
    }
  }

  const applySession = (session: AuthSession) => auth.setSession(session)

  function markCurrent(space: SpaceEntry, known: SpaceEntry[]) {
    const isListed = known.some(({ tenantId }) => tenantId === space.tenantId)
    const all = isListed ? known : [...known, space]
    items.value = all.map((item) => ({ ...item, current: item.tenantId === space.tenantId }))
    currentTenantId.value = space.tenantId
    hasPersonal.value = personal.value !== null
  }

  async function switchTo(
    tenantId: string,
    { reload = true, path = '/' }: SwitchOptions = {},
  ): Promise<SpaceEntry> {
    const isSameSession = watchSession()
    switching.value = tenantId
    try {
      const { clearOfflineStock } = await import('@/offline/stock') // before anything has changed: it may fail
      const mayGo = (await confirmEndOfSession()) && (await confirmWaiting('switch'))
      if (mayGo) await runBeforeLogout({ isSwitch: true })
      if (!mayGo || !isSameSession()) throw sessionEnded() // screens say nothing of that
      const answer = await spacesApi.switchTo(tenantId)
      const known = items.value // the end of the session empties the list, but the user's spaces are the same
      const stored = applySession(answer)
      markCurrent(answer.space, known)
      await stored
      // What this device keeps of the former space has no place in the new one.
      await Promise.all([clearAllCaches(), clearOfflineStock()])
      if (reload) leaveFor(path)
      return answer.space
    } finally {
      switching.value = null
    }
  }

  const openPersonal = async (options?: SwitchOptions) => switchTo((await ensurePersonal()).tenantId, options)

  onOvertaken(() => error.value && load({ force: true }))

  function reset() {
    items.value = []
    currentTenantId.value = null
    hasPersonal.value = false
    loaded.value = false
    loading.value = false
    error.value = null
    running = undefined
  }
  onSessionEnd(reset)

  return {
    items,
    currentTenantId,
    hasPersonal,
    loaded,
    loading,
    error,
    switching,
    creating,
    current,
    companies,
    personal,
    inPersonal,
    homeCompany,
    load,
    ensurePersonal,
    switchTo,
    openPersonal,
    applySession,
    reset,
  }
})
