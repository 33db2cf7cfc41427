import { isApiError } from '@/api/errors'
import { fewAtOnce } from '@/api/fewAtOnce'
import { byServerClock } from '@/api/serverClock'
import { watchSession } from '@/api/session'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { offlineCopyIds, offlineCopyInfo } from '@/offline/documents'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { router } from '@/router/router'
import { useToast } from '@/stores/toasts'

const HOUR_MS = 3_600_000
const ASKED_AT_ONCE = 4

let lookedAt = 0

/**
 * Tells of papers that are kept offline in a version that is no longer the current one: on a site without network, one
 * would go by the old plan. Only opening the paper renews its copy, since fetching the file counts as having seen it.
 */
export async function tellOutdatedCopies() {
  if (Date.now() - lookedAt < HOUR_MS) return
  const ids = (await offlineCopyIds().catch(ignoring(isStorageFailure))) ?? []
  const isSameSession = watchSession()
  await fewAtOnce(ASKED_AT_ONCE, ids, async (id) => {
    const versions = await docRecordApi.loadVersions(id).catch(ignoring(isApiError))
    const current = versions?.items.find((version) => version.current)
    const copy = await offlineCopyInfo(id)
    if (!versions || !isSameSession()) return
    lookedAt = Date.now()
    if (!copy || !current || Date.parse(current.createdAt) <= byServerClock(copy.savedAt)) return
    useToast().info(`„${copy.title}“ hat eine neue Version. Offline liegt hier noch die alte.`, {
      duration: 20_000, // whoever opens it by another way has the new one
      action: { label: 'Ansehen', onClick: () => router.push({ name: 'dokument', params: { id } }) },
    })
  })
}
