/*
 * Describes, as plain data, an assistant set-up for offices that work with a tax adviser: document
 * types, folders, drop zones, deadlines, prompts and schedules. The parts refer to each other by
 * strings. A document type names its folder by key, a deadline rule names a document type and one
 * of its date fields, and a drop zone sets the tag that a smart folder looks for. Renaming such a
 * string means changing it wherever it occurs. Shared folders, forms and vocabulary come from
 * helpers, which run once when the module loads.
 */
import { FOLDER_FIELDS, makeFolderField } from '../../folders/folderFields'
import {
  VACATION_REQUEST_FORM,
  SICK_NOTE_FORM,
  TRAVEL_EXPENSES_FORM,
  BUSINESS_TRIP_REQUEST_FORM,
} from '../../forms/staffForms'
import { invoiceApprovalWorkflow } from '../../workflows/workflowTemplates'
import {
  incomingInvoicesFolder,
  outgoingInvoicesFolder,
  contractsFolder,
  authoritiesFolder,
  bankFolder,
  correspondenceFolder,
  personnelFolder,
  openInvoicesSmartFolder,
  noticePeriodsSmartFolder,
  needsReviewSmartFolder,
  deadlinesSmartFolder,
} from '../packFolders'
import type { DocumentSubtype, IndustryPack } from '../packTypes'
import { BASE_VOCABULARY, subtypeVocabulary } from '../tagVocabulary'

/**
 * Used twice in the pack below, as its document types and as a source of its vocabulary, so it has
 * to be declared first. The labels reappear word for word as topics of the matching folders, and
 * field keys such as "reply_by" and "vat_payable" as folder columns. The VAT period is kept both
 * as free text and as its last day, because a deadline can be counted just from a date: a period
 * ending on 30 September is due on 10 October. For the amount the sign matters, as a refund is
 * negative.
 */
const documentTypes: DocumentSubtype[] = [
  {
    key: 'stb_rueckfrage',
    label: 'Rückfrage Steuerberater',
    baseTypes: ['brief', 'sonstiges'],
    keywords: [
      'rückfrage',
      'fehlende belege',
      'bitte um zusendung',
      'offene posten',
      'kontenklärung',
      'buchungsfragen',
      'ungeklärte buchungen',
    ],
    folderKey: 'stb-rueckfragen',
    hint: 'Schreiben der Steuerkanzlei mit Fragen zu Buchungen, fehlenden Belegen oder offenen Posten.',
    fields: [
      {
        key: 'stb_questions',
        label: 'Fragen',
        type: 'list',
        hint: 'je Frage oder fehlendem Beleg eine Zeile (Datum, Betrag, Gegenpartei, wenn genannt)',
      },
      {
        key: 'reply_by',
        label: 'Antwort bis',
        type: 'date',
        hint: 'nur, wenn das Schreiben ein Datum für die Antwort nennt',
      },
    ],
  },
  {
    key: 'ust_va',
    label: 'Umsatzsteuer-Voranmeldung',
    baseTypes: ['bescheid', 'brief', 'sonstiges'],
    keywords: [
      'umsatzsteuer-voranmeldung',
      'ust-va',
      'ust-voranmeldung',
      'voranmeldungszeitraum',
      'dauerfristverlängerung',
    ],
    folderKey: 'stb-ustva',
    hint: 'Umsatzsteuer-Voranmeldung (Elster-Protokoll, Übermittlungsbestätigung oder Auswertung der Kanzlei) für einen Monat oder ein Quartal.',
    fields: [
      {
        key: 'vat_period',
        label: 'Voranmeldungszeitraum',
        type: 'text',
        hint: 'z. B. "September 2026" oder "III. Quartal 2026"',
      },
      {
        key: 'vat_period_end',
        label: 'Zeitraum endet am',
        type: 'date',
        hint: 'letzter Tag des Voranmeldungszeitraums',
      },
      {
        key: 'vat_payable',
        label: 'Zahllast / Erstattung',
        type: 'money',
        hint: 'Zahllast positiv, Erstattung negativ',
      },
    ],
  },
  {
    key: 'bwa',
    label: 'BWA & Auswertungen',
    baseTypes: ['sonstiges', 'brief'],
    keywords: [
      'betriebswirtschaftliche auswertung',
      'summen- und saldenliste',
      'susa',
      'offene-posten-liste',
    ],
    folderKey: 'stb-auswertungen',
    hint: 'Monatliche Auswertung der Steuerkanzlei (BWA, Summen- und Saldenliste, OP-Liste).',
    fields: [{ key: 'report_period', label: 'Zeitraum', type: 'text' }],
  },
]

