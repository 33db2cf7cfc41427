/*
 * Assembles the configuration for schools and day-care centres, centred on post from parents,
 * consents and their return dates. Subtypes come first, since the pack spreads their derived tags
 * into its vocabulary during module load and then passes the same array on as documentTypes. A
 * recognised document is tied to a folder by folderKey and to a reminder by the subtype key plus a
 * date field. A second structure, projects, hangs off the folder 'gruppen' and describes the
 * columns and subfolders for a group or class. Nothing here runs later: apart from the helper
 * calls at load time it is static data.
 */
import { FOLDER_FIELDS, makeFolderField } from '../../folders/folderFields'
import { makeFormField } from '../../forms/formTemplates'
import { TRIP_CONSENT_FORM, CHILD_SICK_NOTE_FORM } from '../../forms/schoolForms'
import { VACATION_REQUEST_FORM, SICK_NOTE_FORM, ACCIDENT_REPORT_FORM } from '../../forms/staffForms'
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
 * Several subtypes share a base type, so keywords have to separate them: a 'brief' may be a signed
 * consent ('einverstanden') or a letter asking for a slip ('abschnitt zurück'), and a 'vertrag'
 * may be a care contract or a direct debit mandate. Four of the entries go to 'eltern';
 * foerderbescheid_schule names no folder because a funding notice does not belong with parents'
 * papers. The field key 'kind' equals the column key in that folder, so keep both alike.
 * ausflug_datum, ruecklauf_bis and verwendungsnachweis_bis each feed one deadline rule, and
 * renaming one here leaves its rule pointing at nothing.
 */
const documentTypes: DocumentSubtype[] = [
  {
    key: 'einverstaendnis',
    label: 'Einverständniserklärung',
    baseTypes: ['formular', 'brief', 'sonstiges'],
    keywords: [
      'einverständniserklärung',
      'einverstanden',
      'erziehungsberechtigte',
      'ausflug',
      'klassenfahrt',
    ],
    folderKey: 'eltern',
    hint: 'Unterschriebene Erklärung der Eltern: für welches Kind, wofür (Ausflug, Foto, Medikament) und für welchen Tag.',
    fields: [
      { key: 'kind', label: 'Kind', type: 'text' },
      { key: 'anlass', label: 'Wofür', type: 'text' },
      { key: 'ausflug_datum', label: 'Am', type: 'date' },
    ],
  },
  {
    key: 'elternbrief_ruecklauf',
    label: 'Elternbrief mit Rücklauf',
    baseTypes: ['brief'],
    keywords: ['rückmeldung bis', 'bitte bis', 'abschnitt zurück', 'rücklaufzettel'],
    folderKey: 'eltern',
    hint: 'Elternbrief mit Abschnitt zum Zurückgeben: Thema und Rücklauf bis.',
    fields: [{ key: 'ruecklauf_bis', label: 'Rücklauf bis', type: 'date' }],
  },
  {
    key: 'foerderbescheid_schule',
    label: 'Förder-/Zuwendungsbescheid',
    baseTypes: ['bescheid'],
    keywords: ['zuwendungsbescheid', 'förderbescheid', 'bewilligungsbescheid', 'verwendungsnachweis'],
    hint: 'Bewilligte Mittel (Träger, Land, Stiftung): Betrag, Zweck und Frist für den Verwendungsnachweis.',
    fields: [
      { key: 'zweck', label: 'Zweck', type: 'text' },
      { key: 'verwendungsnachweis_bis', label: 'Verwendungsnachweis bis', type: 'date' },
    ],
  },
  {
    key: 'betreuungsvertrag',
    label: 'Schul- / Betreuungsvertrag',
    baseTypes: ['vertrag'],
    keywords: ['betreuungsvertrag', 'schulvertrag', 'aufnahmevertrag', 'kita-vertrag'],
    folderKey: 'eltern',
    hint: 'Vertrag mit den Eltern: Kind, Beginn, Beitrag. Daten des Kindes nur so weit wie nötig.',
    fields: [{ key: 'kind', label: 'Kind', type: 'text' }],
  },
  {
    key: 'sepa_mandat',
    label: 'SEPA-Lastschriftmandat',
    baseTypes: ['formular', 'vertrag'],
    keywords: [
      'sepa-lastschriftmandat',
      'lastschriftmandat',
      'mandatsreferenz',
      'gläubiger-identifikationsnummer',
    ],
    folderKey: 'eltern',
    hint: 'Lastschriftmandat der Eltern. IBAN nie in Titel oder Zusammenfassung schreiben.',
    fields: [{ key: 'kind', label: 'Kind', type: 'text' }],
  },
]

