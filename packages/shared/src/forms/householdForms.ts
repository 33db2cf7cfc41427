/* What a household wants to remember. */

import { makeFormField, type FormTemplate } from './formTemplates'

/**
 * The purchase date isn't filled in with today, because prefillForm matches whole keys and
 * `kaufdatum` is not `datum`. The price is optional, but once entered it has to read as euros and
 * is kept to the cent.
 */
export const WARRANTY_FORM: FormTemplate = {
  title: 'Garantie erfassen',
  description: 'Merke Dir Kauf und Garantie – ich erinnere Dich, bevor sie abläuft.',
  fields: [
    makeFormField('gegenstand', 'Was hast Du gekauft?', 'text', { required: true }),
    makeFormField('haendler', 'Wo?', 'text'),
    makeFormField('kaufdatum', 'Kaufdatum', 'date', { required: true }),
    makeFormField('preis', 'Preis', 'money'),
    makeFormField('garantie_bis', 'Garantie bis', 'date'),
    makeFormField('beleg', 'Foto vom Kassenbon', 'photo'),
  ],
  submitLabel: 'Speichern',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * Title and text are both required, and spaces alone don't count for either. The reminder date
 * stays empty until the user picks one, since its key isn't among those that get today's date.
 */
export const QUICK_NOTE_FORM: FormTemplate = {
  title: 'Notiz',
  description: 'Halte schnell etwas fest – mit Foto, wenn Du magst. Du findest es später über die Suche.',
  fields: [
    makeFormField('titel', 'Worum geht es?', 'text', { required: true }),
    makeFormField('text', 'Notiz', 'textarea', { required: true }),
    makeFormField('erinnern_am', 'Erinnere mich am', 'date'),
    makeFormField('foto', 'Foto', 'photo'),
  ],
  submitLabel: 'Notiz speichern',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * A select's entry is checked against its options letter by letter, so rewording one makes
 * validation refuse values kept under the old wording. `weg` and `bestaetigung` may stay empty and
 * are then left out of the submission.
 */
export const CANCELLATION_LOG_FORM: FormTemplate = {
  title: 'Kündigung notieren',
  description: 'Halte fest, was Du wann gekündigt hast – damit Du die Bestätigung nachhalten kannst.',
  fields: [
    makeFormField('anbieter', 'Bei wem?', 'text', { required: true }),
    makeFormField('vertragsnummer', 'Vertrags- oder Kundennummer', 'text'),
    makeFormField('gekuendigt_am', 'Gekündigt am', 'date', { required: true }),
    makeFormField('zum', 'Zum', 'date'),
    makeFormField('weg', 'Wie?', 'select', {
      options: ['Brief', 'Einschreiben', 'E-Mail', 'Online-Formular', 'Telefon'],
    }),
    makeFormField('bestaetigung', 'Bestätigung', 'select', { options: ['Liegt vor', 'Steht noch aus'] }),
    makeFormField('bemerkung', 'Bemerkung', 'textarea'),
  ],
  submitLabel: 'Kündigung speichern',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * `stand` is a number and not money, so a reading of 123,456 keeps its three decimals where an
 * amount in euros would be rounded to 123,46. The date starts out as today because its key is
 * `datum`, whatever the label says.
 */
export const METER_READING_FORM: FormTemplate = {
  title: 'Zählerstand',
  description: 'Lies Strom, Gas oder Wasser ab – mit Foto als Beweis für die nächste Abrechnung.',
  fields: [
    makeFormField('zaehler', 'Zähler', 'select', {
      required: true,
      options: ['Strom', 'Gas', 'Wasser', 'Heizung', 'Wärmepumpe'],
    }),
    makeFormField('datum', 'Abgelesen am', 'date', { required: true }),
    makeFormField('stand', 'Zählerstand', 'number', { required: true }),
    makeFormField('zaehlernummer', 'Zählernummer', 'text'),
    makeFormField('foto', 'Foto vom Zähler', 'photo'),
  ],
  submitLabel: 'Stand speichern',
  approval: null,
  fileTo: { docType: 'formular' },
}
