import type { ActionDef } from './actions'
import type { PackId } from '../packs/packs'

/** Each trade's own actions; office and law firm have some in common. */
export type PackActionLists = Readonly<Record<PackId | 'bueroUndKanzlei', readonly ActionDef[]>>

/** Actions for every trade. */
export const GENERAL_ACTIONS: readonly ActionDef[] = []

export const PACK_ACTION_LISTS: PackActionLists = {
  bau: [],
  buero: [],
  bueroUndKanzlei: [],
  kanzlei: [],
  hausverwaltung: [],
  praxis: [],
  pflege: [],
  schule: [],
  verwaltung: [],
  privat: [],
  elektro: [],
  architektur: [],
  kfz: [],
  apotheke: [],
  spedition: [],
  versicherungsmakler: [],
  immobilienmakler: [],
  zeitarbeit: [],
  sicherheitsdienst: [],
  gebaeudereinigung: [],
  vermieter: [],
}
