/*
 * Describes the records that trades keep about people, with the entries, applications, staff
 * proofs and parents' returns that belong to them. It is fixed data without functions. Most unions
 * are derived from the keys or values of the constants, so a new kind is added to the constant and
 * the type follows. Those keys are identifiers, while the German labels are for display and can be
 * reworded on their own.
 */
import type { RetentionClass } from '../packs/packFolders'
import type { PackId } from '../packs/packs'

interface RecordKindInfo {
  readonly label: string
  readonly plural: string
  readonly icon: string
  /** The trades that keep such records. */
  readonly packs: readonly PackId[]
  /**
   * Admits 'schuelerakte' beside the imported classes, for the kind entry. Several kinds may share
   * one class: patient and klient both use 'patientenakte'.
   */
  readonly retention: RetentionClass | 'schuelerakte'
}

/**
 * Declared with satisfies and not with a type annotation, so the entries are checked while the
 * literal keys survive for RecordKind. One trade can keep several kinds: 'praxis' is listed under
 * patient and personal, so a search by trade must expect more than one result.
 */
export const RECORD_KINDS = {
  patient: {
    label: 'Patient/in',
    plural: 'Patienten',
    icon: 'user-doctor',
    packs: ['praxis'],
    retention: 'patientenakte',
  },
  klient: {
    label: 'Klient/in',
    plural: 'Klienten',
    icon: 'heart-pulse',
    packs: ['pflege'],
    retention: 'patientenakte',
  },
  kind: {
    label: 'Kind / Schüler/in',
    plural: 'Kinder & Schüler',
    icon: 'child',
    packs: ['schule'],
    retention: 'schuelerakte',
  },
  personal: {
    label: 'Mitarbeiter/in',
    plural: 'Personal',
    icon: 'id-card',
    packs: ['praxis', 'pflege', 'schule'],
    retention: 'lohn',
  },
} as const satisfies Readonly<Record<string, RecordKindInfo>>

export type RecordKind = keyof typeof RECORD_KINDS

/**
 * Adding a key here extends EntryKind as well, so the label can't be forgotten.
 */
export const ENTRY_KIND_LABELS = {
  dokument: 'Dokument',
  verordnung: 'Verordnung',
  antrag: 'Antrag',
  nachweis: 'Nachweis',
  beobachtung: 'Beobachtung',
  fehlzeit: 'Fehlzeit',
  zahlung: 'Zahlung',
  notiz: 'Notiz',
} as const

export type EntryKind = keyof typeof ENTRY_KIND_LABELS

/** The steps of an application for care services. */
export const APPLICATION_STATES = ['gestellt', 'begutachtung', 'bescheid', 'widerspruch', 'erledigt'] as const

export type ApplicationState = (typeof APPLICATION_STATES)[number]

/**
 * Typed as a record over the states, so a state added to APPLICATION_STATES doesn't compile until
 * it is given a label.
 */
export const APPLICATION_STATE_LABELS: Readonly<Record<ApplicationState, string>> = {
  gestellt: 'Gestellt',
  begutachtung: 'Begutachtung (MD)',
  bescheid: 'Bescheid da',
  widerspruch: 'Widerspruch läuft',
  erledigt: 'Erledigt',
}

export interface StaffProofKind {
  /**
   * Unique only within its own list: 'masernschutz' is also a key of the intake checklist for
   * children. The type is a plain string, so the compiler doesn't catch a duplicate.
   */
  readonly key: string
  readonly label: string
  /** After how many months the proof is due again; null when once is enough. */
  readonly months: number | null
  /** The rule that asks for it. */
  readonly basis: string
}

/**
 * With months at 24, a first-aid proof falls due again two years later; masernschutz has null and
 * must be left out of such a calculation, since null would count as 0 in arithmetic.
 */
export const STAFF_PROOF_KINDS: readonly StaffProofKind[] = [
  {
    key: 'erste_hilfe',
    label: 'Erste-Hilfe-Fortbildung',
    months: 24,
    basis: 'DGUV Vorschrift 1 § 26 – Fortbildung in der Regel alle zwei Jahre',
  },
  {
    key: 'fuehrungszeugnis',
    label: 'Erweitertes Führungszeugnis',
    months: 60,
    basis: '§ 72a SGB VIII bzw. Vorgabe des Trägers – üblich alle fünf Jahre',
  },
  {
    key: 'ifsg_belehrung',
    label: 'Belehrung nach § 43 IfSG',
    months: 24,
    basis: '§ 43 Abs. 4 IfSG – Wiederholung alle zwei Jahre',
  },
  {
    key: 'masernschutz',
    label: 'Masernschutz-Nachweis',
    months: null,
    basis: '§ 20a IfSG – einmal vor Beginn der Tätigkeit',
  },
  {
    key: 'hygiene',
    label: 'Hygieneschulung',
    months: 12,
    basis: 'Hygieneplan der Einrichtung – jährlich',
  },
  {
    key: 'arbeitsschutz',
    label: 'Arbeitsschutz-Unterweisung',
    months: 12,
    basis: '§ 12 ArbSchG, DGUV Vorschrift 1 § 4 – mindestens jährlich',
  },
  {
    key: 'brandschutz',
    label: 'Brandschutz-Unterweisung',
    months: 12,
    basis: '§ 12 ArbSchG, ASR A2.2 – jährlich',
  },
  {
    key: 'strahlenschutz',
    label: 'Strahlenschutz-Fachkunde',
    months: 60,
    basis: '§ 48 StrlSchV – Aktualisierung mindestens alle fünf Jahre',
  },
  {
    key: 'expertenstandard',
    label: 'Schulung Expertenstandard',
    months: 12,
    basis: 'Qualitätsanforderungen § 113a SGB XI – Vorgabe der Einrichtung',
  },
  { key: 'sonstiges', label: 'Sonstiger Nachweis', months: null, basis: '' },
]

/** What a school or day-care asks all parents for. */
export const RETURN_KINDS = {
  einverstaendnis: 'Einverständnis',
  lesebestaetigung: 'Lesebestätigung',
  geld: 'Geld einsammeln',
} as const

/**
 * Not linked to ReturnAnswer by type: the compiler would accept 'bezahlt' for a
 * 'lesebestaetigung', so callers have to pair them sensibly.
 */
export type ReturnKind = keyof typeof RETURN_KINDS

/** How one child's parents have answered. */
export type ReturnAnswer = 'offen' | 'zugestimmt' | 'abgelehnt' | 'gelesen' | 'bezahlt'

export interface IntakeCheckItem {
  readonly key: string
  readonly label: string
  readonly basis: string
}

/** What must be settled when a child is taken in. */
export const SCHOOL_INTAKE_CHECKLIST: readonly IntakeCheckItem[] = [
  { key: 'masernschutz', label: 'Masernschutz nachgewiesen', basis: '§ 20 Abs. 9 IfSG' },
  { key: 'vertrag', label: 'Schul- bzw. Betreuungsvertrag unterschrieben', basis: '' },
  { key: 'sepa', label: 'SEPA-Lastschriftmandat liegt vor', basis: '' },
  { key: 'sorgerecht', label: 'Sorgerecht geklärt (wer darf abholen, wer unterschreibt)', basis: '' },
]
