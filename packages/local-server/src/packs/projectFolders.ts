import type { IndustryPack } from '@vandrel/shared'
import type { StoredCase } from '../cases/cases'
import { wholeFirm, type Firm } from '../core/session'
import { folders } from '../folders/folders'
import { addPackFolder } from '../folders/starterFolders'
import { appliedPackIds, isConfidential, loadPacks } from './packs'

/** Gives a project what it lacks of the folders that its trade keeps for each; gives how many those were. */
export function addProjectFolders(scope: Firm, pack: IndustryPack, { id, name, kind }: StoredCase): number {
  const firm = wholeFirm(scope)
  const { projects: kit } = pack
  if (!kit?.caseKinds.includes(kind)) return 0
  const rows = folders(firm)
  const root = rows.where('packKey', `${pack.id}/${kit.rootKey}`)[0]
  let own = rows.where('caseId', id)[0]
  if (!own && !root) return 0
  const isNew = !own
  own ??= addPackFolder(
    firm,
    { name, icon: kit.icon, color: 'teal', fields: kit.fields },
    { kind: 'project', parentId: root!.id, caseId: id },
  )
  const present = new Set(rows.where('parentId', own.id).map((one) => one.name.toLowerCase()))
  const missing = kit.subfolders.filter((one) => !present.has(one.name.toLowerCase()))
  for (const template of missing) {
    const packKey = `${pack.id}/${id}/${template.key}`
    const sensitive = isConfidential(pack, template)
    addPackFolder(firm, template, { parentId: own.id, packKey, ...(sensitive && { sensitive }) })
  }
  return missing.length + Number(isNew)
}

/** The packs whose folders a new project gets, to be read before the change begins. */
export async function packsOf(firm: Firm): Promise<IndustryPack[]> {
  const packs = await loadPacks()
  return appliedPackIds(firm).map((id) => packs[id])
}
