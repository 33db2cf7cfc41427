import { isApiError } from '@/api/errors'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { ignoring } from '@/platform/failures'

/** For what a panel can do without: after a failure nothing is shown, neither an error nor the former answer. */
export const useQuietLoad = <T>(loader: (signal: AbortSignal) => Promise<T | null>) =>
  useAsyncLoad((signal) => loader(signal).catch(ignoring(isApiError)))
