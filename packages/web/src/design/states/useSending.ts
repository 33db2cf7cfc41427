import { ref } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'

/** Sends a sheet's form: one run at a time, and a refusal stays below the form. */
export function useSending(work: () => Promise<unknown>) {
  const sending = ref(false)
  const refusal = ref<string | null>(null)

  async function send() {
    if (sending.value) return
    sending.value = true
    refusal.value = null
    try {
      await work()
    } catch (failure) {
      if (!isAbortError(failure)) refusal.value = explainFailure(failure)
    } finally {
      sending.value = false
    }
  }

  return { sending, refusal, send }
}
