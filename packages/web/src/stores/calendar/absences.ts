import { todayIso } from '@vandrel/shared'
import type {
  AbsenceBalance,
  AbsencePolicy,
  AbsenceRequest,
  SickReport,
  TeamAbsenceRange,
  TodayAbsentEntry,
} from '@vandrel/shared/wire/absences'
import { defineStore } from 'pinia'
import { onScopeDispose, ref, shallowRef } from 'vue'
import { onSessionEnd } from '@/api/session'
import { absencesApi } from '@/api/tables/absencesApi'

const rangeKey = (from: string, to: string) => `${from}|${to}`

/** Who is away. Every change of an absence passes through here and raises `version`, on which the views load again. */
export const useAbsencesStore = defineStore('absences', () => {
  const teamCache = shallowRef(new Map<string, TeamAbsenceRange>())
  /** `day` is the one that it was asked on: a tab may stay open overnight. */
  const todayList = shallowRef<{ day: string; items: TodayAbsentEntry[] } | null>(null)
  /** Of the current year. */
  const myBalance = shallowRef<AbsenceBalance | null>(null)
  const settings = shallowRef<AbsencePolicy | null>(null)
  const version = ref(0)

  const peekTeam = (from: string, to: string) => teamCache.value.get(rangeKey(from, to)) ?? null

  async function team(from: string, to: string, options: { fresh?: boolean; signal?: AbortSignal } = {}) {
    const cached = peekTeam(from, to)
    if (cached && !options.fresh) return cached
    const range = await absencesApi.team(from, to, options.signal)
    teamCache.value = new Map(teamCache.value).set(rangeKey(from, to), range)
    return range
  }

  async function loadToday() {
    const askedAt = version.value
    const day = todayIso()
    const list = await absencesApi.today()
    // Its reader only asks while there is none, so a list from before a change would stay.
    if (askedAt === version.value) todayList.value = { ...list, day }
    return list
  }

  async function loadBalance(year?: number) {
    const balance = await absencesApi.balance({ year })
    if (year === undefined || year === new Date().getFullYear()) myBalance.value = balance
    return balance
  }

  async function loadSettings() {
    return (settings.value = await absencesApi.settings())
  }

  function forgetAnswers() {
    teamCache.value = new Map()
    myBalance.value = todayList.value = null
  }

  function invalidate() {
    forgetAnswers()
    version.value++
  }

  async function change<Answer>(request: Promise<Answer>) {
    const answer = await request
    invalidate()
    return answer
  }

  onScopeDispose(
    onSessionEnd(() => {
      forgetAnswers()
      settings.value = null
    }),
  )

  return {
    teamCache,
    todayList,
    myBalance,
    settings,
    version,
    peekTeam,
    team,
    loadToday,
    loadBalance,
    loadSettings,
    invalidate,
    create: (body: AbsenceRequest) => change(absencesApi.create(body)),
    reportSick: (body: SickReport) => change(absencesApi.reportSick(body)),
    decide: (id: string, approve: boolean, note = '') =>
      change(absencesApi.decide(id, { approve, note: note.trim() || undefined })),
    cancel: (id: string) => change(absencesApi.cancel(id)),
    /** It may give leave back. */
    sendCertificate: (id: string, file: File) => change(absencesApi.uploadCertificate(id, file)),
    update: (id: string, patch: { expectedEnd: string | null }) => change(absencesApi.update(id, patch)),
  }
})
