import type { IndustryPack, PackFolder } from '@vandrel/shared'
import type { StoredCase } from '../cases/cases'
import { wholeFirm, type Firm } from '../core/session'
import { folders } from '../folders/folders'
import { addPackFolder, folderColorOf } from '../folders/starterFolders'
import { addZone, zones } from '../zones/zones'
import { appliedPackIds, appliedPacks, isConfidential, loadPacks } from './packs'

/** Gives a project what it lacks of the folders that its trade keeps for each; gives how many those were. */
export function addProjectFolders(scope: Firm, pack: IndustryPack, { id, name, kind }: StoredCase): number {
  const firm = wholeFirm(scope)
  const { projects: kit } = pack
  if (!kit?.caseKinds.includes(kind)) return 0
  const rows = folders(firm)
  // A firm whose pack was applied before its root was noted has the pack's own.
  const root =
    rows.get(appliedPacks(firm).get(pack.id)?.rootFolderId) ??
    rows.where('packKey', `${pack.id}/${kit.rootKey}`)[0]
  let own = rows.where('caseId', id)[0]
  if (!own && !root) return 0
  const isNew = !own
  own ??= addPackFolder(
    firm,
    { name, icon: kit.icon, color: 'teal', fields: kit.fields },
    { kind: 'project', parentId: root!.id, caseId: id },
  )
  // Packs share kits, so the key names the project and not the pack.
  const packKeyOf = ({ key }: PackFolder) => `${id}/${key}`
  const present = rows.where('parentId', own.id)
  const missing = kit.subfolders.filter(
    (template) =>
      !present.some(
        (one) =>
          one.packKey === packKeyOf(template) || one.name.toLowerCase() === template.name.toLowerCase(),
      ),
  )
  for (const template of missing) {
    const sensitive = isConfidential(pack, template)
    const details = { parentId: own.id, packKey: packKeyOf(template), ...(sensitive && { sensitive }) }
    addPackFolder(firm, template, details)
  }
  return missing.length + Number(isNew)
}

/** Gives a project the filing zones that it lacks of those that its trade keeps for each. */
export function addProjectZones(scope: Firm, pack: IndustryPack, { id, kind }: StoredCase) {
  const firm = wholeFirm(scope)
  const { projects: kit } = pack
  if (!kit?.caseKinds.includes(kind)) return
  const present = zones(firm).where('caseId', id)
  for (const { key, name, icon, color, folderKey } of kit.dropzones ?? []) {
    const packKey = `${id}/${key}`
    const folder = folders(firm).where('packKey', `${id}/${folderKey}`)[0]
    // Those that lead out of the project are left out: every project's „Rechnungen“ would look alike in a list.
    if (!folder || present.some((zone) => zone.packKey === packKey)) continue
    addZone(firm, { name, icon, color: folderColorOf(color), folderId: folder.id, caseId: id, packKey })
  }
}

/** Gives a new project its own filing zone, and the folders and zones of the firm's trades. */
export function setUpProject(firm: Firm, packs: readonly IndustryPack[], project: StoredCase) {
  const { id: caseId, name } = project
  addZone(wholeFirm(firm), { name, icon: 'inbox', color: 'yellow', caseId })
  for (const pack of packs) {
    addProjectFolders(firm, pack, project)
    addProjectZones(firm, pack, project)
  }
}

/** The packs whose folders a new project gets, to be read before the change begins. */
export async function packsOf(firm: Firm): Promise<IndustryPack[]> {
  const packs = await loadPacks()
  return appliedPackIds(firm).map((id) => packs[id])
}
