/*
 * Supplies ready-made German requests for schools and daycare centres as plain data, handed to
 * defineActions in one call. An entry joins what a user sees and searches for with the roles it is
 * meant for, the inputs to ask for and a prompt template. The key of an input links these halves:
 * the same word stands in braces in the prompt, where promptTemplates puts the typed value.
 * Optional inputs stand inside [[ … ]] there, so that a blank one takes its surrounding wording
 * along. The role and language lists ahead of the catalogue are shared by several entries, so one
 * edit to them reaches further than a single action.
 */
import { defineActions, makeInput, optionalInput } from '../actionKit'

/**
 * Leaves out erzieher and assistenz, and marks work tied to lessons and classes, such as
 * worksheets, report remarks, support plans and trips. The line runs between related actions too:
 * assistenz is listed for recording one absence note in 'schule-entschuldigung', but not for the
 * class overview in 'schule-fehlzeiten'. A role added here joins all seven entries that use the
 * list. To open just one of them, give that entry its own array, as 'schule-vertretung' has. With
 * "as const" the role names stay literal types; otherwise the list would widen to string[].
 */
const TEACHING_ROLES = ['lehrkraft', 'schulleitung'] as const

/**
 * Used by the four entries whose ids begin with 'schule-kita-', and lehrkraft is not among them.
 * It doesn't bound what erzieher are listed for: they also appear in SCHOOL_STAFF_ROLES, so
 * general actions such as parent letters, accident reports and emergency contacts name them as
 * well. A new daycare action that the office should also have needs a wider list of its own,
 * because adding assistenz here would extend all four, including the observation and settling-in
 * records.
 */
const DAYCARE_ROLES = ['erzieher', 'schulleitung'] as const

/**
 * Holds every role of the two narrower lists plus assistenz, but is written out by hand. A role
 * added to TEACHING_ROLES or DAYCARE_ROLES therefore doesn't arrive here and would miss the
 * general actions until it is entered in this list too. It serves work that doesn't depend on
 * teaching or daycare duties: letters, minutes, absence notes, accident reports, consent forms and
 * inventory. Work for management and office alone, such as donation receipts or meal billing,
 * names its roles inline instead. In every variant schulleitung is included, so no entry of this
 * catalogue leaves it out.
 */
const SCHOOL_STAFF_ROLES = ['lehrkraft', 'erzieher', 'schulleitung', 'assistenz'] as const

/**
 * Options for two actions: optional when a parent letter is written, required when an existing one
 * is translated. The chosen word goes into the prompt as it stands, after "auf", so each entry has
 * to be a language name that fits there: "Türkisch" gives "Dazu eine Fassung auf Türkisch." With
 * no choice in 'schule-elternbrief' that whole sentence is dropped, while the translation prompt
 * has no section around {sprache} and would read "für die Eltern auf, in einfachen Worten". The
 * search keywords of the translation action are separate literals and don't follow a change made
 * here.
 */
const PARENT_LETTER_LANGUAGES = [
  'Englisch',
  'Türkisch',
  'Arabisch',
  'Ukrainisch',
  'Russisch',
  'Polnisch',
  'Rumänisch',
  'Bulgarisch',
  'Farsi',
] as const

/**
 * When an input is renamed, its placeholder must change with it, since fillTemplate turns an
 * unknown key into empty text without an error. A section carries its own leading blank: in
 * 'schule-elternbrief', gruppe "Klasse 3b" gives "Schreib einen Elternbrief an die Klasse 3b." and
 * a blank gruppe gives "Schreib einen Elternbrief." Required inputs stand outside sections, so
 * their sentence stays even if the value is blank. Periods sit in mid-sentence, as in "Rechne das
 * Essensgeld ab, das {monat} angefallen ist", so their text must read as a time phrase. Both
 * schedulable entries can start without typing: one has no inputs, the other a default month.
 */
