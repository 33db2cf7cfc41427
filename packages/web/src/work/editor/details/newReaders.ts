import { isApiErrorInSession } from '@/api/errors'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { newAudienceText } from '@/papers/widgets/folders/mayBeSeenThere'
import { ignoring } from '@/platform/failures'
import { useFoldersStore } from '@/stores/folders'

/** What came from a closed project is no longer closed. */
export const WITHOUT_PROJECT =
  ' Es gehört zu keinem Projekt: Alle, die hier schreiben dürfen, können es lesen.'

/**
 * A document is read by those who see its project: a sentence for when others see the new one. Without any, all
 * colleagues read it, but no guests.
 */
export async function newReadersText(formerId: string | null, caseId: string | null): Promise<string> {
  const folders = useFoldersStore()
  await folders.loadTree()
  const [former, next] = [folders.projectFolder(formerId), folders.projectFolder(caseId)]
  if (next) return newAudienceText({ document: former?.id ?? null }, next.id)
  if (!former) return ''
  const rights = await folderRightsApi.folder(former.id).catch(ignoring(isApiErrorInSession))
  return rights && rights.effective !== 'company' ? WITHOUT_PROJECT : ''
}
