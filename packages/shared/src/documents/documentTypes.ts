/*
 * Describes the document types of the office as plain data, together with the facts that each type
 * carries. The tuple of ids comes first and yields the id type; the table of definitions is a
 * record over that type, so an id without a definition does not compile. Lookups accept any string
 * and pass it through the id guard, and an id that fails it lands on `sonstiges`. The label and
 * the required keys both build on that one lookup, so they agree on what an unknown id means.
 */
import type { Tone } from '../look/tone'

/** What kind of fact a field holds. */
export type DocFieldKind =
  | 'party' // a person, firm or authority named on the document
  | 'money' // euros
  | 'date' // an ISO date
  | 'text' // also numbers that only name something, such as an invoice number
  | 'percent'
  | 'iban'
  | 'vat_id'
  | 'number'
  | 'list'
  | 'boolean'

/** A fact that documents of a type carry. The same key means the same fact in every type. */
export interface FieldDef {
  /**
   * Must be unique within a type, because facts are told apart by it. The name also carries
   * meaning elsewhere: `isPaymentDay` recognises a payment day by `due_date`, `payment_due` or
   * `skonto_date` anywhere in the key. Renaming the `payment_due` of a Bescheid would silently end
   * that, and a new key that contains one of these names would count as a payment day too.
   */
  readonly key: string
  /**
   * Worded for the type at hand, so one key can have several labels: `sender` is "Lieferant" on an
   * invoice, "Behörde" on a Bescheid and "Bank" on an account statement. The reverse holds as
   * well, since "Datum" stands for `letter_date`, `statement_date` and others. A label therefore
   * cannot identify a fact; use the key.
   */
  readonly label: string
  /**
   * A key that occurs in several types has the same kind in each of them: `reference` is text both
   * for a Brief and for an Aufmaß. The compiler does not check this, so compare with the other
   * types before reusing a key.
   */
  readonly type: DocFieldKind
  /**
   * Left out means not required, since `requiredFieldKeys` keeps only fields where this is true.
   * An invoice thus asks for `sender`, `invoice_number`, `invoice_date` and `total_gross`.
   * `sonstiges` marks no field, so a document of an unknown type is not held to any fact.
   */
  readonly required?: boolean
  /** Helps whoever reads the fact out of a document. */
  readonly hint?: string
}

/**
 * A new type needs an id here and an entry in `DOC_TYPES` at the same position, because the test
 * compares both orders. `as const` keeps the literal strings; without it the id type would widen
 * to `string` and the compiler would no longer notice a missing entry. Ids spell out umlauts and
 * ß, as in `maengelanzeige` and `aufmass`; the proper spelling belongs in the label. `sonstiges`
 * has to stay, as `docTypeById` falls back to it by name.
 */
export const DOC_TYPE_IDS = [
  'rechnung',
  'gutschrift',
  'mahnung',
  'lieferschein',
  'bestellung',
  'angebot',
  'auftragsbestaetigung',
  'vertrag',
  'bescheid',
  'brief',
  'kontoauszug',
  'lohnabrechnung',
  'quittung',
  'aufmass',
  'bautagebuch',
  'maengelanzeige',
  'protokoll',
  'formular',
  'sonstiges',
] as const

/**
 * The union of the strings in the tuple, so it grows and shrinks with the list and needs no upkeep
 * of its own.
 */
export type DocTypeId = (typeof DOC_TYPE_IDS)[number]

/**
 * Every property is mandatory, which is why `sonstiges` spells out an empty list of keywords.
 * `readonly` binds only the compiler: the definitions are shared objects that are not copied on
 * lookup, so a change forced through a cast would show up for every caller.
 */
export interface DocumentTypeDef {
  /**
   * Repeats the key of the entry in `DOC_TYPES`, so that a definition says by itself which type it
   * is. After a fallback it differs from what was asked for: looking up "unbekannt" returns a
   * definition whose id is "sonstiges". The compiler would accept the id of another type here; the
   * test catches that.
   */
  readonly id: DocTypeId
  readonly label: string
  /**
   * Written out because it cannot be derived from the label: Vertrag becomes Verträge, and "Beleg
   * / Quittung" becomes just "Belege".
   */
  readonly plural: string
  /**
   * Not unique: `mahnung` and `maengelanzeige` share one icon, so it cannot stand in for the type.
   */
  readonly icon: string
  readonly tone: Tone
  /** Words in a document that hint at its type, in lower case. */
  readonly keywords: readonly string[]
  /**
   * The order counts, since `requiredFieldKeys` returns its keys in it. `rechnung` and
   * `gutschrift` point to the same array, `INVOICE_FIELDS`: a fact that is added or made required
   * there changes both types at once.
   */
  readonly fields: readonly FieldDef[]
}

