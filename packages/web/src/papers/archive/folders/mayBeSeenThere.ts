import type { FolderNode, FolderRights } from '@vandrel/shared/wire/folders'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { isSameValue } from '@/platform/changedFields'
import { useConfirm } from '@/stores/confirm'
import { describeFolderAccess, folderAccessLabels } from '../../widgets/folders/folderAccess'

const audienceOf = ({ effective, people, groups, project }: FolderRights) =>
  effective === 'members' ? project : [effective, people, groups]

/** A folder without a rule of its own takes on that of its new place: asks before others see what was closed to them. */
export async function mayBeSeenThere({ id, name }: FolderNode, parentId: string | null): Promise<boolean> {
  const [now, there] = await Promise.all([
    folderRightsApi.folder(id),
    parentId ? folderRightsApi.folder(parentId) : null,
  ])
  const keepsRule = now.effective === 'company' || now.from?.folderId === id
  if (keepsRule || (there && isSameValue(audienceOf(now), audienceOf(there)))) return true
  const after = there ? describeFolderAccess(there) : folderAccessLabels.company
  return useConfirm().confirm({
    title: 'Dort sehen es andere',
    text: `Wer „${name}“ bisher sieht: ${describeFolderAccess(now)}. Nach dem Verschieben: ${after}.`,
    confirmLabel: 'Trotzdem verschieben',
  })
}
