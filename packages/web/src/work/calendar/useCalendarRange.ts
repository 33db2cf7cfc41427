import type { CalendarRange } from '@vandrel/shared/wire/calendar'
import { ref, shallowRef, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { keptSince } from '@/api/client'
import { errorMessage, isAbortError, isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { sliceRange, useCalendarStore } from '@/stores/calendar'
import type { DayRange } from '@/stores/calendar/entryDays'

/**
 * The entries of the wanted days: first what the device holds of them, then the server's answer. The former days'
 * entries stay until one of the two is there.
 */
export function useCalendarRange(wanted: () => DayRange | null) {
  const calendar = useCalendarStore()
  const range = shallowRef<CalendarRange | null>(null)
  const loading = ref(true)
  const error = ref<string | null>(null)
  /** When the entries stood like this, where the server can't be asked whether they still do. */
  const oldSince = ref<number | null>(null)
  const loads = latest()
  let shownAt = 0

  async function load() {
    // An overtaken request is left to finish: its answer may still renew what the device holds.
    const { isCurrent } = loads.start()
    const days = wanted()
    if (!days) return
    error.value = null
    loading.value ||= !range.value

    const shown = range.value && sliceRange(range.value, days.from, days.to)
    const kept = await calendar.peek(days.from, days.to)
    const held = kept ?? shown
    if (!isCurrent()) return
    if (kept) shownAt = calendar.savedAt
    if (held) range.value = held
    loading.value = !held

    try {
      const answer = await calendar.range(days.from, days.to)
      if (!isCurrent()) return
      const keptAt = keptSince(answer)
      // Without network this is how just these days were last seen; what is held of them may be newer.
      if (!held || !keptAt || keptAt > shownAt) {
        range.value = answer
        shownAt = keptAt ?? Date.now()
      }
      oldSince.value = keptAt && shownAt
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      if (!isCurrent() || isAbortError(failure)) return
      oldSince.value = held && shownAt
      if (held) return
      error.value = errorMessage(failure)
      range.value = null
    } finally {
      if (isCurrent()) loading.value = false
    }
  }
  watch(wanted, load, { immediate: true })

  /** What the device holds is out of date too, whichever days are on the screen. */
  const reloadAfterChange = () => Promise.all([load(), calendar.renew()])

  onOvertaken(reloadAfterChange)

  return { range, loading, error, oldSince, load, reloadAfterChange }
}
