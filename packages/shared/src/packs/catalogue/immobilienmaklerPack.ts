/*
 * Describes one trade as plain data, tied together by strings. A document type names the folder
 * that it is filed in; a deadline rule names a document type and, in `from`, one of its date
 * fields; a folder names its forms by title and its topics by vocabulary tag. A renamed key, title
 * or tag therefore has to change in each place that repeats it. catalogue.test.ts resolves the
 * folder, form, topic and subtype links, but does not compare the `from` keys with the fields, so
 * those have to be kept in step by hand.
 */
import { FOLDER_FIELDS, makeFolderField } from '../../folders/folderFields'
import { makeFormField } from '../../forms/formTemplates'
import {
  incomingInvoicesFolder,
  outgoingInvoicesFolder,
  bankFolder,
  needsReviewSmartFolder,
  deadlinesSmartFolder,
} from '../packFolders'
import type { DocumentSubtype, IndustryPack } from '../packTypes'
import { BASE_VOCABULARY, subtypeVocabulary } from '../tagVocabulary'

/**
 * Kept apart from the pack because it is used twice there, as the source of vocabulary entries and
 * as the list itself. Three field keys start deadlines besides 'ausgestellt_am': 'gueltig_bis',
 * 'beurkundung_date' and 'laufzeit_bis' are also folder columns, so renaming one affects the rules
 * and the columns. The notary date must be that of the notarisation, never of a draft, since the
 * commission reminder counts from it. 'ausweiskopie' has no fields on purpose: its hint and the
 * pack's instructions forbid writing out identity data, so adding a field would contradict them.
 */
const documentTypes: DocumentSubtype[] = [
  {
    key: 'energieausweis',
    label: 'Energieausweis',
    baseTypes: ['sonstiges', 'formular', 'bescheid'],
    keywords: [
      'energieausweis',
      'energiebedarfsausweis',
      'energieverbrauchsausweis',
      'gebäudeenergiegesetz',
      'endenergiebedarf',
      'endenergieverbrauch',
    ],
    folderKey: 'im-objekte',
    hint: 'Energieausweis nach GEG (Bedarfs- oder Verbrauchsausweis).',
    fields: [
      {
        key: 'gueltig_bis',
        label: 'Gültig bis',
        type: 'date',
        hint: 'steht oben auf Seite 1 („gültig bis“)',
      },
      { key: 'ausgestellt_am', label: 'Ausgestellt am', type: 'date' },
      { key: 'energieklasse', label: 'Energieeffizienzklasse', type: 'text' },
      { key: 'ausweisart', label: 'Bedarf oder Verbrauch', type: 'text' },
    ],
  },
  {
    key: 'notarvertrag',
    label: 'Notarvertrag',
    baseTypes: ['vertrag', 'brief', 'sonstiges'],
    keywords: ['urkundenrolle', 'ur-nr', 'notarin', 'notar', 'kaufvertrag über', 'beurkundung'],
    folderKey: 'im-auftraege',
    hint: 'Notarieller Kaufvertrag oder Entwurf. Ein Entwurf löst noch keine Provision aus.',
    fields: [
      {
        key: 'beurkundung_date',
        label: 'Beurkundet am',
        type: 'date',
        hint: 'nur das Datum der Beurkundung, nicht das eines Entwurfs',
      },
      { key: 'kaufpreis', label: 'Kaufpreis', type: 'money' },
      { key: 'objekt', label: 'Objekt', type: 'text' },
    ],
  },
  {
    key: 'vermittlungsauftrag',
    label: 'Vermittlungsauftrag',
    baseTypes: ['vertrag', 'formular'],
    keywords: [
      'maklervertrag',
      'makleralleinauftrag',
      'alleinauftrag',
      'vermittlungsauftrag',
      'provisionsvereinbarung',
      'käuferprovision',
    ],
    folderKey: 'im-auftraege',
    fields: [
      { key: 'provision_prozent', label: 'Provision (%)', type: 'percent' },
      { key: 'laufzeit_bis', label: 'Auftrag läuft bis', type: 'date' },
    ],
  },
  {
    key: 'ausweiskopie',
    label: 'Ausweiskopie',
    baseTypes: ['sonstiges', 'formular'],
    keywords: [
      'personalausweis',
      'reisepass',
      'identity card',
      'ausweisnummer',
      'bundesrepublik deutschland personalausweis',
    ],
    folderKey: 'im-gwg',
    hint: 'Kopie eines Ausweises für die GwG-Identifizierung. Keine Werte ausschreiben.',
    fields: [],
    dataClass: 'personnel',
  },
  {
    key: 'expose',
    label: 'Exposé',
    baseTypes: ['sonstiges', 'angebot', 'brief'],
    keywords: ['exposé', 'expose', 'objektbeschreibung', 'wohnfläche ca'],
    folderKey: 'im-objekte',
    fields: [],
  },
  {
    key: 'wohnflaeche',
    label: 'Wohnflächenberechnung',
    baseTypes: ['sonstiges', 'aufmass'],
    keywords: ['wohnflächenberechnung', 'wohnflächenverordnung', 'woflv'],
    folderKey: 'im-objekte',
    fields: [],
  },
]

