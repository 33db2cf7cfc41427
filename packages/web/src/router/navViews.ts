/** One entry of the side navigation, the phone's views sheet and the command palette. */
export interface NavView {
  /**
   * Ties the view to its entry in PRIVATE_VIEW_OVERRIDES. If a key is renamed in one place only,
   * the override silently stops working, and a household would see Team again.
   */
  key: string
  /**
   * Not fit for identifying a view: in the private space the entry `projekte` shows as
   * Lebensbereiche.
   */
  label: string
  /**
   * The path that visibleViews tests with its route predicate; where that says no, the view
   * disappears without an error.
   */
  to: string
  icon: string
  tone: 'yellow' | 'gray' | 'violet' | 'teal' | 'rose'
  hint: string
  /** Whether a path belongs to this view, so that it shows as the current one. */
  match: (path: string) => boolean
  /** Industry packs that bring this view; without any it is always there. */
  pack?: string | readonly string[]
  /**
   * An extra condition, not a master key: an administrator still needs the pack that a view asks
   * for.
   */
  adminOnly?: boolean
  /** Guests have no part in it. */
  staffOnly?: boolean
}

/**
 * The added slash keeps the match to whole path segments: `/dokument/1` lies within `/dokument`,
 * but `/dokumente/1` does not. The path has to come without its query, since `/heute?x=1` is
 * neither equal to `/heute` nor starts with `/heute/`.
 */
export const pathWithin = (path: string, prefix: string) => path === prefix || path.startsWith(`${prefix}/`)

/**
 * Builds the matcher of an entry. Several prefixes let a view claim paths besides its own target:
 * `/aufgaben` marks Notizen, though that entry leads to `/notizen`.
 */
const within =
  (...prefixes: string[]) =>
  (path: string) =>
    prefixes.some((prefix) => pathWithin(path, prefix))

/**
 * The order here is the order of what visibleViews returns, as filtering keeps it. No two entries
 * share a prefix, so a path matches one view at most and a search by `match` does not depend on
 * the order; a new prefix should keep it so. The key `verwaltung` is not the pack of that name:
 * the view depends on the administrator flag, while the pack brings Brücken and Poststelle.
 */