/**
 * Offsets differ in sign on purpose. Consents are checked before the event (trip on 12 June,
 * reminder on 9 June), but return slips one day after their date (due 12 June, reminder on 13
 * June), since only then is it known who has not answered. The funding rule subtracts 30 days, not
 * a calendar month: 30 June becomes 31 May. projects.rootKey must equal the key of the folder
 * 'gruppen', and the titles 'SEPA-Lastschriftmandat' and 'Aufnahme Kind' must match the forms list
 * of 'eltern'. The dropzone key 'ruecklauf' is independent of its target; folderKey is what
 * selects 'eltern'.
 */
export const SCHULE_PACK = {
  id: 'schule',
  name: 'Schule & Kita',
  icon: 'school',
  color: 'violet',
  description:
    'Für Schulen, Kitas und Horte: Elternpost, Einverständnisse, Ausflüge, Träger und Behörden, Rechnungen und Konferenzprotokolle.',
  greeting:
    'Hallo! Ich kenne mich jetzt auch mit Schule und Kita aus. Elternbriefe, Einverständnisse, Rechnungen vom Träger – gebt mir alles, ich sortiere es und erinnere an Rückläufe und Fristen.',
  pendro: {
    name: 'Fachwissen Schule & Kita',
    skills: [
      'Rückläufe von Einverständniserklärungen zählen',
      'Elternbriefe in einfacher Sprache entwerfen',
      'Krankmeldungen den Gruppen zuordnen',
      'Rechnungen dem Träger-Budget zuordnen',
    ],
    instructions:
      'Du hilfst einer Schule oder Kita. Daten von Kindern sind besonders zu schützen: Nutz nur so viel wie nötig und gib nichts nach außen. Schreib Elternbriefe freundlich und in einfacher Sprache.',
  },
  vocabulary: [
    ...subtypeVocabulary(documentTypes),
    { tag: 'Ausflug', match: ['ausflug', 'klassenfahrt', 'exkursion', 'wandertag'] },
    { tag: 'Elternbrief', match: ['liebe eltern', 'elternbrief', 'elternabend'] },
    { tag: 'Essensgeld', match: ['essensgeld', 'mittagessen', 'verpflegung'] },
    { tag: 'Betreuung', match: ['betreuung', 'betreuungsvertrag', 'kita-gebühr', 'elternbeitrag'] },
    { tag: 'Träger', match: ['träger', 'schulträger', 'zuwendung'] },
    { tag: 'Konferenz', match: ['konferenz', 'lehrerkonferenz', 'dienstbesprechung'] },
    { tag: 'Lehrmittel', match: ['lehrmittel', 'schulbuch', 'arbeitsheft', 'bastelmaterial'] },
    ...BASE_VOCABULARY,
  ],
  folders: [
    {
      key: 'eltern',
      name: 'Eltern & Einverständnisse',
      icon: 'children',
      color: 'violet',
      forms: [
        'Einverständniserklärung Ausflug',
        'Krankmeldung Kind',
        'SEPA-Lastschriftmandat',
        'Aufnahme Kind',
      ],
      fields: [
        FOLDER_FIELDS.formName(),
        makeFolderField('kind', 'Kind', 'text'),
        makeFolderField('gruppe', 'Gruppe / Klasse', 'text'),
        FOLDER_FIELDS.date('Eingegangen'),
      ],
    },
    {
      key: 'gruppen',
      name: 'Gruppen & Klassen',
      icon: 'chalkboard-user',
      color: 'teal',
      description: 'Je Gruppe bzw. Klasse ein Ordner.',
    },
    incomingInvoicesFolder([
      FOLDER_FIELDS.select('budget', 'Budget', ['Träger', 'Förderverein', 'Elternkasse', 'Projektmittel']),
    ]),
    contractsFolder({ name: 'Verträge & Dienstleister' }),
    correspondenceFolder({ name: 'Elternbriefe & Post' }),
    authoritiesFolder({ name: 'Träger & Behörden', icon: 'building-columns' }),
    {
      key: 'protokolle',
      name: 'Konferenzen & Protokolle',
      icon: 'clipboard-list',
      color: 'gray',
      docTypes: ['protokoll'],
      fields: [
        FOLDER_FIELDS.subject('Thema'),
        makeFolderField('meeting_date', 'Datum', 'date'),
        makeFolderField('participants', 'Teilnehmer', 'text'),
        makeFolderField('decisions', 'Beschlüsse', 'text'),
      ],
    },
    bankFolder({ name: 'Kasse & Belege' }),
    personnelFolder({ forms: ['Urlaubsantrag', 'Krankmeldung', 'Unfallmeldung'] }),
    deadlinesSmartFolder(),
    openInvoicesSmartFolder(),
    needsReviewSmartFolder(),
  ],
  projects: {
    caseKinds: ['case', 'other'],
    rootKey: 'gruppen',
    icon: 'chalkboard-user',
    fields: [FOLDER_FIELDS.docType(), FOLDER_FIELDS.title(), FOLDER_FIELDS.date()],
    subfolders: [
      {
        key: 'ausfluege',
        name: 'Ausflüge',
        icon: 'bus',
        color: 'teal',
        forms: ['Einverständniserklärung Ausflug'],
        fields: [
          makeFolderField('kind', 'Kind', 'text'),
          makeFolderField('ausflug', 'Ausflug', 'text'),
          makeFolderField('datum', 'Datum', 'date'),
        ],
      },
    ],
  },
  dropzones: [
    { key: 'ruecklauf', name: 'Rücklauf Eltern', icon: 'children', folderKey: 'eltern' },
    { key: 'rechnungen', name: 'Rechnungen', icon: 'file-invoice-dollar', folderKey: 'eingangsrechnungen' },
  ],
  forms: [
    TRIP_CONSENT_FORM,
    CHILD_SICK_NOTE_FORM,
    ACCIDENT_REPORT_FORM,
    VACATION_REQUEST_FORM,
    SICK_NOTE_FORM,
    {
      title: 'SEPA-Lastschriftmandat',
      description: 'Mandat für Schulgeld, Essensgeld oder Beiträge – von den Eltern unterschrieben.',
      fields: [
        makeFormField('kind', 'Kind', 'text', { required: true }),
        makeFormField('kontoinhaber', 'Kontoinhaber/in', 'text', { required: true }),
        makeFormField('iban', 'IBAN', 'text', { required: true }),
        makeFormField('zweck', 'Wofür', 'select', {
          required: true,
          options: ['Schulgeld', 'Essensgeld', 'Betreuungsbeitrag', 'Klassenkasse'],
        }),
        makeFormField('datum', 'Datum', 'date', { required: true }),
        makeFormField('unterschrift', 'Unterschrift Kontoinhaber/in', 'signature', { required: true }),
      ],
      submitLabel: 'Mandat speichern',
      approval: null,
      fileTo: { docType: 'formular' },
    },
    {
      title: 'Aufnahme Kind',
      description: 'Neuanmeldung: Masernschutz, Vertrag, SEPA-Mandat und Sorgerecht auf einen Blick.',
      fields: [
        makeFormField('kind', 'Kind', 'text', { required: true }),
        makeFormField('geburtsdatum', 'Geburtsdatum', 'date', { required: true }),
        makeFormField('gruppe', 'Gruppe / Klasse', 'text'),
        makeFormField('masernschutz', 'Masernschutz nachgewiesen (§ 20 Abs. 9 IfSG)', 'checkbox'),
        makeFormField('vertrag', 'Schul- bzw. Betreuungsvertrag unterschrieben', 'checkbox'),
        makeFormField('sepa', 'SEPA-Mandat liegt vor', 'checkbox'),
        makeFormField('sorgerecht', 'Sorgerecht geklärt', 'checkbox'),
        makeFormField('unterschrift', 'Unterschrift Erziehungsberechtigte', 'signature'),
      ],
      submitLabel: 'Aufnahme speichern',
      approval: null,
      fileTo: { docType: 'formular' },
    },
  ],
  workflows: [invoiceApprovalWorkflow(500, 'manager', 'Freigabe Leitung')],
  documentTypes,
  deadlineRules: [
    {
      key: 'einverstaendnis_vollstaendig',
      title: 'Einverständnisse vollständig?',
      kind: 'reminder',
      documentType: 'einverstaendnis',
      from: 'ausflug_datum',
      offset: { days: -3 },
      rule: 'Drei Tage vor dem Termin: fehlen noch Erklärungen?',
    },
    {
      key: 'ruecklauf',
      title: 'Rücklauf zum Elternbrief prüfen',
      kind: 'reminder',
      documentType: 'elternbrief_ruecklauf',
      from: 'ruecklauf_bis',
      offset: { days: 1 },
      rule: 'Einen Tag nach dem Rücklauf-Termin: wer fehlt noch?',
    },
    {
      key: 'verwendungsnachweis_schule',
      title: 'Verwendungsnachweis fällig',
      kind: 'reminder',
      documentType: 'foerderbescheid_schule',
      from: 'verwendungsnachweis_bis',
      offset: { days: -30 },
      rule: 'Einen Monat vor der Frist für den Verwendungsnachweis',
    },
  ],
  promptHints: {
    business: 'eine Schule, Kita oder ein Hort (Leitung, Sekretariat, Förderverein)',
    terms: [
      'Elternbrief',
      'Einverständniserklärung',
      'Klassenfahrt',
      'Förderverein',
      'Träger',
      'Schulkonferenz',
      'Verwendungsnachweis',
      'Betreuungsvertrag',
    ],
    classify: [
      'Unterschriebene Rückmeldezettel und Erklärungen von Eltern sind "formular".',
      'Bewilligungen von Zuschüssen des Trägers oder des Landes sind "bescheid".',
    ],
    extract: [
      'Lies Daten von Kindern nur so weit aus, wie es die Zuordnung braucht (Name, Klasse oder Gruppe).',
      'Schreib nie eine IBAN, Gesundheitsangaben oder den Förderbedarf eines Kindes in Titel oder Zusammenfassung.',
    ],
  },
  schedules: [
    {
      key: 'schuljahr-monat',
      name: 'Was steht im Schuljahr an?',
      cadence: { kind: 'monthly', day: 1, time: '07:30' },
      prompt:
        'Was steht diesen Monat im Schuljahr an? Denk an Konferenzen (Zeugnis-, Versetzungs-, Klassenkonferenzen), Abgaben (Schulstatistik, Lehrmittelbestellung, Verwendungsnachweise), Elternabende und offene Rückläufe. Nenne nur, was in meinen Unterlagen und Terminen steht, mit Quelle.',
    },
    {
      key: 'ruecklaeufe-woche',
      name: 'Offene Rückläufe der Woche',
      cadence: { kind: 'weekly', weekday: 1, time: '08:00' },
      prompt:
        'Welche Einverständnisse, Lesebestätigungen und Geldeingänge sind noch offen? Zeig je Rücklauf, wie viele fehlen, und schlag Erinnerungen vor – nichts senden, nur vorschlagen.',
    },
  ],
  suggestions: [
    'Wer hat das Einverständnis für den Ausflug abgegeben?',
    'Zeig Ordner Eltern & Einverständnisse',
    'Schreib einen Elternbrief zum Laternenfest',
  ],
} satisfies IndustryPack
