/** The way of a legal deadline: proposed, entered, checked by a second person, done with proof, or struck out. */
export const DEADLINE_STATUS_LABELS = {
  vorgeschlagen: 'Vorschlag',
  eingetragen: 'Eingetragen',
  geprueft: 'Geprüft',
  erledigt: 'Erledigt',
  gestrichen: 'Gestrichen',
} as const

/** What proves that a filing went out. */
export const PROOF_KINDS = ['bea', 'fax', 'gericht', 'persoenlich', 'post', 'sonstiges'] as const

export const PROOF_KIND_LABELS: Readonly<Record<(typeof PROOF_KINDS)[number], string>> = {
  bea: 'beA-Eingangsbestätigung',
  fax: 'Fax-Sendebericht',
  gericht: 'Eingangsstempel Gericht',
  persoenlich: 'Persönlich abgegeben',
  post: 'Einschreiben/Rückschein',
  sonstiges: 'Anderer Nachweis',
}

/** What an entry of the deadline book can need. */
export const DEADLINE_ALERT_LABELS = {
  trigger_bestaetigen: 'Zustellung bestätigen',
  pruefen: 'Prüfen (Vier-Augen)',
  nachweis: 'Nachweis fehlt',
  vorfrist_heute: 'Vorfrist heute',
  notfrist_heute: 'Notfrist läuft heute ab',
  ueberfaellig: 'Überfällig',
} as const

export const DEADLINE_BOOK_FILTERS = ['heute', 'woche', 'offen', 'ungeprueft', 'erledigt', 'alle'] as const
