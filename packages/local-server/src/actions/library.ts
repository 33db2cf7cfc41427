import { PACK_LABELS } from '@vandrel/shared'
import type { Firm } from '../core/session'
import { appliedPackIds } from '../packs/packs'

/** The actions of the firm's packs, then the general ones; one that two packs share stands once. */
export async function libraryOf(firm: Firm) {
  const { ACTIONS_BY_PACK, GENERAL_ACTIONS } = await import('@vandrel/shared/actions')
  const packs = appliedPackIds(firm)
  const offered = [...packs.flatMap((id) => ACTIONS_BY_PACK[id]), ...GENERAL_ACTIONS]
  return {
    actions: [...new Map(offered.map((action) => [action.id, action])).values()],
    branches: packs.map((id) => ({ id, label: PACK_LABELS[id], count: ACTIONS_BY_PACK[id].length })),
  }
}

export const findAction = async (firm: Firm, id: string | null | undefined) =>
  (await libraryOf(firm)).actions.find((action) => action.id === id)