/** A credit note carries the same facts as an invoice. */
export const INVOICE_FIELDS: readonly FieldDef[] = [
  { key: 'sender', label: 'Lieferant', type: 'party', required: true },
  { key: 'recipient', label: 'Empfänger', type: 'party' },
  { key: 'invoice_number', label: 'Rechnungsnummer', type: 'text', required: true },
  { key: 'invoice_date', label: 'Rechnungsdatum', type: 'date', required: true },
  {
    key: 'service_period_start',
    label: 'Leistung von',
    type: 'date',
    hint: 'Leistungszeitraum (Beginn) oder Liefer-/Leistungsdatum',
  },
  {
    key: 'service_period_end',
    label: 'Leistung bis',
    type: 'date',
    hint: 'Ende des Leistungszeitraums; bei einem einzelnen Leistungstag leer lassen',
  },
  { key: 'total_net', label: 'Netto', type: 'money' },
  { key: 'total_tax', label: 'USt.', type: 'money' },
  { key: 'total_gross', label: 'Brutto', type: 'money', required: true },
  { key: 'prepaid', label: 'Bereits gezahlt', type: 'money' },
  { key: 'amount_due', label: 'Offener Betrag', type: 'money' },
  { key: 'currency', label: 'Währung', type: 'text' },
  {
    key: 'due_date',
    label: 'Fällig am',
    type: 'date',
    hint: 'Zahlungsziel; ggf. aus „zahlbar innerhalb von N Tagen“ berechnen',
  },
  { key: 'skonto_percent', label: 'Skonto %', type: 'percent' },
  { key: 'skonto_date', label: 'Skonto bis', type: 'date' },
  { key: 'iban', label: 'IBAN', type: 'iban' },
  { key: 'vat_id', label: 'USt-IdNr.', type: 'vat_id' },
  { key: 'order_number', label: 'Bestellnummer', type: 'text' },
  { key: 'delivery_note_number', label: 'Lieferschein-Nr.', type: 'text' },
  { key: 'project', label: 'Projekt / Baustelle', type: 'text' },
  { key: 'cost_center', label: 'Kostenstelle', type: 'text' },
]

