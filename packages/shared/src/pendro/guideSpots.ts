/** A place of the interface that can be pointed at: the element whose `data-guide` is the id. */
export interface GuideSpot {
  /**
   * Ties three things together: this entry, the `data-guide` attribute in the interface and the
   * target of a spotlight intent. A new id here needs the same change on the element, or there is
   * nothing to point at. It must be unique, for the lookup returns the first match and a second
   * spot of the same id could not be reached. Case counts as well: `composer` is found, `Composer`
   * is not.
   */
  readonly id: string
  /**
   * For people to read, and no key: `doc-notizen` and `nav-notizen` are both labelled "Notizen",
   * one for the notes on a document and one for the notebooks. Code that has to tell spots apart
   * must therefore go by `id`.
   */
  readonly label: string
  /** The screen that holds the element; none for the app frame and for a document's own screen. */
  readonly route?: string
  /** What the assistant says beside it. */
  readonly text: string
}

/**
 * A `route` has to be one that `findNavTarget` accepts, so a plain path such as
 * `/einstellungen/team` without query or fragment. The `doc-` spots could not name theirs here:
 * the path of a document's screen ends in the UUID of that document, and the pattern
 * `/dokument/:id` itself is refused for its colon. A spot without a route, such as `views`, gives
 * a spotlight an empty link unless the intent brings a route of its own. The texts are spoken by
 * the assistant, so "ich" is the assistant and "Du" the user. The order has no effect on the
 * lookup, since ids are unique.
 */
