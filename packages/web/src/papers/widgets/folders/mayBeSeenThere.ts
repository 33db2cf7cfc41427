import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { FolderNode, FolderRights } from '@vandrel/shared/wire/folders'
import { isApiErrorInSession } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { ignoring } from '@/platform/failures'
import { whileInView } from '@/platform/whileInView'
import { useConfirm } from '@/stores/confirm'
import type { FormerPlaces } from '@/stores/folders'
import { guestsAmong, letIn } from '@/work/presence/guests'
import { describeFolderAccess, folderAccessLabels } from './folderAccess'

const OTHERS_SEE = 'Dort sehen es andere'
/** The word that papers have moved rather comes without their audience than later. */
const RIGHTS_WAIT_MS = 3000

/** The people and groups who see a folder, where they are listed. */
const seersOf = ({ effective, people, groups = [], project }: FolderRights) =>
  effective === 'people' || effective === 'private'
    ? [...people.map(({ userId }) => userId), ...groups.map(({ id }) => id)]
    : [effective === 'members' ? project?.folderId : effective]

/** Whether others see there what is closed to them now: nobody does in a private folder, but who moves it there. */
function isOpened(now: FolderRights, there: FolderRights | null) {
  if (now.effective === 'company' || there?.effective === 'private') return false
  const seers = seersOf(now)
  return !there || seersOf(there).some((one) => !seers.includes(one))
}

/** Names the guests who read it only there: all of them when it lay nowhere. They don't see what the whole firm does. */
async function newGuestsText(before: readonly FolderRights[], there: FolderRights, signal?: AbortSignal) {
  const readAlready = (id: string) => before.length > 0 && before.every((now) => letIn(now).includes(id))
  const newcomers = letIn(there).filter((id) => !readAlready(id))
  const guests = await guestsAmong(newcomers, signal).catch(ignoring(isApiErrorInSession))
  return guests?.length ? ` Dort lesen Gäste mit: ${guests.join(', ')}.` : ''
}

/** A folder without a rule of its own takes on that of its new place: asks before others see what was closed to them. */
export async function mayBeSeenThere({ id, name }: FolderNode, parentId: string | null): Promise<boolean> {
  const [now, there] = await Promise.all([
    folderRightsApi.folder(id),
    parentId ? folderRightsApi.folder(parentId) : null,
  ])
  if (now.from?.folderId === id) return true
  const guests = there ? await newGuestsText([now], there) : ''
  if (!guests && !isOpened(now, there)) return true
  const after = there ? describeFolderAccess(there) : folderAccessLabels.company
  return useConfirm().confirm({
    title: OTHERS_SEE,
    text: `Wer „${name}“ bisher sieht: ${describeFolderAccess(now)}. Nach dem Verschieben: ${after}.${guests}`,
    confirmLabel: 'Trotzdem verschieben',
  })
}

/** Papers move at once and can be moved back: a sentence tells who sees them now. Empty when those are the same. */
export async function newAudienceText(former: FormerPlaces, folderId: string): Promise<string> {
  const signal = whileInView(RIGHTS_WAIT_MS)
  const rightsOf = (id: string) => folderRightsApi.folder(id, signal).catch(ignoring(isApiErrorInSession))
  const left = new Set(Object.values(former).flatMap((id) => id ?? []))
  const [there, ...known] = await Promise.all([folderId, ...left].map(rightsOf))
  if (!there) return ''
  const before = known.flatMap((now) => now ?? [])
  const isNews = before.some((now) => isOpened(now, there))
  const others = isNews ? ` ${OTHERS_SEE}: ${describeFolderAccess(there)}.` : ''
  const layNowhere = Object.values(former).includes(null)
  return others + (await newGuestsText(layNowhere ? [] : before, there, signal))
}

/** A new paper lies in its project, or beside others of its kind, where the project's guests don't read it. */
export async function guestsOfNewPaper({ folder }: Pick<DocumentDetail, 'folder'>, signal?: AbortSignal) {
  const there =
    folder && (await folderRightsApi.folder(folder.id, signal).catch(ignoring(isApiErrorInSession)))
  return there?.project ? newGuestsText([], there, signal) : ''
}

/** With another project, a paper may have left the folder where it lay. */
export async function audienceOfNewProject(documentId: string, formerId: string | null | undefined) {
  const { ablage } = ablageApi.documents
  const filing =
    formerId && (await ablage(documentId, whileInView(RIGHTS_WAIT_MS)).catch(ignoring(isApiErrorInSession)))
  const placeId = filing && filing.folder?.id
  return placeId && placeId !== formerId ? newAudienceText({ [documentId]: formerId }, placeId) : ''
}
