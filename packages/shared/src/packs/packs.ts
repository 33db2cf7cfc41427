/** The trades that a workspace can be set up for, in display order. */
export const PACK_IDS = [
  'bau',
  'buero',
  'kanzlei',
  'hausverwaltung',
  'praxis',
  'pflege',
  'schule',
  'verwaltung',
  'privat',
  'elektro',
  'architektur',
  'kfz',
  'apotheke',
  'spedition',
  'versicherungsmakler',
  'immobilienmakler',
  'zeitarbeit',
  'sicherheitsdienst',
  'gebaeudereinigung',
  'vermieter',
] as const

export type PackId = (typeof PACK_IDS)[number]

/** The packs' names once more, for screens that must not load the packs themselves. */
export const PACK_LABELS: Readonly<Record<PackId, string>> = {
  bau: 'Bau & Handwerk',
  buero: 'Büro & Steuerberater',
  kanzlei: 'Anwaltskanzlei',
  hausverwaltung: 'Hausverwaltung',
  praxis: 'Praxis',
  pflege: 'Pflege',
  schule: 'Schule & Kita',
  verwaltung: 'Verwaltung',
  privat: 'Privat',
  elektro: 'Elektro & SHK',
  architektur: 'Architektur & Ingenieure',
  kfz: 'Kfz-Werkstatt & Autohaus',
  apotheke: 'Apotheke',
  spedition: 'Spedition & Logistik',
  versicherungsmakler: 'Versicherungsmakler',
  immobilienmakler: 'Immobilienmakler',
  zeitarbeit: 'Zeitarbeit & Personaldienstleister',
  sicherheitsdienst: 'Sicherheitsdienst',
  gebaeudereinigung: 'Gebäudereinigung & Facility',
  vermieter: 'Private Vermieter',
}