export const NAV_VIEWS: readonly NavView[] = [
  {
    key: 'heute',
    label: 'Heute',
    to: '/heute',
    icon: 'list-check',
    tone: 'yellow',
    hint: 'Was Dich braucht, Fristen',
    match: within('/heute'),
  },
  {
    key: 'notizen',
    label: 'Notizen',
    to: '/notizen',
    icon: 'note-sticky',
    tone: 'yellow',
    hint: 'Notizbücher, Checklisten, To-dos',
    match: within('/notizen', '/aufgaben'),
  },
  {
    key: 'suche',
    label: 'Suche',
    to: '/suche',
    icon: 'magnifying-glass',
    tone: 'gray',
    hint: 'Alles finden',
    match: within('/suche'),
  },
  {
    key: 'dokumente',
    label: 'Dokumente',
    to: '/dokumente',
    icon: 'file-pen',
    tone: 'gray',
    hint: 'Briefe, Angebote, Rechnungen',
    match: within('/dokumente'),
  },
  {
    key: 'erfassen',
    label: 'Erfassen',
    to: '/erfassen',
    icon: 'camera',
    tone: 'yellow',
    hint: 'Foto, Scan oder Datei',
    match: within('/erfassen'),
    staffOnly: true,
  },
  {
    key: 'formulare',
    label: 'Formulare',
    to: '/formulare',
    icon: 'clipboard-check',
    tone: 'violet',
    hint: 'Anträge, Bautagebuch, Berichte',
    match: within('/formulare'),
  },
  {
    key: 'automationen',
    label: 'Automationen',
    to: '/automationen',
    icon: 'diagram-project',
    tone: 'gray',
    hint: 'Abläufe, Wächter, Zeitplan',
    match: within('/automationen', '/ablaeufe', '/zeitplan'),
  },
  {
    key: 'ablage',
    label: 'Ablage',
    to: '/ablage',
    icon: 'folder-open',
    tone: 'yellow',
    hint: 'Ordner, Felder, Ablagezonen',
    match: within('/ablage', '/dokument'),
  },
  {
    key: 'projekte',
    label: 'Projekte',
    to: '/projekte',
    icon: 'helmet-safety',
    tone: 'teal',
    hint: 'Baustellen, Akten, Objekte',
    match: within('/projekte'),
  },
  {
    key: 'stammdaten',
    label: 'Stammdaten',
    to: '/stammdaten',
    icon: 'address-book',
    tone: 'gray',
    hint: 'Lieferanten, Kostenstellen, Import',
    match: within('/stammdaten'),
    staffOnly: true,
  },
  {
    key: 'kalender',
    label: 'Kalender',
    to: '/kalender',
    icon: 'calendar-days',
    tone: 'violet',
    hint: 'Termine und Fristen',
    match: within('/kalender'),
  },
  {
    key: 'mieter',
    label: 'Mieter & Umlage',
    to: '/mieter',
    icon: 'house-chimney',
    tone: 'teal',
    hint: 'Einheiten, Mieter, Umlage auf den Cent',
    match: within('/mieter'),
    pack: 'hausverwaltung',
    staffOnly: true,
  },
  {
    key: 'akten',
    label: 'Akten',
    to: '/akten',
    icon: 'folder-open',
    tone: 'rose',
    hint: 'Patienten, Klienten, Kinder, Personal',
    match: within('/akten'),
    pack: ['praxis', 'pflege', 'schule'],
    staffOnly: true,
  },
  {
    key: 'mandanten',
    label: 'Mandanten',
    to: '/mandanten',
    icon: 'user-tie',
    tone: 'violet',
    hint: 'Belege, Fristen, DATEV je Mandant',
    match: within('/mandanten'),
    pack: 'buero',
  },
  {
    key: 'bruecken',
    label: 'Brücken',
    to: '/bruecken',
    icon: 'file-import',
    tone: 'gray',
    hint: 'Daten aus HV-, Praxis- und E-Akte-Software',
    match: within('/bruecken'),
    pack: ['hausverwaltung', 'praxis', 'verwaltung'],
  },
  {
    key: 'poststelle',
    label: 'Poststelle',
    to: '/poststelle',
    icon: 'inbox',
    tone: 'teal',
    hint: 'Post verteilen, Mitzeichnung, Bürgeranliegen',
    match: within('/poststelle'),
    pack: 'verwaltung',
  },
  {
    key: 'fristenbuch',
    label: 'Fristenbuch',
    to: '/fristenbuch',
    icon: 'scale-balanced',
    tone: 'violet',
    hint: 'Notfristen, Vorfristen, Ausgangskontrolle',
    match: within('/fristenbuch'),
    pack: 'kanzlei',
  },
  {
    key: 'apotheke',
    label: 'Apotheke',
    to: '/apotheke',
    icon: 'temperature-half',
    tone: 'rose',
    hint: 'Kühlkette prüfen, Chargenrückruf abgleichen',
    match: within('/apotheke'),
    pack: 'apotheke',
    staffOnly: true,
  },
  {
    key: 'lenkzeiten',
    label: 'Lenkzeiten',
    to: '/lenkzeiten',
    icon: 'truck',
    tone: 'gray',
    hint: 'Tacho-Auswertung nach VO 561/2006 prüfen',
    match: within('/lenkzeiten'),
    pack: 'spedition',
    staffOnly: true,
  },
  {
    key: 'vermietung',
    label: 'Vermietung',
    to: '/vermietung',
    icon: 'house-user',
    tone: 'teal',
    hint: 'Mietverträge, Mieteingänge, Nebenkosten, Anlage V',
    match: within('/vermietung'),
    pack: 'vermieter',
    staffOnly: true,
  },
  {
    key: 'bank',
    label: 'Bank & Zahlungen',
    to: '/bank',
    icon: 'building-columns',
    tone: 'teal',
    hint: 'Kontoauszug abgleichen, bezahlt übernehmen',
    match: within('/bank'),
    staffOnly: true,
  },
  {
    key: 'postfach',
    label: 'Postfach',
    to: '/postfach',
    icon: 'envelope',
    tone: 'teal',
    hint: 'Outlook-Mails ablegen',
    match: within('/postfach'),
    staffOnly: true,
  },
  {
    key: 'team',
    label: 'Team',
    to: '/team',
    icon: 'comments',
    tone: 'violet',
    hint: 'Kurz abstimmen, Fotos teilen',
    match: within('/team'),
  },
  {
    key: 'inventar',
    label: 'Inventar',
    to: '/inventar',
    icon: 'toolbox',
    tone: 'yellow',
    hint: 'Wer hat was: Werkzeug, Geräte, Schlüssel',
    match: within('/inventar'),
    staffOnly: true,
  },
  {
    key: 'verwaltung',
    label: 'Verwaltung',
    to: '/verwaltung',
    icon: 'user-gear',
    tone: 'gray',
    hint: 'Personen, Konten ohne E-Mail, Startcodes',
    match: within('/verwaltung'),
    adminOnly: true,
  },
]

