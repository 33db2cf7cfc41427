import { computed } from 'vue'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'

/** For what a panel can do without: after a failure nothing is shown, neither an error nor the former answer. */
export function useQuietLoad<T>(loader: (signal: AbortSignal) => Promise<T | null>) {
  const { data, error, reload } = useAsyncLoad(loader)
  return { data: computed<T | null>(() => (error.value ? null : data.value)), reload }
}
