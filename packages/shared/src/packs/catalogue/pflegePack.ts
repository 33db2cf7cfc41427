/*
 * Builds the configuration object for care services: folders, document subtypes, forms, reminders
 * and prompt texts held as plain data. The subtype list is built first because the pack reads it
 * twice while the module loads, once through subtypeVocabulary to derive tags and once as
 * documentTypes. From there data is joined by string keys: a subtype points to a folder, and a
 * deadline rule points to a subtype and to one of its date fields. Folders and forms are joined by
 * form title instead. Shared folders, staff forms and the invoice workflow come from helpers, so
 * the entries written out here are the ones particular to care.
 */
import { FOLDER_FIELDS, makeFolderField } from '../../folders/folderFields'
import { makeFormField } from '../../forms/formTemplates'
import { VACATION_REQUEST_FORM, SICK_NOTE_FORM } from '../../forms/staffForms'
import { invoiceApprovalWorkflow } from '../../workflows/workflowTemplates'
import {
  incomingInvoicesFolder,
  contractsFolder,
  authoritiesFolder,
  bankFolder,
  correspondenceFolder,
  personnelFolder,
  openInvoicesSmartFolder,
  needsReviewSmartFolder,
  deadlinesSmartFolder,
} from '../packFolders'
import type { DocumentSubtype, IndustryPack } from '../packTypes'
import { BASE_VOCABULARY, subtypeVocabulary } from '../tagVocabulary'

/**
 * A subtype narrows the broad baseTypes by keywords. 'pflegekasse' is listed under both
 * pflegegrad_bescheid and kassen_schreiben, so there the base type tells them apart: 'bescheid'
 * for the first, 'brief' for the second. Both lead to the folder 'kasse'. Field keys are a
 * contract: gueltig_bis, antwort_bis and prueftag are read by deadlineRules, and gueltig_von,
 * gueltig_bis and antwort_bis return as folder columns, so rename them everywhere at once. The
 * empty fields list of arztbrief_pflege is deliberate data minimisation, in line with its hint to
 * read just sender and date. Keywords are written in lower case; keep new ones the same.
 */
const documentTypes: DocumentSubtype[] = [
  {
    key: 'hkp_verordnung',
    label: 'Verordnung häusliche Krankenpflege',
    baseTypes: ['formular', 'sonstiges'],
    keywords: ['häusliche krankenpflege', 'verordnung häuslicher', 'muster 12', 'behandlungspflege', 'hkp'],
    folderKey: 'verordnungen',
    hint: 'Ärztliche Verordnung (Muster 12): Zeitraum vom/bis. Keine Diagnosen übernehmen.',
    fields: [
      { key: 'gueltig_von', label: 'Verordnet ab', type: 'date' },
      { key: 'gueltig_bis', label: 'Verordnet bis', type: 'date' },
    ],
  },
  {
    key: 'pflegegrad_bescheid',
    label: 'Pflegegrad-Bescheid',
    baseTypes: ['bescheid'],
    keywords: ['pflegegrad', 'einstufung', 'begutachtung', 'pflegekasse', 'höherstufung'],
    folderKey: 'kasse',
    hint: 'Bescheid der Pflegekasse über den Pflegegrad: Pflegegrad, gültig ab, Rechtsbehelfsbelehrung (Widerspruch nach SGG).',
    fields: [{ key: 'pflegegrad', label: 'Pflegegrad', type: 'text' }],
  },
  {
    key: 'kassen_schreiben',
    label: 'Schreiben der Kranken-/Pflegekasse',
    baseTypes: ['brief'],
    keywords: ['genehmigung', 'kostenübernahme', 'kostenzusage', 'ablehnung der kosten', 'pflegekasse'],
    folderKey: 'kasse',
    hint: 'Genehmigung, Ablehnung oder Rückfrage der Kasse: worum es geht und ob eine Antwort bis zu einem Datum nötig ist.',
    fields: [{ key: 'antwort_bis', label: 'Antwort bis', type: 'date' }],
  },
  {
    key: 'md_pruefung_ankuendigung',
    label: 'Ankündigung Qualitätsprüfung',
    baseTypes: ['brief'],
    keywords: ['qualitätsprüfung', 'prüfauftrag', '§ 114 sgb xi', 'regelprüfung', 'medizinischer dienst'],
    folderKey: 'qualitaet',
    hint: 'Ankündigung einer Qualitätsprüfung (MD, § 114 SGB XI): Prüftag.',
    fields: [{ key: 'prueftag', label: 'Prüftag', type: 'date' }],
  },
  {
    key: 'arztbrief_pflege',
    label: 'Arztbrief / Befund (Klient)',
    baseTypes: ['brief', 'sonstiges'],
    keywords: ['arztbrief', 'entlassungsbericht', 'befundbericht', 'überleitungsbogen'],
    folderKey: 'klienten',
    hint: 'Gesundheitsdaten eines Klienten: nur Absender und Datum lesen, keine Diagnosen zusammenfassen.',
    fields: [],
  },
]