/**
 * Where a shared folder is spread, "retention" stands after the spread and so wins over a value
 * from the helper. The drop zone for receipts files an invoice under incoming invoices and a
 * receipt under the bank folder, and tags both; the smart folder of the same key then gathers them
 * by that tag, not by place. A query without a reply date counts from the date of the document.
 * The monthly prompts run on the 3rd and the 6th, ahead of the VAT deadline on the 10th.
 * "satisfies" checks the shape but keeps the literal types.
 */
export const BUERO_PACK = {
  id: 'buero',
  name: 'Büro & Steuerberater',
  icon: 'briefcase',
  color: 'blue',
  description:
    'Für Büros, Agenturen und kleine Firmen: Mandanten und Kunden als Akten, Fristen im Blick, Rechnungen und Verträge sauber abgelegt – und die Zusammenarbeit mit Deinem Steuerberater (Belege monatlich, USt-Voranmeldung, Rückfragen). Für Anwaltskanzleien gibt es das Paket Anwaltskanzlei.',
  greeting:
    'Hallo! Ich kenne mich jetzt auch mit Büro und Steuerberatung aus. Schick mir Post, Rechnungen und Verträge – ich lege sie zum richtigen Mandanten, notiere Fristen, sammle die Belege für den Steuerberater und erinnere Dich rechtzeitig.',
  pendro: {
    name: 'Fachwissen Büro',
    skills: [
      'Post den richtigen Mandanten und Kunden zuordnen',
      'Fristen aus Schreiben erkennen und vormerken',
      'Antwortbriefe nach DIN 5008 entwerfen',
      'Honorar- und Eingangsrechnungen auseinanderhalten',
      'Verträge mit Kündigungsfrist überwachen',
      'Belege des Monats für den Steuerberater zusammenstellen',
      'Frist der Umsatzsteuer-Voranmeldung (10. des Folgemonats) im Blick behalten',
      'Rückfragen vom Steuerberater mit Antwortfrist nachhalten',
    ],
    instructions:
      'Du hilfst einem Büro oder einer kleinen Firma. Ordne Schreiben dem Mandanten oder Kunden zu und achte besonders auf Fristen (Antwort, Einspruch, Zahlung). Schreib Entwürfe sachlich und höflich. Die Belege für die Steuerberatung sammelst Du nur; verschickt werden sie erst, wenn der Nutzer es bestätigt. Ohne Bestätigung verlässt nichts das Haus.',
  },
  vocabulary: [
    { tag: 'Frist', match: ['frist', 'fristablauf', 'stellungnahme bis', 'binnen'] },
    { tag: 'Honorar', match: ['honorar', 'vergütung', 'stundensatz', 'rvg'] },
    { tag: 'Vollmacht', match: ['vollmacht', 'bevollmächtigt'] },
    { tag: 'Gericht', match: ['gericht', 'amtsgericht', 'landgericht', 'aktenzeichen'] },
    { tag: 'Schriftsatz', match: ['schriftsatz', 'klage', 'klageerwiderung'] },
    { tag: 'Datenschutz', match: ['datenschutz', 'dsgvo', 'auftragsverarbeitung'] },
    { tag: 'Büromaterial', match: ['büromaterial', 'toner', 'papier', 'druckerpatrone'] },
    {
      tag: 'Steuerberater',
      match: ['steuerberater', 'steuerberatung', 'steuerkanzlei', 'datev', 'mandantennummer'],
    },
    { tag: 'Beleg Steuerberater', match: ['belegtransfer', 'belege für die buchhaltung'] },
    ...subtypeVocabulary(documentTypes),
    ...BASE_VOCABULARY,
  ],
  folders: [
    {
      key: 'mandanten',
      name: 'Mandanten & Kunden',
      icon: 'address-book',
      color: 'blue',
      description: 'Je Mandant bzw. Kunde ein Ordner mit Korrespondenz, Verträgen und Rechnungen.',
    },
    {
      ...incomingInvoicesFolder([FOLDER_FIELDS.costCenter()], { projectLabel: 'Mandant' }),
      retention: 'buchung',
    },
    { ...outgoingInvoicesFolder({ projectLabel: 'Mandant' }), retention: 'buchung' },
    contractsFolder(),
    { ...correspondenceFolder({ name: 'Posteingang & Schreiben' }), retention: 'handelsbrief' },
    { ...authoritiesFolder({ name: 'Steuer & Finanzamt' }), retention: 'buecher' },
    { ...bankFolder(), retention: 'buchung' },
    {
      key: 'steuerberater',
      name: 'Steuerberater',
      icon: 'scale-balanced',
      color: 'violet',
      description:
        'Zusammenarbeit mit Deiner Steuerkanzlei: Umsatzsteuer-Voranmeldungen, Auswertungen und Rückfragen.',
      fields: [FOLDER_FIELDS.sender('Von'), FOLDER_FIELDS.subject(), FOLDER_FIELDS.date()],
      children: [
        {
          key: 'stb-rueckfragen',
          name: 'Rückfragen vom Steuerberater',
          icon: 'circle-exclamation',
          color: 'rose',
          description: 'Fragen der Kanzlei zu Buchungen und fehlenden Belegen – mit Antwortfrist.',
          retention: 'handelsbrief',
          topics: ['Rückfrage Steuerberater'],
          fields: [
            FOLDER_FIELDS.sender('Kanzlei'),
            FOLDER_FIELDS.subject(),
            FOLDER_FIELDS.date(),
            makeFolderField('reply_by', 'Antwort bis', 'date'),
            makeFolderField('answered', 'Beantwortet', 'checkbox'),
          ],
        },
        {
          key: 'stb-ustva',
          name: 'Umsatzsteuer-Voranmeldungen',
          icon: 'calendar-check',
          color: 'yellow',
          description:
            'Voranmeldungen je Monat bzw. Quartal – Abgabe und Zahlung bis zum 10. nach Ablauf des Zeitraums.',
          retention: 'buecher',
          topics: ['Umsatzsteuer-Voranmeldung'],
          fields: [
            makeFolderField('vat_period', 'Zeitraum', 'text'),
            makeFolderField('vat_period_end', 'Zeitraum endet', 'date'),
            makeFolderField('vat_payable', 'Zahllast', 'money'),
            FOLDER_FIELDS.paid(),
          ],
        },
        {
          key: 'stb-auswertungen',
          name: 'BWA & Auswertungen',
          icon: 'file-lines',
          color: 'blue',
          retention: 'buecher',
          topics: ['BWA & Auswertungen'],
          fields: [makeFolderField('report_period', 'Zeitraum', 'text'), FOLDER_FIELDS.date()],
        },
      ],
    },
    {
      key: 'stb-belege',
      name: 'Belege für den Steuerberater',
      icon: 'receipt',
      color: 'yellow',
      description: 'Alle Belege, die Du für den Steuerberater markiert hast – zum monatlichen Übergeben.',
      kind: 'smart',
      smartQuery: { anyTags: ['Beleg Steuerberater'] },
      fields: [FOLDER_FIELDS.docType(), FOLDER_FIELDS.sender(), FOLDER_FIELDS.date(), FOLDER_FIELDS.amount()],
    },
    {
      ...personnelFolder({
        forms: ['Urlaubsantrag', 'Krankmeldung', 'Reisekosten / Spesen', 'Dienstreiseantrag'],
      }),
      retention: 'lohn',
    },
    deadlinesSmartFolder(),
    openInvoicesSmartFolder(),
    noticePeriodsSmartFolder(),
    needsReviewSmartFolder(),
  ],
  projects: {
    caseKinds: ['case', 'person'],
    rootKey: 'mandanten',
    icon: 'briefcase',
    fields: [FOLDER_FIELDS.docType(), FOLDER_FIELDS.sender(), FOLDER_FIELDS.date(), FOLDER_FIELDS.amount()],
    subfolders: [
      {
        key: 'schreiben',
        name: 'Schreiben',
        icon: 'envelope',
        color: 'gray',
        docTypes: ['brief', 'bescheid'],
        fields: [
          FOLDER_FIELDS.sender(),
          FOLDER_FIELDS.subject(),
          FOLDER_FIELDS.date(),
          makeFolderField('reply_by', 'Antwort bis', 'date'),
        ],
      },
      {
        key: 'vertraege',
        name: 'Verträge & Vollmachten',
        icon: 'file-contract',
        color: 'violet',
        docTypes: ['vertrag'],
        fields: [
          makeFolderField('counterparty', 'Vertragspartner', 'text'),
          makeFolderField('contract_type', 'Art', 'text'),
          makeFolderField('end_date', 'Ende', 'date'),
        ],
      },
      {
        key: 'notizen',
        name: 'Notizen & Protokolle',
        icon: 'clipboard-list',
        color: 'teal',
        docTypes: ['protokoll'],
        fields: [FOLDER_FIELDS.subject('Thema'), makeFolderField('meeting_date', 'Datum', 'date')],
      },
    ],
  },
  dropzones: [
    { key: 'post', name: 'Post', icon: 'envelope' },
    { key: 'rechnungen', name: 'Rechnungen', icon: 'file-invoice-dollar', folderKey: 'eingangsrechnungen' },
    {
      key: 'stb-belege',
      name: 'Belege für den Steuerberater',
      icon: 'receipt',
      rules: [
        {
          if: { docTypes: ['rechnung', 'gutschrift', 'mahnung'] },
          then: { folderKey: 'eingangsrechnungen', tags: ['Beleg Steuerberater'] },
        },
        {
          if: { docTypes: ['quittung', 'kontoauszug'] },
          then: { folderKey: 'bank', tags: ['Beleg Steuerberater'] },
        },
      ],
    },
    { key: 'kanzlei', name: 'Post vom Steuerberater', icon: 'scale-balanced', folderKey: 'steuerberater' },
  ],
  forms: [VACATION_REQUEST_FORM, SICK_NOTE_FORM, TRAVEL_EXPENSES_FORM, BUSINESS_TRIP_REQUEST_FORM],
  workflows: [invoiceApprovalWorkflow(1000, 'manager', 'Freigabe Büroleitung')],
  documentTypes,
  deadlineRules: [
    {
      key: 'ustva_abgabe',
      title: 'USt-Voranmeldung abgeben und zahlen',
      kind: 'payment',
      documentType: 'ust_va',
      from: 'vat_period_end',
      offset: { days: 10 },
      rule: 'Abgabe und Zahlung bis zum 10. Tag nach Ablauf des Voranmeldungszeitraums (§ 18 Abs. 1 UStG); mit Dauerfristverlängerung einen Monat später',
    },
    {
      key: 'stb_antwort',
      title: 'Rückfrage vom Steuerberater beantworten',
      kind: 'reminder',
      documentType: 'stb_rueckfrage',
      from: 'reply_by|@date',
      offset: { days: 0 },
      rule: 'Antwort bis zum genannten Datum – nennt das Schreiben keins, ab Dokumentdatum gleich erledigen',
    },
  ],
  promptHints: {
    business:
      'ein Büro oder ein kleines Unternehmen, das mit seiner Steuerkanzlei zusammenarbeitet (Mandant)',
    terms: [
      'Mandant',
      'Steuerberater',
      'Steuerkanzlei',
      'DATEV',
      'Belegtransfer',
      'USt-VA',
      'Voranmeldungszeitraum',
      'Dauerfristverlängerung',
      'BWA',
      'Summen- und Saldenliste',
      'Aktenzeichen',
      'Frist',
    ],
    classify: [
      'Schreiben der Steuerkanzlei mit Rückfragen oder Beleganforderungen sind "brief".',
      'Elster-Übertragungsprotokolle der Umsatzsteuer-Voranmeldung sind "sonstiges", Bescheide des Finanzamts "bescheid".',
      'Honorarrechnungen der Steuerkanzlei sind "rechnung".',
    ],
    extract: [
      'In Schreiben der Steuerkanzlei ist die Kanzlei der Absender, nicht das Finanzamt.',
      'Der Voranmeldungszeitraum ist der Monat oder das Quartal, für das die Umsatzsteuer erklärt wird, nicht der Tag der Übermittlung.',
    ],
  },
  schedules: [
    {
      key: 'belege-monat',
      name: 'Belege an den Steuerberater (monatlich)',
      cadence: { kind: 'monthly', day: 3, time: '09:00' },
      prompt:
        'Stell die Belege des letzten Monats für den Steuerberater zusammen (Eingangs- und Ausgangsrechnungen, Quittungen, Kontoauszüge) und sag mir, was noch fehlt. Nichts versenden – ich bestätige selbst.',
    },
    {
      key: 'ustva-frist',
      name: 'USt-Voranmeldung: Frist am 10.',
      cadence: { kind: 'monthly', day: 6, time: '08:00' },
      prompt:
        'Erinnere mich an die Umsatzsteuer-Voranmeldung, die bis zum 10. abgegeben und bezahlt sein muss: Liegen dem Steuerberater alle Belege des Vormonats vor?',
    },
    {
      key: 'stb-rueckfragen',
      name: 'Offene Rückfragen vom Steuerberater',
      cadence: { kind: 'weekly', weekday: 1, time: '08:30' },
      prompt: 'Welche Rückfragen vom Steuerberater sind noch nicht beantwortet, und bis wann?',
    },
  ],
  suggestions: [
    'Welche Fristen laufen diese Woche?',
    'Zeig Ordner Mandanten & Kunden',
    'Welche Rechnungen sind offen?',
    'Welche Rückfragen vom Steuerberater sind offen?',
    'Schreib eine Antwort an …',
  ],
} satisfies IndustryPack
