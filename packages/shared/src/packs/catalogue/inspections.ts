/*
 * Turns two tables of recurring inspections into document subtypes and the deadline rules that
 * belong to them, one pair for buildings in general and one for landlords. Both halves of a pair
 * are mapped from the same table with the same key prefix, so a rule's documentType matches its
 * subtype's key. The rule then counts from the 'pruef_datum' field that the subtype declares. The
 * lists are built once, when the module loads, and share their keyword arrays, so nothing in them
 * may be changed in place.
 */
import type { DeadlineRule, DocumentSubtype } from '../packTypes'

/** Something in a building that must be inspected again and again. */
interface InspectionCycle {
  /**
   * Only the last part of the final key: 'aufzug' becomes 'pruefung_aufzug', 'gas' becomes
   * 'vm_wartung_gas'. It has to be unique within its table.
   */
  readonly key: string
  readonly label: string
  /**
   * The full interval between two inspections, not the time until the reminder. It should be at
   * least 2: with 1 the reminder offset would be 0 months, the day of the inspection itself.
   */
  readonly months: number
  /**
   * Printed in brackets inside the rule text for the general table, but passed on as a separate
   * `basis` for landlords, so only the general wording has to fit into a sentence.
   */
  readonly basis: string
  /**
   * Handed to the subtype as the same array, without a copy.
   */
  readonly keywords: readonly string[]
}

/**
 * Named because both tables contain it. A change of months or keywords here reaches both, while
 * the landlord table puts its own basis in place of this one.
 */
const SMOKE_DETECTORS: InspectionCycle = {
  key: 'rauchmelder',
  label: 'Rauchmelder',
  months: 12,
  basis: 'DIN 14676 und Landesbauordnung',
  keywords: ['rauchmelder', 'rauchwarnmelder', 'din 14676'],
}

/**
 * 36 months give an offset of 35: a test on 10 January 2025 leads to a reminder on 10 December
 * 2027, a month before the cycle ends on 10 January 2028.
 */
const LEGIONELLA: InspectionCycle = {
  key: 'legionellen',
  label: 'Legionellen',
  months: 36,
  basis: '§ 31 TrinkwV',
  keywords: ['legionellen', 'trinkwasseruntersuchung', 'trinkwasserverordnung', 'trinkwv'],
}

/**
 * The order here is also the order of the subtypes and rules mapped from it.
 */
const INSPECTION_CYCLES: readonly InspectionCycle[] = [
  {
    key: 'aufzug',
    label: 'Aufzug',
    months: 12,
    basis: 'BetrSichV: Haupt- und Zwischenprüfung im Wechsel',
    keywords: ['aufzug', 'aufzugsanlage', 'züs', 'hauptprüfung', 'zwischenprüfung'],
  },
  SMOKE_DETECTORS,
  LEGIONELLA,
  {
    key: 'feuerloescher',
    label: 'Feuerlöscher',
    months: 24,
    basis: 'ASR A2.2 / DIN 14406-4',
    keywords: ['feuerlöscher', 'feuerlöscherprüfung', 'din 14406'],
  },
]

/**
 * In the two reused cycles `basis` must come after the spread, or the shared text would win. Their
 * keys may recur from the general table because the prefixes differ: 'pruefung_rauchmelder' there,
 * 'vm_wartung_rauchmelder' here.
 */
const LANDLORD_MAINTENANCE_CYCLES: readonly InspectionCycle[] = [
  {
    ...SMOKE_DETECTORS,
    basis: 'Landesbauordnung (Wartungspflicht je Land: Vermieter oder Mieter), DIN 14676-1',
  },
  {
    ...LEGIONELLA,
    basis:
      '§ 31 TrinkwV – nur bei Großanlagen (über 400 l Speicher oder über 3 l in einer Leitung) mit Duschen',
  },
  {
    key: 'heizung',
    label: 'Heizungswartung',
    months: 12,
    basis:
      'Herstellerangabe / Empfehlung (keine allgemeine gesetzliche Pflicht); Kosten ggf. umlagefähig, § 2 Nr. 4 BetrKV',
    keywords: [
      'heizungswartung',
      'wartung der heizung',
      'kesselwartung',
      'brennerwartung',
      'thermenwartung',
      'wartungsprotokoll heizung',
    ],
  },
  {
    key: 'gas',
    label: 'Gasleitungsprüfung',
    months: 144,
    basis:
      'Empfehlung DVGW-Arbeitsblatt G 600 (TRGI): Gebrauchsfähigkeitsprüfung etwa alle 12 Jahre – Verkehrssicherungspflicht',
    keywords: ['gasleitungsprüfung', 'gebrauchsfähigkeitsprüfung', 'dichtheitsprüfung gas', 'trgi'],
  },
]

