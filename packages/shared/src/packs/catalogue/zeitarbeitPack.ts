/*
 * Sets up the archive of a firm that lends out workers, as one data object made of folders,
 * dropzones, forms, an approval workflow, deadline rules, prompt texts and a weekly question. The
 * subtype list comes first because the pack uses it twice, as its document types and as input for
 * its tag vocabulary. The parts find each other by plain strings: a subtype's `folderKey` repeats
 * a folder's `key`, its `label` turns up in that folder's `topics`, and a deadline rule names a
 * subtype and one of its fields. A rename therefore has to be made at both ends.
 */
import { FOLDER_FIELDS, makeFolderField } from '../../folders/folderFields'
import { makeFormField } from '../../forms/formTemplates'
import { VACATION_REQUEST_FORM, SICK_NOTE_FORM, TIMESHEET_FORM } from '../../forms/staffForms'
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
 * Two of these subtypes feed the deadline rules: `einsatz_beginn` starts both the Equal Pay and
 * the maximum-duration rule, `erlaubnis_bis` the renewal rule. Their hints ask for a date only
 * where the document states one, so a contract without a start, or a permit without an end, gives
 * its rule nothing to count from. `dataClass` belongs to the subtype, not the folder:
 * `za_personal` and `za_au` share `za-personal` but are classed as `personnel` and `health`, and
 * `equal_pay` is `personnel` although it lies among the contracts. A new subtype with staff data
 * needs its own `dataClass`.
 */
const documentTypes: DocumentSubtype[] = [
  {
    key: 'ueberlassungsvertrag',
    label: 'Überlassungsvertrag',
    baseTypes: ['vertrag'],
    keywords: ['arbeitnehmerüberlassungsvertrag', 'arbeitnehmerüberlassung', 'überlassungsvertrag', 'aüg'],
    folderKey: 'za-vertraege',
    hint: 'Vertrag zwischen Verleiher und Entleiher (Kunde).',
    fields: [
      { key: 'entleiher', label: 'Entleiher', type: 'party' },
      {
        key: 'einsatz_beginn',
        label: 'Einsatzbeginn',
        type: 'date',
        hint: 'erster Tag der Überlassung – nur wenn genannt',
      },
      { key: 'leiharbeitnehmer', label: 'Benannte Leiharbeitnehmer', type: 'text' },
      { key: 'stundensatz', label: 'Stundensatz', type: 'money' },
    ],
  },
  {
    key: 'aueg_erlaubnis',
    label: 'AÜG-Erlaubnis',
    baseTypes: ['bescheid', 'brief'],
    keywords: [
      'erlaubnis zur arbeitnehmerüberlassung',
      'erlaubnis nach § 1 aüg',
      'verlängerung der erlaubnis',
    ],
    folderKey: 'za-erlaubnis',
    fields: [
      { key: 'erlaubnis_bis', label: 'Erlaubnis gültig bis', type: 'date', hint: 'leer, wenn unbefristet' },
    ],
  },
  {
    key: 'stundennachweis',
    label: 'Stundennachweis',
    baseTypes: ['formular', 'sonstiges'],
    keywords: ['stundennachweis', 'tätigkeitsnachweis', 'einsatzbeleg', 'stundenzettel'],
    folderKey: 'za-stunden',
    fields: [],
    dataClass: 'personnel',
  },
  {
    key: 'za_personal',
    label: 'Personalunterlage',
    baseTypes: ['vertrag', 'brief', 'formular', 'sonstiges'],
    keywords: [
      'arbeitsvertrag',
      'bewerbung',
      'lebenslauf',
      'personalausweis',
      'aufenthaltstitel',
      'arbeitserlaubnis',
      'sozialversicherungsausweis',
    ],
    folderKey: 'za-personal',
    hint: 'Personalunterlage. Nichts bewerten, keine Eignung beurteilen.',
    fields: [],
    dataClass: 'personnel',
  },
  {
    key: 'za_au',
    label: 'Arbeitsunfähigkeit',
    baseTypes: ['brief', 'formular', 'sonstiges'],
    keywords: ['arbeitsunfähigkeitsbescheinigung', 'arbeitsunfähig', 'au-bescheinigung', 'eau'],
    folderKey: 'za-personal',
    fields: [],
    dataClass: 'health',
  },
  {
    key: 'equal_pay',
    label: 'Equal-Pay-Nachweis',
    baseTypes: ['brief', 'sonstiges', 'formular'],
    keywords: ['vergleichsentgelt', 'equal pay', 'vergleichbarer arbeitnehmer des entleihers'],
    folderKey: 'za-vertraege',
    fields: [],
    dataClass: 'personnel',
  },
]

