/*
 * Watches the complete date ranges of a form and the network, and after a debounced delay asks the
 * server for one range after another. Each answer goes into the caller's counts under the key of
 * its range.
 */
import {
  completeDateRanges,
  computedDependencies,
  dateRangeKey,
  type FormLevel,
  type FormValues,
  type WorkdayCount,
} from '@vandrel/shared'
import { computed, onScopeDispose, watch } from 'vue'
import { isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { debounce } from '@/platform/debounce'
import { reportUnless } from '@/platform/failures'
import { learnFederalState } from '@/stores/account/federalState'
import { useOfflineStore } from '@/stores/offline'

const STILL_MS = 250

/** Asks the server for the working days of each range that is entered: it knows the firm's holidays. */
export function useServerWorkdays(
  schema: () => FormLevel | null,
  values: () => FormValues,
  /** Takes the answers. */
  counts: Record<string, WorkdayCount>,
) {
  const offline = useOfflineStore()
  const asked = new Set<string>()
  const ranges = () => completeDateRanges(schema() ?? { fields: [] }, values())

  const askAll = debounce(async () => {
    for (const range of ranges()) {
      const key = dateRangeKey(range)
      // A range that is answered or still under way in an overlapping run isn't asked twice. One
      // skipped offline gets its turn when the watcher below sees the network return.
      if (!offline.online || counts[key] || asked.has(key)) continue
      asked.add(key)
      try {
        counts[key] = await api.forms.workdays(range.from, range.to)
      } catch (error) {
        reportUnless(error, isApiError) // the device's own count stays
      } finally {
        // Also after a failure, so that the next change can ask for this range again.
        asked.delete(key)
      }
    }
  }, STILL_MS)
  onScopeDispose(askAll.cancel)

  // Joined into one string, the keys compare by value; a new array would count as a change each
  // time.
  watch([() => ranges().map(dateRangeKey).join(), () => offline.online], askAll, { immediate: true })

  const countsDays = computed(() => computedDependencies(schema() ?? { fields: [] }).size > 0)
  watch([countsDays, () => offline.online], ([isCounting]) => isCounting && learnFederalState(), {
    immediate: true,
  })
}
