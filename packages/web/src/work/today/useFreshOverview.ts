import { computed, watch } from 'vue'
import { useNow } from '@/design/dates/useNow'
import { useOfflineStore } from '@/stores/offline'
import { useTodayStore } from '@/stores/tasks/today'
import { backoffPoller } from './backoffPoller'

/** Loads the day's overview, and again whenever it may have changed, for as long as the screen is shown. */
export function useFreshOverview() {
  const today = useTodayStore()
  const offline = useOfflineStore()

  const refreshSilently = () => today.refresh({ silent: true })
  const processing = () => today.data?.processing ?? 0
  const canRun = () => offline.online && document.visibilityState === 'visible'

  const poller = backoffPoller({
    active: () => processing() > 0,
    canRun,
    tick: refreshSilently,
  })
  watch(processing, (count, before) => {
    if (count <= 0) poller.stop()
    else if (count > before) poller.restart()
    else poller.start()
  })

  watch(() => offline.uploadedTick, refreshSilently)
  watch(
    () => offline.online,
    (online) => online && refreshSilently(),
  )
  const { now, today: day } = useNow()
  // What colleagues have settled rings no bell. A refresh that the user has asked for must not end unheard.
  watch(now, () => canRun() && !today.refreshing && void today.load())
  // A tab left open overnight must not show yesterday, whether it was in view or not.
  watch(day, refreshSilently)

  void today.load().then(poller.start)

  /** Once told, it stays until an answer comes: on a dead line, each try would make the page jump. */
  const isKeptState = computed<boolean>((wasTold) => today.fromCache && (wasTold || !today.refreshing))

  return { refreshSilently, isKeptState }
}
