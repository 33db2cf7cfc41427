/*
 * Brings a firm up to what an industry pack contains, creating only what is missing. Folders come
 * first, because zones and rules need their ids in place of the pack's folder keys. Forms,
 * workflows, schedules and the profile are then matched by pack key or name through missingIn, and
 * active projects get their own folders and zones. The inbox is sorted again at the very end.
 * Applying a pack twice adds nothing the second time, since everything made here carries its
 * packKey.
 */
import type { DropZoneDef, IndustryPack, PackFolder } from '@vandrel/shared'
import { cases } from '../cases/cases'
import { newlyKept } from '../core/collection'
import { together, wholeFirm, type Session } from '../core/session'
import { refileInbox } from '../filing/backfill'
import { withColumns } from '../folders/fieldRoutes'
import { folders } from '../folders/folders'
import { addPackFolder, columnsOf, folderColorOf } from '../folders/starterFolders'
import { forms } from '../forms/forms'
import { NEW_PENDRO, pendros } from '../pendro/profiles'
import { schedules } from '../schedules/schedules'
import { workflows } from '../workflows/workflows'
import { addZone, zones, type StoredZone } from '../zones/zones'
import { appliedPacks, isConfidential, markApplied, type FromPack } from './packs'
import { addProjectFolders, addProjectZones } from './projectFolders'

/** A recurring job that nobody has switched on yet. */
const PROPOSED_SCHEDULE = {
  enabled: false,
  actionId: null,
  inputs: {},
  pendroId: null,
  readAloud: false,
  nextRunAt: null,
  lastRunAt: null,
  lastStatus: null,
  lastError: null,
  runTimes: [],
}

/** How many of each were missing, and how many documents of the inbox found a place afterwards. */
export type PackChanges = Record<
  'folders' | 'columns' | 'zones' | 'forms' | 'workflows' | 'schedules' | 'profiles' | 'refiled',
  number
>

/**
 * Creates what the firm still lacks of a pack. It has a thing already when the pack once made it, whatever it
 * is called now, or when one of its own bears the same name.
 */
export function applyPack(session: Session, pack: IndustryPack): PackChanges {
  // Sees the folders and records of the whole firm, also those hidden from the person applying the
  // pack.
  const firm = wholeFirm(session)
  // The key ties a thing to its place in the pack, so a later rename doesn't make it look missing.
  // Without a key of its own the name serves: a form "Gerätewartung" in the pack "bau" gets
  // "bau/Gerätewartung".
  const origin = (name: string, key = name) => ({ name, packKey: `${pack.id}/${key}` })

  return together(session, () => {
    // Has to run before the zones are described, which look up their folders in tree.ids.
    const tree = addMissingFolders(session, pack)
    const wantedZones = pack.dropzones.map((zone) => ({
      ...origin(zone.name, zone.key),
      ...zoneDetails(zone, tree.ids),
    }))
    const wantedForms = pack.forms.map((schema) => ({
      ...origin(schema.title),
      description: schema.description,
      schema,
      status: 'active' as const,
    }))
    // enabled comes last so that it wins over whatever the pack says: a new workflow starts
    // switched off.
    const wantedWorkflows = pack.workflows.map((one) => ({ ...one, ...origin(one.name), enabled: false }))
    // A pack may have no schedules. New ones belong to whoever applies the pack and stay off
    // through PROPOSED_SCHEDULE.
    const wantedSchedules = (pack.schedules ?? []).map(({ key, name, cadence, prompt }) => ({
      ...origin(name, key),
      ...PROPOSED_SCHEDULE,
      cadence,
      prompt,
      ownerId: session.account.id,
    }))
    const { pendro, greeting, color } = pack
    const profile = {
      ...NEW_PENDRO,
      ...origin(pendro.name),
      instructions: pendro.instructions,
      greeting,
      color,
    }

    markApplied(firm, pack.id)
    // Notes which of the firm's folders the pack's projects belong under; the id is known only now
    // that the folders exist.
    appliedPacks(firm).patch(pack.id, { rootFolderId: tree.ids.get(pack.projects?.rootKey ?? '') })
    // A project's zones may bear the same names.
    const firmZones = zones(firm).where('caseId', null)
    // Projects that are no longer active get neither folders nor zones.
    const projects = cases(firm).where('status', 'active')
    const ofProjects = projects
      .map((project) => addProjectFolders(firm, pack, project))
      .reduce((sum, added) => sum + added, 0)
    // A second pass, after all projects have their folders.
    for (const project of projects) addProjectZones(firm, pack, project)
    // The entries are worked out from top to bottom. refiled stands last so that the inbox is
    // sorted with the new zones and folders already in place.
    return {
      folders: tree.added + ofProjects,
      columns: tree.addedColumns,
      zones: missingIn(firmZones, wantedZones).map((zone) => addZone(firm, zone)).length,
      forms: missingIn(forms(firm).list(), wantedForms).map((one) => forms(firm).add(kept(one))).length,
      workflows: missingIn(workflows(firm).list(), wantedWorkflows).map((one) =>
        workflows(firm).add(kept(one)),
      ).length,
      schedules: missingIn(schedules(firm).list(), wantedSchedules).map((one) => schedules(firm).add(one))
        .length,
      profiles: missingIn(pendros(firm).list(), [profile]).map((one) => pendros(firm).add(kept(one))).length,
      refiled: refileInbox(session),
    }
  })
}