/** A household has no projects and no team. `null` removes the view. */
export const PRIVATE_VIEW_OVERRIDES: ReadonlyMap<string, Partial<NavView> | null> = new Map([
  ['projekte', { label: 'Lebensbereiche', icon: 'house', hint: 'Haushalt, Auto, Familie' }],
  ['stammdaten', { label: 'Kontakte', hint: 'Ämter, Versicherungen, Anbieter' }],
  ['team', null],
])

/** Whether the user works in the private space: nothing but its pack is applied. */
export const isPrivateOnly = (packs: readonly string[]) =>
  packs.length > 0 && packs.every((pack) => pack === 'privat')

/** The views that this user sees: routable, allowed, and of an applied pack. */
export function visibleViews(
  isRoutable: (path: string) => boolean,
  views: readonly NavView[] = NAV_VIEWS,
  packs: readonly string[] = [],
  isAdmin = false,
  isGuest = false,
): NavView[] {
  // All four conditions must hold. `flat()` turns a single pack name and a list alike into one
  // list, of which a single applied pack is enough: with `pflege` applied, Akten passes, although
  // it names three packs. With no packs, only the entries without a `pack` remain.
  const visible = views.filter(
    (view) =>
      isRoutable(view.to) &&
      (isAdmin || !view.adminOnly) &&
      !(isGuest && view.staffOnly) &&
      (!view.pack || [view.pack].flat().some((pack) => packs.includes(pack))),
  )
  // Without any pack this returns here too: isPrivateOnly checks the length first, because `every`
  // is true for an empty list. `privat` together with `bau` also counts as a firm and keeps the
  // plain names.
  if (!isPrivateOnly(packs)) return visible
  // Removes and rewrites in one pass: an empty list drops the view, a list of one keeps it in its
  // place.
  return visible.flatMap((view) => {
    // Three outcomes: an object changes the view, `null` removes it, and `undefined` means that
    // the map has no entry for it.
    const override = PRIVATE_VIEW_OVERRIDES.get(view.key)
    // The comparison must stay strict, or every view without an entry would vanish along with
    // Team. Spreading `undefined` adds nothing, so those views pass unchanged. The copy leaves the
    // shared NAV_VIEWS entries as they are, and fields that the override does not name survive:
    // Lebensbereiche still leads to `/projekte`.
    return override === null ? [] : [{ ...view, ...override }]
  })
}

export { isChatPath } from '@/platform/links'

/**
 * A Map finds only what was put into it. In a plain object, a kind such as `toString` would hit an
 * inherited member instead of the fallback.
 */
const CASE_KIND_LABELS: ReadonlyMap<string, string> = new Map([
  ['project', 'Projekt'],
  ['tax_year', 'Steuerjahr'],
  ['person', 'Person'],
  ['object', 'Objekt'],
  ['case', 'Akte'],
])

/**
 * An unknown kind is no error: `tax_year` gives Steuerjahr, anything without an entry gives
 * Ordner.
 */
export const caseKindLabel = (kind: string) => CASE_KIND_LABELS.get(kind) ?? 'Ordner'
