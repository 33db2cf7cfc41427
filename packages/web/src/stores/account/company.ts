import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { api } from '@/api/tables/api'
import { latest } from '@/platform/latest'

/** The firm's address, tax and bank data. */
export const useCompanyStore = defineStore('company', () => {
  const data = shallowRef<CompanyRecord | null>(null)
  const loading = ref(false)
  const saving = ref(false)
  /** Why the last load failed, in German. */
  const error = ref<string | null>(null)
  const loads = latest()
  let running: Promise<CompanyRecord | null> | undefined

  async function ask(): Promise<CompanyRecord | null> {
    const run = loads.start()
    loading.value = true
    error.value = null
    try {
      const record = await api.settings.company.get(run.signal)
      if (run.isCurrent()) data.value = record
    } catch (failure) {
      if (run.isCurrent() && !isAbortError(failure)) error.value = explainFailure(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
    return data.value
  }

  /** Gives the former record when the load fails. Who asks while it loads waits for the same answer. */
  function load(): Promise<CompanyRecord | null> {
    const run = (running ??= ask().finally(() => {
      if (running === run) running = undefined
    }))
    return run
  }

  /** `look` is given the record that the patch is about to change. */
  async function save(
    patch: Partial<CompanyRecord>,
    look?: (now: CompanyRecord) => void,
  ): Promise<CompanyRecord> {
    saving.value = true
    try {
      look?.(await api.settings.company.get())
      const record = await api.settings.company.patch(patch)
      loads.cancel() // its answer may be from before the change
      loading.value = false
      return (data.value = record)
    } finally {
      saving.value = false
    }
  }

  function reset() {
    loads.cancel()
    running = undefined
    data.value = error.value = null
    loading.value = saving.value = false
  }
  onSessionEnd(reset)

  return { data, loading, saving, error, load, save, reset }
})