/**
 * `satisfies` checks the shape yet keeps the literal types. In the invoice and bank folders, name
 * and retention follow the spread so that they override the shared defaults. Each `showIf.equals`
 * must repeat an option of 'art' letter for letter. The certificate reminder falls three months
 * before expiry: valid until 15 June 2030 gives 15 March 2030. Counted from the issue date it is
 * 120 - 3 = 117 months: issued 10 May 2024 gives 10 February 2034, before any workday shift.
 * Reminders ahead of an end date shift to the previous workday, the commission reminder to the
 * next.
 */
export const IMMOBILIENMAKLER_PACK = {
  id: 'immobilienmakler',
  name: 'Immobilienmakler',
  icon: 'house-chimney',
  color: 'teal',
  description:
    'Für Immobilienmakler: Objekte mit Energieausweis, Aufträge und Provision nach dem Notartermin, Besichtigungen und eine einfache GwG-Akte als Prüfliste – mit IBAN-Schutz gegen gefälschte Bankdaten.',
  greeting:
    'Hallo! Ich kenne mich jetzt auch mit Immobilienvermittlung aus. Schick mir Exposés, Energieausweise, Aufträge und Notarverträge – ich lege sie zum Objekt, erinnere an ablaufende Energieausweise und an die Provision nach dem Notartermin. Für jede Vertragspartei gibt es die GwG-Prüfliste. Ändert jemand per Mail die Bankverbindung, halte ich die Zahlung an und frage Dich.',
  pendro: {
    name: 'Fachwissen Immobilien',
    skills: [
      'Unterlagen zum Objekt legen',
      'Energieausweis im Blick behalten',
      'Provision nach dem Notartermin vorbereiten',
      'GwG-Prüfung vor dem Geschäft anstoßen',
      'Besichtigungen festhalten',
      'Gefälschte Bankdaten erkennen',
    ],
    instructions:
      'Du hilfst einem Immobilienmakler. Frag vor jeder Geschäftsbeziehung, ob die Geldwäsche-Prüfung der Vertragsparteien vorliegt. Ausweisdaten liest Du nicht aus und gibst sie nie weiter. Einen Geldwäscheverdacht meldet nur der Mensch (an die FIU), und der Kunde darf davon nichts erfahren (§ 47 GwG). Neue oder geänderte Bankverbindungen per E-Mail sind verdächtig: Übernimm sie nie, sondern frag immer nach. Preise und Provisionen änderst Du nur nach Freigabe. Du gibst keine Rechtsberatung.',
  },
  vocabulary: [
    { tag: 'GwG', match: ['geldwäschegesetz', 'gwg', 'wirtschaftlich berechtigter', 'transparenzregister'] },
    { tag: 'Kaufpreis', match: ['kaufpreis', 'kaufpreisfälligkeit', 'notaranderkonto'] },
    ...subtypeVocabulary(documentTypes),
    ...BASE_VOCABULARY,
  ],
  folders: [
    {
      key: 'im-objekte',
      name: 'Objekte',
      icon: 'house-chimney',
      color: 'teal',
      description: 'Je Objekt: Exposé, Energieausweis, Grundrisse und Flächen.',
      retention: 'handelsbrief',
      topics: ['Exposé', 'Energieausweis', 'Wohnflächenberechnung'],
      fields: [
        makeFolderField('objekt', 'Adresse', 'text'),
        makeFolderField('wohnflaeche_qm', 'Fläche (m²)', 'number'),
        makeFolderField('kaufpreis', 'Preis', 'money'),
        makeFolderField('objekt_status', 'Status', 'select', {
          options: ['in Vorbereitung', 'online', 'reserviert', 'verkauft', 'vermietet'],
        }),
        makeFolderField('gueltig_bis', 'Energieausweis gültig bis', 'date'),
      ],
    },
    {
      key: 'im-auftraege',
      name: 'Aufträge & Provisionen',
      icon: 'handshake',
      color: 'violet',
      description:
        'Vermittlungsaufträge, Notarverträge und Provisionen – fällig erst mit wirksamem Hauptvertrag.',
      docTypes: ['vertrag'],
      retention: 'handelsbrief',
      topics: ['Vermittlungsauftrag', 'Notarvertrag'],
      fields: [
        makeFolderField('auftraggeber', 'Auftraggeber', 'text', { sourceKey: 'counterparty|sender' }),
        makeFolderField('provision_prozent', 'Provision (%)', 'number'),
        makeFolderField('beurkundung_date', 'Notartermin', 'date'),
        makeFolderField('laufzeit_bis', 'Auftrag bis', 'date'),
      ],
    },
    {
      key: 'im-gwg',
      name: 'GwG-Akte (vertraulich)',
      icon: 'id-card',
      color: 'rose',
      description:
        'Identifizierung, Risikoanalyse und Nachweise nach GwG – 5 Jahre aufbewahren (§ 8 Abs. 4 GwG). Nur für Berechtigte.',
      retention: 'fuenf_jahre',
      topics: ['Ausweiskopie', 'GwG'],
      forms: ['GwG-Prüfung', 'GwG-Risikoanalyse (Betrieb)'],
      fields: [
        FOLDER_FIELDS.formName(),
        makeFolderField('partei', 'Vertragspartei', 'text'),
        makeFolderField('risiko', 'Risiko', 'text'),
        FOLDER_FIELDS.date('Geprüft am'),
      ],
    },
    {
      key: 'im-besichtigungen',
      name: 'Besichtigungen',
      icon: 'door-open',
      color: 'blue',
      docTypes: ['protokoll'],
      forms: ['Besichtigungsprotokoll'],
      fields: [makeFolderField('objekt', 'Objekt', 'text'), FOLDER_FIELDS.date()],
    },
    {
      ...outgoingInvoicesFolder({ projectLabel: 'Objekt' }),
      name: 'Provisionsrechnungen',
      retention: 'buchung',
    },
    { ...incomingInvoicesFolder(), retention: 'buchung' },
    { ...bankFolder(), retention: 'buchung' },
    deadlinesSmartFolder(30),
    needsReviewSmartFolder(),
  ],
  projects: {
    caseKinds: ['object'],
    rootKey: 'im-objekte',
    icon: 'house-chimney',
    fields: [FOLDER_FIELDS.docType(), FOLDER_FIELDS.sender(), FOLDER_FIELDS.date()],
    subfolders: [
      {
        key: 'im-o-unterlagen',
        name: 'Objektunterlagen',
        icon: 'folder',
        color: 'teal',
        retention: 'handelsbrief',
      },
      {
        key: 'im-o-interessenten',
        name: 'Interessenten & Besichtigungen',
        icon: 'people-group',
        color: 'blue',
      },
      {
        key: 'im-o-vertrag',
        name: 'Auftrag & Notar',
        icon: 'handshake',
        color: 'violet',
        docTypes: ['vertrag'],
        retention: 'handelsbrief',
      },
      {
        key: 'im-o-gwg',
        name: 'GwG (vertraulich)',
        icon: 'id-card',
        color: 'rose',
        retention: 'fuenf_jahre',
      },
    ],
    dropzones: [
      {
        key: 'im-objektpost',
        name: 'Objektunterlagen',
        icon: 'inbox',
        color: 'teal',
        folderKey: 'im-o-unterlagen',
      },
    ],
    details: [
      makeFolderField('objekt_adresse', 'Adresse', 'text', { required: true }),
      makeFolderField('vermarktung', 'Vermarktung', 'select', { options: ['Kauf', 'Miete'] }),
      makeFolderField('kaufpreis', 'Angebotspreis / Miete', 'money'),
      makeFolderField('provision_prozent', 'Provision (%)', 'number'),
    ],
  },
  dropzones: [
    { key: 'im-eingang', name: 'Eingang Exposés & Kundenunterlagen', icon: 'inbox', folderKey: 'im-objekte' },
    { key: 'im-notar', name: 'Post vom Notar', icon: 'stamp', folderKey: 'im-auftraege' },
  ],
  forms: [
    {
      title: 'GwG-Prüfung',
      description:
        'Prüfliste nach Geldwäschegesetz – bitte vor Beginn der Geschäftsbeziehung ausfüllen (§§ 10–12 GwG). Bleibt 5 Jahre in der GwG-Akte.',
      fields: [
        makeFormField('partei', 'Vertragspartei (Name oder Firma)', 'text', { required: true }),
        makeFormField('rolle', 'Rolle', 'select', {
          required: true,
          options: ['Verkäufer', 'Käufer', 'Vermieter', 'Mieter', 'Auftraggeber'],
        }),
        makeFormField('objekt', 'Objekt', 'text'),
        makeFormField('art', 'Art der Person', 'select', {
          required: true,
          options: ['Natürliche Person', 'Firma / juristische Person'],
        }),
        makeFormField('geburtsdatum', 'Geburtsdatum', 'date', {
          showIf: { field: 'art', equals: 'Natürliche Person' },
        }),
        makeFormField('geburtsort', 'Geburtsort', 'text', {
          showIf: { field: 'art', equals: 'Natürliche Person' },
        }),
        makeFormField('staatsangehoerigkeit', 'Staatsangehörigkeit', 'text', {
          showIf: { field: 'art', equals: 'Natürliche Person' },
        }),
        makeFormField('anschrift', 'Anschrift', 'textarea', { required: true }),
        makeFormField('ausweis', 'Ausweis geprüft (Art, Nummer, Behörde, gültig bis)', 'text', {
          help: 'Personalausweis oder Reisepass im Original gesehen (§ 12 GwG).',
        }),
        makeFormField('ausweis_foto', 'Ausweiskopie', 'photo'),
        makeFormField('register', 'Handelsregister geprüft (bei Firmen)', 'checkbox', {
          showIf: { field: 'art', equals: 'Firma / juristische Person' },
        }),
        makeFormField('wirtschaftlich_berechtigt', 'Wirtschaftlich Berechtigte (bei Firmen)', 'textarea', {
          showIf: { field: 'art', equals: 'Firma / juristische Person' },
        }),
        makeFormField('transparenzregister', 'Transparenzregister abgefragt', 'checkbox', {
          showIf: { field: 'art', equals: 'Firma / juristische Person' },
        }),
        makeFormField('pep', 'Politisch exponierte Person?', 'select', {
          required: true,
          options: ['Nein', 'Ja', 'Unklar'],
        }),
        makeFormField('zweck', 'Zweck und Art der Geschäftsbeziehung', 'text'),
        makeFormField('risiko', 'Risiko', 'select', {
          required: true,
          help: 'Hoch z. B. bei Barzahlung, Hochrisikoland, PEP – dann verstärkte Sorgfalt (§ 15 GwG).',
          options: ['gering', 'normal', 'hoch'],
        }),
        makeFormField('auffaellig', 'Etwas auffällig?', 'textarea', {
          help: 'Bei Verdacht: unverzüglich an die FIU melden (§ 43 GwG) – nicht mit dem Kunden darüber sprechen.',
        }),
        makeFormField('geprueft_am', 'Geprüft am', 'date', { required: true }),
        makeFormField('unterschrift', 'Unterschrift Prüfer/in', 'signature', { required: true }),
      ],
      submitLabel: 'GwG-Prüfung speichern',
      approval: null,
      fileTo: { docType: 'formular' },
    },
    {
      title: 'GwG-Risikoanalyse (Betrieb)',
      description:
        'Deine Risikoanalyse nach § 5 GwG – einmal aufschreiben und regelmäßig (z. B. jährlich) aktualisieren.',
      fields: [
        makeFormField('stand', 'Stand vom', 'date', { required: true }),
        makeFormField('geschaeft', 'Unser Geschäft (Kauf, Miete, Gewerbe, Region)', 'textarea', {
          required: true,
        }),
        makeFormField('kunden', 'Kundengruppen und ihre Risiken', 'textarea', { required: true }),
        makeFormField('zahlungen', 'Zahlungswege (Bar, Ausland, Treuhand)', 'textarea'),
        makeFormField('massnahmen', 'Unsere Sicherungsmaßnahmen', 'textarea', { required: true }),
        makeFormField('verantwortlich', 'Verantwortlich im Betrieb', 'person'),
        makeFormField('naechste', 'Nächste Aktualisierung bis', 'date'),
        makeFormField('unterschrift', 'Unterschrift Inhaber/in', 'signature', { required: true }),
      ],
      submitLabel: 'Risikoanalyse speichern',
      approval: null,
      fileTo: { docType: 'formular' },
    },
    {
      title: 'Besichtigungsprotokoll',
      description:
        'Besichtigung festhalten: wer, wann, welches Objekt, was wurde übergeben (Energieausweis, Exposé).',
      fields: [
        makeFormField('objekt', 'Objekt', 'text', { required: true }),
        makeFormField('datum', 'Datum', 'date', { required: true }),
        makeFormField('interessent', 'Interessent/in', 'text', { required: true }),
        makeFormField('energieausweis_vorgelegt', 'Energieausweis vorgelegt (§ 80 Abs. 4 GEG)', 'checkbox'),
        makeFormField('expose', 'Exposé übergeben', 'checkbox'),
        makeFormField('notizen', 'Notizen und Fragen', 'textarea'),
        makeFormField('interesse', 'Interesse', 'select', { options: ['hoch', 'mittel', 'gering'] }),
        makeFormField('fotos', 'Fotos', 'photo'),
        makeFormField('unterschrift', 'Unterschrift Interessent/in', 'signature'),
      ],
      submitLabel: 'Besichtigung speichern',
      approval: null,
      fileTo: { docType: 'protokoll' },
    },
  ],
  workflows: [
    {
      name: 'Preis- oder Provisionsänderung freigeben',
      description:
        'Neue oder geänderte Aufträge (Preis, Provision) gibt die Leitung frei, bevor etwas rausgeht.',
      definition: {
        trigger: { event: 'document.filed', docType: 'vertrag' },
        conditions: [],
        steps: [{ kind: 'approval', label: 'Freigabe Preis/Provision', role: 'manager' }],
      },
    },
  ],
  documentTypes,
  deadlineRules: [
    {
      key: 'im_energieausweis',
      title: 'Energieausweis läuft ab: {absender}',
      kind: 'reminder',
      documentType: 'energieausweis',
      from: 'gueltig_bis',
      offset: { months: -3 },
      rule: 'Erinnerung 3 Monate vor Ablauf des Energieausweises – ohne gültigen Ausweis keine vollständige Anzeige und keine Vorlage bei der Besichtigung',
      basis: '§ 79 Abs. 3 GEG (10 Jahre gültig), § 87 GEG (Pflichtangaben in Anzeigen)',
      review: true,
      shift: 'prev_workday',
    },
    {
      key: 'im_energieausweis_alt',
      title: 'Energieausweis läuft ab: {absender}',
      kind: 'reminder',
      documentType: 'energieausweis',
      from: 'ausgestellt_am',
      offset: { months: 117 },
      rule: 'Kein „gültig bis“ gefunden: Ausstellungsdatum + 10 Jahre, Erinnerung 3 Monate vorher',
      basis: '§ 79 Abs. 3 GEG (10 Jahre gültig)',
      review: true,
      shift: 'prev_workday',
    },
    {
      key: 'im_provision',
      title: 'Provision abrechnen: {absender}',
      kind: 'reminder',
      documentType: 'notarvertrag',
      from: 'beurkundung_date',
      offset: { days: 1 },
      rule: 'Provision wird mit wirksamem Hauptvertrag fällig – bei aufschiebender Bedingung erst mit deren Eintritt. Halbteilung: Der Anteil des Käufers wird erst fällig, wenn der Verkäufer seinen Anteil nachweislich gezahlt hat',
      basis: '§ 652 Abs. 1 BGB; bei Wohnung/Einfamilienhaus §§ 656c, 656d BGB',
      review: true,
      shift: 'next_workday',
    },
    {
      key: 'im_auftrag_ende',
      title: 'Auftrag läuft aus: {absender}',
      kind: 'reminder',
      documentType: 'vermittlungsauftrag',
      from: 'laufzeit_bis',
      offset: { days: -14 },
      rule: 'Zwei Wochen vor Ende des Auftrags: verlängern oder abschließen',
      basis: 'Laufzeit laut Vermittlungsauftrag',
      review: false,
      shift: 'prev_workday',
    },
  ],
  promptHints: {
    business: 'ein Immobilienmakler für Kauf und Miete',
    terms: [
      'Exposé',
      'Energieausweis',
      'Vermittlungsauftrag',
      'Alleinauftrag',
      'Provision',
      'Courtage',
      'Notarvertrag',
      'Urkundenrolle',
      'Kaufpreis',
      'GwG',
      'Wohnfläche',
    ],
    classify: [
      'Notarverträge, ihre Entwürfe und Makleraufträge sind "vertrag".',
      'Energieausweise sind "sonstiges".',
      'Ausweiskopien sind "sonstiges".',
    ],
    extract: [
      'Übernimm „Gültig bis“ aus dem Energieausweis genau so, wie es dort steht.',
      'Nimm den Tag der Beurkundung nur aus der Urkunde selbst, nie aus einem Entwurf.',
      'Übernimm Bankverbindungen aus E-Mails nie als neue Zahlungsadresse.',
      'Schreib aus Ausweiskopien keine Nummern und keine persönlichen Daten heraus.',
    ],
  },
  schedules: [
    {
      key: 'im-gwg-monat',
      name: 'GwG-Akte prüfen (monatlich)',
      cadence: { kind: 'monthly', day: 1, time: '08:30' },
      prompt:
        'Für welche aktiven Objekte fehlt bei einer Vertragspartei noch die GwG-Prüfung? Nur auflisten, nichts versenden.',
    },
  ],
  suggestions: [
    'Welche Energieausweise laufen ab?',
    'GwG-Prüfung ausfüllen',
    'Besichtigung festhalten',
    'Welche Provisionen sind offen?',
    'Neues Objekt anlegen',
  ],
} satisfies IndustryPack
