import type { CalendarRange } from '@vandrel/shared/wire/calendar'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { keptSince } from '@/api/client'
import { isKnownFailure } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { calendarApi } from '@/api/tables/calendarApi'
import { dropCache, loadCache, saveCache } from '@/offline/listCache'
import { reportUnless } from '@/platform/failures'
import { useAuthStore } from '../auth'
import { sliceRange, warmWindow } from './entryDays'

export { overlaps, sliceRange, WARM_DAYS, warmWindow } from './entryDays'

const CACHE = 'calendar'
const FRESH_MS = 60_000

/** Holds the days around today in memory and on the device, so that they show at once and without network. */
export const useCalendarStore = defineStore('calendar', () => {
  const auth = useAuthStore()
  const held = shallowRef<CalendarRange | null>(null)
  /** When the answer came that the window is cut from. */
  const savedAt = ref(0)
  /** On a slow line, an answer from before a change may come after the one that tells of it. */
  const asks = { sent: 0, kept: 0 }

  /** Raised whenever the window is forgotten: what was asked for before must not fill it again. */
  let generation = 0
  let hydration: Promise<void> | undefined
  let warming: Promise<void> | undefined

  async function readDeviceCopy() {
    const askedIn = generation
    const copy = await loadCache<CalendarRange>(CACHE, auth.user?.id)
    if (!copy || held.value || askedIn !== generation) return
    if (!Array.isArray(copy.data.items) || !Array.isArray(copy.data.sources)) return
    held.value = copy.data
    savedAt.value = copy.savedAt
  }

  const hydrate = () => (held.value ? undefined : (hydration ??= readDeviceCopy()))

  function keepWindowOf(answer: CalendarRange) {
    const { from, to } = warmWindow()
    const slice = sliceRange(answer, from, to)
    if (!slice) return false
    held.value = slice
    savedAt.value = Date.now()
    void saveCache(CACHE, auth.user?.id, slice)
    return true
  }

  /** Fetches the days; an answer that covers the window renews it. */
  async function range(from: string, to: string, signal?: AbortSignal): Promise<CalendarRange> {
    const askedIn = generation
    const ask = ++asks.sent
    const answer = await calendarApi.range(from, to, { signal })
    if (askedIn === generation && ask > asks.kept && keptSince(answer) === null && keepWindowOf(answer))
      asks.kept = ask
    return answer
  }

  /** What the window holds of the days, however old; null when it doesn't hold them all. */
  async function peek(from: string, to: string): Promise<CalendarRange | null> {
    await hydrate()
    return held.value && sliceRange(held.value, from, to)
  }

  /** Fetches the window however young it is, as after a change. Never rejects. */
  async function renew() {
    const { from, to } = warmWindow()
    await range(from, to).catch((failure) => reportUnless(failure, isKnownFailure))
  }

  async function renewIfOld() {
    const askedIn = generation
    await hydrate()
    const isFresh = held.value?.from === warmWindow().from && Date.now() - savedAt.value < FRESH_MS
    if (!isFresh && askedIn === generation) await renew()
  }

  function warm(): Promise<void> {
    if (warming) return warming
    const run = renewIfOld().finally(() => {
      if (warming === run) warming = undefined
    })
    return (warming = run)
  }

  function forget() {
    generation += 1
    held.value = null
    savedAt.value = 0
    hydration = warming = undefined
  }
  onSessionEnd(forget) // the device's copy bears its owner's name, and may stay

  async function reset() {
    forget()
    await dropCache(CACHE)
  }

  return { window: held, savedAt, warm, renew, peek, range, reset }
})
