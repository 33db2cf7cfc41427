/** One choice of the personal profile. */
export interface ProfileOption {
  /**
   * The union types further down are derived from this field. A value is unique within its own
   * list but not across lists: 'buero' is both a role and a workplace, so a stored value needs its
   * list to be understood.
   */
  readonly value: string
  /**
   * German wording for display. One label may cover several occupations, as 'Büro · Buchhaltung'
   * does, so compare the value and not this text.
   */
  readonly label: string
  /**
   * Icons may repeat, so they don't identify a choice: praxisteam and pflegekraft share
   * 'user-nurse'.
   */
  readonly icon: string
}

/** What a person does in the firm. */
export const PROFILE_ROLES = [
  { value: 'inhaber', label: 'Inhaber/in · Chef/in', icon: 'user-tie' },
  { value: 'buero', label: 'Büro · Buchhaltung', icon: 'briefcase' },
  { value: 'assistenz', label: 'Assistenz · Sekretariat', icon: 'headset' },
  { value: 'bauleiter', label: 'Bauleitung · Polier', icon: 'helmet-safety' },
  { value: 'monteur', label: 'Monteur/in · Handwerk', icon: 'screwdriver-wrench' },
  { value: 'kanzlei', label: 'Anwalt · Kanzlei', icon: 'scale-balanced' },
  { value: 'steuerberatung', label: 'Steuerberatung', icon: 'calculator' },
  { value: 'hausverwalter', label: 'Hausverwaltung', icon: 'building-user' },
  { value: 'hausmeister', label: 'Hausmeister/in · Technik', icon: 'toolbox' },
  { value: 'praxisleitung', label: 'Ärztin/Arzt · Praxisleitung', icon: 'user-doctor' },
  { value: 'praxisteam', label: 'Praxisteam · MFA', icon: 'user-nurse' },
  { value: 'pflegeleitung', label: 'Pflegedienst- oder Einrichtungsleitung', icon: 'heart-pulse' },
  { value: 'pflegekraft', label: 'Pflegekraft', icon: 'user-nurse' },
  { value: 'lehrkraft', label: 'Lehrkraft', icon: 'chalkboard-user' },
  { value: 'erzieher', label: 'Erzieher/in', icon: 'children' },
  { value: 'schulleitung', label: 'Schul- oder Kita-Leitung', icon: 'school' },
  { value: 'sachbearbeitung', label: 'Sachbearbeitung (Amt)', icon: 'folder-open' },
  { value: 'amtsleitung', label: 'Amts- oder Abteilungsleitung', icon: 'landmark' },
  { value: 'privat', label: 'Für mich privat', icon: 'house' },
] as const satisfies readonly ProfileOption[]

/** What they mostly use the assistant for. */
export const PROFILE_JOBS = [
  { value: 'mails', label: 'Mails schreiben', icon: 'envelope' },
  { value: 'briefe', label: 'Briefe & Schreiben', icon: 'pen-nib' },
  { value: 'angebote', label: 'Angebote & Rechnungen', icon: 'file-invoice' },
  { value: 'freigaben', label: 'Rechnungen prüfen & freigeben', icon: 'circle-check' },
  { value: 'fotos_unterwegs', label: 'Fotos & Belege unterwegs', icon: 'camera' },
  { value: 'bautagebuch', label: 'Bautagebuch & Berichte', icon: 'book' },
  { value: 'stunden', label: 'Stundenzettel', icon: 'clock' },
  { value: 'termine', label: 'Termine & Fristen', icon: 'calendar-days' },
  { value: 'steuer', label: 'Steuer & Buchhaltung', icon: 'calculator' },
  { value: 'ablage', label: 'Ablegen & Sortieren', icon: 'inbox' },
  { value: 'einkauf', label: 'Einkauf & Material', icon: 'cart-shopping' },
  { value: 'personal', label: 'Personal & Team', icon: 'users' },
  { value: 'vertraege', label: 'Verträge & Versicherungen', icon: 'file-contract' },
  { value: 'protokolle', label: 'Protokolle & Notizen', icon: 'clipboard-list' },
  { value: 'kunden', label: 'Kunden & Anfragen', icon: 'handshake' },
  { value: 'zahlen', label: 'Zahlen & Auswertungen', icon: 'chart-column' },
] as const satisfies readonly ProfileOption[]

/** Where they work. */
export const WORKPLACES = [
  { value: 'buero', label: 'Im Büro', icon: 'building' },
  { value: 'unterwegs', label: 'Unterwegs', icon: 'car' },
  { value: 'baustelle', label: 'Auf der Baustelle (oft ohne Netz)', icon: 'helmet-safety' },
  { value: 'zuhause', label: 'Zu Hause', icon: 'house' },
] as const satisfies readonly ProfileOption[]

/** The views that the app can open with. */
export const START_VIEWS = [
  'chat',
  'heute',
  'ablage',
  'projekte',
  'kalender',
  'postfach',
  'formulare',
  'ablaeufe',
  'dokumente',
  'aktionen',
  'team',
] as const

/**
 * Becomes a union of literals because the list is declared as const; satisfies checks the entries
 * against ProfileOption without widening value to string, as a type annotation would.
 * ROLE_DEFAULTS is a record over this union, so a new role doesn't compile until it has defaults
 * there.
 */
export type ProfileRole = (typeof PROFILE_ROLES)[number]['value']
/**
 * A job taken off the list turns into a compile error wherever a role's defaults still name it;
 * 'ablage', for example, is used by buero, assistenz and privat among others.
 */
export type ProfileJob = (typeof PROFILE_JOBS)[number]['value']
/**
 * Shares the literal 'buero' with ProfileRole, so the compiler can't notice when that one value is
 * passed as the wrong type.
 */
export type Workplace = (typeof WORKPLACES)[number]['value']
/**
 * The list holds plain strings and not records, so the number index alone yields the union,
 * without the step to value.
 */
export type StartView = (typeof START_VIEWS)[number]

/** What the assistant may use until the user says otherwise: their routines, their writing style, their place. */
export const PRIVACY_DEFAULTS = { routines: true, style: true, place: false } as const