/** Every type of document the office knows, by id. */
export const DOC_TYPES: Readonly<Record<DocTypeId, DocumentTypeDef>> = {
  rechnung: {
    id: 'rechnung',
    label: 'Rechnung',
    plural: 'Rechnungen',
    icon: 'file-invoice-dollar',
    tone: 'yellow',
    keywords: [
      'rechnung',
      'rechnungsnummer',
      'rechnungsdatum',
      'invoice',
      'zahlbar',
      'ust-idnr',
      'umsatzsteuer',
    ],
    fields: INVOICE_FIELDS,
  },
  gutschrift: {
    id: 'gutschrift',
    label: 'Gutschrift',
    plural: 'Gutschriften',
    icon: 'file-invoice',
    tone: 'teal',
    keywords: ['gutschrift', 'credit note', 'erstattung'],
    fields: INVOICE_FIELDS,
  },
  mahnung: {
    id: 'mahnung',
    label: 'Mahnung',
    plural: 'Mahnungen',
    icon: 'triangle-exclamation',
    tone: 'rose',
    keywords: ['mahnung', 'zahlungserinnerung', 'mahngebühr', 'überfällig', 'letzte aufforderung'],
    fields: [
      { key: 'sender', label: 'Absender', type: 'party', required: true },
      { key: 'invoice_number', label: 'Bezug Rechnung', type: 'text', required: true },
      { key: 'amount_due', label: 'Offener Betrag', type: 'money', required: true },
      { key: 'fee', label: 'Mahngebühr', type: 'money' },
      { key: 'due_date', label: 'Zahlen bis', type: 'date', required: true },
      { key: 'level', label: 'Mahnstufe', type: 'number' },
    ],
  },
  lieferschein: {
    id: 'lieferschein',
    label: 'Lieferschein',
    plural: 'Lieferscheine',
    icon: 'truck',
    tone: 'teal',
    keywords: ['lieferschein', 'lieferung', 'empfang bestätigt', 'ware erhalten', 'anlieferung'],
    fields: [
      { key: 'sender', label: 'Lieferant', type: 'party', required: true },
      { key: 'delivery_note_number', label: 'Lieferschein-Nr.', type: 'text', required: true },
      { key: 'delivery_date', label: 'Lieferdatum', type: 'date', required: true },
      { key: 'order_number', label: 'Bestellnummer', type: 'text' },
      { key: 'project', label: 'Projekt / Baustelle', type: 'text' },
      { key: 'positions', label: 'Positionen', type: 'list' },
    ],
  },
  bestellung: {
    id: 'bestellung',
    label: 'Bestellung',
    plural: 'Bestellungen',
    icon: 'cart-shopping',
    tone: 'gray',
    keywords: ['bestellung', 'bestellnummer', 'wir bestellen', 'purchase order'],
    fields: [
      { key: 'recipient', label: 'Lieferant', type: 'party', required: true },
      { key: 'order_number', label: 'Bestellnummer', type: 'text', required: true },
      { key: 'order_date', label: 'Bestelldatum', type: 'date', required: true },
      { key: 'total_net', label: 'Netto', type: 'money' },
      { key: 'project', label: 'Projekt / Baustelle', type: 'text' },
      { key: 'positions', label: 'Positionen', type: 'list' },
    ],
  },
  angebot: {
    id: 'angebot',
    label: 'Angebot',
    plural: 'Angebote',
    icon: 'file-signature',
    tone: 'violet',
    keywords: ['angebot', 'angebotsnummer', 'kostenvoranschlag', 'gültig bis', 'bindefrist'],
    fields: [
      { key: 'sender', label: 'Anbieter', type: 'party', required: true },
      { key: 'recipient', label: 'Kunde', type: 'party' },
      { key: 'offer_number', label: 'Angebotsnummer', type: 'text', required: true },
      { key: 'offer_date', label: 'Angebotsdatum', type: 'date', required: true },
      { key: 'valid_until', label: 'Gültig bis', type: 'date' },
      { key: 'total_net', label: 'Netto', type: 'money' },
      { key: 'total_gross', label: 'Brutto', type: 'money' },
      { key: 'project', label: 'Projekt / Baustelle', type: 'text' },
    ],
  },
  auftragsbestaetigung: {
    id: 'auftragsbestaetigung',
    label: 'Auftragsbestätigung',
    plural: 'Auftragsbestätigungen',
    icon: 'file-circle-check',
    tone: 'teal',
    keywords: ['auftragsbestätigung', 'bestätigen wir ihren auftrag', 'order confirmation'],
    fields: [
      { key: 'sender', label: 'Lieferant', type: 'party', required: true },
      { key: 'order_number', label: 'Bestellnummer', type: 'text', required: true },
      { key: 'confirmation_date', label: 'Datum', type: 'date', required: true },
      { key: 'delivery_date', label: 'Liefertermin', type: 'date' },
      { key: 'total_net', label: 'Netto', type: 'money' },
    ],
  },
  vertrag: {
    id: 'vertrag',
    label: 'Vertrag',
    plural: 'Verträge',
    icon: 'file-contract',
    tone: 'violet',
    keywords: ['vertrag', 'vereinbarung', 'laufzeit', 'kündigungsfrist', 'vertragspartner', 'rahmenvertrag'],
    fields: [
      { key: 'counterparty', label: 'Vertragspartner', type: 'party', required: true },
      { key: 'contract_type', label: 'Art', type: 'text', required: true },
      { key: 'start_date', label: 'Beginn', type: 'date' },
      { key: 'end_date', label: 'Ende / Laufzeit bis', type: 'date' },
      {
        key: 'notice_period',
        label: 'Kündigungsfrist',
        type: 'text',
        hint: 'z. B. „3 Monate zum Laufzeitende“',
      },
      { key: 'cancellation_deadline', label: 'Kündigen bis', type: 'date' },
      { key: 'amount', label: 'Betrag', type: 'money' },
      { key: 'payment_interval', label: 'Zahlweise', type: 'text' },
      { key: 'auto_renewal', label: 'Verlängert sich automatisch', type: 'boolean' },
    ],
  },
  bescheid: {
    id: 'bescheid',
    label: 'Bescheid',
    plural: 'Bescheide',
    icon: 'landmark',
    tone: 'rose',
    keywords: [
      'bescheid',
      'finanzamt',
      'rechtsbehelfsbelehrung',
      'einspruch',
      'steuernummer',
      'festsetzung',
      'behörde',
      'aktenzeichen',
    ],
    fields: [
      { key: 'sender', label: 'Behörde', type: 'party', required: true },
      { key: 'subject', label: 'Betreff', type: 'text', required: true },
      { key: 'notice_date', label: 'Datum des Bescheids', type: 'date', required: true },
      { key: 'file_number', label: 'Aktenzeichen / Steuernummer', type: 'text' },
      { key: 'amount_due', label: 'Zu zahlen', type: 'money' },
      { key: 'refund', label: 'Erstattung', type: 'money' },
      { key: 'payment_due', label: 'Zahlen bis', type: 'date' },
      {
        key: 'objection_deadline',
        label: 'Einspruch bis',
        type: 'date',
        hint: 'Bekanntgabe = Datum + 4 Tage, dann + 1 Monat',
      },
    ],
  },
  brief: {
    id: 'brief',
    label: 'Brief',
    plural: 'Briefe',
    icon: 'envelope',
    tone: 'gray',
    keywords: ['sehr geehrte', 'mit freundlichen grüßen', 'betreff'],
    fields: [
      { key: 'sender', label: 'Absender', type: 'party', required: true },
      { key: 'subject', label: 'Betreff', type: 'text', required: true },
      { key: 'letter_date', label: 'Datum', type: 'date', required: true },
      { key: 'reply_by', label: 'Antwort bis', type: 'date' },
      { key: 'reference', label: 'Zeichen / Bezug', type: 'text' },
    ],
  },
  kontoauszug: {
    id: 'kontoauszug',
    label: 'Kontoauszug',
    plural: 'Kontoauszüge',
    icon: 'building-columns',
    tone: 'gray',
    keywords: ['kontoauszug', 'kontostand', 'buchungstag', 'valuta', 'saldo'],
    fields: [
      { key: 'sender', label: 'Bank', type: 'party', required: true },
      { key: 'iban', label: 'IBAN', type: 'iban', required: true },
      { key: 'statement_date', label: 'Datum', type: 'date', required: true },
      { key: 'balance', label: 'Kontostand', type: 'money' },
      { key: 'statement_number', label: 'Auszugsnummer', type: 'text' },
    ],
  },
  lohnabrechnung: {
    id: 'lohnabrechnung',
    label: 'Lohnabrechnung',
    plural: 'Lohnabrechnungen',
    icon: 'wallet',
    tone: 'gray',
    keywords: [
      'lohnabrechnung',
      'gehaltsabrechnung',
      'brutto-bezüge',
      'netto-bezüge',
      'sozialversicherung',
      'lohnsteuer',
    ],
    fields: [
      { key: 'employee', label: 'Mitarbeiter', type: 'text', required: true },
      { key: 'period', label: 'Monat', type: 'text', required: true },
      { key: 'gross_pay', label: 'Brutto', type: 'money' },
      { key: 'net_pay', label: 'Netto', type: 'money' },
    ],
  },
  quittung: {
    id: 'quittung',
    label: 'Beleg / Quittung',
    plural: 'Belege',
    icon: 'receipt',
    tone: 'yellow',
    keywords: ['quittung', 'kassenbon', 'beleg', 'bar bezahlt', 'summe eur', 'tse'],
    fields: [
      { key: 'sender', label: 'Händler', type: 'party', required: true },
      { key: 'receipt_date', label: 'Datum', type: 'date', required: true },
      { key: 'total_gross', label: 'Betrag', type: 'money', required: true },
      { key: 'vat_rate', label: 'USt.-Satz', type: 'percent' },
      { key: 'category', label: 'Kategorie', type: 'text' },
    ],
  },
  aufmass: {
    id: 'aufmass',
    label: 'Aufmaß',
    plural: 'Aufmaße',
    icon: 'ruler-combined',
    tone: 'teal',
    keywords: ['aufmaß', 'aufmass', 'massenermittlung', 'pos.', 'menge', 'einheit'],
    fields: [
      { key: 'project', label: 'Projekt / Baustelle', type: 'text', required: true },
      { key: 'measure_date', label: 'Datum', type: 'date', required: true },
      { key: 'reference', label: 'Nummer', type: 'text' },
      { key: 'positions', label: 'Positionen', type: 'list' },
    ],
  },
  bautagebuch: {
    id: 'bautagebuch',
    label: 'Bautagebuch',
    plural: 'Bautagebücher',
    icon: 'helmet-safety',
    tone: 'teal',
    keywords: ['bautagebuch', 'witterung', 'arbeitskräfte', 'baustelle', 'tagesbericht'],
    fields: [
      { key: 'project', label: 'Projekt / Baustelle', type: 'text', required: true },
      { key: 'entry_date', label: 'Datum', type: 'date', required: true },
      { key: 'weather', label: 'Wetter', type: 'text' },
      { key: 'workers', label: 'Personal', type: 'number' },
      { key: 'work_done', label: 'Leistungen', type: 'text' },
      { key: 'hindrances', label: 'Behinderungen', type: 'text' },
    ],
  },
  maengelanzeige: {
    id: 'maengelanzeige',
    label: 'Mängelanzeige',
    plural: 'Mängelanzeigen',
    icon: 'triangle-exclamation',
    tone: 'rose',
    keywords: ['mängelanzeige', 'mangel', 'nachbesserung', 'mängelrüge', 'frist zur beseitigung'],
    fields: [
      { key: 'project', label: 'Projekt / Baustelle', type: 'text', required: true },
      { key: 'defect', label: 'Mangel', type: 'text', required: true },
      { key: 'reported_date', label: 'Gemeldet am', type: 'date', required: true },
      { key: 'fix_by', label: 'Beseitigen bis', type: 'date' },
      { key: 'responsible', label: 'Verantwortlich', type: 'party' },
    ],
  },
  protokoll: {
    id: 'protokoll',
    label: 'Protokoll',
    plural: 'Protokolle',
    icon: 'clipboard-list',
    tone: 'gray',
    keywords: ['protokoll', 'besprechung', 'teilnehmer', 'abnahme', 'tagesordnung'],
    fields: [
      { key: 'subject', label: 'Thema', type: 'text', required: true },
      { key: 'meeting_date', label: 'Datum', type: 'date', required: true },
      { key: 'participants', label: 'Teilnehmer', type: 'text' },
      { key: 'decisions', label: 'Beschlüsse', type: 'text' },
      { key: 'next_date', label: 'Nächster Termin', type: 'date' },
    ],
  },
  formular: {
    id: 'formular',
    label: 'Formular',
    plural: 'Formulare',
    icon: 'clipboard-check',
    tone: 'violet',
    keywords: ['antrag', 'formular', 'unterschrift', 'bitte ausfüllen'],
    fields: [
      { key: 'form_name', label: 'Formular', type: 'text', required: true },
      { key: 'submitted_date', label: 'Datum', type: 'date' },
      { key: 'submitted_by', label: 'Von', type: 'text' },
    ],
  },
  sonstiges: {
    id: 'sonstiges',
    label: 'Dokument',
    plural: 'Dokumente',
    icon: 'file-lines',
    tone: 'gray',
    keywords: [],
    fields: [
      { key: 'subject', label: 'Betreff', type: 'text' },
      { key: 'document_date', label: 'Datum', type: 'date' },
    ],
  },
}

