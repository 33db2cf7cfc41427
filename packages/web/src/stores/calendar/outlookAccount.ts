import type { MicrosoftIntegration, MicrosoftPollStatus } from '@vandrel/shared/wire/microsoft'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { onOvertaken } from '@/api/changes'
import { explainFailure, isAbortError, isApiError } from '@/api/errors'
import { poll } from '@/api/poll'
import { onSessionEnd } from '@/api/session'
import { integrationsApi } from '@/api/tables/integrationsApi'
import { mailApi } from '@/api/tables/mailApi'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'

/** A sign-in at Microsoft that waits for the user to type the code there. */
export interface DeviceCodePrompt {
  userCode: string
  verificationUri: string
  /** Milliseconds since the epoch. */
  expiresAt: number
  /** Seconds between two polls. */
  interval: number
  message: string
}

const DEFAULT_INTERVAL = 5

export const DEVICE_CODE_TEXTS = {
  expired: 'Der Code ist abgelaufen. Hol Dir einen neuen.',
  declined: 'Die Anmeldung wurde bei Microsoft abgelehnt.',
  error: 'Die Anmeldung hat nicht geklappt. Versuch es noch einmal.',
  not_started: 'Es läuft gerade keine Anmeldung. Hol Dir einen neuen Code.',
} as const

const failureText = (status: string) =>
  (DEVICE_CODE_TEXTS as Record<string, string>)[status] ?? DEVICE_CODE_TEXTS.error

/** The user's connection to Microsoft 365. A sign-in goes on here when the screen that began it has closed. */
export const useOutlookAccountStore = defineStore('outlook-account', () => {
  const account = shallowRef<MicrosoftIntegration | null>(null)
  const loading = ref(false)
  const error = ref<string | null>(null)
  const code = shallowRef<DeviceCodePrompt | null>(null)
  const connecting = ref(false)
  const connectError = ref<string | null>(null)
  const syncing = ref(false)
  /** The server goes on waiting for it. */
  let givenUp: string | undefined

  const status = computed(() => account.value?.status ?? null)
  const connected = computed(() => status.value === 'connected')
  /** Was connected, and brings nothing any more. */
  const isBroken = computed(() => status.value === 'reauth' || status.value === 'error')
  const configured = computed(() => account.value?.configured ?? true)

  const loads = latest()
  const nextPoll = poll(() => pollOnce().then(() => null), { immediate: false })
  const pollIn = (seconds: number) => nextPoll.start(Math.max(1, seconds) * 1_000)

  /** Takes what a change gave. A load that began before it would bring the former state back. */
  function take(changed: MicrosoftIntegration) {
    loads.cancel()
    loading.value = false
    account.value = changed
  }

  /** A failure stays in `error`, and the account as it was. */
  async function load() {
    onOvertaken(load)
    const run = loads.start()
    loading.value = true
    error.value = null
    try {
      const answer = await integrationsApi.status(run.signal)
      if (run.isCurrent()) {
        account.value = answer
        resume(answer)
      }
    } catch (failure) {
      if (run.isCurrent() && !isAbortError(failure)) error.value = explainFailure(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
    return account.value
  }

  function resume({ status, pending }: MicrosoftIntegration) {
    if (status !== 'pending' || !pending || code.value || pending.userCode === givenUp) return
    const { userCode, verificationUri, expiresAt } = pending
    code.value = {
      userCode,
      verificationUri,
      expiresAt: Date.parse(expiresAt),
      interval: DEFAULT_INTERVAL,
      message: '',
    }
    pollIn(DEFAULT_INTERVAL)
  }

  async function startConnect() {
    connecting.value = true
    connectError.value = null
    try {
      const { expiresIn, ...prompt } = await integrationsApi.connect()
      code.value = { ...prompt, expiresAt: Date.now() + expiresIn * 1_000 }
      pollIn(prompt.interval)
    } catch (failure) {
      if (!isAbortError(failure)) connectError.value = explainFailure(failure)
    } finally {
      connecting.value = false
    }
  }

  function endSignIn(text: string | null) {
    code.value = null
    connectError.value = text
  }

  /** Asks whether the user is through at Microsoft. Null when no sign-in runs, or another one by now. */
  async function pollOnce(): Promise<MicrosoftPollStatus | null> {
    nextPoll.stop()
    const asked = code.value
    if (!asked) return null
    const isPast = () => Date.now() > asked.expiresAt
    try {
      const { status, integration, message, retryAfter } = await integrationsApi.poll()
      if (code.value !== asked) return null
      take(integration)
      if (status === 'pending' && !isPast()) {
        pollIn(retryAfter ?? (asked.interval || DEFAULT_INTERVAL))
        return status
      }
      const outcome = status === 'pending' ? 'expired' : status
      endSignIn(outcome === 'connected' ? null : (status !== 'pending' && message) || failureText(outcome))
      return outcome
    } catch (failure) {
      if (code.value !== asked) return null
      const text = explainFailure(failure)
      if (isPast()) {
        endSignIn(text)
        return 'error'
      }
      pollIn(2 * (asked.interval || DEFAULT_INTERVAL))
      return 'pending'
    }
  }

  function cancelConnect() {
    nextPoll.stop()
    givenUp = code.value?.userCode ?? givenUp
    code.value = null
  }

  async function disconnect() {
    cancelConnect()
    take(await integrationsApi.disconnect())
  }

  /** Applies the filing rules to new mails now. */
  async function sync() {
    syncing.value = true
    try {
      const result = await mailApi.sync()
      await integrationsApi.status().then(take).catch(ignoring(isApiError))
      return result
    } finally {
      syncing.value = false
    }
  }

  // The next person would see the mailbox of the former one, and type a code that connects theirs to that account.
  onSessionEnd(() => {
    cancelConnect()
    loads.cancel()
    loading.value = false
    account.value = error.value = connectError.value = null
  })

  return {
    account,
    loading,
    error,
    code,
    connecting,
    connectError,
    syncing,
    status,
    connected,
    isBroken,
    configured,
    load,
    startConnect,
    pollOnce,
    cancelConnect,
    disconnect,
    sync,
  }
})
