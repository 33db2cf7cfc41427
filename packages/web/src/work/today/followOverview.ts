import { watch, type Ref } from 'vue'
import { useTodayStore } from '@/stores/tasks/today'

interface Block {
  data: Ref<unknown>
  loading: Ref<boolean>
  refresh: () => unknown
}

/** When the screen opens, its blocks load beside the overview. */
const TOGETHER_MS = 3000

/**
 * A block with a list of its own looks again whenever the overview has loaded: the screen tells one time for all that it
 * shows, and nothing would show that a block is missing.
 */
export function followOverview({ data, loading, refresh }: Block, applies = () => true) {
  const overview = useTodayStore()
  let askedAt = Date.now()
  watch(
    () => overview.stateAt,
    () => {
      const isNew = data.value !== null && Date.now() - askedAt < TOGETHER_MS
      if (!applies() || loading.value || isNew) return
      askedAt = Date.now()
      void refresh()
    },
  )
}
