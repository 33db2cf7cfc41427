import type { DeadlineCalcRequest, DeadlineCalcResult } from '@vandrel/shared/wire/law'
import { onScopeDispose, ref, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'
import { kanzleiApi } from '@/api/tables/kanzleiApi'
import { debounce } from '@/platform/debounce'
import { latest } from '@/platform/latest'

const QUIET_MS = 300

/** Asks the server again when the request has changed and rests. What it shows always belongs to the request. */
export function useCalculation(request: MaybeRefOrGetter<DeadlineCalcRequest | null>) {
  const result = shallowRef<DeadlineCalcResult | null>(null)
  const error = ref('')
  const calculating = ref(false)
  const runs = latest()

  const ask = debounce(async (asked: DeadlineCalcRequest) => {
    const run = runs.start()
    try {
      const answer = await kanzleiApi.berechnen(asked, run.signal)
      if (!run.isCurrent()) return
      result.value = answer
      error.value = ''
    } catch (failure) {
      if (run.isCurrent() && !isAbortError(failure)) error.value = explainFailure(failure)
    } finally {
      if (run.isCurrent()) calculating.value = false
    }
  }, QUIET_MS)
  onScopeDispose(ask.cancel)

  function calculate() {
    // At once, not when the next call begins: until then an old answer would stand under other inputs.
    runs.cancel()
    ask.cancel()
    result.value = null
    const asked = toValue(request)
    calculating.value = asked !== null
    if (asked) ask(asked)
  }
  watch(() => JSON.stringify(toValue(request)), calculate, { immediate: true, flush: 'sync' })

  return { result, error, calculating, calculate }
}
