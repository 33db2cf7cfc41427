import { computed, onScopeDispose, ref } from 'vue'
import { networkOnline, onNetworkChange } from '@/platform/network'
import { useSettingsStore } from '@/stores/settings'

const RETRY_MS = 4_000

/**
 * Asks whether the server answers, and goes on asking while it doesn't. Gives what to tell the user meanwhile;
 * `onBack` runs when the server is there again.
 */
export function useServerWatch(onBack: () => void) {
  const settings = useSettingsStore()
  let timer: ReturnType<typeof setTimeout> | undefined
  let ended = false
  let wasGone = false
  const online = ref(networkOnline())

  async function ask() {
    clearTimeout(timer)
    const health = await settings.refreshHealth()
    if (ended) return
    clearTimeout(timer)
    if (!health) timer = setTimeout(() => void ask(), RETRY_MS)
    else if (wasGone) onBack()
    wasGone = !health
  }

  void ask()
  const release = onNetworkChange((isOnline) => {
    online.value = isOnline
    void ask()
  })
  onScopeDispose(() => {
    ended = true
    clearTimeout(timer)
    release()
  })
  return computed(() => {
    if (!online.value) return 'Du bist offline. Sobald wieder Netz da ist, kannst Du Dich anmelden.'
    return settings.healthError ? 'Der Server antwortet gerade nicht. Ich versuche es weiter.' : null
  })
}
