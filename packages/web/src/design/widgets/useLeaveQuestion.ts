import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { onSessionEnd } from '@/api/session'
import { confirmLeaving } from '@/stores/confirm'

/** Asks before edits are lost, whether the user goes to another screen or closes the tab. */
export function useLeaveQuestion(hasEdits: () => boolean) {
  const listening = new AbortController()
  const { signal } = listening
  const stop = () => listening.abort()

  const releaseRouter = useRouter().beforeEach(
    (to, from) => to.path === from.path || !hasEdits() || confirmLeaving(),
  )
  signal.addEventListener('abort', releaseRouter)
  window.addEventListener('beforeunload', (event) => hasEdits() && event.preventDefault(), { signal })

  onSessionEnd(stop) // signing out leads away at once
  onScopeDispose(stop)
}
