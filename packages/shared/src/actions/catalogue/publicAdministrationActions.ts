/*
 * Builds the catalogue of ready-made tasks for public administration offices and hands it to
 * defineActions as one exported constant. Each task pairs the fields a user fills in with a German
 * prompt whose curly-brace names refer to those fields, and adds data on who it is for, when it
 * fits and what it yields. Everything here is plain data put together once, when the module loads,
 * so the constants above the export must come first. Two fixed texts, the application checklists
 * and the notice on the right to appeal, are kept apart and written into the prompts that need
 * them.
 */
import { defineActions, makeInput, optionalInput } from '../actionKit'

/**
 * The default audience for the actions below. They point at this one array, so adding or removing
 * a role here changes all of those actions together. Actions with a narrower audience spell out
 * their own list instead: the council proposal, the budget overview and the retention check name
 * amtsleitung and sachbearbeitung and leave out assistenz. Check those inline lists by hand when a
 * role is renamed, since they do not follow this constant. The const assertion makes the tuple
 * readonly and keeps the entries as literal types rather than plain strings.
 */
const ADMIN_OFFICE_ROLES = ['sachbearbeitung', 'amtsleitung', 'assistenz'] as const

/**
 * Narrowest audience in the list, used for the case statistics in verw-fallzahlen. Its single role
 * is also part of ADMIN_OFFICE_ROLES, so actions naming either constant include amtsleitung, while
 * sachbearbeitung and assistenz are absent from the statistics action. Renaming the role means
 * changing both constants and the inline lists further down.
 */
const ADMIN_LEAD_ROLES = ['amtsleitung'] as const

/**
 * Required items per kind of application, and the one source for two things in
 * verw-antrag-pruefen: the keys become the choices of the "art" field, and keys with their items
 * become the checklist text in its prompt. A new kind added here therefore shows up in both places
 * without further edits, and renaming a key renames the choice and the label together, so the two
 * cannot drift apart. Keys and items are German text that reaches the user or the prompt
 * unchanged, so word them for reading. Conditions belong inside the item itself, as with the
 * safety concept that is required from 1,000 people.
 */
const APPLICATION_CHECKLISTS = {
  Gewerbeanmeldung: [
    'Formular GewA 1 vollständig',
    'Ausweiskopie',
    'Unterschrift',
    'Erlaubnis, falls erlaubnispflichtig',
    'Handelsregisterauszug bei Gesellschaften',
    'Vollmacht bei Vertretung',
  ],
  Sondernutzung: ['Ort und Fläche mit Lageplan', 'Zeitraum', 'Zweck', 'Haftpflichtnachweis', 'Unterschrift'],
  Veranstaltung: [
    'Veranstalter mit Ansprechperson',
    'Ort, Datum, Uhrzeit',
    'erwartete Besucherzahl',
    'Sicherheits- und Sanitätskonzept ab 1.000 Personen',
    'Haftpflichtnachweis',
    'Unterschrift',
  ],
  Zuwendung: [
    'Antragsformular unterschrieben',
    'Kosten- und Finanzierungsplan',
    'Eigenanteil benannt',
    'Satzung und Freistellungsbescheid bei Vereinen',
    'Erklärung, dass noch nicht begonnen wurde',
    'Bankverbindung',
  ],
  Akteneinsicht: [
    'Antragsteller und Vorgang',
    'berechtigtes Interesse oder IFG-Grundlage',
    'Unterschrift oder sichere Mail',
  ],
} as const

/**
 * Object.keys returns string keys in the order they were written, so the choices run
 * Gewerbeanmeldung, Sondernutzung, Veranstaltung, Zuwendung, Akteneinsicht. The select field
 * spreads this list and appends "Andere", which gives six choices from five checklists. "Andere"
 * has no list of its own, and neither does an application whose optional kind is left blank, so in
 * both cases the prompt names no kind that matches a list. A key that looks like a whole number
 * would be moved to the front, whatever its place in the object. The type is string[], not a union
 * of the five names.
 */
const APPLICATION_KINDS = Object.keys(APPLICATION_CHECKLISTS)

