import { ref } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'

/** Sends a form: one run at a time, and a refusal stays as a line below it. */
export function useSending<Args extends unknown[]>(work: (...args: Args) => Promise<unknown>) {
  const sending = ref(false)
  const refusal = ref<string | null>(null)

  async function send(...args: Args) {
    if (sending.value) return
    sending.value = true
    refusal.value = null
    try {
      await work(...args)
    } catch (failure) {
      if (!isAbortError(failure)) refusal.value = explainFailure(failure)
    } finally {
      sending.value = false
    }
  }

  return { sending, refusal, send }
}
