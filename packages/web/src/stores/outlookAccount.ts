/*
 * Keeps the server's last answer about the integration and derives the connection state from it. A
 * load replaces the answer, and the end of the session clears it, so the next user doesn't start
 * with it.
 */
import type { MicrosoftIntegration } from '@vandrel/shared/wire/microsoft'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { integrationsApi } from '@/api/tables/integrationsApi'

/** Whether the user's Microsoft 365 account is connected. */
export const useOutlookAccountStore = defineStore('outlook-account', () => {
  const account = shallowRef<MicrosoftIntegration | null>(null)
  const loading = ref(false)
  const error = ref<string | null>(null)

  const status = computed(() => account.value?.status ?? null)
  const connected = computed(() => status.value === 'connected')
  // Until a first answer is there this counts as configured, while `connected` is false.
  const configured = computed(() => account.value?.configured ?? true)

  /** A failure stays in `error`, and the account as it was. */
  async function load() {
    loading.value = true
    error.value = null
    try {
      account.value = await integrationsApi.status()
    } catch (failure) {
      if (!isAbortError(failure)) error.value = explainFailure(failure)
    } finally {
      loading.value = false
    }
    // After a failed or aborted load this is still the earlier answer, or null if there was none.
    return account.value
  }

  onSessionEnd(() => (account.value = error.value = null))

  return { account, loading, error, status, connected, configured, load }
})
