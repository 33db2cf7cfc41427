import { PACK_IDS, type PackId } from '../packs/packs'
import type { ActionDef } from './actions'
import { SHARED_ACTION_IDS } from './sharedActions'

export type ActionsByPack = Readonly<Record<PackId, readonly ActionDef[]>>

/** Joins the trades' lists; an action that several offer names them all in its `branches`. */
export function assembleActionsByPack(lists: ActionsByPack): ActionsByPack {
  const own = Object.fromEntries(PACK_IDS.map((pack) => [pack, lists[pack].map(withSharingPacks)])) as Record<
    PackId,
    ActionDef[]
  >
  const lenders = PACK_IDS.filter((pack) => !SHARED_ACTION_IDS[pack])
  const lent = actionsById(lenders.flatMap((pack) => own[pack]))

  for (const [pack, ids] of Object.entries(SHARED_ACTION_IDS)) {
    own[pack as PackId].push(...ids.flatMap((id) => lent.get(id) ?? []))
  }
  return own
}

function withSharingPacks(action: ActionDef): ActionDef {
  if (action.branches === 'all') return action
  const sharers = PACK_IDS.filter((pack) => SHARED_ACTION_IDS[pack]?.includes(action.id))
  return sharers.length > 0 ? { ...action, branches: [...new Set([...action.branches, ...sharers])] } : action
}

/** Of actions with one id, the first one's place and the last one's record count. */
export function actionsById(actions: readonly ActionDef[]): Map<string, ActionDef> {
  return new Map(actions.map((action) => [action.id, action]))
}
