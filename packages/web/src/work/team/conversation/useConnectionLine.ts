import { computed } from 'vue'
import { useLasting } from '@/design/states/useLasting'
import { useTeamStore } from '../store/teamStore'

/** A connection that is back sooner is not worth a word. */
const SHORT_GAP_MS = 1000

/** What the user should know about the connection, and its icon; nothing while all is well. */
export function useConnectionLine() {
  const team = useTeamStore()

  const isConnecting = computed(
    () => team.rtStatus === 'waiting' || (team.rtStatus === 'connecting' && team.channelsLoaded),
  )
  const isLasting = useLasting(() => isConnecting.value, SHORT_GAP_MS)

  return computed(() => {
    if (!team.online) {
      const text =
        'Offline – Deine Nachrichten warten auf dem Gerät und gehen raus, sobald Du wieder Netz hast.'
      return { icon: 'wifi', text }
    }
    return isConnecting.value && isLasting.value ? { icon: 'arrows-rotate', text: 'Verbinde neu …' } : null
  })
}