/**
 * Flattens all checklists into one line: a colon after the kind, commas between items, semicolons
 * between kinds. The result starts "Gewerbeanmeldung: Formular GewA 1 vollständig, Ausweiskopie"
 * and later reads "Vollmacht bei Vertretung; Sondernutzung: Ort und Fläche mit Lageplan". There is
 * no closing mark, because the prompt puts its own full stop after it. The text is for reading,
 * not for splitting again, as items such as "Ort, Datum, Uhrzeit" contain commas themselves. It is
 * built before a user picks a kind, so the prompt always carries all five lists and asks for the
 * matching one to be used in full.
 */
const APPLICATION_CHECKLIST_TEXT = Object.entries(APPLICATION_CHECKLISTS)
  .map(([kind, items]) => `${kind}: ${items.join(', ')}`)
  .join('; ')

/**
 * Fixed legal wording that verw-bescheid-entwurf quotes in its prompt, with the instruction to
 * copy it word for word and fill in only the bracket for authority and address. Keep exactly that
 * one bracket, since the prompt speaks of it in the singular. Its single square brackets are
 * ordinary text, unlike the double ones that mark optional parts of a prompt. The text ends with
 * its own full stop and is placed between German quotation marks. The one-month period also
 * appears as separate text in verw-widerspruch-bearbeiten, which checks whether an objection came
 * in on time, so change both together.
 */
const APPEAL_INSTRUCTION_TEXT =
  'Rechtsbehelfsbelehrung: Gegen diesen Bescheid kann innerhalb eines Monats nach Bekanntgabe Widerspruch erhoben werden. Der Widerspruch ist schriftlich oder zur Niederschrift bei [Behörde, Anschrift] einzulegen.'

/**
 * The first argument of each makeInput call is the name its prompt uses in curly braces, so rename
 * both together. Required fields stand in the open text; optional ones sit inside double square
 * brackets along with the words that only make sense with them. In "{antrag}[[ ({art})]] auf", the
 * space is inside the brackets, so dropping that part leaves no double space. Template literals
 * insert only the dollar-brace constants at load time; plain {antrag} stays as written. Actions
 * marked schedulable have either no inputs or just a period with a default, so none of them
 * depends on an answer typed at run time.
 */
