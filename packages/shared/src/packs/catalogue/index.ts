// `@vandrel/shared/packs`: too large for the barrel, so that only what lists or applies packs loads it.
import type { PackId } from '../packs'
import type { IndustryPack } from '../packTypes'
import { APOTHEKE_PACK } from './apothekePack'
import { ARCHITEKTUR_PACK } from './architekturPack'
import { BAU_PACK } from './bauPack'
import { BUERO_PACK } from './bueroPack'
import { ELEKTRO_PACK } from './elektroPack'
import { GEBAEUDEREINIGUNG_PACK } from './gebaeudereinigungPack'
import { HAUSVERWALTUNG_PACK } from './hausverwaltungPack'
import { IMMOBILIENMAKLER_PACK } from './immobilienmaklerPack'
import { KANZLEI_PACK } from './kanzleiPack'
import { KFZ_PACK } from './kfzPack'
import { PFLEGE_PACK } from './pflegePack'
import { PRAXIS_PACK } from './praxisPack'
import { PRIVAT_PACK } from './privatPack'
import { SCHULE_PACK } from './schulePack'
import { SICHERHEITSDIENST_PACK } from './sicherheitsdienstPack'
import { SPEDITION_PACK } from './speditionPack'
import { VERMIETER_PACK } from './vermieterPack'
import { VERSICHERUNGSMAKLER_PACK } from './versicherungsmaklerPack'
import { VERWALTUNG_PACK } from './verwaltungPack'
import { ZEITARBEIT_PACK } from './zeitarbeitPack'

/** Every trade's pack, in display order. Packs share parts with each other: never change or sort one in place. */
export const PACKS: Readonly<Record<PackId, IndustryPack>> = {
  bau: BAU_PACK,
  buero: BUERO_PACK,
  kanzlei: KANZLEI_PACK,
  hausverwaltung: HAUSVERWALTUNG_PACK,
  praxis: PRAXIS_PACK,
  pflege: PFLEGE_PACK,
  schule: SCHULE_PACK,
  verwaltung: VERWALTUNG_PACK,
  privat: PRIVAT_PACK,
  elektro: ELEKTRO_PACK,
  architektur: ARCHITEKTUR_PACK,
  kfz: KFZ_PACK,
  apotheke: APOTHEKE_PACK,
  spedition: SPEDITION_PACK,
  versicherungsmakler: VERSICHERUNGSMAKLER_PACK,
  immobilienmakler: IMMOBILIENMAKLER_PACK,
  zeitarbeit: ZEITARBEIT_PACK,
  sicherheitsdienst: SICHERHEITSDIENST_PACK,
  gebaeudereinigung: GEBAEUDEREINIGUNG_PACK,
  vermieter: VERMIETER_PACK,
}