export const SCHOOL_ACTIONS = defineActions(
  ['schule'],
  [
    {
      id: 'schule-elternbrief',
      title: 'Elternbrief schreiben',
      icon: 'envelope-open-text',
      category: 'schule',
      description:
        'Freundlich, klar, mit Rückmeldeabschnitt – auf Wunsch zusätzlich in einer zweiten Sprache.',
      roles: SCHOOL_STAFF_ROLES,
      jobs: ['briefe'],
      keywords: ['eltern', 'elterninfo', 'rundschreiben', 'brief an eltern', 'mitteilung'],
      inputs: [
        makeInput.text('anlass', 'Worum geht es?', { placeholder: 'z. B. Wandertag am Freitag' }),
        optionalInput(makeInput.text('gruppe', 'Klasse oder Gruppe')),
        optionalInput(makeInput.select('sprache', 'Zusätzlich in', PARENT_LETTER_LANGUAGES)),
      ],
      prompt:
        'Schreib einen Elternbrief[[ an die {gruppe}]]. Worum es geht: {anlass}. Freundlich und klar, wichtige Daten fett, falls nötig mit Rückmeldeabschnitt und Rückgabedatum.[[ Dazu eine Fassung auf {sprache}.]]',
      produces: ['draft'],
    },
    {
      id: 'schule-elternbrief-uebersetzen',
      title: 'Elternbrief übersetzen',
      icon: 'language',
      category: 'schule',
      description: 'Damit alle Familien verstehen, was mitzubringen ist und wann.',
      roles: SCHOOL_STAFF_ROLES,
      keywords: ['übersetzung', 'türkisch', 'arabisch', 'ukrainisch', 'englisch'],
      inputs: [
        makeInput.file('brief', 'Brief'),
        makeInput.select('sprache', 'Sprache', PARENT_LETTER_LANGUAGES),
      ],
      prompt:
        'Übersetz {brief} für die Eltern auf {sprache}, in einfachen Worten. Übernimm Daten, Uhrzeiten und Beträge genau und erklär kurz die Begriffe, für die es in der Sprache kein Wort gibt.',
      produces: ['draft'],
    },
    {
      id: 'schule-elterngespraech',
      title: 'Elterngespräch vorbereiten und protokollieren',
      icon: 'comments',
      category: 'schule',
      description: 'Beobachtungen und Absprachen sachlich festgehalten.',
      roles: SCHOOL_STAFF_ROLES,
      jobs: ['protokolle'],
      keywords: ['gespräch', 'protokoll', 'eltern'],
      inputs: [
        makeInput.text('kind', 'Kind', { placeholder: 'z. B. Mia' }),
        makeInput.voice('notizen', 'Beobachtungen bzw. Gesprächsverlauf', {
          placeholder: 'z. B. Mia liest gern, beim Rechnen braucht sie mehr Zeit',
        }),
      ],
      prompt:
        'Schreib ein sachliches Protokoll zum Elterngespräch über {kind}: Anlass, Beobachtungen, Vereinbarungen (wer, was, bis wann) und nächster Termin. Leg die Vereinbarungen als Aufgaben an. Meine Notizen: {notizen}',
      produces: ['draft', 'tasks'],
    },
    {
      id: 'schule-elternabend-einladung',
      title: 'Einladung zum Elternabend',
      icon: 'people-group',
      category: 'schule',
      description: 'Mit Tagesordnung und Abschnitt zum Zurückgeben.',
      roles: SCHOOL_STAFF_ROLES,
      jobs: ['briefe', 'termine'],
      keywords: ['elternabend', 'einladen', 'eltern'],
      inputs: [
        makeInput.text('gruppe', 'Klasse oder Gruppe', { placeholder: 'z. B. Klasse 3b' }),
        makeInput.text('termin', 'Wann und wo?', { placeholder: 'z. B. 12. Mai um 19 Uhr im Klassenraum' }),
        makeInput.text('themen', 'Themen', { placeholder: 'z. B. Klassenfahrt und Lesepaten' }),
      ],
      prompt:
        'Entwirf die Einladung zum Elternabend der {gruppe}. Wann und wo: {termin}. Themen: {themen}. Mit Tagesordnung, einem Hinweis auf die Wahl der Elternvertretung, wenn sie ansteht, und einem Rückmeldeabschnitt.',
      produces: ['draft', 'events'],
    },
    {
      id: 'schule-stundenplan-info',
      title: 'Info zur Stundenplanänderung',
      icon: 'clock',
      category: 'schule',
      description: 'Späterer Beginn, früherer Schluss – die Eltern wissen Bescheid.',
      roles: SCHOOL_STAFF_ROLES,
      keywords: ['stundenplan', 'unterrichtsausfall', 'eltern informieren'],
      inputs: [
        makeInput.text('aenderung', 'Was ändert sich?', {
          placeholder: 'z. B. Am Mittwoch fällt die sechste Stunde aus',
        }),
        makeInput.text('ab', 'Ab wann?', { placeholder: 'z. B. 1. März' }),
      ],
      prompt:
        'Schreib den Eltern kurz, klar und freundlich, was sich am Stundenplan ändert: {aenderung}. Gültig ab: {ab}. Nenn eine Ansprechperson für Fragen.',
      produces: ['mail_draft'],
    },
    {
      id: 'schule-entschuldigung',
      title: 'Entschuldigung erfassen',
      icon: 'note-sticky',
      category: 'schule',
      description: 'Zettel aus dem Ranzen fotografieren, die Fehltage sind eingetragen.',
      roles: SCHOOL_STAFF_ROLES,
      jobs: ['fotos_unterwegs', 'ablage'],
      keywords: ['krankmeldung', 'attest', 'krank', 'fehlzettel', 'fehlt'],
      inputs: [
        makeInput.photo('zettel', 'Foto der Entschuldigung'),
        optionalInput(makeInput.text('kind', 'Kind')),
      ],
      prompt:
        'Erfasse {zettel} als Entschuldigung[[ für {kind}]]: Zeitraum, Grund und ob ein Attest beiliegt. Trag die Fehltage ein.',
      produces: ['capture', 'table'],
      offline: true,
    },
    {
      id: 'schule-fehlzeiten',
      title: 'Fehlzeiten der Klasse',
      icon: 'calendar-minus',
      category: 'schule',
      description: 'Entschuldigt, unentschuldigt, auffällig oft – je Kind.',
      roles: TEACHING_ROLES,
      keywords: ['fehltage', 'abwesenheit', 'schwänzen'],
      inputs: [
        makeInput.text('klasse', 'Klasse oder Gruppe', { placeholder: 'z. B. Klasse 3b' }),
        makeInput.period('zeitraum', 'Zeitraum', { default: 'dieses-quartal' }),
      ],
      prompt:
        'Wie oft haben die Kinder der {klasse} {zeitraum} gefehlt? Zeig je Kind entschuldigte und unentschuldigte Tage, auffällige Häufungen und wo eine Entschuldigung fehlt.',
      produces: ['table'],
    },
    {
      id: 'schule-unfallanzeige',
      title: 'Unfallanzeige für die Unfallkasse',
      icon: 'user-injured',
      category: 'schule',
      description: 'Unfall in Schule, Kita oder auf dem Weg – Anzeige vorbereiten, Frist 3 Tage.',
      roles: SCHOOL_STAFF_ROLES,
      keywords: ['unfall melden', 'verletzt', 'schulunfall'],
      inputs: [
        makeInput.text('kind', 'Wer?', { placeholder: 'z. B. Mia aus der Klasse 3b' }),
        makeInput.voice('hergang', 'Was ist passiert, wann, wo?', {
          placeholder: 'z. B. In der Pause vom Klettergerüst gefallen, der Arm tut weh',
        }),
        optionalInput(makeInput.photo('foto', 'Foto')),
      ],
      prompt:
        'Bereite die Unfallanzeige für die Unfallkasse vor. Verletzt hat sich: {kind}. Hergang: {hergang}.[[ Foto: {foto}.]] Füll alle Pflichtangaben aus, markiere Fehlendes und trag die Frist (3 Tage, wenn ein Arztbesuch nötig war) ein.',
      produces: ['form', 'deadlines'],
      offline: true,
    },
    {
      id: 'schule-notfallkontakte',
      title: 'Notfallkontakte prüfen',
      icon: 'address-book',
      category: 'schule',
      description: 'Ist für jedes Kind jemand erreichbar, und wer darf abholen?',
      roles: SCHOOL_STAFF_ROLES,
      keywords: ['telefonnummern', 'abholen', 'allergien'],
      inputs: [makeInput.text('gruppe', 'Klasse oder Gruppe', { placeholder: 'z. B. Klasse 3b' })],
      prompt:
        'Prüf die Notfallkontakte der {gruppe}: Wo fehlen Telefonnummern, Abholberechtigungen oder Angaben zu Allergien und Medikamenten? Leg Aufgaben zum Nachfragen an.',
      produces: ['table', 'tasks'],
    },
    {
      id: 'schule-belehrungen',
      title: 'Belehrungen und Nachweise',
      icon: 'certificate',
      category: 'schule',
      description: 'Infektionsschutz, Masern, Führungszeugnis, Erste Hilfe – wer ist dran?',
      roles: ['schulleitung'],
      jobs: ['personal'],
      when: ['month_start'],
      keywords: ['masern', 'führungszeugnis', 'erste hilfe', 'mitarbeiter'],
      prompt:
        'Zeig je Person, wann diese Nachweise fällig sind, und trag die Fristen ein: Belehrung nach dem Infektionsschutzgesetz, Masernschutz (Kinder und Personal), erweitertes Führungszeugnis, Erste-Hilfe-Kurs.',
      produces: ['table', 'deadlines'],
      schedulable: true,
    },
    {
      id: 'schule-arbeitsblatt',
      title: 'Arbeitsblatt erstellen',
      icon: 'pencil',
      category: 'schule',
      description: 'Aufgaben von leicht bis knifflig, die Lösungen gleich dabei.',
      roles: TEACHING_ROLES,
      keywords: ['übung', 'unterricht', 'aufgaben', 'mathe', 'unterrichtsmaterial'],
      inputs: [
        makeInput.text('thema', 'Thema', { placeholder: 'z. B. Schriftliches Dividieren' }),
        makeInput.select('stufe', 'Klassenstufe', ['1–2', '3–4', '5–6', '7–8', '9–10', 'Oberstufe']),
        optionalInput(
          makeInput.text('wunsch', 'Besonderheiten', { placeholder: 'z. B. differenziert in drei Niveaus' }),
        ),
      ],
      prompt:
        'Erstelle ein Arbeitsblatt zum Thema „{thema}“ mit einer kurzen Einführung, 5–8 Aufgaben steigender Schwierigkeit und einem Lösungsblatt. Klassenstufe: {stufe}.[[ Beachte: {wunsch}.]]',
      produces: ['draft'],
    },
    {
      id: 'schule-zeugnisbemerkung',
      title: 'Zeugnisbemerkung formulieren',
      icon: 'award',
      category: 'schule',
      description: 'Aus Stichpunkten eine wertschätzende, klare Bemerkung.',
      roles: TEACHING_ROLES,
      keywords: ['zeugnis', 'zeugnis schreiben', 'beurteilung'],
      inputs: [
        makeInput.text('stichpunkte', 'Stichpunkte zum Kind', {
          placeholder: 'z. B. hilfsbereit, liest flüssig, arbeitet noch hastig',
        }),
      ],
      prompt:
        'Formulier aus diesen Stichpunkten eine wertschätzende, klare Zeugnisbemerkung (3–5 Sätze, ohne Noten zu wiederholen): {stichpunkte}',
    },
    {
      id: 'schule-foerderplan',
      title: 'Förderplan schreiben',
      icon: 'seedling',
      category: 'schule',
      description: 'Von den Stärken aus zu Zielen, die sich überprüfen lassen.',
      roles: TEACHING_ROLES,
      keywords: ['förderung', 'inklusion', 'förderbedarf'],
      inputs: [
        makeInput.text('kind', 'Kind', { placeholder: 'z. B. Mia' }),
        makeInput.voice('beobachtung', 'Beobachtungen und Stärken', {
          placeholder: 'z. B. Sie erzählt lebhaft, beim Schreiben verliert sie die Zeile',
        }),
      ],
      prompt:
        'Schreib einen Förderplan für {kind}: Ausgangslage mit Stärken, 2–3 überprüfbare Ziele, Maßnahmen und wer zuständig ist. Trag einen Termin zur Überprüfung ein. Meine Beobachtungen: {beobachtung}',
      produces: ['draft', 'deadlines'],
    },
    {
      id: 'schule-konferenzprotokoll',
      title: 'Konferenzprotokoll',
      icon: 'chalkboard-user',
      category: 'schule',
      description: 'Anwesenheit, Abstimmungen und Aufträge aus Deinem Diktat.',
      roles: SCHOOL_STAFF_ROLES,
      jobs: ['protokolle'],
      keywords: ['protokoll schreiben', 'lehrerkonferenz', 'teamsitzung', 'besprechung'],
      inputs: [
        makeInput.voice('verlauf', 'Verlauf und Beschlüsse', {
          placeholder: 'z. B. Das Sommerfest ist am 20. Juni, Frau Lang übernimmt die Planung',
        }),
        optionalInput(
          makeInput.select('art', 'Art', [
            'Lehrerkonferenz',
            'Klassenkonferenz',
            'Teamsitzung',
            'Dienstbesprechung',
          ]),
        ),
      ],
      prompt:
        'Schreib das Protokoll unserer Sitzung[[ ({art})]]: Anwesende, Tagesordnung und Beschlüsse mit Abstimmung. Leg die Aufgaben daraus an. Verlauf: {verlauf}',
      produces: ['draft', 'tasks'],
    },
    {
      id: 'schule-vertretung',
      title: 'Vertretung organisieren',
      icon: 'shuffle',
      category: 'schule',
      description: 'Krankmeldung um sieben – ein Vorschlag, wer einspringen kann.',
      roles: ['schulleitung', 'assistenz'],
      jobs: ['personal'],
      when: ['morning'],
      keywords: ['vertretungsplan', 'lehrer krank', 'ausfall'],
      inputs: [
        makeInput.text('ausfall', 'Wer fällt aus, wann?', {
          placeholder: 'z. B. Frau Lang ist am Dienstag krank',
        }),
      ],
      prompt:
        'Wir brauchen Vertretung: {ausfall}. Schlag in einer Tabelle vor, wer welche Stunde oder Gruppe übernimmt. Das Kollegium erfährt es erst nach meinem OK.',
      produces: ['table', 'confirm'],
    },
    {
      id: 'schule-klassenfahrt',
      title: 'Klassenfahrt oder Ausflug planen',
      icon: 'bus',
      category: 'schule',
      description: 'Elternbrief, Einverständnis, Kosten je Kind, Teilnehmerliste, Aufgaben.',
      roles: TEACHING_ROLES,
      jobs: ['termine'],
      keywords: ['wandertag', 'schulausflug', 'reise'],
      inputs: [
        makeInput.text('ziel', 'Wohin und was?', {
          placeholder: 'z. B. drei Tage in die Jugendherberge am See',
        }),
        makeInput.period('zeitraum', 'Wann?'),
        makeInput.text('gruppe', 'Klasse oder Gruppe', { placeholder: 'z. B. Klasse 3b' }),
        optionalInput(makeInput.text('kosten', 'Kosten gesamt')),
      ],
      prompt:
        'Plan für die {gruppe} eine Fahrt, die {zeitraum} stattfindet. Wohin und was: {ziel}.[[ Kosten: {kosten}, rechne den Betrag je Kind aus.]] Ich brauche einen Elternbrief mit Einverständniserklärung, Teilnehmerliste, Packliste und Aufgaben mit Fristen (Anmeldung, Zahlung, Genehmigung der Dienstreise).',
      produces: ['draft', 'form', 'tasks'],
    },
    {
      id: 'schule-einverstaendnis',
      title: 'Einverständniserklärungen einsammeln',
      icon: 'signature',
      category: 'schule',
      description: 'Vordruck für die Eltern und eine Liste zum Abhaken.',
      roles: SCHOOL_STAFF_ROLES,
      keywords: ['einwilligung', 'erlaubnis', 'unterschrift der eltern', 'fotoerlaubnis'],
      inputs: [
        makeInput.text('anlass', 'Wofür?', { placeholder: 'z. B. Fotos vom Sommerfest' }),
        makeInput.text('gruppe', 'Klasse oder Gruppe', { placeholder: 'z. B. Klasse 3b' }),
      ],
      prompt:
        'Erstelle für die {gruppe} eine Einverständniserklärung zu „{anlass}“, dazu eine Liste, auf der ich den Rücklauf abhake. Zeig mir später, von wem sie noch fehlt.',
      produces: ['form', 'table'],
    },
    {
      id: 'schule-dienstreise',
      title: 'Dienstreise oder Unterrichtsgang beantragen',
      icon: 'person-walking',
      category: 'schule',
      description: 'Der Antrag an die Schulleitung, mit Kosten und Aufsicht.',
      roles: TEACHING_ROLES,
      keywords: ['exkursion', 'antrag', 'reisekosten'],
      inputs: [
        makeInput.text('ziel', 'Ziel und Zweck', { placeholder: 'z. B. Naturkundemuseum, Thema Vulkane' }),
        makeInput.period('zeitraum', 'Wann?'),
        optionalInput(makeInput.text('begleitung', 'Begleitpersonen')),
      ],
      prompt:
        'Ich möchte {zeitraum} eine Dienstreise oder einen Unterrichtsgang machen. Ziel und Zweck: {ziel}.[[ Begleitung: {begleitung}.]] Füll den Antrag aus, mit einer Kostenschätzung und der Regelung der Aufsicht.',
      produces: ['form'],
      offline: true,
    },
    {
      id: 'schule-lernmittel',
      title: 'Lernmittel bestellen',
      icon: 'book-open',
      category: 'schule',
      description: 'Bücher und Material mit Nummer, Preis und Gesamtsumme.',
      roles: TEACHING_ROLES,
      jobs: ['einkauf'],
      keywords: ['schulbücher', 'bestellung', 'hefte', 'material bestellen'],
      inputs: [
        makeInput.voice('liste', 'Was wird gebraucht?', {
          placeholder: 'z. B. 25 Lesebücher für die dritte Klasse',
        }),
        optionalInput(makeInput.text('gruppe', 'Für welche Klasse?')),
      ],
      prompt:
        'Ich brauche Lernmittel[[ für die {gruppe}]]. Mach eine Tabelle mit ISBN oder Artikelnummer, Preis und Summe und entwirf die Bestellung. Meine Liste: {liste}',
      produces: ['table', 'mail_draft'],
    },
    {
      id: 'schule-anmeldungen',
      title: 'Neuanmeldungen prüfen',
      icon: 'child-reaching',
      category: 'schule',
      description: 'Bei welchem Kind fehlt noch ein Nachweis?',
      roles: ['schulleitung', 'assistenz'],
      when: ['morning'],
      keywords: ['anmeldung', 'neues kind', 'einschulung', 'aufnahme'],
      prompt:
        'Geh die Neuanmeldungen durch: Liegen Anmeldebogen, Geburtsurkunde, Masernschutznachweis und Sorgerechtsnachweis vor, und welche Betreuungszeiten sind gewünscht? Leg für Fehlendes Aufgaben an.',
      produces: ['table', 'tasks'],
    },
    {
      id: 'schule-spendenquittung',
      title: 'Spendenquittung Förderverein',
      icon: 'hand-holding-heart',
      category: 'schule',
      description: 'Zuwendungsbestätigung nach amtlichem Muster, Betrag auch in Worten.',
      roles: ['schulleitung', 'assistenz'],
      keywords: ['spende', 'zuwendungsbestätigung', 'spendenbescheinigung'],
      inputs: [
        makeInput.party('spender', 'Wer hat gespendet?', { placeholder: 'z. B. Familie Hofer' }),
        makeInput.text('betrag', 'Betrag', { placeholder: 'z. B. 150 €' }),
        makeInput.text('datum', 'Datum der Spende', { placeholder: 'z. B. 03.03.2026' }),
      ],
      prompt:
        'Entwirf die Spendenquittung des Fördervereins für {spender} über {betrag}, gespendet am {datum}. Halte Dich an das amtliche Muster und schreib den Betrag auch in Worten aus.',
      produces: ['draft'],
    },
    {
      id: 'schule-inventar',
      title: 'Inventar erfassen',
      icon: 'boxes-stacked',
      category: 'schule',
      description: 'Regale fotografieren statt Listen tippen.',
      roles: SCHOOL_STAFF_ROLES,
      keywords: ['inventur', 'bestand', 'sammlung'],
      inputs: [
        makeInput.photo('fotos', 'Fotos', { multiple: true }),
        makeInput.text('raum', 'Raum oder Sammlung', { placeholder: 'z. B. Turnhalle' }),
      ],
      prompt:
        'Sieh Dir {fotos} an und erfasse das Inventar für „{raum}“ als Tabelle: Gegenstand, Anzahl, Zustand und, wo es eine gibt, die Seriennummer.',
      produces: ['capture', 'table'],
      offline: true,
    },
    {
      id: 'schule-kita-beobachtung',
      title: 'Beobachtung dokumentieren (Kita)',
      icon: 'child',
      category: 'schule',
      description: 'Einen Moment aus dem Alltag festhalten, ohne zu werten.',
      roles: DAYCARE_ROLES,
      jobs: ['protokolle'],
      keywords: ['portfolio', 'entwicklung', 'bildungsdokumentation', 'kind'],
      inputs: [
        makeInput.text('kind', 'Kind', { placeholder: 'z. B. Mia' }),
        makeInput.voice('beobachtung', 'Was hast Du beobachtet?', {
          placeholder: 'z. B. Sie hat lange allein einen Turm gebaut und ihn stolz gezeigt',
        }),
        optionalInput(makeInput.photo('foto', 'Foto (z. B. Bild des Kindes)')),
      ],
      prompt:
        'Dokumentiere meine Beobachtung zu {kind}: Datum, Situation, eine wertfreie Beschreibung, der Entwicklungsbereich (Sprache, Motorik, Sozialverhalten …) und eine Idee für die nächste Anregung.[[ Häng {foto} an.]] Beobachtet habe ich: {beobachtung}',
      produces: ['form'],
      offline: true,
    },
    {
      id: 'schule-kita-tagesrueckblick',
      title: 'Tagesrückblick für die Eltern (Kita)',
      icon: 'sun',
      category: 'schule',
      description: 'Ein paar herzliche Sätze, die zur Abholzeit an der Tür hängen.',
      roles: DAYCARE_ROLES,
      when: ['afternoon'],
      keywords: ['tagesbericht', 'eltern informieren', 'heute'],
      inputs: [
        makeInput.voice('tag', 'Was war heute?', {
          placeholder: 'z. B. Wir waren im Wald und haben Blätter gesammelt',
        }),
        optionalInput(makeInput.text('gruppe', 'Gruppe')),
      ],
      prompt:
        'Schreib den Eltern[[ der Gruppe {gruppe}]] einen kurzen, herzlichen Rückblick auf den Tag, ohne einzelne Kinder beim Namen zu nennen. Das war heute: {tag}',
      produces: ['draft'],
    },
    {
      id: 'schule-kita-eingewoehnung',
      title: 'Eingewöhnungsprotokoll (Kita)',
      icon: 'hands-holding-child',
      category: 'schule',
      description: 'Tag für Tag sehen, wie das Kind ankommt.',
      roles: DAYCARE_ROLES,
      keywords: ['neues kind', 'eingewöhnen'],
      inputs: [
        makeInput.text('kind', 'Kind', { placeholder: 'z. B. Mia' }),
        makeInput.voice('verlauf', 'Wie lief es heute?', {
          placeholder: 'z. B. 40 Minuten ohne Mama, sie hat gespielt und gegessen',
        }),
      ],
      prompt:
        'Trag den heutigen Tag ins Eingewöhnungsprotokoll von {kind} ein: Dauer, Trennung, Spiel, Essen, Schlaf und Stimmung. So lief es: {verlauf}',
      produces: ['form'],
      offline: true,
    },
    {
      id: 'schule-kita-kuechenhygiene',
      title: 'Küchen- und Temperaturkontrolle (Kita)',
      icon: 'temperature-half',
      category: 'schule',
      description: 'Kühlschrank, Speisen, Reinigung – HACCP-Nachweis mit Kürzel.',
      roles: DAYCARE_ROLES,
      when: ['morning'],
      keywords: ['temperatur eintragen', 'haccp', 'küche'],
      inputs: [
        makeInput.text('werte', 'Temperaturen und Kontrollen', {
          placeholder: 'z. B. Kühlschrank 5 °C, Mittagessen 72 °C',
        }),
      ],
      prompt:
        'Trag die Küchenkontrolle von heute ein (HACCP): {werte}. Mit Datum und Kürzel; Werte außerhalb der Grenzen als Aufgabe.',
      produces: ['form', 'tasks'],
      offline: true,
    },
    {
      id: 'schule-essensabrechnung',
      title: 'Essensgeld abrechnen',
      icon: 'utensils',
      category: 'schule',
      description: 'Teilnahmetage je Kind, Beträge, offene Zahlungen.',
      roles: ['schulleitung', 'assistenz'],
      jobs: ['zahlen'],
      when: ['month_end'],
      keywords: ['mittagessen', 'essensgeld', 'verpflegung'],
      inputs: [makeInput.period('monat', 'Monat', { default: 'dieser-monat' })],
      prompt:
        'Rechne das Essensgeld ab, das {monat} angefallen ist: Teilnahmetage je Kind, Betrag, Bildungs- und Teilhabe-Leistungen, offene Zahlungen aus Vormonaten.',
      produces: ['table'],
      schedulable: true,
    },
  ],
)
