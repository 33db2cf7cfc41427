/*
 * Holds a starting profile for each role a person can choose: trade, jobs, workplaces, first view,
 * briefing sections and quick actions. The imports are types only, so the table is plain data with
 * no code run on loading the imported modules. Roles, jobs, workplaces and views come from the
 * lists of profile options, which makes the compiler report an entry that no longer fits them.
 * Code that needs defaults looks them up by role and gets a complete record, with no fallback to
 * handle.
 */
import type { PackId } from '../packs/packs'
import type { ProfileJob, ProfileRole, StartView, Workplace } from './profileOptions'

/**
 * The order of this union means nothing; what is shown first is decided by each role's briefing
 * list, which names two to four of these sections. A new section appears for a role only once it
 * is added to that list.
 */
export type BriefingSection =
  'needs_you' | 'numbers' | 'deadlines' | 'approvals' | 'inbox' | 'mail' | 'calendar' | 'projects' | 'tasks'

/** What suits a person of a role until they choose for themselves. */
export interface RoleDefaults {
  /**
   * Null where the role points to no particular trade, as for inhaber, buero and assistenz, so
   * readers must handle it. The 'buero' given for steuerberatung is a PackId, not the role or the
   * workplace spelled the same way.
   */
  readonly branch: PackId | null
  /**
   * Two to four jobs in the present table. The compiler checks the spelling against PROFILE_JOBS
   * but would accept a job listed twice.
   */
  readonly jobs: readonly ProfileJob[]
  /**
   * A list because a role may span several places: bauleiter has both 'baustelle' and 'unterwegs'.
   * Every role names at least one, yet the type would allow an empty list, so the first element
   * isn't guaranteed by it.
   */
  readonly workplaces: readonly Workplace[]
  /**
   * Every role begins with 'chat' at present; another member of START_VIEWS can be set for one
   * role without touching the others.
   */
  readonly startView: StartView
  /** The sections of the briefing, in the order shown. */
  readonly briefing: readonly BriefingSection[]
  /** The ids of three built-in actions. */
  readonly quick: readonly string[]
}

/**
 * The record type demands an entry for every role and rejects unknown ones. The ids in quick are
 * plain strings, however, so a misspelt id still compiles and has to be compared with the built-in
 * actions by hand. Some ids serve several roles: 'was-braucht-mich' stands under inhaber,
 * praxisleitung, schulleitung and amtsleitung, and a renamed action must be changed in all four.
 * The prefix of an id need not match the branch, as kanzlei also uses ids that begin with
 * 'buero-'.
 */
