import { computed, ref, watch } from 'vue'
import { useTeamStore } from '../store/teamStore'

/** A connection that is back sooner is not worth a word. */
const SHORT_GAP_MS = 1000

/** What the user should know about the connection, and its icon; nothing while all is well. */
export function useConnectionLine() {
  const team = useTeamStore()

  const isConnecting = computed(
    () => team.rtStatus === 'waiting' || (team.rtStatus === 'connecting' && team.channelsLoaded),
  )
  const isLasting = ref(false)
  watch(
    isConnecting,
    (connecting, _former, onCleanup) => {
      isLasting.value = false
      if (!connecting) return
      const timer = setTimeout(() => (isLasting.value = true), SHORT_GAP_MS)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )

  return computed(() => {
    if (!team.online) {
      const text =
        'Offline – Deine Nachrichten warten auf dem Gerät und gehen raus, sobald Du wieder Netz hast.'
      return { icon: 'wifi', text }
    }
    return isConnecting.value && isLasting.value ? { icon: 'arrows-rotate', text: 'Verbinde neu …' } : null
  })
}
