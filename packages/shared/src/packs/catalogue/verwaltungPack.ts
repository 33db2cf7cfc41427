/*
 * Defines the configuration for public offices and associations, where incoming items are grouped
 * by file number and watched for statutory time limits. The subtype array is declared ahead of the
 * pack because its tags are derived from it at load time; the same array then serves as
 * documentTypes, whose keys and date fields the deadline rules refer to. Unlike a folder-driven
 * setup, the subtypes carry no folderKey, so placement rests on the docTypes, topics and forms
 * given by the folders and on the case structure in projects. The forms are all shared ones from
 * staffForms, referred to in the folders by title.
 */
import { FOLDER_FIELDS, makeFolderField } from '../../folders/folderFields'
import {
  VACATION_REQUEST_FORM,
  SICK_NOTE_FORM,
  TRAVEL_EXPENSES_FORM,
  BUSINESS_TRIP_REQUEST_FORM,
  PROCUREMENT_REQUEST_FORM,
} from '../../forms/staffForms'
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
 * None of the entries names a target folder, as the same kind of document can belong to any case.
 * 'brief' is allowed for both widerspruch_eingang and antrag_eingang, so their keywords decide:
 * 'lege ich widerspruch ein' against 'hiermit beantrage'. Both use the key eingang_datum for the
 * day of receipt, which lets their two deadline rules share one source expression. vollstaendig_am
 * is kept apart from it because an application can arrive incomplete, and its hint restricts it to
 * an explicit note: a guessed date would start the count for deemed approval on the wrong day.
 */
const documentTypes: DocumentSubtype[] = [
  {
    key: 'zuwendungsbescheid',
    label: 'Zuwendungsbescheid',
    baseTypes: ['bescheid'],
    keywords: ['zuwendungsbescheid', 'bewilligungsbescheid', 'verwendungsnachweis', 'anbest-p', 'anbest-gk'],
    hint: 'Bewilligte Zuwendung: Zweck, Betrag, Bewilligungszeitraum, Frist für den Verwendungsnachweis.',
    fields: [
      { key: 'zweck', label: 'Zweck', type: 'text' },
      { key: 'verwendungsnachweis_bis', label: 'Verwendungsnachweis bis', type: 'date' },
    ],
  },
  {
    key: 'widerspruch_eingang',
    label: 'Widerspruch (eingegangen)',
    baseTypes: ['brief'],
    keywords: ['widerspruch', 'lege ich widerspruch ein', 'erhebe ich widerspruch', 'widerspruchsbescheid'],
    hint: 'Widerspruch einer Bürgerin oder eines Bürgers gegen einen Bescheid: wogegen, eingegangen am.',
    fields: [
      { key: 'gegen_bescheid', label: 'Gegen Bescheid vom / Az.', type: 'text' },
      { key: 'eingang_datum', label: 'Eingegangen am', type: 'date' },
    ],
  },
  {
    key: 'vergabe_angebot',
    label: 'Angebot im Vergabeverfahren',
    baseTypes: ['angebot'],
    keywords: ['vergabeverfahren', 'bindefrist', 'zuschlagsfrist', 'leistungsverzeichnis', 'vergabenummer'],
    hint: 'Angebot auf eine Ausschreibung: Vergabenummer, Bieter, Bindefrist.',
    fields: [
      { key: 'vergabenummer', label: 'Vergabenummer', type: 'text' },
      { key: 'bindefrist_bis', label: 'Bindefrist bis', type: 'date' },
    ],
  },
  {
    key: 'antrag_eingang',
    label: 'Antrag (eingegangen)',
    baseTypes: ['formular', 'brief'],
    keywords: [
      'hiermit beantrage',
      'antrag auf',
      'beantrage ich',
      'antragsteller',
      'genehmigung beantragt',
      'erlaubnis beantragt',
    ],
    hint: 'Antrag einer Bürgerin, eines Bürgers oder Betriebs an die Verwaltung: was beantragt wird, eingegangen am, vollständig seit.',
    fields: [
      { key: 'antragsart', label: 'Antragsart', type: 'text' },
      { key: 'eingang_datum', label: 'Eingegangen am', type: 'date' },
      {
        key: 'vollstaendig_am',
        label: 'Vollständig seit',
        type: 'date',
        hint: 'nur wenn ausdrücklich vermerkt',
      },
    ],
  },
]