export const ROLE_DEFAULTS: Readonly<Record<ProfileRole, RoleDefaults>> = {
  inhaber: {
    branch: null,
    jobs: ['freigaben', 'zahlen', 'angebote'],
    workplaces: ['buero', 'unterwegs'],
    startView: 'chat',
    briefing: ['needs_you', 'numbers', 'deadlines', 'approvals'],
    quick: ['was-braucht-mich', 'einnahmen-ausgaben', 'fristen-woche'],
  },
  buero: {
    branch: null,
    jobs: ['mails', 'freigaben', 'ablage', 'steuer'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['inbox', 'approvals', 'deadlines', 'mail'],
    quick: ['postfach-wichtig', 'freigaben-offen', 'mahnung-beantworten'],
  },
  assistenz: {
    branch: null,
    jobs: ['mails', 'termine', 'briefe', 'ablage'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['mail', 'calendar', 'inbox', 'deadlines'],
    quick: ['postfach-wichtig', 'termine-heute', 'brief-schreiben'],
  },
  bauleiter: {
    branch: 'bau',
    jobs: ['bautagebuch', 'fotos_unterwegs', 'protokolle', 'einkauf'],
    workplaces: ['baustelle', 'unterwegs'],
    startView: 'chat',
    briefing: ['projects', 'deadlines', 'tasks', 'needs_you'],
    quick: ['bau-bautagebuch-diktieren', 'bau-mangel-foto', 'bau-lieferschein-foto'],
  },
  monteur: {
    branch: 'bau',
    jobs: ['fotos_unterwegs', 'bautagebuch', 'stunden'],
    workplaces: ['baustelle', 'unterwegs'],
    startView: 'chat',
    briefing: ['tasks', 'projects', 'deadlines'],
    quick: ['bau-lieferschein-foto', 'bau-bautagebuch-diktieren', 'bau-stundenzettel'],
  },
  kanzlei: {
    branch: 'kanzlei',
    jobs: ['briefe', 'termine', 'protokolle', 'mails'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['deadlines', 'needs_you', 'mail', 'calendar'],
    quick: ['kanzlei-fristenbuch', 'buero-kollisionspruefung', 'buero-schriftsatz-zusammenfassen'],
  },
  steuerberatung: {
    branch: 'buero',
    jobs: ['briefe', 'termine', 'protokolle', 'mails'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['deadlines', 'needs_you', 'mail', 'calendar'],
    quick: ['buero-fristenkontrolle', 'buero-schriftsatz-zusammenfassen', 'brief-schreiben'],
  },
  hausverwalter: {
    branch: 'hausverwaltung',
    jobs: ['mails', 'briefe', 'vertraege', 'termine'],
    workplaces: ['buero', 'unterwegs'],
    startView: 'chat',
    briefing: ['needs_you', 'deadlines', 'mail', 'inbox'],
    quick: ['hv-schadensmeldung', 'hv-handwerker-beauftragen', 'hv-mieteranfrage'],
  },
  hausmeister: {
    branch: 'hausverwaltung',
    jobs: ['fotos_unterwegs', 'protokolle'],
    workplaces: ['unterwegs'],
    startView: 'chat',
    briefing: ['tasks', 'deadlines'],
    quick: ['hv-schadensmeldung', 'hv-zaehlerstaende', 'hv-begehung'],
  },
  praxisleitung: {
    branch: 'praxis',
    jobs: ['freigaben', 'zahlen', 'personal'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['needs_you', 'deadlines', 'numbers', 'approvals'],
    quick: ['was-braucht-mich', 'praxis-geraete-fristen', 'praxis-arztbrief-zusammenfassen'],
  },
  praxisteam: {
    branch: 'praxis',
    jobs: ['ablage', 'termine', 'mails'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['inbox', 'tasks', 'calendar'],
    quick: ['praxis-befund-ablegen', 'praxis-hygiene-nachweis', 'praxis-recall'],
  },
  pflegeleitung: {
    branch: 'pflege',
    jobs: ['personal', 'termine', 'zahlen'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['needs_you', 'deadlines', 'approvals', 'tasks'],
    quick: ['pflege-folgeverordnungen', 'pflege-nachweise-team', 'pflege-md-pruefung'],
  },
  pflegekraft: {
    branch: 'pflege',
    jobs: ['fotos_unterwegs', 'protokolle'],
    workplaces: ['unterwegs'],
    startView: 'chat',
    briefing: ['tasks', 'calendar'],
    quick: ['pflege-leistungsnachweis', 'pflege-uebergabe-diktieren', 'pflege-verordnung-ablegen'],
  },
  lehrkraft: {
    branch: 'schule',
    jobs: ['briefe', 'protokolle', 'termine'],
    workplaces: ['buero', 'zuhause'],
    startView: 'chat',
    briefing: ['calendar', 'tasks', 'deadlines'],
    quick: ['schule-elternbrief', 'schule-entschuldigung', 'notiz-diktieren'],
  },
  erzieher: {
    branch: 'schule',
    jobs: ['protokolle', 'fotos_unterwegs'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['tasks', 'calendar'],
    quick: ['schule-kita-beobachtung', 'schule-kita-tagesrueckblick', 'schule-elternbrief'],
  },
  schulleitung: {
    branch: 'schule',
    jobs: ['personal', 'briefe', 'termine', 'zahlen'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['needs_you', 'deadlines', 'calendar', 'approvals'],
    quick: ['was-braucht-mich', 'schule-vertretung', 'schule-elternbrief'],
  },
  sachbearbeitung: {
    branch: 'verwaltung',
    jobs: ['briefe', 'ablage', 'termine'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['inbox', 'deadlines', 'tasks'],
    quick: ['verw-wiedervorlage', 'verw-antrag-pruefen', 'verw-aktenvermerk'],
  },
  amtsleitung: {
    branch: 'verwaltung',
    jobs: ['freigaben', 'zahlen', 'personal'],
    workplaces: ['buero'],
    startView: 'chat',
    briefing: ['needs_you', 'approvals', 'deadlines', 'numbers'],
    quick: ['was-braucht-mich', 'verw-haushalt-ueberblick', 'verw-beschlussvorlage'],
  },
  privat: {
    branch: 'privat',
    jobs: ['vertraege', 'steuer', 'ablage'],
    workplaces: ['zuhause'],
    startView: 'chat',
    briefing: ['deadlines', 'needs_you', 'mail'],
    quick: ['privat-brief-erklaeren', 'privat-kuendigungsfristen', 'beleg-fotografieren'],
  },
}
