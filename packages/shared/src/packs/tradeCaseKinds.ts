import type { CaseKind } from '../wire/cases'
import type { PackId } from './packs'

/** The kinds of project that get a trade's folders, for screens that must not load the packs themselves. */
export const TRADE_CASE_KINDS: Readonly<Partial<Record<PackId, readonly CaseKind[]>>> = {
  bau: ['project'],
  buero: ['case', 'person'],
  kanzlei: ['case'],
  hausverwaltung: ['object'],
  schule: ['case', 'other'],
  verwaltung: ['case'],
  elektro: ['project'],
  architektur: ['project'],
  kfz: ['object'],
  versicherungsmakler: ['person'],
  immobilienmakler: ['object'],
  sicherheitsdienst: ['object'],
  gebaeudereinigung: ['object'],
  vermieter: ['object'],
}
