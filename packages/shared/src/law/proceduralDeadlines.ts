/** The events from which a period runs. */
export const DEADLINE_TRIGGER_EVENTS = [
  'zustellung',
  'verkuendung',
  'zugang',
  'bekanntgabe',
  'eingang',
  'wegfall_hindernis',
] as const

export type DeadlineTrigger = (typeof DEADLINE_TRIGGER_EVENTS)[number]

/**
 * The Record type demands a label for each trigger, so a new event can't be added without one.
 */
export const DEADLINE_TRIGGER_LABELS: Readonly<Record<DeadlineTrigger, string>> = {
  zustellung: 'Zustellung',
  verkuendung: 'Verkündung',
  zugang: 'Zugang',
  bekanntgabe: 'Bekanntgabe',
  eingang: 'Eingang',
  wegfall_hindernis: 'Wegfall des Hindernisses',
}

/** Tells the reader of court mail where the day of service may come from. */
export const SERVICE_DATE_HINT =
  'nur aus Eingangsstempel oder Empfangsbekenntnis – nie raten, nie das Urteilsdatum nehmen'

/**
 * Months stay months because their length varies: one month from 3 February 2025 spans 28 days,
 * from 3 March it spans 31.
 */
type DeadlineLength = { readonly weeks: number } | { readonly months: number }

/** A period that the law sets in proceedings. The server reckons the days from it. */
export interface ProceduralDeadline {
  /**
   * Deadlines refer to this through legal.ruleId. If an id is renamed, older references no longer
   * find their rule, and isExtendable then treats them like a free deadline, which can be
   * extended.
   */
  readonly id: string
  readonly label: string
  readonly basis: string
  /**
   * Names the kind of event only; the day on which it happened belongs to the single deadline.
   */
  readonly trigger: DeadlineTrigger
  readonly offset: DeadlineLength
  /** Such a period can never be extended. */
  readonly notfrist: boolean
  /**
   * Not simply the opposite of notfrist: widerspruch_mb and kschg_klage have false for both.
   * isExtendable looks at notfrist first and reads this afterwards.
   */
  readonly extendable: boolean
  /** Counted from the pronouncement. */
  readonly outerLimitMonths?: number
  /** How long before the end the firm wants to be warned. */
  readonly vorfristDays?: number
  /**
   * In the table, custom marks the periods for giving grounds and the one for wiedereinsetzung;
   * the others are objection.
   */
  readonly kind: 'objection' | 'custom'
  /** Holds instead when the document was served abroad. */
  readonly abroad?: { readonly offset: DeadlineLength; readonly basis: string }
  /**
   * For the reader only. Where it mentions a different length, the offset still holds:
   * vwgo_widerspruch speaks of a year but carries one month.
   */
  readonly note?: string
}

/**
 * Shared by both entries for an Einspruch, whose offset stays at two weeks. The shorter period has
 * to be entered by hand as a free deadline.
 */
const LABOUR_COURT_NOTE = 'Vom Arbeitsgericht: nur eine Woche (§ 59 ArbGG) – dann als freie Frist eintragen.'

/**
 * The pairing of as const and satisfies checks each entry against the interface yet keeps the ids
 * as literals, from which ProceduralDeadlineId is built. Rules the entries keep: a Notfrist is
 * never extendable, ids are unique, and vorfristDays is set just where the length is in weeks. The
 * compiler checks none of these three, so mind them when adding an entry.
 */