/**
 * Deadlines shift a date field by offset: a prescription ending 31 March gives a reminder on 17
 * March (-14 days), and an inspection on 12 May one on 11 May. The objection rule counts one month
 * from the notice's own date, not from its later legal delivery, so a notice of 10 May yields 10
 * June, which errs on the early side. Leistungsnachweis is filed as 'formular', a docType the
 * folder 'verordnungen' lists, while 'nachweise' names the form by title; change title and folder
 * entry together. The ban on diagnoses and real client names is worded in subtype hints,
 * pendro.instructions and promptHints.extract, so keep them consistent.
 */
export const PFLEGE_PACK = {
  id: 'pflege',
  name: 'Pflege',
  icon: 'heart-pulse',
  color: 'rose',
  description:
    'Für Pflegedienste und kleine Einrichtungen: Verordnungen, Kassenpost, Leistungsnachweise, Qualitätsprüfung und Nachweise im Team.',
  greeting:
    'Hallo! Ich kenne mich jetzt auch mit Pflege aus. Ich halte Verordnungen, Kassenpost und Nachweise im Blick und erinnere rechtzeitig – Klientendaten bleiben dabei bei Euch und gehen an keine Cloud-KI.',
  pendro: {
    name: 'Fachwissen Pflege',
    skills: [
      'Verordnungen mit Laufzeit erkennen und an Folgeverordnungen erinnern',
      'Pflegegrad-Bescheide mit Widerspruchsfrist vormerken',
      'Schulungen, Belehrungen und Führungszeugnisse im Team überwachen',
      'Nachweisordner für die Qualitätsprüfung zusammenstellen',
    ],
    instructions:
      'Du hilfst einem Pflegedienst bei Verwaltung und Abrechnung. Pflegedokumentation und Gesundheitsdaten bewertest Du nicht; Klienten nennst Du nur mit Pseudonym. Achte auf Verordnungszeiträume, die Fristen der Kassen und die Qualitätsprüfung.',
  },
  vocabulary: [
    ...subtypeVocabulary(documentTypes),
    { tag: 'Leistungsnachweis', match: ['leistungsnachweis', 'leistungskomplex', 'durchführungsnachweis'] },
    { tag: 'Pflegekasse', match: ['pflegekasse', 'pflegegrad', 'pflegesachleistung', 'entlastungsbetrag'] },
    { tag: 'Qualität', match: ['qualitätsprüfung', 'pflegevisite', 'expertenstandard', 'qm-handbuch'] },
    { tag: 'Tourenplan', match: ['tourenplan', 'tour', 'einsatzplan'] },
    ...BASE_VOCABULARY,
  ],
  folders: [
    {
      key: 'verordnungen',
      name: 'Verordnungen',
      icon: 'file-medical',
      color: 'rose',
      docTypes: ['formular'],
      retention: 'patientenakte',
      fields: [
        FOLDER_FIELDS.sender('Ärztin / Arzt'),
        makeFolderField('gueltig_von', 'Verordnet ab', 'date'),
        makeFolderField('gueltig_bis', 'Verordnet bis', 'date'),
      ],
    },
    {
      key: 'kasse',
      name: 'Kranken- & Pflegekasse',
      icon: 'envelope',
      color: 'blue',
      docTypes: ['bescheid', 'brief'],
      topics: ['Pflegekasse'],
      fields: [
        FOLDER_FIELDS.sender('Kasse'),
        FOLDER_FIELDS.subject(),
        FOLDER_FIELDS.date(),
        makeFolderField('antwort_bis', 'Antwort bis', 'date'),
      ],
    },
    {
      key: 'klienten',
      name: 'Arztbriefe & Überleitungen',
      icon: 'notes-medical',
      color: 'rose',
      description: 'Gesundheitsdaten – zuordnen zur Klienten-Akte unter „Akten“.',
      retention: 'patientenakte',
      fields: [FOLDER_FIELDS.sender('Von'), FOLDER_FIELDS.date()],
    },
    {
      key: 'nachweise',
      name: 'Leistungsnachweise',
      icon: 'file-signature',
      color: 'teal',
      retention: 'buchung',
      topics: ['Leistungsnachweis'],
      forms: ['Leistungsnachweis'],
      fields: [makeFolderField('klient', 'Klient/in', 'text'), FOLDER_FIELDS.date()],
    },
    {
      key: 'qualitaet',
      name: 'Qualität & Prüfungen',
      icon: 'clipboard-check',
      color: 'violet',
      docTypes: ['protokoll'],
      topics: ['Qualität'],
      forms: ['Pflegevisite', 'Schichtübergabe Pflege'],
      fields: [FOLDER_FIELDS.subject('Thema'), FOLDER_FIELDS.date()],
    },
    incomingInvoicesFolder([
      FOLDER_FIELDS.select('cost_kind', 'Kostenart', [
        'Pflegehilfsmittel',
        'Fahrzeuge',
        'Miete & Nebenkosten',
        'Software',
        'Sonstiges',
      ]),
    ]),
    contractsFolder({ name: 'Verträge (Kassen, Klienten, Dienstleister)' }),
    authoritiesFolder({ name: 'Kassen, Heimaufsicht & Behörden' }),
    correspondenceFolder(),
    bankFolder(),
    personnelFolder({ forms: ['Urlaubsantrag', 'Krankmeldung'] }),
    deadlinesSmartFolder(),
    openInvoicesSmartFolder(),
    needsReviewSmartFolder(),
  ],
  dropzones: [
    { key: 'verordnungen', name: 'Verordnungen', icon: 'file-medical', folderKey: 'verordnungen' },
    { key: 'kassenpost', name: 'Kassenpost', icon: 'envelope', folderKey: 'kasse' },
    { key: 'nachweise', name: 'Leistungsnachweise', icon: 'file-signature', folderKey: 'nachweise' },
  ],
  forms: [
    {
      title: 'Leistungsnachweis',
      description:
        'Erbrachte Leistungen beim Klienten – auch ohne Netz. Unterschreiben lassen, absenden, fertig.',
      fields: [
        makeFormField('klient', 'Klient/in (Pseudonym oder Name)', 'text', { required: true }),
        makeFormField('datum', 'Datum', 'date', { required: true }),
        makeFormField('leistungen', 'Leistungen', 'textarea', {
          required: true,
          help: 'z. B. LK 1 Kleine Körperpflege, Medikamentengabe',
        }),
        makeFormField('mitarbeiter', 'Pflegekraft', 'person', { required: true }),
        makeFormField('unterschrift_klient', 'Unterschrift Klient/in oder Angehörige', 'signature', {
          required: true,
        }),
        makeFormField('unterschrift', 'Unterschrift Pflegekraft', 'signature'),
      ],
      submitLabel: 'Nachweis speichern',
      approval: null,
      fileTo: { docType: 'formular' },
    },
    {
      title: 'Schichtübergabe Pflege',
      description:
        'Übergabe per Sprache oder Text: Was muss die nächste Schicht wissen? Diktat bleibt auf dem Gerät, wenn Du das einstellst.',
      fields: [
        makeFormField('schicht', 'Schicht', 'select', { required: true, options: ['Früh', 'Spät', 'Nacht'] }),
        makeFormField('datum', 'Datum', 'date', { required: true }),
        makeFormField('klient', 'Klient/in (Pseudonym)', 'text'),
        makeFormField('besonderheiten', 'Besonderheiten', 'textarea', {
          required: true,
          help: 'Tipp: Mikrofon antippen und einfach sprechen.',
        }),
        makeFormField('offen', 'Offene Aufgaben für die nächste Schicht', 'textarea'),
        makeFormField('mitarbeiter', 'Übergeben von', 'person', { required: true }),
      ],
      submitLabel: 'Übergabe speichern',
      approval: null,
      fileTo: { docType: 'protokoll' },
    },
    {
      title: 'Pflegevisite',
      description: 'Pflegevisite festhalten – für den Nachweisordner der Qualitätsprüfung.',
      fields: [
        makeFormField('klient', 'Klient/in (Pseudonym)', 'text', { required: true }),
        makeFormField('datum', 'Datum', 'date', { required: true }),
        makeFormField('ergebnis', 'Ergebnis', 'textarea', { required: true }),
        makeFormField('massnahmen', 'Vereinbarte Maßnahmen', 'textarea'),
        makeFormField('mitarbeiter', 'Durchgeführt von', 'person', { required: true }),
        makeFormField('unterschrift', 'Unterschrift', 'signature'),
      ],
      submitLabel: 'Visite speichern',
      approval: null,
      fileTo: { docType: 'protokoll' },
    },
    VACATION_REQUEST_FORM,
    SICK_NOTE_FORM,
  ],
  workflows: [invoiceApprovalWorkflow(1000, 'owner', 'Freigabe Leitung')],
  documentTypes,
  deadlineRules: [
    {
      key: 'hkp_folgeverordnung',
      title: 'Folgeverordnung anfordern',
      kind: 'reminder',
      documentType: 'hkp_verordnung',
      from: 'gueltig_bis',
      offset: { days: -14 },
      rule: 'Zwei Wochen vor Ende der Verordnung bei der Ärztin bzw. dem Arzt die Folgeverordnung anfordern',
    },
    {
      key: 'pflegegrad_widerspruch',
      title: 'Widerspruch gegen den Pflegegrad-Bescheid?',
      kind: 'objection',
      documentType: 'pflegegrad_bescheid',
      from: '@date',
      offset: { months: 1 },
      rule: 'Widerspruch innerhalb eines Monats nach Bekanntgabe (§ 84 Abs. 1 SGG; Bekanntgabe am vierten Tag nach Aufgabe zur Post, § 37 Abs. 2 SGB X) – vorsichtig gerechnet ab Bescheiddatum',
    },
    {
      key: 'kasse_antwort_pflege',
      title: 'Kasse antworten: {absender}',
      kind: 'reminder',
      documentType: 'kassen_schreiben',
      from: 'antwort_bis|@relative',
      offset: { days: -3 },
      rule: 'Drei Tage vor der Antwortfrist der Kasse',
    },
    {
      key: 'md_pruefung_vorbereiten',
      title: 'Qualitätsprüfung vorbereiten – Nachweisordner prüfen',
      kind: 'reminder',
      documentType: 'md_pruefung_ankuendigung',
      from: 'prueftag',
      offset: { days: -1 },
      rule: 'Einen Tag vor dem Prüftag: Nachweisordner (Checkliste) vollständig?',
    },
  ],
  promptHints: {
    business:
      'ein ambulanter Pflegedienst oder eine Pflegeeinrichtung (Verwaltung, Abrechnung, Qualität – keine Pflegedokumentation durch die KI)',
    terms: [
      'Pflegegrad',
      'Pflegekasse',
      'HKP',
      'Behandlungspflege',
      'Leistungsnachweis',
      'Tourenplan',
      'Medizinischer Dienst',
      'Qualitätsprüfung',
      'SIS',
      'Entlastungsbetrag',
    ],
    classify: [
      'Verordnungen häuslicher Krankenpflege (Muster 12) sind "formular".',
      'Bescheide der Pflegekasse zum Pflegegrad sind "bescheid".',
    ],
    extract: [
      'Schreib keine Diagnosen, Medikamente oder Pflegeprobleme in Titel oder Zusammenfassung.',
      'Nenn Klienten nur mit Pseudonym, wenn der Text eines enthält.',
    ],
  },
  schedules: [
    {
      key: 'nachweise-monat',
      name: 'Nachweise und Verordnungen prüfen',
      cadence: { kind: 'monthly', day: 1, time: '07:30' },
      prompt:
        'Welche Verordnungen laufen in den nächsten vier Wochen aus und welche Schulungen, Belehrungen oder Führungszeugnisse im Team sind fällig? Nur aus meinen Unterlagen, mit Quelle.',
    },
  ],
  suggestions: [
    'Welche Verordnungen laufen bald aus?',
    'Wer im Team braucht eine Erste-Hilfe-Auffrischung?',
    'Neuer Leistungsnachweis',
    'Zeig Ordner Qualität & Prüfungen',
  ],
} satisfies IndustryPack