/** The type with this id, or the plain document for an id that nobody knows. */
export function docTypeById(id: string): DocumentTypeDef {
  // The guard has to come before the index. `DOC_TYPES` is a plain object, so looking up
  // "constructor" directly would return an inherited function instead of undefined, and a fallback
  // with `??` would never apply.
  return isDocTypeId(id) ? DOC_TYPES[id] : DOC_TYPES.sonstiges
}

/**
 * Takes `unknown`, so a value of any origin can be tested before it is used as an id; null, a
 * number or a missing value simply gives false. The match is exact: "rechnung" passes, "Rechnung"
 * does not.
 */
export function isDocTypeId(id: unknown): id is DocTypeId {
  // The cast is for the compiler alone. `includes` on the tuple would accept only one of its own
  // literals as an argument, which is the very thing to be found out here. It searches the values
  // of the list, so inherited property names play no part.
  return (DOC_TYPE_IDS as readonly unknown[]).includes(id)
}

/**
 * "rechnung" gives "Rechnung", or "Rechnungen" with `plural`. An unknown id reads "Dokument", just
 * like `sonstiges`, so the text does not reveal whether the id was known; `isDocTypeId` does.
 */
export function docTypeLabel(id: string, plural = false): string {
  const type = docTypeById(id)
  return plural ? type.plural : type.label
}

/**
 * Keeps the order of the fields and builds a new array on each call, so a caller may change the
 * result without touching the definitions. "kontoauszug" gives `sender`, `iban` and
 * `statement_date`. An empty result means that nothing is required, which holds for `sonstiges`
 * and therefore also for an unknown id.
 */
export function requiredFieldKeys(id: string): string[] {
  return docTypeById(id)
    .fields.filter((field) => field.required)
    .map((field) => field.key)
}