const DEADLINES = [
  {
    id: 'berufung',
    label: 'Berufung einlegen',
    basis: '§ 517 ZPO',
    trigger: 'zustellung',
    offset: { months: 1 },
    notfrist: true,
    extendable: false,
    outerLimitMonths: 5,
    kind: 'objection',
  },
  {
    id: 'berufung_begruendung',
    label: 'Berufung begründen',
    basis: '§ 520 Abs. 2 ZPO',
    trigger: 'zustellung',
    offset: { months: 2 },
    notfrist: false,
    extendable: true,
    outerLimitMonths: 5,
    kind: 'custom',
  },
  {
    id: 'revision',
    label: 'Revision einlegen',
    basis: '§ 548 ZPO',
    trigger: 'zustellung',
    offset: { months: 1 },
    notfrist: true,
    extendable: false,
    outerLimitMonths: 5,
    kind: 'objection',
  },
  {
    id: 'revision_begruendung',
    label: 'Revision begründen',
    basis: '§ 551 Abs. 2 ZPO',
    trigger: 'zustellung',
    offset: { months: 2 },
    notfrist: false,
    extendable: true,
    outerLimitMonths: 5,
    kind: 'custom',
  },
  {
    id: 'einspruch_vu',
    label: 'Einspruch gegen Versäumnisurteil',
    basis: '§ 339 Abs. 1 ZPO',
    trigger: 'zustellung',
    offset: { weeks: 2 },
    notfrist: true,
    extendable: false,
    vorfristDays: 4,
    kind: 'objection',
    abroad: { offset: { months: 1 }, basis: '§ 339 Abs. 2 ZPO' },
    note: LABOUR_COURT_NOTE,
  },
  {
    id: 'widerspruch_mb',
    label: 'Widerspruch gegen Mahnbescheid',
    basis: '§ 692 Abs. 1 Nr. 3, § 694 ZPO',
    trigger: 'zustellung',
    offset: { weeks: 2 },
    notfrist: false,
    extendable: false,
    vorfristDays: 4,
    kind: 'objection',
    note: 'Widerspruch bleibt möglich, solange kein Vollstreckungsbescheid verfügt ist – trotzdem sofort handeln.',
  },
  {
    id: 'einspruch_vb',
    label: 'Einspruch gegen Vollstreckungsbescheid',
    basis: '§ 700 Abs. 1, § 339 Abs. 1 ZPO',
    trigger: 'zustellung',
    offset: { weeks: 2 },
    notfrist: true,
    extendable: false,
    vorfristDays: 4,
    kind: 'objection',
    note: LABOUR_COURT_NOTE,
  },
  {
    id: 'sofortige_beschwerde',
    label: 'Sofortige Beschwerde',
    basis: '§ 569 Abs. 1 ZPO',
    trigger: 'zustellung',
    offset: { weeks: 2 },
    notfrist: true,
    extendable: false,
    outerLimitMonths: 5,
    vorfristDays: 4,
    kind: 'objection',
  },
  {
    id: 'kschg_klage',
    label: 'Kündigungsschutzklage erheben',
    basis: '§ 4 Satz 1 KSchG',
    trigger: 'zugang',
    offset: { weeks: 3 },
    notfrist: false,
    extendable: false,
    vorfristDays: 4,
    kind: 'objection',
    note: 'Frist läuft ab Zugang der schriftlichen Kündigung, nicht ab Ausstellungsdatum.',
  },
  {
    id: 'arbg_berufung',
    label: 'Berufung einlegen (Arbeitsgericht)',
    basis: '§ 66 Abs. 1 ArbGG',
    trigger: 'zustellung',
    offset: { months: 1 },
    notfrist: true,
    extendable: false,
    outerLimitMonths: 5,
    kind: 'objection',
  },
  {
    id: 'arbg_berufung_begruendung',
    label: 'Berufung begründen (Arbeitsgericht)',
    basis: '§ 66 Abs. 1 ArbGG',
    trigger: 'zustellung',
    offset: { months: 2 },
    notfrist: false,
    extendable: true,
    outerLimitMonths: 5,
    kind: 'custom',
  },
  {
    id: 'vwgo_widerspruch',
    label: 'Widerspruch gegen Verwaltungsakt',
    basis: '§ 70 VwGO',
    trigger: 'bekanntgabe',
    offset: { months: 1 },
    notfrist: false,
    extendable: false,
    kind: 'objection',
    note: 'Ohne oder mit falscher Rechtsbehelfsbelehrung: ein Jahr (§ 58 Abs. 2 VwGO) – gerechnet wird trotzdem die kurze Frist.',
  },
  {
    id: 'vwgo_klage',
    label: 'Anfechtungsklage',
    basis: '§ 74 Abs. 1 VwGO',
    trigger: 'zustellung',
    offset: { months: 1 },
    notfrist: false,
    extendable: false,
    kind: 'objection',
  },
  {
    id: 'wiedereinsetzung',
    label: 'Wiedereinsetzung beantragen',
    basis: '§ 234 Abs. 1 S. 1 ZPO',
    trigger: 'wegfall_hindernis',
    offset: { weeks: 2 },
    notfrist: false,
    extendable: false,
    vorfristDays: 4,
    kind: 'custom',
    note: 'Bei versäumter Begründungsfrist ein Monat (§ 234 Abs. 1 S. 2); ausgeschlossen nach einem Jahr (§ 234 Abs. 3) – gerechnet wird die kurze Frist.',
  },
] as const satisfies readonly ProceduralDeadline[]

/**
 * Grows with the table by itself. Annotating DEADLINES with the interface would widen this to
 * string and lose the check on ids.
 */
export type ProceduralDeadlineId = (typeof DEADLINES)[number]['id']

/**
 * The same array under the wider type, so that optional parts such as abroad or note can be read
 * from any entry without first narrowing to those that have them.
 */
export const PROCEDURAL_DEADLINES: readonly ProceduralDeadline[] = DEADLINES

/**
 * The PURE mark lets a bundler drop this call when the list goes unused; it must stay directly in
 * front of the call to work.
 */
const PROCEDURAL_DEADLINE_IDS: readonly ProceduralDeadlineId[] = /* @__PURE__ */ DEADLINES.map(({ id }) => id)

/**
 * Takes any string, since stored ids may not match the table, and answers null for an unknown one.
 * Callers must decide what that means; isExtendable falls back to true.
 */
export function proceduralDeadlineById(id: string): ProceduralDeadline | null {
  return PROCEDURAL_DEADLINES.find((deadline) => deadline.id === id) ?? null
}

/**
 * For values from outside. The comparison is strict and minds case: "berufung" passes, "Berufung"
 * or a number doesn't.
 */
export function isProceduralDeadlineId(value: unknown): value is ProceduralDeadlineId {
  // Uses some because includes on this typed list wouldn't accept an unknown value without a cast.
  return PROCEDURAL_DEADLINE_IDS.some((id) => id === value)
}
