import type { CaseDetail, CaseKind, CaseRecord, CaseStatus } from '@vandrel/shared/wire/cases'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { hasChangedSince, onOvertaken } from '@/api/changes'
import { keptSince } from '@/api/client'
import { isRecordGone } from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { api } from '@/api/tables/api'
import { dropCache, loadCache, saveCache } from '@/offline/listCache'
import { clearSiteCache } from '@/offline/siteCache'
import { latest } from '@/platform/latest'
import { dropWorkerLists } from '@/platform/workerLists'
import { optimistic } from '@/api/optimistic'
import { useAuthStore } from './auth'
import { loadFailure } from './pagedLists'

export const CASES_FRESH_MS = 30_000
const CACHE = 'cases'

interface NewCase {
  name: string
  kind: CaseKind
  number?: string | null
}

/** The one worked on last comes first. */
export function sortCases(cases: readonly CaseRecord[]) {
  return cases.toSorted((one, other) => {
    const [mine, theirs] = [one.lastActivity ?? '', other.lastActivity ?? '']
    if (mine === theirs) return one.name.localeCompare(other.name, 'de')
    return mine > theirs ? -1 : 1
  })
}

/**
 * By name. Those that share one are told apart by their number; the server reads it, too, where a label is saved. Law
 * offices look for a file by it, so it stands below the others.
 */
export function projectChoices(projects: readonly Pick<CaseRecord, 'id' | 'name' | 'number'>[]) {
  const names = projects.map(({ name }) => name).toSorted()
  const shared = new Set(names.filter((name, at) => name === names[at + 1]))
  return projects.map(({ id, name, number }) =>
    number && shared.has(name)
      ? { value: id, label: `${name} · ${number}` }
      : { value: id, label: name, description: number ?? undefined },
  )
}

/** Which other file bears the number already. That may be meant, so it is said and not refused. */
export function fileNumberHint(typed: string, cases: readonly CaseRecord[], ownId?: string) {
  const number = typed.trim()
  const other = cases.find((one) => number && one.number === number && one.id !== ownId)
  return other && `Dieses Aktenzeichen hat schon „${other.name}“.`
}

export function toCaseRecord(detail: CaseDetail): CaseRecord {
  const { id, kind, name, number, status, documentCount, openDeadlines, lastActivity, meta } = detail
  return { id, kind, name, number, status, documentCount, openDeadlines, lastActivity, meta }
}