export const VERWALTUNG_PACK = {
  id: 'verwaltung',
  name: 'Verwaltung',
  icon: 'building-columns',
  color: 'blue',
  description:
    'Für Ämter, Verbände und Vereine: Vorgänge mit Aktenzeichen, Anträge und Bescheide, Beschaffung mit Freigabe, Sitzungsprotokolle und Haushalt.',
  greeting:
    'Hallo! Ich kenne mich jetzt auch mit Verwaltungsvorgängen aus. Eingänge ordne ich dem richtigen Vorgang zu, notiere Fristen und bereite Antworten vor – Sie entscheiden, was rausgeht.',
  pendro: {
    name: 'Fachwissen Verwaltung',
    skills: [
      'Eingänge Vorgängen und Aktenzeichen zuordnen',
      'Fristen aus Anträgen und Bescheiden vormerken',
      'Beschaffungen bis zur Freigabe begleiten',
      'Sitzungsprotokolle und Beschlüsse ablegen',
    ],
    instructions:
      'Du hilfst einer Verwaltung. Ordne Eingänge nach Aktenzeichen und Betreff ihrem Vorgang zu; frag nach, wenn das nicht klar ist. Antworte sachlich und nenn Rechtsgrundlagen nur, wenn sie im Dokument stehen.',
  },
  vocabulary: [
    ...subtypeVocabulary(documentTypes),
    { tag: 'Antrag', match: ['antrag', 'beantragt', 'antragsteller'] },
    { tag: 'Haushalt', match: ['haushalt', 'haushaltsstelle', 'haushaltsmittel', 'budget'] },
    { tag: 'Vergabe', match: ['vergabe', 'ausschreibung', 'vergabeverfahren', 'uvgo', 'vob'] },
    { tag: 'Sitzung', match: ['sitzung', 'tagesordnung', 'beschluss', 'niederschrift'] },
    { tag: 'Förderung', match: ['förderung', 'zuwendung', 'zuwendungsbescheid', 'verwendungsnachweis'] },
    { tag: 'Widerspruch', match: ['widerspruch', 'rechtsbehelf'] },
    ...BASE_VOCABULARY,
  ],
  folders: [
    {
      key: 'vorgaenge',
      name: 'Vorgänge',
      icon: 'folder-tree',
      color: 'blue',
      description: 'Je Vorgang (Aktenzeichen) ein Ordner.',
    },
    {
      key: 'antraege',
      name: 'Anträge',
      icon: 'file-pen',
      color: 'violet',
      docTypes: ['formular'],
      forms: ['Beschaffungsantrag', 'Dienstreiseantrag'],
      fields: [
        FOLDER_FIELDS.formName(),
        FOLDER_FIELDS.submittedBy(),
        FOLDER_FIELDS.date('Eingegangen'),
        FOLDER_FIELDS.status(),
      ],
    },
    authoritiesFolder({ name: 'Bescheide & Behörden' }),
    incomingInvoicesFolder([makeFolderField('haushaltsstelle', 'Haushaltsstelle', 'text')], {
      projectLabel: 'Vorgang',
    }),
    contractsFolder({ name: 'Verträge & Vergaben' }),
    {
      key: 'sitzungen',
      name: 'Sitzungen & Beschlüsse',
      icon: 'gavel',
      color: 'gray',
      docTypes: ['protokoll'],
      topics: ['Sitzung'],
      fields: [
        FOLDER_FIELDS.subject('Gremium / Thema'),
        makeFolderField('meeting_date', 'Datum', 'date'),
        makeFolderField('decisions', 'Beschlüsse', 'text'),
        makeFolderField('next_date', 'Nächste Sitzung', 'date'),
      ],
    },
    correspondenceFolder({ name: 'Posteingang' }),
    bankFolder({ name: 'Kasse & Konten' }),
    personnelFolder({ forms: ['Urlaubsantrag', 'Krankmeldung', 'Reisekosten / Spesen'] }),
    deadlinesSmartFolder(),
    openInvoicesSmartFolder(),
    needsReviewSmartFolder(),
  ],
  projects: {
    caseKinds: ['case'],
    rootKey: 'vorgaenge',
    icon: 'folder-open',
    fields: [
      FOLDER_FIELDS.docType(),
      FOLDER_FIELDS.sender(),
      FOLDER_FIELDS.date(),
      makeFolderField('file_number', 'Aktenzeichen', 'text'),
    ],
    subfolders: [
      {
        key: 'eingaenge',
        name: 'Eingänge',
        icon: 'inbox',
        color: 'gray',
        docTypes: ['brief', 'bescheid', 'formular'],
        fields: [FOLDER_FIELDS.sender(), FOLDER_FIELDS.subject(), FOLDER_FIELDS.date()],
      },
      {
        key: 'vermerke',
        name: 'Vermerke & Protokolle',
        icon: 'clipboard-list',
        color: 'teal',
        docTypes: ['protokoll'],
        fields: [FOLDER_FIELDS.subject(), makeFolderField('meeting_date', 'Datum', 'date')],
      },
    ],
  },
  dropzones: [
    { key: 'posteingang', name: 'Posteingang', icon: 'inbox' },
    { key: 'rechnungen', name: 'Rechnungen', icon: 'file-invoice-dollar', folderKey: 'eingangsrechnungen' },
  ],
  forms: [
    PROCUREMENT_REQUEST_FORM,
    BUSINESS_TRIP_REQUEST_FORM,
    VACATION_REQUEST_FORM,
    SICK_NOTE_FORM,
    TRAVEL_EXPENSES_FORM,
  ],
  workflows: [invoiceApprovalWorkflow(1000, 'manager', 'Freigabe Haushalt')],
  documentTypes,
  deadlineRules: [
    {
      key: 'verwendungsnachweis',
      title: 'Verwendungsnachweis fällig',
      kind: 'reminder',
      documentType: 'zuwendungsbescheid',
      from: 'verwendungsnachweis_bis',
      offset: { days: -30 },
      rule: 'Einen Monat vor der Frist für den Verwendungsnachweis',
    },
    {
      key: 'widerspruch_bearbeitung',
      title: 'Widerspruch bearbeiten – Untätigkeit vermeiden',
      kind: 'reminder',
      documentType: 'widerspruch_eingang',
      from: 'eingang_datum|@date',
      offset: { days: 70 },
      rule: 'Nach drei Monaten ohne Entscheidung ist eine Untätigkeitsklage möglich (§ 75 VwGO) – Erinnerung nach zehn Wochen',
    },
    {
      key: 'antrag_untaetigkeit',
      title: 'Antrag bescheiden – Untätigkeit vermeiden',
      kind: 'reminder',
      documentType: 'antrag_eingang',
      from: 'eingang_datum|@date',
      offset: { days: 70 },
      rule: 'Nach drei Monaten ohne Entscheidung über den Antrag ist eine Untätigkeitsklage möglich (§ 75 VwGO) – Erinnerung nach zehn Wochen',
    },
    {
      key: 'genehmigungsfiktion',
      title: 'Genehmigungsfiktion prüfen – Frist läuft',
      kind: 'reminder',
      documentType: 'antrag_eingang',
      from: 'vollstaendig_am',
      offset: { days: 75 },
      rule: 'Wo das Fachrecht es anordnet, gilt eine Genehmigung nach drei Monaten ab vollständigem Antrag als erteilt (§ 42a VwVfG) – Erinnerung gut zwei Wochen vorher',
    },
    {
      key: 'bindefrist',
      title: 'Bindefrist läuft ab – Zuschlag entscheiden',
      kind: 'reminder',
      documentType: 'vergabe_angebot',
      from: 'bindefrist_bis',
      offset: { days: -7 },
      rule: 'Eine Woche vor Ende der Bindefrist',
    },
  ],
  promptHints: {
    business:
      'eine kleine Verwaltung (Gemeinde, Amt, Zweckverband oder Verein) mit Anträgen, Bescheiden, Sitzungen und Vergaben',
    terms: [
      'Aktenzeichen',
      'Bescheid',
      'Widerspruch',
      'Zuwendung',
      'Verwendungsnachweis',
      'Haushaltsstelle',
      'Vergabe',
      'Bindefrist',
      'Sitzungsvorlage',
      'Niederschrift',
    ],
    classify: [
      'Eingehende Widersprüche sind "brief", die eigenen Widerspruchsbescheide "bescheid".',
      'Sitzungsniederschriften sind "protokoll".',
    ],
    extract: [
      'Übernimm Aktenzeichen zeichengenau; der Vorgang ist das Aktenzeichen oder der Betreff des Verfahrens.',
    ],
  },
  suggestions: [
    'Welche Fristen laufen diese Woche?',
    'Zeig Ordner Vorgänge',
    'Neuer Beschaffungsantrag',
    'Welche Rechnungen sind offen?',
  ],
} satisfies IndustryPack
