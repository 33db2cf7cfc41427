/* What parents hand in to school and day care. */

import { makeFormField, type FormTemplate } from './formTemplates'

/**
 * The child's name is a text field and not a person, so prefillForm doesn't put the name of the
 * parent who fills in the form there. The signature is required: without it validation answers
 * "Bitte unterschreibe hier."
 */
export const TRIP_CONSENT_FORM: FormTemplate = {
  title: 'Einverständniserklärung Ausflug',
  description: 'Eltern erlauben die Teilnahme ihres Kindes am Ausflug.',
  fields: [
    makeFormField('kind', 'Name des Kindes', 'text', { required: true }),
    makeFormField('gruppe', 'Klasse / Gruppe', 'text', { required: true }),
    makeFormField('ausflug', 'Ausflug', 'text', { required: true }),
    makeFormField('datum', 'Datum', 'date', { required: true }),
    makeFormField('notfallnummer', 'Telefon im Notfall', 'text', { required: true }),
    makeFormField('hinweise', 'Allergien / Hinweise', 'textarea'),
    makeFormField('unterschrift', 'Unterschrift Erziehungsberechtigte', 'signature', { required: true }),
  ],
  submitLabel: 'Einverständnis geben',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * A required range needs both days, so an illness of one day is entered with the same day as
 * beginning and end, which validation accepts. The choice about contagion may be left open and is
 * then not submitted.
 */
export const CHILD_SICK_NOTE_FORM: FormTemplate = {
  title: 'Krankmeldung Kind',
  description: 'Melde Dein Kind krank – die Gruppe weiß dann gleich Bescheid.',
  fields: [
    makeFormField('kind', 'Name des Kindes', 'text', { required: true }),
    makeFormField('gruppe', 'Klasse / Gruppe', 'text', { required: true }),
    makeFormField('zeitraum', 'Krank von – bis', 'daterange', { required: true }),
    makeFormField('ansteckend', 'Ansteckende Krankheit?', 'select', {
      options: ['Nein', 'Ja (bitte angeben)', 'Weiß ich noch nicht'],
    }),
    makeFormField('bemerkung', 'Bemerkung', 'textarea'),
  ],
  submitLabel: 'Krank melden',
  approval: null,
  fileTo: { docType: 'formular' },
}