/** The firm's projects and cases. The list as last seen shows at once, the server's answer replaces it. */
export const useCasesStore = defineStore('cases', () => {
  const auth = useAuthStore()

  const list = ref<CaseRecord[]>([])
  const loaded = ref(false)
  const loading = ref(false)
  const error = ref<string | null>(null)
  const fromCache = ref(false)
  const stateAt = ref<number | null>(null)
  const details = ref<Record<string, CaseDetail>>({})
  const detailLoading = ref<Record<string, boolean>>({})
  const detailError = ref<Record<string, string | null>>({})

  const sorted = computed(() => sortCases(list.value))
  const active = computed(() => sorted.value.filter(({ status }) => status === 'active'))
  /** Those that a document may be given. */
  const assignable = computed(() => sorted.value.filter(({ status }) => status !== 'archived'))

  const listLoads = latest()
  let loadedAt = 0
  let detailLoads = 0
  /** The number of the load that each held detail comes from. */
  const shownLoads = new Map<string, number>()

  const keepOnDevice = () => void saveCache(CACHE, auth.user?.id, list.value)
  function replaceInList(record: CaseRecord) {
    list.value = list.value.map((held) => (held.id === record.id ? record : held))
  }

  async function showCached() {
    const isSameSession = watchSession()
    const cached = await loadCache<CaseRecord[]>(CACHE, auth.user?.id)
    if (!cached || !Array.isArray(cached.data) || loaded.value || !isSameSession()) return
    list.value = cached.data
    fromCache.value = true
    stateAt.value = cached.savedAt
  }

  async function askForList() {
    const run = listLoads.start()
    const askedAt = Date.now()
    loading.value = true
    try {
      const answer = await api.cases.list({ status: 'all' }, run.signal)
      if (!run.isCurrent()) return
      const unlisted = new Set([...list.value.map(({ id }) => id), ...Object.keys(details.value)])
      for (const { id } of answer) unlisted.delete(id)
      list.value = answer
      loaded.value = true
      fromCache.value = keptSince(answer) !== null
      error.value = null
      stateAt.value = keptSince(answer) ?? Date.now()
      loadedAt = hasChangedSince(askedAt) ? 0 : stateAt.value
      if (fromCache.value) return
      keepOnDevice()
      if (loadedAt) unlisted.forEach(forgetUnlisted) // else it may just have been made
    } catch (failure) {
      if (run.isCurrent()) error.value = loadFailure(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  async function fetchList({ force = false } = {}) {
    onOvertaken(fetchList)
    const isFresh = Date.now() - loadedAt < CASES_FRESH_MS && !hasChangedSince(loadedAt)
    if (!force && isFresh) return
    await Promise.all([askForList(), list.value.length === 0 && !loaded.value ? showCached() : undefined])
  }

  /** Never fails: after a failure it gives what was held before. */
  async function fetchDetail(id: string, { force = false } = {}): Promise<CaseDetail | null> {
    if (details.value[id] && !force) return details.value[id]
    const load = ++detailLoads
    const isOutdated = () => load < (shownLoads.get(id) ?? 0)
    detailLoading.value = { ...detailLoading.value, [id]: true }
    let failed: string | null = null
    let isGone = false
    try {
      const detail = await api.cases.get(id)
      if (isOutdated()) return details.value[id] ?? null // a load that began later has answered already
      shownLoads.set(id, load)
      details.value = { ...details.value, [id]: detail }
      replaceInList(toCaseRecord(detail))
    } catch (failure) {
      if (isOutdated()) return details.value[id] ?? null
      failed = loadFailure(failure)
      isGone = isRecordGone(failure)
    }
    detailError.value = { ...detailError.value, [id]: failed }
    detailLoading.value = { ...detailLoading.value, [id]: false }
    if (isGone) forget(id)
    return details.value[id] ?? null
  }

  /** Deleted, or hidden from the user: what is still held must not pass for it. */
  function forget(id: string) {
    dropWorkerLists() // its papers and deadlines stand there, too
    delete details.value[id]
    clearSiteCache(id)
    list.value = list.value.filter((held) => held.id !== id)
    if (loaded.value) keepOnDevice()
  }

  /** Whoever has it open must learn why it goes, and get back what they were typing there. */
  const forgetUnlisted = (id: string) =>
    details.value[id] ? void fetchDetail(id, { force: true }) : forget(id)

  async function create({ name, kind, number }: NewCase) {
    const created = await api.cases.create({ name, kind, ...(number && { number }) }, list.value)
    list.value = [created, ...list.value.filter(({ id }) => id !== created.id)]
    loaded.value = true
    keepOnDevice()
    return created
  }

  async function setStatus(id: string, status: CaseStatus) {
    const changed = await api.cases.patch(id, { status })
    replaceInList(changed)
    if (details.value[id]) details.value[id].status = changed.status
    keepOnDevice()
    return changed
  }

  /** Gives the deadline, if it is held. */
  async function setDeadlineStatus(id: string, deadlineId: string, status: Deadline['status']) {
    const detail = details.value[id]
    const deadline = detail?.deadlines.find((held) => held.id === deadlineId)
    if (!deadline) return
    const records = [detail, list.value.find((held) => held.id === id)]
    const opened = Number(status === 'open') - Number(deadline.status === 'open')
    function count(step: number) {
      for (const record of records)
        if (record) record.openDeadlines = Math.max(0, record.openDeadlines + step)
    }

    await optimistic(
      (set) => {
        set(deadline, { status })
        count(opened)
        return () => count(-opened)
      },
      () => api.deadlines.patch(deadlineId, status, deadline.dueDate),
    )
    return deadline
  }

  function reset() {
    listLoads.cancel()
    list.value = []
    details.value = {}
    detailLoading.value = {}
    detailError.value = {}
    loaded.value = loading.value = fromCache.value = false
    error.value = stateAt.value = null
    loadedAt = 0
    void dropCache(CACHE)
  }
  onSessionEnd(reset)

  return {
    list,
    loaded,
    loading,
    error,
    fromCache,
    stateAt,
    details,
    detailLoading,
    detailError,
    sorted,
    active,
    assignable,
    fetchList,
    fetchDetail,
    create,
    setStatus,
    setDeadlineStatus,
    reset,
  }
})