/**
 * The end of a sentence, so it starts in lower case: both kinds of hint place it after a colon.
 */
const WHAT_TO_READ = 'wann geprüft wurde und ggf. wann die nächste Prüfung fällig ist.'

/**
 * The part that both kinds of report share; the callers add label, folder and hint. `as const`
 * keeps values such as 'date' and 'protokoll' as literal types, which would otherwise widen to
 * string. 'pruef_datum' is the name that reminderOf reads, so the two must change together; the
 * reminder counts from that date, not from 'naechste_pruefung'.
 */
const reportOf = (key: string, { keywords }: InspectionCycle) =>
  ({
    key,
    baseTypes: ['protokoll', 'rechnung', 'brief', 'sonstiges'],
    keywords,
    fields: [
      { key: 'pruef_datum', label: 'Geprüft am', type: 'date', hint: 'Datum der Prüfung oder Wartung' },
      {
        key: 'naechste_pruefung',
        label: 'Nächste Prüfung',
        type: 'date',
        hint: 'nur wenn ausdrücklich genannt',
      },
    ],
  }) as const

/** Falls a month before the cycle ends. */
const reminderOf = (key: string, { label, months }: InspectionCycle) =>
  ({
    key,
    title: `${label}: nächste Prüfung`,
    kind: 'reminder',
    documentType: key,
    from: 'pruef_datum|@date',
    offset: { months: months - 1 },
  }) as const

/**
 * A pack that takes these subtypes needs a folder with the key 'objekte', or the reference check
 * in catalogue.test.ts fails.
 */
export const INSPECTION_SUBTYPES: readonly DocumentSubtype[] = INSPECTION_CYCLES.map((cycle) => ({
  ...reportOf(`pruefung_${cycle.key}`, cycle),
  label: `Prüfbericht ${cycle.label}`,
  folderKey: 'objekte',
  hint: `Prüf- oder Wartungsbericht für ${cycle.label}: ${WHAT_TO_READ}`,
}))

/**
 * The prefix must equal the one used for the subtypes above, since reminderOf uses the key as
 * documentType too. For 'feuerloescher' the text says every 24 months while the offset is 23.
 */
export const INSPECTION_DEADLINE_RULES: readonly DeadlineRule[] = INSPECTION_CYCLES.map((cycle) => ({
  ...reminderOf(`pruefung_${cycle.key}`, cycle),
  rule: `Prüffrist ${cycle.label}: alle ${cycle.months} Monate (${cycle.basis}) – Erinnerung einen Monat vorher`,
}))

/**
 * These need a folder 'wartung' in the pack, or among its project subfolders. The 'vm_wartung_'
 * prefix keeps them apart from the general reports, so a pack could hold both lists without a key
 * clash.
 */
export const LANDLORD_MAINTENANCE_SUBTYPES: readonly DocumentSubtype[] = LANDLORD_MAINTENANCE_CYCLES.map(
  (cycle) => ({
    ...reportOf(`vm_wartung_${cycle.key}`, cycle),
    label: `Wartung ${cycle.label}`,
    folderKey: 'wartung',
    hint: `Prüf- oder Wartungsnachweis für ${cycle.label}: ${WHAT_TO_READ}`,
  }),
)

/**
 * Unlike the general rules, these set a shift, ask for a review and carry the legal basis
 * separately. A heating service on 15 March 2025 gives 12 - 1 = 11 months, so 15 February 2026.
 * That is a Sunday, and 'prev_workday' asks for an earlier day, which leaves the full month of
 * notice intact.
 */
export const LANDLORD_MAINTENANCE_RULES: readonly DeadlineRule[] = LANDLORD_MAINTENANCE_CYCLES.map(
  (cycle) => ({
    ...reminderOf(`vm_wartung_${cycle.key}`, cycle),
    shift: 'prev_workday',
    review: true,
    basis: cycle.basis,
    rule: `${cycle.label}: alle ${cycle.months} Monate – Erinnerung einen Monat vorher`,
  }),
)
