import { isAbortError, isApiError, isUnreached } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { toastError } from '@/stores/toasts'
import { bauCache } from './offline/bauCache'

/** What there is to know of a building project; the last known state when the server can't be asked. */
export function useBauOverview(caseId: () => string) {
  const { data: overview, reload } = useAsyncLoad(
    async (signal) => {
      const id = caseId()
      try {
        const answer = await bauApi.overview(id, signal)
        bauCache.overview.save(answer, id)
        return answer
      } catch (error) {
        if (!isApiError(error) || isAbortError(error)) throw error
        const known = bauCache.overview.load(id)
        if (!known && !isUnreached(error)) toastError(error)
        return known
      }
    },
    { key: caseId, copy: () => bauCache.overview.load(caseId()) },
  )
  return { overview, reload }
}