type Named = FromPack & { name: string }

/**
 * Upper and lower case don't matter, so a firm's own "angebote" counts as "Angebote".
 */
const isSameName = (a: Named, b: Named) => a.name.toLowerCase() === b.name.toLowerCase()

const kept = <Values>(values: Values) => ({ ...values, ...newlyKept() })

/**
 * One match, by key or by name, is enough to leave a thing out. The existing row isn't changed, so
 * what the firm made of it stays.
 */
const missingIn = <Wanted extends Named>(rows: readonly Named[], wanted: Wanted[]) =>
  wanted.filter((one) => !rows.some((row) => row.packKey === one.packKey || isSameName(row, one)))

/** Gives the firm's folder for each of the pack's keys. */
function addMissingFolders(session: Session, pack: IndustryPack) {
  // ids leads from the pack's bare folder key to the firm's folder id, for found and new folders
  // alike; the two counters feed PackChanges.
  const tree = { ids: new Map<string, string>(), added: 0, addedColumns: 0 }

  // Finds or makes one folder, then does the same for its children. The search by key covers the
  // whole firm; the search by name covers only what this session sees, and there parent and kind
  // must agree as well.
  function place(template: PackFolder, parentId: string | null) {
    const packKey = `${pack.id}/${template.key}`
    // A starter folder bears the bare key. A colleague's private folder never counts by its name.
    let folder =
      folders(wholeFirm(session)).find((one) => one.packKey === packKey || one.packKey === template.key) ??
      folders(session).find(
        (one) =>
          one.parentId === parentId && one.kind === (template.kind ?? 'folder') && isSameName(one, template),
      )
    if (folder) {
      // Columns are only added to a folder that exists: if it has 3 and withColumns gives 5, the
      // missing 2 are stored and counted.
      const fields = withColumns(folder.fields, columnsOf(template))
      const missing = fields.length - folder.fields.length
      if (missing > 0) folders(wholeFirm(session)).patch(folder.id, { fields })
      tree.addedColumns += missing
    } else {
      // Created without children, as place visits them itself and checks each one for being there
      // already.
      folder = addPackFolder(
        session,
        { ...template, children: [] },
        { parentId, packKey, ...(isConfidential(pack, template) && { sensitive: true }) },
      )
      tree.added += 1
    }
    // Also set for a folder that was found, so that zones and rules can lead to it.
    tree.ids.set(template.key, folder.id)
    // Children come after their parent because they need its id, which may be that of a renamed
    // folder.
    for (const child of template.children ?? []) place(child, folder.id)
  }

  for (const template of pack.folders) place(template, null)
  return tree
}

/**
 * Translates the pack's folder keys into the firm's ids. A zone without a matching folder gets
 * null. Lists and presets are copied, so a stored zone doesn't share them with the pack's own
 * definition.
 */
function zoneDetails(zone: DropZoneDef, folderIds: ReadonlyMap<string, string>): Partial<StoredZone> {
  return {
    icon: zone.icon,
    color: folderColorOf(zone.color),
    folderId: folderIds.get(zone.folderKey ?? '') ?? null,
    presets: { ...zone.presets },
    rules: (zone.rules ?? []).map(({ if: { docTypes }, then: { folderKey, tags } }) => ({
      if: { docTypes: [...docTypes] },
      then: { folderId: folderIds.get(folderKey), ...(tags && { tags: [...tags] }) },
    })),
  }
}