export const GUIDE_SPOTS: readonly GuideSpot[] = [
  {
    id: 'nav-new-chat',
    label: 'Neuer Chat',
    text: 'Hier fängst Du ein neues Gespräch an – frisch, ohne den alten Verlauf.',
  },
  {
    id: 'nav-heute',
    label: 'Heute',
    text: 'Heute zeigt, was Dich braucht: Aufgaben, Fristen und Freigaben.',
  },
  {
    id: 'nav-suche',
    label: 'Suche',
    text: 'Hier findest Du alles – nach Nummer, Name, Betrag oder Zeitraum.',
  },
  { id: 'nav-dokumente', label: 'Dokumente', text: 'Deine Briefe, Angebote und Entwürfe.' },
  { id: 'nav-erfassen', label: 'Erfassen', text: 'Foto, Scan oder Datei – ich lese und lege ab.' },
  { id: 'nav-formulare', label: 'Formulare', text: 'Anträge, Bautagebuch und Berichte zum Ausfüllen.' },
  { id: 'nav-ablaeufe', label: 'Abläufe', text: 'Freigaben und Regeln, die von selbst laufen.' },
  { id: 'nav-ablage', label: 'Ablage', text: 'Alle Ordner, Felder und Ablagezonen.' },
  { id: 'nav-projekte', label: 'Projekte', text: 'Baustellen, Akten und Objekte mit allem, was dazugehört.' },
  { id: 'nav-kalender', label: 'Kalender', text: 'Termine und Fristen auf einen Blick.' },
  { id: 'nav-postfach', label: 'Postfach', text: 'Mails aus Outlook – mit einem Tipp abgelegt.' },
  { id: 'nav-team', label: 'Team', text: 'Kurz abstimmen und Fotos teilen.' },
  { id: 'nav-zeitplan', label: 'Zeitplan', text: 'Aufträge, die ich regelmäßig für Dich erledige.' },
  { id: 'nav-automationen', label: 'Automationen', text: 'Abläufe, Regeln und Zeitplan an einer Stelle.' },
  { id: 'nav-fristenbuch', label: 'Fristenbuch', text: 'Alle Fristen der Kanzlei mit Vorfrist.' },
  { id: 'views', label: 'Ansichten', text: 'Hier stehen alle Ansichten – zum Stöbern und Sortieren.' },
  {
    id: 'profile-menu',
    label: 'Profil-Menü',
    text: 'Konto, Einstellungen und der Rundgang zum Wiederholen.',
  },
  {
    id: 'composer',
    label: 'Eingabe',
    route: '/',
    text: 'Schreib oder sprich hier – so wie mit einem Kollegen.',
  },
  {
    id: 'composer-plus',
    label: '„+“-Menü',
    route: '/',
    text: 'Über „+“ hängst Du Fotos und Dateien an und öffnest Formulare, Vorlagen und Aktionen.',
  },
  {
    id: 'actions-browse',
    label: 'Durchsuchen',
    route: '/',
    text: 'Alle Aktionen durchsuchen, filtern, ein- und ausblenden.',
  },
  {
    id: 'chat-verlauf',
    label: 'Antworten',
    route: '/',
    text: 'Meine Antworten kommen als Karten. Tipp eine an, und sie klappt auf der Arbeitsfläche groß auf.',
  },
  {
    id: 'heute-stats',
    label: 'Zahlen von heute',
    route: '/heute',
    text: 'Was heute abgelegt, verknüpft und für Dich offen ist.',
  },
  {
    id: 'heute-wartet',
    label: 'Wartet auf Dich',
    route: '/heute',
    text: 'Hier warten meine Vorschläge auf Dein Ja oder Nein.',
  },
  {
    id: 'calendar-new',
    label: 'Neuer Termin',
    route: '/kalender',
    text: 'Mit „+“ legst Du einen Termin an.',
  },
  {
    id: 'ablage-zonen',
    label: 'Ablagezonen',
    route: '/ablage',
    text: 'Zieh Dateien auf eine Zone – ich lege sie nach ihren Regeln ab.',
  },
  {
    id: 'projekt-zonen',
    label: 'Ablagezonen im Projekt',
    route: '/projekte',
    text: 'Dateien auf eine Zone ziehen – sie landen gleich im Projekt.',
  },
  {
    id: 'ablage-zone-neu',
    label: 'Neue Ablagezone',
    route: '/ablage',
    text: 'Hier legst Du eine neue Ablagezone an.',
  },
  {
    id: 'ablage-ordner-menue',
    label: 'Ordner-Aktionen',
    route: '/ablage',
    text: 'Hier stehen alle Aktionen für diesen Ordner.',
  },
  {
    id: 'ablage-wer-sieht',
    label: 'Wer darf das sehen?',
    route: '/ablage',
    text: 'Hier stellst Du ein, wer diesen Ordner sieht.',
  },
  {
    id: 'fristen-neu',
    label: 'Neue Frist',
    route: '/fristenbuch',
    text: 'Neue Frist mit dem Fristenrechner anlegen.',
  },
  {
    id: 'automationen-neu',
    label: 'Neue Automation',
    route: '/automationen',
    text: 'Hier legst Du einen neuen Ablauf an.',
  },
  {
    id: 'automationen-filter',
    label: 'Automationen filtern',
    route: '/automationen',
    text: 'Hier filterst Du: alle, Abläufe, Regeln, Zeitplan.',
  },
  {
    id: 'kalender-ansicht',
    label: 'Kalender-Ansicht',
    route: '/kalender',
    text: 'Hier wechselst Du zwischen Tag, Woche, Monat und Team.',
  },
  { id: 'team-urlaub', label: 'Urlaub eintragen', route: '/kalender', text: 'Hier trägst Du Urlaub ein.' },
  { id: 'team-krank', label: 'Krank melden', route: '/kalender', text: 'Hier meldest Du Dich krank.' },
  {
    id: 'team-einladen',
    label: 'Jemanden einladen',
    route: '/einstellungen/team',
    text: 'Hier lädst Du jemanden ins Team ein.',
  },
  {
    id: 'team-gruppen',
    label: 'Gruppen',
    route: '/einstellungen/team',
    text: 'Hier legst Du Gruppen an und änderst sie.',
  },
  {
    id: 'datev-export',
    label: 'DATEV-Export',
    route: '/einstellungen/steuerberater',
    text: 'Hier exportierst Du einen Monat für den Steuerberater.',
  },
  {
    id: 'darstellung-modus',
    label: 'Hell oder dunkel',
    route: '/einstellungen/darstellung',
    text: 'Hier wählst Du hell, dunkel oder wie das Gerät.',
  },
  { id: 'doc-freigabe', label: 'Zur Freigabe schicken', text: 'Hier schickst Du das Dokument zur Freigabe.' },
  {
    id: 'doc-werkzeuge',
    label: 'Werkzeuge',
    text: 'Stempeln, Seiten bearbeiten, Unterschreiben, Stapel trennen.',
  },
  { id: 'doc-notizen', label: 'Notizen', text: 'Notizen zum Dokument – das Original bleibt unverändert.' },
  {
    id: 'nav-notizen',
    label: 'Notizen',
    text: 'Deine Notizbücher – Besprechungen, Baustellen, Telefonate, Checklisten.',
  },
  { id: 'nav-inventar', label: 'Inventar', text: 'Werkzeug, Geräte und Schlüssel – wer hat was?' },
  {
    id: 'nav-bank',
    label: 'Bank & Zahlungen',
    text: 'Kontoauszug hochladen – ich finde die bezahlten Rechnungen.',
  },
  { id: 'nav-mieter', label: 'Mieter & Umlage', text: 'Mieter, Mieteingänge und Nebenkosten.' },
  { id: 'nav-mandanten', label: 'Mandanten', text: 'Mandanten mit Akte, Beleg-Link und Steuerfristen.' },
  {
    id: 'notizen-neu',
    label: 'Neue Seite',
    route: '/notizen',
    text: 'Hier legst Du eine neue Seite an – gern mit Vorlage.',
  },
  {
    id: 'inventar-neu',
    label: 'Neuer Gegenstand',
    route: '/inventar',
    text: 'Hier legst Du einen Gegenstand an. Der Name reicht.',
  },
  {
    id: 'bank-hochladen',
    label: 'Auszug hochladen',
    route: '/bank',
    text: 'Hier lädst Du Deinen Kontoauszug hoch (CAMT, MT940 oder CSV).',
  },
  {
    id: 'daten-export',
    label: 'Alles exportieren',
    route: '/einstellungen/daten',
    text: 'Hier holst Du Dir alle Daten als ZIP – Deine eigene Sicherung.',
  },
  {
    id: 'daten-import',
    label: 'Alte Ablage importieren',
    route: '/einstellungen/daten',
    text: 'Hier bringst Du einen Ordner oder ein ZIP mit alten Dateien mit.',
  },
  {
    id: 'konto-sicherheit',
    label: 'Sicherheit',
    route: '/einstellungen/konto',
    text: 'Hier koppelst Du Dein Handy – für die Anmeldung per QR-Code.',
  },
]

/**
 * Decides whether a spotlight target exists at all: an intent whose target gives null here, such
 * as `Views`, is refused. For one that is found, the entry supplies what the intent leaves out,
 * namely the text to show and the screen to open. With the target `composer` and nothing else,
 * that is the entry's own text and the route `/`. The id is compared as it stands, without
 * trimming or change of case.
 */
export function guideSpotById(id: string): GuideSpot | null {
  // `find` gives undefined when nothing fits, and `??` turns that into the null that the return
  // type promises and the tests compare with. An empty id needs no check of its own, as no spot
  // has one. The scan runs through the list on each call and hands out the shared entry itself,
  // not a copy, which is why the fields are readonly.
  return GUIDE_SPOTS.find((spot) => spot.id === id) ?? null
}
