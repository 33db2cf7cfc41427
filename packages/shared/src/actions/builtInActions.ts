/*
 * Builds, once when the module loads, the list of actions for each trade, a list of all built-in
 * actions without duplicates, and an index by id. Each step reads the one before, so the order of
 * the constants matters. The constants call functions that are declared further down, which works
 * only because function declarations are hoisted; as arrow functions in constants they would throw
 * at load. Sharing goes by id: a trade with an entry in SHARED_ACTION_IDS borrows, and the trades
 * without one lend.
 */
import { GENERAL_ACTIONS, PACK_ACTION_LISTS, type PackActionLists } from './actionCatalogue'
import type { ActionDef } from './actions'
import { PACK_IDS, type PackId } from '../packs/packs'
import { SHARED_ACTION_IDS } from './sharedActions'

/** The actions each trade is offered, its own first. */
export const ACTIONS_BY_PACK = assembleActionsByPack(PACK_ACTION_LISTS)

/** Every built-in action once, those for everybody first. */
export const ALL_BUILT_IN_ACTIONS: readonly ActionDef[] = [
  ...actionsById([...GENERAL_ACTIONS, ...Object.values(ACTIONS_BY_PACK).flat()]).values(),
]

/**
 * Ids are already unique here, so the index holds exactly the entries of the list above.
 */
const BUILT_IN_ACTIONS = actionsById(ALL_BUILT_IN_ACTIONS)

export function builtInActionById(id: string): ActionDef | null {
  return BUILT_IN_ACTIONS.get(id) ?? null
}

/** Joins the trades' lists; an action that several offer names them all in its `branches`. */
export function assembleActionsByPack(
  lists: PackActionLists,
): Readonly<Record<PackId, readonly ActionDef[]>> {
  // Mapping creates a new array for each trade, so the pushes below never reach the catalogue's
  // lists. The branches are completed here, before lending, so that borrowed entries carry them
  // too.
  const own = Object.fromEntries(
    PACK_IDS.map((pack) => [pack, ownActions(lists, pack).map(withSharingPacks)]),
  ) as Record<PackId, ActionDef[]>
  // A trade that borrows never lends: an id that stands only in the list of a borrowing trade
  // cannot be passed on.
  const lenders = PACK_IDS.filter((pack) => !SHARED_ACTION_IDS[pack])
  const lent = actionsById(lenders.flatMap((pack) => own[pack]))

  for (const [pack, ids] of Object.entries(SHARED_ACTION_IDS)) {
    // An id that no lender has adds nothing instead of leaving a gap in the list. Borrowed entries
    // are the same objects as the lender's, not copies.
    own[pack as PackId].push(...ids.flatMap((id) => lent.get(id) ?? []))
  }
  return own
}

/**
 * The joint list is placed so that both trades see it next to their own actions: after them for
 * buero, before them for kanzlei.
 */
function ownActions(lists: PackActionLists, pack: PackId): readonly ActionDef[] {
  if (pack === 'buero') return [...lists.buero, ...lists.bueroUndKanzlei]
  if (pack === 'kanzlei') return [...lists.bueroUndKanzlei, ...lists.kanzlei]
  return lists[pack]
}

/**
 * Returns a copy when trades are added, so the catalogue's entry stays as it is. An action of
 * "bau" that elektro and architektur borrow gets bau, elektro, architektur; the set keeps a trade
 * that is already named from appearing twice.
 */
function withSharingPacks(action: ActionDef): ActionDef {
  if (action.branches === 'all') return action
  const sharers = PACK_IDS.filter((pack) => SHARED_ACTION_IDS[pack]?.includes(action.id))
  return sharers.length > 0 ? { ...action, branches: [...new Set([...action.branches, ...sharers])] } : action
}

/**
 * A Map keeps the place of a key's first insertion but the value of its last. For ids a, b, a the
 * result is a, b with the second a's content, so a trade's action would replace a general one of
 * the same id without moving it.
 */
function actionsById(actions: readonly ActionDef[]): Map<string, ActionDef> {
  return new Map(actions.map((action) => [action.id, action]))
}
