import { isRecord } from '@vandrel/shared'
import type { HealthInfo } from '@vandrel/shared/wire/session'
import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { api } from '@/api/tables/api'
import { setApiBaseUrl } from '@/api/client'
import { DEFAULT_SERVER_URL, isAppShell } from '@/platform/environment'
import { getStoredJson, setStoredJson } from '@/platform/storage'
import { useAppearanceStore } from './device/appearance'
import { useAuthStore } from './auth'

const STORAGE_KEY = 'zandro.settings'
const UNREACHABLE = 'Server nicht erreichbar.'

/** Addresses in the same house, which have no certificate. */
const LOCAL_ADDRESS = /^(localhost|127\.|10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.|\[?::1)/i

/** The server's address as requests need it, from what a user has typed. */
export function normalizeServerUrl(text: string): string {
  const address = text.trim().replace(/\/+$/, '')
  if (!address || /^https?:\/\//i.test(address)) return address
  return `${LOCAL_ADDRESS.test(address) ? 'http' : 'https'}://${address}`
}

/** The empty address is the page's own server. */
function originOf(address: string): string {
  try {
    return new URL(address || '/', location.href).origin
  } catch {
    return address
  }
}

async function askHealth() {
  try {
    const answer = await api.health()
    // The sign-in page of a hotel's network answers, too, but it is not our server.
    if (isRecord(answer?.ai)) return { answer, failure: null }
    return { answer: null, failure: UNREACHABLE }
  } catch (error) {
    return { answer: null, failure: error instanceof Error ? error.message : UNREACHABLE }
  }
}

/** Which server this device talks to, and what that server can do. */
export const useSettingsStore = defineStore('settings', () => {
  const ready = ref(false)
  const serverUrl = ref('')
  const assistantFace = ref('klassisch')
  const health = ref<HealthInfo | null>(null)
  const healthError = ref<string | null>(null)

  const addressFor = (chosen: string) => chosen || (isAppShell ? DEFAULT_SERVER_URL : '')
  const effectiveServerUrl = computed(() => addressFor(serverUrl.value))
  /** Null while the server has not said so. */
  const canTranscribe = computed(() => health.value?.ai.can?.transcribe ?? null)
  const aiConfigured = computed(() => health.value?.ai.configured ?? false)

  watch(effectiveServerUrl, setApiBaseUrl, { immediate: true, flush: 'sync' })

  async function init() {
    if (ready.value) return
    const stored = await getStoredJson(STORAGE_KEY)
    if (isRecord(stored)) {
      if (typeof stored.serverUrl === 'string') serverUrl.value = stored.serverUrl
      if (typeof stored.assistantFace === 'string' && stored.assistantFace)
        assistantFace.value = stored.assistantFace
      useAppearanceStore().adoptLegacyTheme(stored.theme) // kept here by older versions
    }
    setApiBaseUrl(effectiveServerUrl.value)
    ready.value = true
  }

  const save = () =>
    setStoredJson(STORAGE_KEY, { serverUrl: serverUrl.value, assistantFace: assistantFace.value })

  /** An empty text goes back to the default. Another server knows nothing of this session, so it ends first. */
  async function setServerUrl(text: string) {
    const next = normalizeServerUrl(text)
    const auth = useAuthStore()
    if (auth.isAuthenticated && originOf(addressFor(next)) !== originOf(effectiveServerUrl.value))
      await auth.logout()
    serverUrl.value = next
    health.value = null
    await save()
  }

  async function setAssistantFace(face: string) {
    assistantFace.value = face
    await save()
  }

  /** Asks how the server is. Never fails. */
  async function refreshHealth(): Promise<HealthInfo | null> {
    const asked = effectiveServerUrl.value
    const { answer, failure } = await askHealth()
    if (asked === effectiveServerUrl.value) {
      health.value = answer
      healthError.value = failure
    }
    return health.value
  }

  return {
    ready,
    serverUrl,
    assistantFace,
    health,
    healthError,
    effectiveServerUrl,
    canTranscribe,
    aiConfigured,
    init,
    setServerUrl,
    setAssistantFace,
    refreshHealth,
  }
})
