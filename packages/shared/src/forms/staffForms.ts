/* What people in the team hand in to the office. */

import { EMPLOYEE_FIELD, makeFormField, SIGNATURE_FIELD, type FormTemplate } from './formTemplates'

/**
 * The day count hangs on a name inside a string: workdays(zeitraum) refers to the date range by
 * its key, so rename the key and the expression together. Besides the shared employee and
 * signature fields, the period is the one field marked required here; a deputy can be left open.
 */
export const VACATION_REQUEST_FORM: FormTemplate = {
  title: 'Urlaubsantrag',
  description:
    'Beantrage Deinen Urlaub. Die Arbeitstage rechnet Vandrel aus – Wochenenden und Feiertage zählen nicht.',
  fields: [
    EMPLOYEE_FIELD,
    makeFormField('zeitraum', 'Urlaub von – bis', 'daterange', { required: true }),
    makeFormField('arbeitstage', 'Arbeitstage', 'number', {
      computed: 'workdays(zeitraum)',
      help: 'Ohne Wochenenden und gesetzliche Feiertage.',
    }),
    makeFormField('vertretung', 'Vertretung', 'person', { help: 'Wer übernimmt in dieser Zeit?' }),
    makeFormField('bemerkung', 'Bemerkung', 'textarea'),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Antrag senden',
  approval: { role: 'manager', label: 'Freigabe Teamleitung' },
  fileTo: { docType: 'formular' },
}

/**
 * Unlike a vacation request this waits for nobody: approval is null and there is no signature
 * field. The select au is optional, so a note can be handed in before the certificate question is
 * answered. The three-day limit stands in the option text alone; the template doesn't link it to
 * arbeitstage.
 */
export const SICK_NOTE_FORM: FormTemplate = {
  title: 'Krankmeldung',
  description: 'Melde Dich krank, damit das Team planen kann.',
  fields: [
    EMPLOYEE_FIELD,
    makeFormField('zeitraum', 'Krank von – bis', 'daterange', { required: true }),
    makeFormField('arbeitstage', 'Arbeitstage', 'number', { computed: 'workdays(zeitraum)' }),
    makeFormField('au', 'Arbeitsunfähigkeitsbescheinigung', 'select', {
      options: ['Liegt vor', 'Wird nachgereicht', 'Nicht nötig (bis 3 Tage)'],
    }),
    makeFormField('bemerkung', 'Bemerkung', 'textarea'),
  ],
  submitLabel: 'Krank melden',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * The total names its four cost fields by key: 120 for fahrtkosten, 80 for uebernachtung, 30 for
 * verpflegung and 10 for sonstiges give 240 in gesamt. A new cost field counts only once its key
 * is added to that list. None of the four is required. Approval goes to the admin role here, where
 * the other approvals in this group of forms name the manager.
 */
export const TRAVEL_EXPENSES_FORM: FormTemplate = {
  title: 'Reisekosten / Spesen',
  description: 'Rechne Deine Dienstreise ab. Die Summe wird automatisch berechnet.',
  fields: [
    EMPLOYEE_FIELD,
    makeFormField('reiseziel', 'Reiseziel', 'text', { required: true }),
    makeFormField('zeitraum', 'Reise von – bis', 'daterange', { required: true }),
    makeFormField('zweck', 'Anlass der Reise', 'text', { required: true }),
    makeFormField('fahrtkosten', 'Fahrtkosten', 'money'),
    makeFormField('uebernachtung', 'Übernachtung', 'money'),
    makeFormField('verpflegung', 'Verpflegung', 'money'),
    makeFormField('sonstiges', 'Sonstiges', 'money'),
    makeFormField('gesamt', 'Gesamt', 'money', {
      computed: 'sum(fahrtkosten,uebernachtung,verpflegung,sonstiges)',
    }),
    makeFormField('belege', 'Belege (Fotos)', 'photo'),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Abrechnung senden',
  approval: { role: 'admin', label: 'Prüfung Buchhaltung' },
  fileTo: { docType: 'formular' },
}

/**
 * Covers a single day, hence a date instead of a range. Start and end are free text and the break
 * is a plain number of minutes, with no computed field: 07:00 to 16:30 with a break of 30 means 9
 * hours, but the form itself doesn't work that out.
 */
export const TIMESHEET_FORM: FormTemplate = {
  title: 'Stundenzettel',
  description: 'Trage Deine Arbeitszeit für einen Tag ein.',
  fields: [
    EMPLOYEE_FIELD,
    makeFormField('datum', 'Datum', 'date', { required: true }),
    makeFormField('projekt', 'Projekt / Baustelle', 'text', { required: true }),
    makeFormField('beginn', 'Beginn (z. B. 07:00)', 'text'),
    makeFormField('ende', 'Ende (z. B. 16:30)', 'text'),
    makeFormField('pause', 'Pause (Minuten)', 'number'),
    makeFormField('taetigkeit', 'Tätigkeit', 'textarea', { required: true }),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Stunden abgeben',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * The person affected has a key of its own in place of EMPLOYEE_FIELD, since whoever reports may
 * be somebody else. Injury, treatment and witnesses stay optional so that a near miss, where
 * nobody was hurt, can be handed in too.
 */
export const ACCIDENT_REPORT_FORM: FormTemplate = {
  title: 'Unfallmeldung',
  description: 'Melde einen Unfall oder Beinaheunfall. Bitte so genau wie möglich.',
  fields: [
    makeFormField('verletzte_person', 'Betroffene Person', 'person', { required: true }),
    makeFormField('unfall_datum', 'Datum', 'date', { required: true }),
    makeFormField('uhrzeit', 'Uhrzeit (z. B. 14:30)', 'text'),
    makeFormField('ort', 'Unfallort', 'text', { required: true }),
    makeFormField('hergang', 'Hergang', 'textarea', { required: true }),
    makeFormField('verletzung', 'Art der Verletzung', 'textarea'),
    makeFormField('zeugen', 'Zeugen', 'text'),
    makeFormField('erste_hilfe', 'Erste Hilfe / Arzt', 'select', {
      options: ['Erste Hilfe vor Ort', 'Durchgangsarzt', 'Krankenhaus', 'Keine Behandlung nötig'],
    }),
    makeFormField('fotos', 'Fotos', 'photo'),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Unfall melden',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * Comes before the trip, TRAVEL_EXPENSES_FORM after it. Both use the keys reiseziel, zeitraum and
 * zweck, though zweck is a textarea here and a single line there. The cost is one optional
 * estimate, not a sum of parts.
 */
export const BUSINESS_TRIP_REQUEST_FORM: FormTemplate = {
  title: 'Dienstreiseantrag',
  description: 'Beantrage eine Dienstreise vorab – mit Ziel, Zweck und geschätzten Kosten.',
  fields: [
    EMPLOYEE_FIELD,
    makeFormField('reiseziel', 'Reiseziel', 'text', { required: true }),
    makeFormField('zeitraum', 'Reise von – bis', 'daterange', { required: true }),
    makeFormField('zweck', 'Zweck', 'textarea', { required: true }),
    makeFormField('verkehrsmittel', 'Verkehrsmittel', 'select', {
      options: ['Bahn', 'Dienstwagen', 'Privat-Pkw', 'Flug'],
    }),
    makeFormField('kosten', 'Geschätzte Kosten', 'money'),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Antrag senden',
  approval: { role: 'manager', label: 'Genehmigung Vorgesetzte' },
  fileTo: { docType: 'formular' },
}

/**
 * Costs are required here, unlike in the trip request, because the approver decides on them. The
 * value limit for comparison offers appears only in the wording; no amount is set in the template,
 * so the applicant picks the fitting option by hand. There is no signature field.
 */
export const PROCUREMENT_REQUEST_FORM: FormTemplate = {
  title: 'Beschaffungsantrag',
  description: 'Beantrage eine Anschaffung – ab der Wertgrenze mit Vergleichsangeboten.',
  fields: [
    makeFormField('besteller', 'Antragsteller/in', 'person', { required: true }),
    makeFormField('gegenstand', 'Was wird gebraucht?', 'textarea', { required: true }),
    makeFormField('kosten', 'Geschätzte Kosten', 'money', { required: true }),
    makeFormField('haushaltsstelle', 'Haushaltsstelle / Kostenstelle', 'text'),
    makeFormField('begruendung', 'Begründung', 'textarea', { required: true }),
    makeFormField('angebote', 'Vergleichsangebote', 'select', {
      options: ['Liegen bei', 'Nicht nötig (unter Wertgrenze)', 'Werden eingeholt'],
    }),
  ],
  submitLabel: 'Antrag senden',
  approval: { role: 'manager', label: 'Freigabe Haushalt' },
  fileTo: { docType: 'formular' },
}
