import { sessionOwner } from '@/api/session'
import { forgetHiddenPapers } from '@/offline/forgetHiddenPapers'
import { loadCache } from '@/offline/listCache'
import { rememberedIds } from '@/offline/searchIndex'
import { ignoring, isLoadFailure } from '@/platform/failures'
import { useCasesStore } from '@/stores/cases'
import { useDocumentsStore } from '@/stores/documents'
import { useFoldersStore } from '@/stores/folders'
import { useTodayStore } from '@/stores/tasks/today'
import { forgetHiddenNotes } from '@/work/notes/sync/loadThroughCache'

const HOUR_MS = 3_600_000
let listsLoadedAt = 0

/**
 * What this user may no longer see leaves the device. They would else find it without network for as long as they
 * don't look at its list: papers, notes, a project with its sums and diary, and on Heute and in the calendar what was
 * due with them.
 */
export async function forgetHidden() {
  const known = rememberedIds('document')
  await forgetHiddenPapers()
  await forgetHiddenNotes()
  const userId = sessionOwner()?.userId
  if (await loadCache('cases', userId)) await useCasesStore().fetchList()
  if (await loadCache('today', userId)) await useTodayStore().load()
  if (await loadCache('calendar', userId)) await renewCalendar()
  await forgetHeldPapers(known)
}

async function renewCalendar() {
  // Its screens share a chunk that others don't need.
  const calendar = await import('@/stores/calendar').catch(ignoring(isLoadFailure))
  await calendar?.useCalendarStore().renew()
}

/** An app that stays open holds papers and lists that were looked at, and shows them without network. */
async function forgetHeldPapers(knownBefore: readonly string[]) {
  const documents = useDocumentsStore()
  const known = new Set(rememberedIds('document'))
  const isOnScreen = (id: string) => location.href.includes(id) // that looks by itself, and after what is typed there
  for (const id of knownBefore) if (!known.has(id) && !isOnScreen(id)) documents.forgetDetail(id)

  const folders = useFoldersStore()
  const [lists, tables] = [Object.values(documents.lists), Object.values(folders.tables)]
  if (lists.length + tables.length === 0 || Date.now() - listsLoadedAt < HOUR_MS) return
  listsLoadedAt = Date.now()
  const tree = tables.length > 0 && (await folders.loadTree())
  // What is on the screen loads by itself. Begun anew, that would leave papers selected which are no longer listed.
  const isIdle = ({ loading }: { loading: boolean }) => !loading
  await Promise.all([
    ...lists.filter(isIdle).map(({ filters }) => documents.loadList(filters)),
    ...tables.filter(isIdle).map(({ folderId, query }) => {
      const isGone = tree && folderId !== folders.inboxId && !folders.node(folderId) && !isOnScreen(folderId)
      return isGone ? folders.forgetFolder(folderId) : folders.loadTable(folderId, query)
    }),
  ])
}
