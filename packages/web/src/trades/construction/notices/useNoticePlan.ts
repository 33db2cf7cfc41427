/*
 * Each change of the request withdraws the running preview and starts the pause again; once it is
 * over, the answer goes into the returned ref, if its run is still the current one.
 */
import type { BauNoticePlan, BauNoticeRequest } from '@vandrel/shared/wire/construction'
import { onScopeDispose, shallowRef, watch } from 'vue'
import { isApiError } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { debounce } from '@/platform/debounce'
import { rethrowUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'

const REST_MS = 300

/** What the letter would enter, asked for once the typing rests. Without a request there is no plan to ask for. */
export function useNoticePlan(wanted: () => { caseId: string; request: BauNoticeRequest } | null) {
  const plan = shallowRef<BauNoticePlan | null>(null)
  const previews = latest()

  const ask = debounce(async () => {
    // Read after the pause, so the newest input is sent.
    const now = wanted()
    if (!now) return
    const run = previews.start()
    try {
      const answer = await bauApi.previewNotice(now.caseId, now.request, run.signal)
      if (run.isCurrent()) plan.value = answer.plan
    } catch (failure) {
      rethrowUnless(failure, isApiError)
      if (run.isCurrent()) plan.value = null
    }
  }, REST_MS)

  // Compared as text, because an equal object built anew is no change.
  watch(
    () => JSON.stringify(wanted()),
    () => {
      // No answer to the former request may land during the new pause.
      previews.cancel()
      ask()
    },
    { immediate: true },
  )
  onScopeDispose(ask.cancel)

  return plan
}
