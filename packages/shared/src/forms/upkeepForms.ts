/* How rooms, devices and vehicles are kept in order. */

import { makeFormField, SIGNATURE_FIELD, type FormTemplate } from './formTemplates'

/**
 * The one form in this group filed as maengelanzeige. Its keys mix English and German, so go by
 * the key and not the label when reading answers. The reporter is free text, not a person field,
 * because name and phone number share one line. Urgency must be chosen; there is no preset.
 */
export const DAMAGE_REPORT_FORM: FormTemplate = {
  title: 'Schadensmeldung',
  description: 'Melde einen Schaden im Objekt – mit Foto, damit der Handwerker gleich weiß, was zu tun ist.',
  fields: [
    makeFormField('project', 'Objekt / Adresse', 'text', { required: true }),
    makeFormField('location', 'Wohnung / Bereich', 'text'),
    makeFormField('defect', 'Was ist kaputt?', 'textarea', { required: true }),
    makeFormField('reported_date', 'Gemeldet am', 'date', { required: true }),
    makeFormField('dringlichkeit', 'Dringlichkeit', 'select', {
      required: true,
      options: ['Notfall (sofort)', 'Dringend (diese Woche)', 'Normal'],
    }),
    makeFormField('gemeldet_von', 'Gemeldet von (Name, Telefon)', 'text'),
    makeFormField('fotos', 'Fotos', 'photo'),
  ],
  submitLabel: 'Schaden melden',
  approval: null,
  fileTo: { docType: 'maengelanzeige' },
}

/**
 * Filed as protokoll, and some keys are worded for meetings: meeting_date holds the day of
 * cleaning, participants the one person who did it, decisions anything that stood out. Renaming
 * them to suit the labels would change the keys under which answers are given. The batch stays
 * optional, even when sterilisation is chosen.
 */
export const HYGIENE_LOG_FORM: FormTemplate = {
  title: 'Hygieneprotokoll',
  description: 'Dokumentiere Reinigung und Desinfektion – für die Begehung immer griffbereit.',
  fields: [
    makeFormField('subject', 'Bereich / Raum', 'text', { required: true }),
    makeFormField('meeting_date', 'Datum', 'date', { required: true }),
    makeFormField('massnahme', 'Maßnahme', 'select', {
      required: true,
      options: [
        'Flächendesinfektion',
        'Instrumentenaufbereitung',
        'Sterilisation (Charge)',
        'Grundreinigung',
      ],
    }),
    makeFormField('charge', 'Charge / Mittel', 'text'),
    makeFormField('participants', 'Durchgeführt von', 'person', { required: true }),
    makeFormField('decisions', 'Auffälligkeiten', 'textarea'),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Protokoll speichern',
  approval: null,
  fileTo: { docType: 'protokoll' },
}

/**
 * Shares meeting_date, decisions and the type protokoll with the hygiene log. The next check is
 * typed in by hand and optional; it isn't derived from the day or the kind of check.
 */
export const DEVICE_MAINTENANCE_FORM: FormTemplate = {
  title: 'Gerätewartung',
  description: 'Halte Wartung und sicherheitstechnische Kontrollen Deiner Geräte fest.',
  fields: [
    makeFormField('geraet', 'Gerät', 'text', { required: true }),
    makeFormField('seriennummer', 'Seriennummer', 'text'),
    makeFormField('meeting_date', 'Datum der Prüfung', 'date', { required: true }),
    makeFormField('pruefart', 'Art', 'select', {
      required: true,
      options: [
        'Wartung',
        'Sicherheitstechnische Kontrolle (STK)',
        'Messtechnische Kontrolle (MTK)',
        'Reparatur',
      ],
    }),
    makeFormField('next_date', 'Nächste Prüfung', 'date'),
    makeFormField('decisions', 'Ergebnis / Bemerkung', 'textarea'),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Prüfung speichern',
  approval: null,
  fileTo: { docType: 'protokoll' },
}

/**
 * Close to DEVICE_MAINTENANCE_FORM, but not interchangeable: the days are pruefdatum and
 * naechste_pruefung instead of meeting_date and next_date, and it is filed as formular. Result and
 * inspector are optional, and there is no signature field.
 */
export const EQUIPMENT_INSPECTION_FORM: FormTemplate = {
  title: 'Geräte- und Fahrzeugprüfung',
  description:
    'Halte UVV-, TÜV- und Sichtprüfungen von Fahrzeugen, Maschinen und Werkzeugen fest – mit nächstem Termin.',
  fields: [
    makeFormField('geraet', 'Fahrzeug / Gerät', 'text', { required: true }),
    makeFormField('kennzeichen', 'Kennzeichen / Inventarnr.', 'text'),
    makeFormField('pruefart', 'Prüfung', 'select', {
      required: true,
      options: ['UVV', 'TÜV / HU', 'Elektroprüfung (DGUV V3)', 'Sichtprüfung', 'Wartung'],
    }),
    makeFormField('pruefdatum', 'Geprüft am', 'date', { required: true }),
    makeFormField('naechste_pruefung', 'Nächste Prüfung', 'date'),
    makeFormField('ergebnis', 'Ergebnis', 'select', {
      options: ['In Ordnung', 'Mängel – behoben', 'Mängel – offen', 'Gesperrt'],
    }),
    makeFormField('bemerkung', 'Bemerkung', 'textarea'),
    makeFormField('pruefer', 'Geprüft von', 'person'),
  ],
  submitLabel: 'Prüfung speichern',
  approval: null,
  fileTo: { docType: 'formular' },
}