export const PUBLIC_ADMINISTRATION_ACTIONS = defineActions(
  ['verwaltung'],
  [
    {
      id: 'verw-posteingang',
      title: 'Posteingang erfassen und verteilen',
      icon: 'envelopes-bulk',
      category: 'verwaltung',
      description: 'Eingangsdatum, Vorgang, Frist und Zuständigkeit für jedes Schreiben.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['ablage'],
      when: ['morning'],
      keywords: ['post scannen', 'briefe', 'eingangsstempel'],
      inputs: [makeInput.photo('post', 'Fotos der Schreiben', { multiple: true })],
      prompt:
        'Erfasse {post} als Posteingang: Vermerk das Eingangsdatum, erkenne Absender und Betreff, ordne jedes Schreiben seinem Vorgang zu, trag Fristen ein und schlag vor, wer zuständig ist.',
      produces: ['capture', 'documents', 'tasks'],
      offline: true,
    },
    {
      id: 'verw-antrag-pruefen',
      title: 'Antrag auf Vollständigkeit prüfen',
      icon: 'list-check',
      category: 'verwaltung',
      description: 'Fehlen Angaben, Unterschriften oder Nachweise? Liste und Nachforderung.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['antrag', 'vollständigkeit', 'nachweise', 'antrag bearbeiten', 'unterlagen fehlen'],
      inputs: [
        makeInput.file('antrag', 'Antrag mit Anlagen'),
        optionalInput(makeInput.select('art', 'Art des Antrags', [...APPLICATION_KINDS, 'Andere'])),
      ],
      prompt: `Prüf {antrag}[[ ({art})]] auf Vollständigkeit: Pflichtangaben, Unterschriften, erforderliche Nachweise und Anlagen. Feste Prüflisten – nimm die zur Antragsart passende Liste vollständig als Zeilen: ${APPLICATION_CHECKLIST_TEXT}. Tabelle mit „vorhanden / fehlt / unklar“ und Fundstelle; bei Lücken einen Entwurf zur Nachforderung.`,
      produces: ['document', 'table', 'draft'],
    },
    {
      id: 'verw-nachforderung',
      title: 'Unterlagen nachfordern',
      icon: 'file-circle-plus',
      category: 'verwaltung',
      description: 'Verständlich sagen, was fehlt und bis wann es vorliegen muss.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['briefe'],
      keywords: ['fehlende unterlagen', 'unterlagen anfordern'],
      inputs: [
        makeInput.party('antragsteller', 'An wen?', { placeholder: 'z. B. Familie Hofer' }),
        makeInput.text('fehlt', 'Was fehlt?', { placeholder: 'z. B. Lageplan und Haftpflichtnachweis' }),
        optionalInput(makeInput.text('aktenzeichen', 'Aktenzeichen')),
      ],
      prompt:
        'Fordere bei {antragsteller}[[ zum Aktenzeichen {aktenzeichen}]] diese Unterlagen nach: {fehlt}. Schreib verständlich, setz eine Frist von vier Wochen und sag, was ohne die Unterlagen geschieht. Leg eine Wiedervorlage an.',
      produces: ['draft', 'deadlines'],
    },
    {
      id: 'verw-bescheid-entwurf',
      title: 'Bescheid entwerfen',
      icon: 'file-signature',
      category: 'verwaltung',
      description: 'Tenor, Begründung, Rechtsbehelfsbelehrung – als Entwurf zum Prüfen.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['briefe'],
      keywords: ['bescheid schreiben', 'bescheid erstellen', 'ablehnung', 'genehmigung'],
      inputs: [
        makeInput.party('adressat', 'An wen?', { placeholder: 'z. B. Familie Hofer' }),
        makeInput.text('entscheidung', 'Was wird entschieden?', {
          placeholder: 'z. B. Die Sondernutzung am Marktplatz wird genehmigt',
        }),
        optionalInput(makeInput.text('grundlage', 'Rechtsgrundlage')),
      ],
      prompt: `Entwirf einen Bescheid an {adressat}: {entscheidung}.[[ Rechtsgrundlage: {grundlage}.]] Aufbau: Tenor, Sachverhalt, Begründung, Kosten, Rechtsbehelfsbelehrung. Übernimm die Rechtsbehelfsbelehrung wörtlich, nur die Klammer füllen (ist ein Vorverfahren ausgeschlossen, sag das und lass sie offen): „${APPEAL_INSTRUCTION_TEXT}“ Nur Entwurf – entscheiden und zeichnen muss ein Mensch.`,
      produces: ['draft'],
    },
    {
      id: 'verw-widerspruch-bearbeiten',
      title: 'Widerspruch bearbeiten',
      icon: 'scale-balanced',
      category: 'verwaltung',
      description: 'Fristgerecht? Abhelfen oder vorlegen? Mit Eingangsbestätigung.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['widerspruch beantworten', 'abhilfe'],
      inputs: [makeInput.file('widerspruch', 'Widerspruch')],
      prompt:
        'Lies {widerspruch}: Ist der Widerspruch fristgerecht (Bekanntgabe des Bescheids plus ein Monat)? Stell die Argumente unserem Bescheid gegenüber und skizzier Abhilfe oder Vorlage an die Widerspruchsbehörde. Entwirf die Eingangsbestätigung und trag die Fristen ein.',
      produces: ['document', 'deadlines', 'draft'],
    },
    {
      id: 'verw-aktenvermerk',
      title: 'Aktenvermerk schreiben',
      icon: 'note-sticky',
      category: 'verwaltung',
      description: 'Gespräch oder Entscheidung diktieren – aktenfest formuliert.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['protokolle'],
      keywords: ['vermerk', 'notiz', 'telefonnotiz'],
      inputs: [
        makeInput.voice('inhalt', 'Was ist festzuhalten?', {
          placeholder: 'z. B. Der Antragsteller reicht den Lageplan bis Freitag nach',
        }),
        optionalInput(makeInput.project('vorgang', 'Vorgang')),
      ],
      prompt:
        'Schreib einen Aktenvermerk[[ zum Vorgang {vorgang}]] mit Datum, Beteiligten, Anlass, Ergebnis und nächsten Schritten, und leg die Schritte als Aufgaben an. Festzuhalten ist: {inhalt}',
      produces: ['draft', 'tasks'],
      offline: true,
    },
    {
      id: 'verw-wiedervorlage',
      title: 'Wiedervorlagen heute',
      icon: 'folder-open',
      category: 'verwaltung',
      description: 'Die Vorgänge des Tages mit Aktenzeichen und nächstem Schritt.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['termine'],
      when: ['morning'],
      keywords: ['vorlage', 'vorgänge heute'],
      prompt:
        'Welche Vorgänge stehen heute auf Wiedervorlage? Nenn jeweils das Aktenzeichen, den letzten Schritt und was jetzt zu tun ist.',
      produces: ['tasks', 'deadlines'],
      schedulable: true,
    },
    {
      id: 'verw-bearbeitungsfristen',
      title: 'Bearbeitungsfristen im Blick',
      icon: 'hourglass-half',
      category: 'verwaltung',
      description: 'Gesetzliche Fristen, Genehmigungsfiktion, Untätigkeit – wo wird es knapp?',
      roles: ADMIN_OFFICE_ROLES,
      when: ['monday'],
      keywords: ['fristen', 'untätigkeitsklage'],
      prompt:
        'Welche Vorgänge nähern sich gesetzlichen Bearbeitungsfristen (z. B. Genehmigungsfiktion, drei Monate bis zur Untätigkeitsklage)? Tabelle mit Eingang, Frist, Stand und Bearbeiter.',
      produces: ['deadlines', 'table'],
      schedulable: true,
    },
    {
      id: 'verw-umlauf',
      title: 'Umlauf zur Mitzeichnung',
      icon: 'arrows-spin',
      category: 'verwaltung',
      description: 'Einer nach dem anderen zeichnet – ohne Umlaufmappe, mit Erinnerung.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['mitzeichnen', 'unterschreiben', 'umlaufmappe'],
      inputs: [
        makeInput.file('dokument', 'Dokument'),
        makeInput.text('wer', 'Wer zeichnet mit?', { placeholder: 'z. B. Frau Lang, dann Herr Brandt' }),
        optionalInput(makeInput.text('bis', 'Bis wann?')),
      ],
      prompt:
        'Gib {dokument} zur Mitzeichnung in Umlauf, in dieser Reihenfolge: {wer}.[[ Termin: {bis}.]] Leg je Person eine Aufgabe an und schick eine Erinnerung, wenn es stockt.',
      produces: ['tasks', 'confirm'],
    },
    {
      id: 'verw-akteneinsicht',
      title: 'Akteneinsicht vorbereiten',
      icon: 'eye',
      category: 'verwaltung',
      description: 'Inhaltsverzeichnis, Schwärzungen und ein Terminvorschlag.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['einsicht', 'schwärzen'],
      inputs: [
        makeInput.project('vorgang', 'Vorgang'),
        makeInput.party('antragsteller', 'Wer möchte Einsicht?', { placeholder: 'z. B. Familie Hofer' }),
      ],
      prompt:
        '{antragsteller} möchte Einsicht in den Vorgang {vorgang}. Liste die Dokumente auf, nenn die Stellen mit Daten Dritter oder Geschäftsgeheimnissen, die zu schwärzen sind, schlag einen Termin vor und leg die Aufgaben dazu an.',
      produces: ['documents', 'tasks'],
    },
    {
      id: 'verw-buergeranfrage',
      title: 'Bürgeranfrage beantworten',
      icon: 'comment-dots',
      category: 'verwaltung',
      description: 'Eine klare Auskunft mit nächstem Schritt und Ansprechperson.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['mails', 'kunden'],
      keywords: ['bürger', 'email', 'antworten', 'auskunft'],
      inputs: [
        makeInput.text('anfrage', 'Was wird gefragt?', {
          placeholder: 'z. B. Wo kann ich meinen Sperrmüll anmelden?',
        }),
      ],
      prompt:
        'Uns erreicht diese Bürgeranfrage: „{anfrage}“ Such die passenden Unterlagen und Regelungen in der Ablage und entwirf eine Antwort in verständlicher Sprache, mit dem nächsten Schritt und einer Ansprechperson.',
      produces: ['documents', 'mail_draft'],
    },
    {
      id: 'verw-einfache-sprache',
      title: 'In einfache Sprache übertragen',
      icon: 'language',
      category: 'verwaltung',
      description: 'Kurze Sätze statt Amtsdeutsch – Fristen und Beträge bleiben.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['briefe'],
      keywords: ['leichte sprache', 'verständlich', 'umschreiben'],
      inputs: [makeInput.file('schreiben', 'Schreiben')],
      prompt:
        'Übertrag {schreiben} in einfache Sprache: kurze Sätze, aktiv formuliert, Fachwörter erklärt, Fristen und Beträge unverändert. Markier die Stellen, die rechtlich genau so bleiben müssen.',
      produces: ['draft'],
    },
    {
      id: 'verw-ifg-anfrage',
      title: 'Informations- oder Presseanfrage',
      icon: 'newspaper',
      category: 'verwaltung',
      description: 'Was verlangt wird, bis wann, und was nicht herausgegeben werden darf.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['ifg', 'presse', 'informationsfreiheit', 'journalist'],
      inputs: [makeInput.file('anfrage', 'Anfrage')],
      prompt:
        'Lies {anfrage} als Anfrage nach Informationsfreiheits- oder Presserecht: Was wird verlangt und bis wann? Trag die Frist ein, nenn mögliche Ablehnungsgründe (personenbezogene Daten, Geschäftsgeheimnisse) und entwirf die Antwort.',
      produces: ['document', 'deadlines', 'draft'],
    },
    {
      id: 'verw-ortstermin',
      title: 'Ortstermin dokumentieren',
      icon: 'map-location-dot',
      category: 'verwaltung',
      description: 'Fotos und Diktat vor Ort – Protokoll mit Befund und Aufgaben.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['fotos_unterwegs', 'protokolle'],
      keywords: ['begehung', 'besichtigung', 'protokoll'],
      inputs: [
        makeInput.project('vorgang', 'Vorgang'),
        makeInput.voice('befund', 'Befund', {
          placeholder: 'z. B. Das Gerüst steht zwei Meter auf dem Gehweg',
        }),
        optionalInput(makeInput.photo('fotos', 'Fotos', { multiple: true })),
        optionalInput(makeInput.text('teilnehmer', 'Teilnehmer')),
      ],
      prompt:
        'Dokumentiere den Ortstermin zum Vorgang {vorgang} als Protokoll mit Datum, Ort, Ergebnis und Aufgaben.[[ Teilnehmer: {teilnehmer}.]][[ Fotos: {fotos}.]] Befund: {befund}',
      produces: ['form', 'tasks'],
      offline: true,
    },
    {
      id: 'verw-stellungnahme',
      title: 'Stellungnahme anfordern',
      icon: 'share-nodes',
      category: 'verwaltung',
      description: 'Eine andere Stelle beteiligen, mit Unterlagen und vier Wochen Frist.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['mails'],
      keywords: ['beteiligung', 'fachamt'],
      inputs: [
        makeInput.party('stelle', 'Welche Stelle?', { placeholder: 'z. B. Untere Denkmalbehörde' }),
        makeInput.project('vorgang', 'Vorgang'),
        optionalInput(makeInput.text('frage', 'Konkrete Frage')),
      ],
      prompt:
        'Entwirf ein Schreiben an {stelle} mit der Bitte um Stellungnahme zum Vorgang {vorgang}.[[ Unsere Frage: „{frage}“]] Füg die nötigen Unterlagen bei, setz eine Frist von vier Wochen und leg eine Wiedervorlage an.',
      produces: ['mail_draft', 'deadlines'],
    },
    {
      id: 'verw-sondernutzung',
      title: 'Veranstaltung oder Sondernutzung prüfen',
      icon: 'road-barrier',
      category: 'verwaltung',
      description: 'Straßenfest oder Gerüst: Auflagen, Gebühr und der Entwurf der Erlaubnis.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['straßenfest', 'gerüst', 'genehmigung', 'veranstaltung'],
      inputs: [makeInput.file('antrag', 'Antrag')],
      prompt:
        'Prüf {antrag}: Ort, Zeit, Fläche, Sicherheit und Lärm. Welche Stellen sind zu beteiligen? Schlag Auflagen und Gebühr vor und entwirf die Erlaubnis.',
      produces: ['document', 'table', 'draft'],
    },
    {
      id: 'verw-gebuehren',
      title: 'Gebühren berechnen',
      icon: 'euro-sign',
      category: 'verwaltung',
      description: 'Nach Eurer Satzung, mit Tarifstelle und Rechenweg.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['gebühr', 'gebührenbescheid', 'kosten'],
      inputs: [
        makeInput.text('leistung', 'Für welche Leistung?', {
          placeholder: 'z. B. Sondernutzung am Marktplatz, 20 m² für drei Tage',
        }),
        optionalInput(makeInput.text('bemessung', 'Bemessung', { placeholder: 'z. B. Fläche, Dauer, Wert' })),
      ],
      prompt:
        'Berechne die Gebühr für diese Leistung: {leistung}.[[ Bemessung: {bemessung}.]] Nimm unsere Gebührensatzung aus der Ablage und zeig Tarifstelle und Rechenweg.',
      produces: ['table'],
    },
    {
      id: 'verw-beschlussvorlage',
      title: 'Beschlussvorlage für ein Gremium',
      icon: 'landmark',
      category: 'verwaltung',
      description: 'Sachverhalt, Beschlussvorschlag und was es den Haushalt kostet.',
      roles: ['amtsleitung', 'sachbearbeitung'],
      jobs: ['briefe'],
      keywords: ['drucksache', 'gemeinderat', 'stadtrat', 'sitzungsvorlage'],
      inputs: [
        makeInput.text('thema', 'Worum geht es?', { placeholder: 'z. B. Neuer Spielplatz am Lindenweg' }),
        optionalInput(
          makeInput.select('gremium', 'Gremium', [
            'Gemeinderat',
            'Stadtrat',
            'Kreistag',
            'Ausschuss',
            'Verbandsversammlung',
          ]),
        ),
      ],
      prompt:
        'Entwirf eine Beschlussvorlage[[ ({gremium})]] zum Thema „{thema}“: Sachverhalt, Beschlussvorschlag, finanzielle Auswirkungen mit Haushaltsstelle und Betrag sowie die Anlagen aus der Ablage.',
      produces: ['draft'],
    },
    {
      id: 'verw-sitzungsniederschrift',
      title: 'Sitzungsniederschrift',
      icon: 'gavel',
      category: 'verwaltung',
      description: 'Je Tagesordnungspunkt Beschluss und Stimmen, danach der Vollzug.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['protokolle'],
      keywords: ['protokoll', 'sitzungsprotokoll', 'gemeinderat', 'ratssitzung'],
      inputs: [
        makeInput.voice('verlauf', 'Verlauf und Beschlüsse', {
          placeholder: 'z. B. Der Spielplatz ist mit 14 zu 2 Stimmen beschlossen',
        }),
        optionalInput(makeInput.text('gremium', 'Gremium und Datum')),
      ],
      prompt:
        'Schreib die Niederschrift der Sitzung[[ ({gremium})]]: Anwesende, Tagesordnung und je Punkt der Beschluss mit Abstimmungsergebnis. Leg die Aufgaben zum Vollzug an. Verlauf: {verlauf}',
      produces: ['draft', 'tasks'],
    },
    {
      id: 'verw-haushalt-ueberblick',
      title: 'Haushaltsmittel: Ansatz und Ist',
      icon: 'chart-column',
      category: 'verwaltung',
      description: 'Je Kostenstelle: geplant, gebunden, ausgegeben, verfügbar.',
      roles: ['amtsleitung', 'sachbearbeitung'],
      jobs: ['zahlen'],
      when: ['month_start'],
      keywords: ['budget', 'haushalt', 'kostenstelle'],
      inputs: [makeInput.period('zeitraum', 'Zeitraum', { default: 'dieses-jahr' })],
      prompt:
        'Wie stehen die Haushaltsmittel {zeitraum}? Je Kostenstelle bzw. Produkt: Ansatz, gebundene Mittel, Ausgaben laut Rechnungen, noch verfügbar – mit Warnung ab 80 % Ausschöpfung.',
      produces: ['chart', 'table'],
      schedulable: true,
    },
    {
      id: 'verw-rechnung-sachlich-richtig',
      title: 'Rechnung sachlich richtig zeichnen',
      icon: 'file-circle-check',
      category: 'pruefen',
      description: 'Leistung erbracht, Preis wie vereinbart, Haushaltsstelle – bereit zur Anordnung.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['freigaben'],
      keywords: ['rechnung prüfen', 'anordnung', 'auszahlung'],
      inputs: [makeInput.file('rechnung', 'Rechnung')],
      prompt:
        'Prüf {rechnung} für die Bestätigung „sachlich und rechnerisch richtig“: Gibt es Auftrag bzw. Bestellung, wurde die Leistung abgenommen, stimmen Preise und Rechnung, welche Haushaltsstelle? Ergebnis mit Fundstellen, Freigabe nach meinem OK.',
      produces: ['document', 'confirm'],
    },
    {
      id: 'verw-vergabe',
      title: 'Vergabe vorbereiten',
      icon: 'code-compare',
      category: 'verwaltung',
      description: 'Alle Angebote in einer Wertungstabelle, dazu der Vergabevermerk.',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['ausschreibung', 'angebote vergleichen', 'angebotsvergleich', 'vergabevermerk'],
      inputs: [
        makeInput.project('vorgang', 'Vergabe bzw. Projekt'),
        optionalInput(makeInput.text('kriterien', 'Zuschlagskriterien')),
      ],
      prompt:
        'Vergleich alle Angebote zur Vergabe {vorgang} nach Preis, Fristen, Vollständigkeit und Eignung.[[ Zuschlagskriterien: {kriterien}.]] Erstelle eine Wertungstabelle und entwirf den Vergabevermerk.',
      produces: ['table', 'draft'],
    },
    {
      id: 'verw-zuschussantrag',
      title: 'Förder- oder Zuschussantrag prüfen',
      icon: 'hand-holding-dollar',
      category: 'verwaltung',
      description: 'Berechtigt, richtliniengemäß, durchfinanziert?',
      roles: ADMIN_OFFICE_ROLES,
      keywords: ['zuwendung', 'förderung', 'verein', 'fördermittel'],
      inputs: [makeInput.file('antrag', 'Antrag')],
      prompt:
        'Prüf {antrag}: Antragsberechtigung, Voraussetzungen nach der Förderrichtlinie, Finanzierungsplan (Eigenanteil, Summen) und erforderliche Nachweise. Ergebnis als Tabelle; leg für Rückfragen Aufgaben an.',
      produces: ['document', 'table', 'tasks'],
    },
    {
      id: 'verw-dienstreise',
      title: 'Dienstreise beantragen und abrechnen',
      icon: 'suitcase-rolling',
      category: 'verwaltung',
      description: 'Vorher der Antrag, hinterher Fahrtkosten und Tagegeld.',
      roles: ADMIN_OFFICE_ROLES,
      jobs: ['steuer'],
      keywords: ['reisekosten', 'spesen', 'fahrtkosten'],
      inputs: [
        makeInput.text('reise', 'Ziel und Zweck', { placeholder: 'z. B. Fachtagung in Erfurt' }),
        makeInput.period('zeitraum', 'Wann?'),
        optionalInput(makeInput.photo('belege', 'Belege', { multiple: true })),
      ],
      prompt:
        'Es geht um meine Dienstreise {zeitraum}: {reise}.[[ Nimm {belege} dazu.]] Steht die Reise noch bevor, füll den Antrag aus; sonst rechne sie nach dem Reisekostenrecht ab – Fahrtkosten, Tagegeld, Übernachtung.',
      produces: ['form', 'table'],
      offline: true,
    },
    {
      id: 'verw-loeschfristen',
      title: 'Aufbewahrungs- und Löschfristen prüfen',
      icon: 'box-archive',
      category: 'verwaltung',
      description: 'Was ausgesondert werden darf – löschen oder dem Archiv anbieten.',
      roles: ['amtsleitung', 'sachbearbeitung'],
      when: ['month_start'],
      keywords: ['aussonderung', 'aufbewahrung', 'akten löschen', 'archiv'],
      prompt:
        'Bei welchen abgeschlossenen Vorgängen ist die Aufbewahrungsfrist abgelaufen? Nenn Frist und Rechtsgrundlage und schlag vor: löschen oder dem Archiv anbieten. Gelöscht wird nichts ohne meine Bestätigung.',
      produces: ['table', 'confirm'],
      schedulable: true,
    },
    {
      id: 'verw-fallzahlen',
      title: 'Fallzahlen-Statistik',
      icon: 'chart-line',
      category: 'verwaltung',
      description: 'Eingänge, Erledigungen, Rückstand und Bearbeitungsdauer.',
      roles: ADMIN_LEAD_ROLES,
      jobs: ['zahlen'],
      keywords: ['statistik', 'auswertung', 'kennzahlen'],
      inputs: [makeInput.period('zeitraum', 'Zeitraum', { default: 'dieses-jahr' })],
      prompt:
        'Wie haben sich unsere Fallzahlen {zeitraum} entwickelt? Zeig Eingänge und Erledigungen je Monat, die durchschnittliche Bearbeitungszeit und die offenen Vorgänge als Diagramm mit Tabelle.',
      produces: ['chart', 'table'],
      schedulable: true,
    },
  ],
)