/**
 * `satisfies` checks the object against `IndustryPack` yet keeps its narrower literal types. The
 * shared invoice and bank folders are spread before `retention` is set, because a later property
 * wins. The offsets work out like this: for a start on 1 March, 9 months lead to 1 December, and
 * 18 months less one day to 31 August of the next year, the last day and not the first one beyond
 * it. A permit ending on 30 June gives 30 March. `prev_workday` moves a reminder earlier, since a
 * later one would miss the limit. The 9 and 18 months also stand in several texts here.
 */
export const ZEITARBEIT_PACK = {
  id: 'zeitarbeit',
  name: 'Zeitarbeit & Personaldienstleister',
  icon: 'people-arrows',
  color: 'violet',
  description:
    'Für Zeitarbeit und Personaldienstleister: Einsätze mit Equal-Pay-Datum und Höchstdauer, Überlassungsverträge vor Beginn, Einsatzbelege mit Kundenunterschrift, AÜG-Erlaubnis und eine vertrauliche Personalakte.',
  greeting:
    'Hallo! Ich kenne mich jetzt auch mit Zeitarbeit aus. Schick mir Überlassungsverträge, Einsatzbelege und den Erlaubnisbescheid – ich rechne Equal Pay nach 9 Monaten und die Höchstdauer von 18 Monaten aus und erinnere rechtzeitig. Personalunterlagen behandle ich vertraulich und bewerte niemanden. Freigegeben wird nur nach Deinem Ja.',
  pendro: {
    name: 'Fachwissen Zeitarbeit',
    skills: [
      'Einsätze mit Equal-Pay- und Höchstdauer-Datum anlegen',
      'Prüfen, ob der Vertrag vor Einsatzbeginn da ist',
      'Einsatzbelege gegen Rechnungen abgleichen',
      'An die Verlängerung der AÜG-Erlaubnis erinnern',
      'Stundennachweise 2 Jahre aufbewahren',
    ],
    instructions:
      'Du hilfst einem Personaldienstleister, der Arbeitnehmer überlässt. Personaldaten sind vertraulich: Fass sie nie für Dritte zusammen und gib sie nie weiter. Du bewertest weder Bewerber noch Mitarbeiter (keine Eignung, keine Rangfolge). Nenn Fristen nach dem AÜG mit Paragraf und mit dem Hinweis, dass Tarifverträge abweichen können und frühere Einsätze beim selben Kunden mitzählen. Einen Einsatz beginnst oder verlängerst Du nie von Dir aus, sondern nur nach Freigabe.',
  },
  vocabulary: [
    { tag: 'AÜG', match: ['arbeitnehmerüberlassung', 'aüg', 'leiharbeit', 'zeitarbeit'] },
    { tag: 'Equal Pay', match: ['equal pay', 'gleichstellungsgrundsatz', 'branchenzuschlag'] },
    ...subtypeVocabulary(documentTypes),
    ...BASE_VOCABULARY,
  ],
  folders: [
    {
      key: 'za-einsaetze',
      name: 'Einsätze',
      icon: 'people-arrows',
      color: 'violet',
      description: 'Je Einsatz: Kunde, Beginn, Equal-Pay-Datum, Höchstdauer, Stundensatz.',
      retention: 'handelsbrief',
      forms: ['Einsatz-Start-Check', 'Einsatzverlängerung'],
      fields: [
        makeFolderField('entleiher', 'Kunde', 'text'),
        makeFolderField('mitarbeiter', 'Mitarbeiter/in', 'person'),
        makeFolderField('einsatz_beginn', 'Beginn', 'date'),
        makeFolderField('equal_pay_ab', 'Equal Pay ab', 'date'),
        makeFolderField('hoechstdauer_bis', 'Höchstdauer bis', 'date'),
        makeFolderField('stundensatz', 'Stundensatz', 'money'),
      ],
    },
    {
      key: 'za-vertraege',
      name: 'Überlassungsverträge',
      icon: 'file-signature',
      color: 'blue',
      description:
        'Verträge mit den Kunden – müssen vor Einsatzbeginn in Textform vorliegen. Mindestens 3 Jahre aufbewahren (§ 7 Abs. 2 AÜG).',
      docTypes: ['vertrag'],
      retention: 'handelsbrief',
      topics: ['Überlassungsvertrag', 'Equal-Pay-Nachweis'],
      fields: [
        makeFolderField('entleiher', 'Kunde', 'text', { sourceKey: 'entleiher|counterparty' }),
        makeFolderField('einsatz_beginn', 'Beginn', 'date'),
        makeFolderField('stundensatz', 'Stundensatz', 'money'),
      ],
    },
    {
      key: 'za-stunden',
      name: 'Einsatzbelege & Stunden',
      icon: 'user-clock',
      color: 'teal',
      description:
        'Stundennachweise mit Unterschrift des Kunden – 2 Jahre aufbewahren (§ 17 Abs. 1 MiLoG, § 17c AÜG).',
      retention: 'arbeitszeit',
      topics: ['Stundennachweis'],
      forms: ['Einsatzbeleg (Stunden beim Kunden)', 'Stundenzettel'],
      fields: [
        FOLDER_FIELDS.formName(),
        FOLDER_FIELDS.submittedBy(),
        makeFolderField('entleiher', 'Kunde', 'text'),
        FOLDER_FIELDS.date(),
      ],
    },
    {
      key: 'za-abrechnung',
      name: 'Abrechnung',
      icon: 'calculator',
      color: 'yellow',
      description: 'Rechnungen an die Kunden je Einsatz – Abgleich gegen die Stunden.',
      retention: 'buchung',
      fields: [
        makeFolderField('einsatz', 'Einsatz', 'text'),
        makeFolderField('stunden', 'Stunden', 'number'),
        FOLDER_FIELDS.amount(),
        makeFolderField('abgleich', 'Abgleich', 'select', { options: ['offen', 'stimmt', 'Differenz'] }),
      ],
    },
    {
      key: 'za-erlaubnis',
      name: 'AÜG-Erlaubnis',
      icon: 'certificate',
      color: 'rose',
      description:
        'Erlaubnisbescheid der Bundesagentur für Arbeit – Verlängerung spätestens 3 Monate vor Ablauf beantragen.',
      retention: 'dauerhaft',
      topics: ['AÜG-Erlaubnis'],
      fields: [FOLDER_FIELDS.sender('Behörde'), makeFolderField('erlaubnis_bis', 'Gültig bis', 'date')],
    },
    {
      key: 'za-personal',
      name: 'Personal (vertraulich)',
      icon: 'users',
      color: 'blue',
      description:
        'Personalakte, Lohn, Krankmeldungen – nur für Berechtigte. Keine KI-Bewertung von Menschen.',
      docTypes: ['lohnabrechnung'],
      retention: 'lohn',
      topics: ['Personalunterlage', 'Arbeitsunfähigkeit'],
      forms: ['Urlaubsantrag', 'Krankmeldung'],
      fields: [
        makeFolderField('employee', 'Mitarbeiter/in', 'person', {
          sourceKey: 'employee|mitarbeiter|submitted_by',
        }),
        makeFolderField('period', 'Monat', 'text'),
        FOLDER_FIELDS.date(),
      ],
    },
    { ...outgoingInvoicesFolder({ projectLabel: 'Einsatz' }), retention: 'buchung' },
    { ...incomingInvoicesFolder(), retention: 'buchung' },
    { ...bankFolder(), retention: 'buchung' },
    deadlinesSmartFolder(30),
    needsReviewSmartFolder(),
  ],
  dropzones: [
    { key: 'za-belege', name: 'Einsatzbelege', icon: 'user-clock', folderKey: 'za-stunden' },
    {
      key: 'za-kundenvertraege',
      name: 'Verträge von Kunden',
      icon: 'file-signature',
      folderKey: 'za-vertraege',
    },
    { key: 'za-bewerbungen', name: 'Bewerbungen & Personal', icon: 'users', folderKey: 'za-personal' },
  ],
  forms: [
    {
      title: 'Einsatz-Start-Check',
      description:
        'Vor dem ersten Arbeitstag beim Kunden: Vertrag, Benennung, Information. Erst wenn alles erfüllt ist, beginnt der Einsatz.',
      fields: [
        makeFormField('mitarbeiter', 'Mitarbeiter/in', 'person', { required: true }),
        makeFormField('entleiher', 'Kunde (Entleiher)', 'text', { required: true }),
        makeFormField('beginn', 'Einsatzbeginn', 'date', { required: true }),
        makeFormField(
          'vertrag',
          'Überlassungsvertrag liegt vor Beginn in Textform vor (§ 12 Abs. 1 AÜG)',
          'checkbox',
          {
            required: true,
          },
        ),
        makeFormField(
          'bezeichnung',
          'Vertrag nennt ausdrücklich „Arbeitnehmerüberlassung“ (§ 1 Abs. 1 S. 5 AÜG)',
          'checkbox',
          {
            required: true,
          },
        ),
        makeFormField(
          'benannt',
          'Mitarbeiter/in ist im Vertrag namentlich benannt (§ 1 Abs. 1 S. 6 AÜG)',
          'checkbox',
          {
            required: true,
          },
        ),
        makeFormField(
          'information',
          'Mitarbeiter/in vor dem Einsatz informiert, dass er/sie als Leiharbeitnehmer/in tätig wird (§ 11 Abs. 2 S. 4 AÜG)',
          'checkbox',
          {
            required: true,
          },
        ),
        makeFormField(
          'vorzeiten',
          'Frühere Einsätze beim selben Kunden in den letzten 3 Monaten?',
          'select',
          {
            help: 'Unterbrechungen bis 3 Monate zählen bei der Höchstdauer mit (§ 1 Abs. 1b AÜG).',
            options: ['Nein', 'Ja'],
          },
        ),
        makeFormField('vorzeiten_monate', 'Monate aus früheren Einsätzen', 'number', {
          showIf: { field: 'vorzeiten', equals: 'Ja' },
        }),
        makeFormField('tarif', 'Tarifvertrag (Zeitarbeit / Branchenzuschlag)', 'text'),
        makeFormField('arbeitsschutz', 'Unterweisung Arbeitsschutz beim Kunden geklärt', 'checkbox'),
        makeFormField('unterschrift', 'Unterschrift Disposition', 'signature', { required: true }),
      ],
      submitLabel: 'Einsatz freigeben lassen',
      approval: { role: 'manager', label: 'Freigabe Einsatzstart' },
      fileTo: { docType: 'formular' },
    },
    {
      title: 'Einsatzbeleg (Stunden beim Kunden)',
      description:
        'Stunden einer Woche beim Kunden – mit Unterschrift des Kunden. Aufzeichnen bis zum 7. Tag danach, 2 Jahre aufbewahren (§ 17 MiLoG).',
      fields: [
        makeFormField('mitarbeiter', 'Mitarbeiter/in', 'person', { required: true }),
        makeFormField('entleiher', 'Kunde (Entleiher)', 'text', { required: true }),
        makeFormField('woche', 'Woche von – bis', 'daterange', { required: true }),
        makeFormField('zeilen', 'Tage', 'rows', {
          columns: [
            makeFormField('tag', 'Tag', 'date'),
            makeFormField('beginn', 'Beginn', 'text'),
            makeFormField('ende', 'Ende', 'text'),
            makeFormField('pause', 'Pause (Min.)', 'number'),
            makeFormField('stunden', 'Stunden', 'number'),
          ],
          maxRows: 7,
        }),
        makeFormField('summe', 'Stunden gesamt', 'number', { computed: 'sum(zeilen.stunden)' }),
        makeFormField('unterschrift_kunde', 'Unterschrift Kunde', 'signature', { required: true }),
        makeFormField('unterschrift', 'Unterschrift Mitarbeiter/in', 'signature'),
      ],
      submitLabel: 'Beleg abgeben',
      approval: null,
      fileTo: { docType: 'formular' },
    },
    {
      title: 'Einsatzverlängerung',
      description: 'Einsatz verlängern – ich rechne gegen Equal Pay (9 Monate) und Höchstdauer (18 Monate).',
      fields: [
        makeFormField('mitarbeiter', 'Mitarbeiter/in', 'person', { required: true }),
        makeFormField('entleiher', 'Kunde (Entleiher)', 'text', { required: true }),
        makeFormField('beginn', 'Ursprünglicher Einsatzbeginn', 'date', { required: true }),
        makeFormField('neues_ende', 'Neues Ende', 'date', { required: true }),
        makeFormField('grund', 'Grund', 'textarea'),
      ],
      submitLabel: 'Verlängerung freigeben lassen',
      approval: { role: 'manager', label: 'Freigabe Einsatzverlängerung' },
      fileTo: { docType: 'formular' },
    },
    TIMESHEET_FORM,
    VACATION_REQUEST_FORM,
    SICK_NOTE_FORM,
  ],
  workflows: [
    {
      name: 'Abrechnung freigeben',
      description: 'Rechnungen an Kunden gibt die Leitung frei, bevor sie rausgehen.',
      definition: {
        trigger: { event: 'document.filed', docType: 'rechnung' },
        conditions: [],
        steps: [{ kind: 'approval', label: 'Freigabe Abrechnung', role: 'manager' }],
      },
    },
  ],
  documentTypes,
  deadlineRules: [
    {
      key: 'za_equal_pay',
      title: 'Equal Pay ab: {absender}',
      kind: 'reminder',
      documentType: 'ueberlassungsvertrag',
      from: 'einsatz_beginn',
      offset: { months: 9 },
      rule: 'Mit Tarifvertrag gilt Equal Pay nach 9 Monaten Überlassung an denselben Kunden; ohne Tarifvertrag schon ab dem ersten Tag (§ 8 Abs. 1 AÜG). Frühere Einsätze beim selben Kunden mit weniger als 3 Monaten Pause zählen mit – dann früher',
      basis: '§ 8 Abs. 4 S. 1 AÜG (Branchenzuschlags-Tarif: bis 15 Monate, § 8 Abs. 4 S. 2)',
      review: true,
    },
    {
      key: 'za_hoechstdauer',
      title: 'Höchstüberlassungsdauer endet: {absender}',
      kind: 'reminder',
      documentType: 'ueberlassungsvertrag',
      from: 'einsatz_beginn',
      offset: { months: 18, days: -1 },
      rule: 'Letzter Tag der Überlassung nach 18 aufeinanderfolgenden Monaten. Frühere Einsätze mit weniger als 3 Monaten Pause zählen mit. Fällt der Tag auf ein Wochenende oder einen Feiertag, erinnere ich am Werktag davor',
      basis: '§ 1 Abs. 1b AÜG (18 Monate; Tarif der Einsatzbranche kann abweichen)',
      review: true,
      shift: 'prev_workday',
    },
    {
      key: 'za_erlaubnis',
      title: 'AÜG-Erlaubnis verlängern',
      kind: 'reminder',
      documentType: 'aueg_erlaubnis',
      from: 'erlaubnis_bis',
      offset: { months: -3 },
      rule: 'Verlängerung der befristeten Erlaubnis spätestens 3 Monate vor Ablauf bei der Bundesagentur für Arbeit beantragen',
      basis: '§ 2 Abs. 4 AÜG (Antrag spätestens 3 Monate vor Ablauf)',
      review: true,
      shift: 'prev_workday',
    },
  ],
  promptHints: {
    business: 'ein Personaldienstleister mit Arbeitnehmerüberlassung',
    terms: [
      'Verleiher',
      'Entleiher',
      'Leiharbeitnehmer',
      'Überlassungsvertrag',
      'Einsatzbeleg',
      'Equal Pay',
      'Höchstüberlassungsdauer',
      'Branchenzuschlag',
      'AÜG-Erlaubnis',
    ],
    classify: [
      'Arbeitnehmerüberlassungsverträge sind "vertrag".',
      'Der Erlaubnisbescheid der Bundesagentur für Arbeit ist "bescheid".',
      'Einsatzbelege mit Stunden sind "formular".',
    ],
    extract: [
      'Übernimm den Einsatzbeginn nur, wenn er im Vertrag steht.',
      'Bewerte Personaldaten nie; beurteile keine Eignung und vergib keine Noten.',
    ],
  },
  schedules: [
    {
      key: 'za-fristen-woche',
      name: 'AÜG-Fristen der Woche',
      cadence: { kind: 'weekly', weekday: 1, time: '08:00' },
      prompt:
        'Welche Einsätze erreichen in den nächsten 60 Tagen Equal Pay oder die Höchstdauer? Mit Kunde und Datum. Nichts ändern, nichts versenden.',
    },
  ],
  suggestions: [
    'Welche Einsätze erreichen bald Equal Pay?',
    'Einsatz-Start-Check ausfüllen',
    'Einsatzbeleg abgeben',
    'Wann läuft unsere AÜG-Erlaubnis ab?',
    'Stunden gegen Rechnung abgleichen',
  ],
} satisfies IndustryPack
