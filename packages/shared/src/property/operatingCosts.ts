/** The kinds of cost that the operating-cost ordinance (BetrKV) numbers, and last those that no tenant pays. */
export const OPERATING_COST_CATEGORIES = [
  { nr: 1, label: '1 Grundsteuer' },
  { nr: 2, label: '2 Wasserversorgung' },
  { nr: 3, label: '3 Entwässerung' },
  { nr: 4, label: '4 Heizung' },
  { nr: 5, label: '5 Warmwasser' },
  { nr: 6, label: '6 Heizung und Warmwasser verbunden' },
  { nr: 7, label: '7 Aufzug' },
  { nr: 8, label: '8 Straßenreinigung und Müll' },
  { nr: 9, label: '9 Gebäudereinigung und Ungezieferbekämpfung' },
  { nr: 10, label: '10 Gartenpflege' },
  { nr: 11, label: '11 Beleuchtung (Allgemeinstrom)' },
  { nr: 12, label: '12 Schornsteinreinigung' },
  { nr: 13, label: '13 Sach- und Haftpflichtversicherung' },
  { nr: 14, label: '14 Hauswart' },
  { nr: 15, label: '15 Antenne / Breitbandnetz' },
  { nr: 16, label: '16 Wäschepflege' },
  { nr: 17, label: '17 Sonstige Betriebskosten' },
  { nr: null, label: 'nicht umlagefähig (Verwaltung, Instandhaltung)' },
] as const

/** How a cost is divided among the units of a house. */
export const COST_ALLOCATION_KEYS = [
  { key: 'wohnflaeche', label: 'Wohnfläche (m²)' },
  { key: 'personen', label: 'Personen' },
  { key: 'einheiten', label: 'Einheiten (gleich verteilt)' },
  { key: 'verbrauch', label: 'Verbrauch (Zähler)' },
  { key: 'mea', label: 'Miteigentumsanteile' },
] as const

export type CostAllocationKey = (typeof COST_ALLOCATION_KEYS)[number]['key']
